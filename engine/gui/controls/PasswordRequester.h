#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// Asks for the password of a presentation.
class PasswordRequester : public WindowObject {
public:
    ~PasswordRequester() override;

    /// Builds the window, hidden.
    bool Create();
    /// Waits for the user; empty when he gives up.
    WString Ask();

private:
    static void PasswordRequesterHook(GObject* object, GObject* sender, int message, MessParam p1,
                                      MessParam p2, void* requester);
    enum class Answer { None, Ok, Cancel };

    GuiPtr<TextObject> field_;
    GuiPtr<ButtonObject> okButton_;
    GuiPtr<ButtonObject> cancelButton_;
    Answer answer_ = Answer::None;
};

} // namespace ambrel
