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

/// Window with buttons to control a DV camcorder. This system cannot control tapes, so the list of devices is
/// empty and the buttons are disabled.
class DvEditorWindow : public WindowObject {
public:
    /// Opens the window at its last position. It deletes itself when it is closed. Throws dvException if the
    /// window is already open.
    static void Open();
    /// Closes the window. Must be called before the display closes. Returns false if the window is not open.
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
    /// Text that explains why the buttons are disabled.
    GuiPtr<TextObject> reason_;
    GuiPtr<ButtonObject> transport_[Buttons];
    Controls controls_{*this};
};

} // namespace ambrel
