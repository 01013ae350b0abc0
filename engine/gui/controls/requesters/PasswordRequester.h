#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// A window that asks for the password of a presentation. Typed characters are not displayed.
class PasswordRequester : public WindowObject {
public:
    ~PasswordRequester() override { Uninitialise(); }

    /// Creates the password window, but does not show it.
    bool Create(GObject* parent = nullptr, const TagList& tags = {}) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Shows the window and returns the typed password. Returns an empty text if the user cancels.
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

/// Asks for a password once, in a new window.
WString AskPassword();

} // namespace ambrel
