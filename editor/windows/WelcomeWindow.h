#pragma once

#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/ProgressBarObject.h"
#include "engine/gui/controls/TextAreaObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/ImageObject.h"

namespace ambrel {

/// Greets the user at the first start, looks at the machine and tells what it is good for. Later the same
/// window tests the machine again.
class WelcomeWindow : public WindowObject {
public:
    ~WelcomeWindow() override { Uninitialise(); }
    /// False when the user would rather leave the program.
    bool Run(bool firstTime);
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    enum class Choice { None, Go, Leave };

    bool Open(bool firstTime);
    Choice WaitForChoice();
    void TestMachine();

    Choice choice_ = Choice::None;
    GuiPtr<ImageObject> picture_;
    GuiPtr<TextObject> text_;
    GuiPtr<ProgressBarObject> progress_;
    GuiPtr<TextAreaObject> findings_;
    GuiPtr<ButtonObject> go_, leave_;
    Controls controls_{*this};
};

} // namespace ambrel
