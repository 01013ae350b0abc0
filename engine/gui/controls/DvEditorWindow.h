#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <stdexcept>

namespace ambrel {

class dvException : public std::logic_error {
public:
    using std::logic_error::logic_error;
};

/// The remote control of a DV camcorder. This system can control no tape, so the list of devices says that
/// there is none, and the buttons are grey.
class DvEditorWindow : public WindowObject {
public:
    /// Opens the one window where it stood last. It closes itself. Throws dvException when it is open.
    static void Open();
    /// To be called before the display closes. False when it is not open.
    static bool Close();

    bool Create(GObject* parent, const TagList& tags = {}) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

protected:
    void UpdateLook() override;

private:
    static constexpr int Buttons = 8;

    bool AddTransportButtons();

    GuiPtr<ButtonObject> close_;
    GuiPtr<ComboObject> devices_;
    GuiPtr<FrameObject> display_;
    GuiPtr<TextObject> reason_; ///< why the buttons are grey
    GuiPtr<ButtonObject> transport_[Buttons];
    Controls controls_{*this};
};

} // namespace ambrel
