#pragma once

#include "engine/host/WString.h"

#include <chrono>
#include <vector>

namespace ambrel {

/// Shows messages and questions. Programs with a user interface replace this class by one with their own
/// message boxes. By default, messages are written to standard error, and questions are answered with
/// Cancelled, unless UseDesktopMessageBoxes was called.
class Notifier {
public:
    static constexpr int Cancelled = -1;

    virtual ~Notifier() = default;

    virtual void Tell(const WString& title, const WString& text);
    /// Returns the index of the chosen button, or Cancelled.
    virtual int Ask(const WString& title, const WString& text, const std::vector<WString>& buttons);
    /// Asks a question. Returns Cancelled if nobody answers within `timeLimit`. 0 means no limit. Without
    /// buttons, only shows a message.
    virtual int AskWithTimeLimit(const WString& title, const WString& text,
                                 const std::vector<WString>& buttons, std::chrono::milliseconds timeLimit);
    /// Asks the user to locate a missing file. Returns an empty name if the user cancels.
    virtual WString AskForMissingFile(const WString& title, const WString& name);
    /// Leaves full-screen mode, so that the desktop's message boxes are visible.
    virtual void LeaveFullScreenForMessage() {}

    /// Returns the notifier in use.
    static Notifier& Current();
    /// Sets the notifier to use. Null restores the default.
    static void Use(Notifier* notifier);
    static Notifier& Default();
    /// Makes the default notifier use the desktop's message boxes if a user is present. Called by the
    /// programs, but not by tools and tests.
    static void UseDesktopMessageBoxes();

private:
    static void SetDefaultNotifier(Notifier& notifier);
};

} // namespace ambrel
