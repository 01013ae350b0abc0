#pragma once

#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/ProgressBarObject.h"
#include "engine/gui/controls/TextAreaObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/ImageObject.h"

namespace ambrel {

/// Welcomes the user at the first start, analyses the computer and shows how well it can play presentations.
/// The analysis can be repeated later.
class WelcomeWindow : public WindowObject {
public:
    ~WelcomeWindow() override { Uninitialise(); }
    /// Shows the window until the user closes it. Returns false if the user wants to close the whole program.
    bool Run(bool firstTime);
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    enum class Choice { None, Go, Leave };

    bool Open(bool firstTime);
    Choice WaitForChoice();
    void RunHardwareTest();

    Choice choice_ = Choice::None;
    GuiPtr<ImageObject> picture_;
    GuiPtr<TextObject> text_;
    GuiPtr<ProgressBarObject> progress_;
    GuiPtr<TextAreaObject> findings_;
    GuiPtr<ButtonObject> go_, leave_;
    Controls controls_{*this};
};

} // namespace ambrel
