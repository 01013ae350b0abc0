#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// Asks for the password of a presentation. Nobody sees what is typed.
class PasswordRequester : public WindowObject {
public:
    ~PasswordRequester() override { Uninitialise(); }

    /// Builds the window, hidden.
    bool Create(GObject* parent = nullptr, const TagList& tags = {}) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Waits for the user; empty when he gives up.
    WString Ask();

private:
    enum class Answer { None, Ok, Cancel };
    static void PasswordRequesterHook(GObject* object, GObject* sender, int message, MessParam p1,
                                      MessParam p2, void* requester);

    GuiPtr<TextObject> field_;
    GuiPtr<ButtonObject> ok_;
    GuiPtr<ButtonObject> cancel_;
    Answer answer_ = Answer::None;
    Controls controls_{*this};
};

/// Asks once, with a requester of its own.
WString AskPassword();

} // namespace ambrel
