#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// How everything below the controls tells or asks the user something. The program puts its requesters behind
/// it; before and after them, a message is a line on standard error and each answer Cancel, or the desktop's
/// own boxes serve.
class Notifier {
public:
    static constexpr int Cancelled = -1;

    virtual ~Notifier() = default;

    virtual void Tell(const WString& title, const WString& text);
    /// The number of the chosen button, or Cancelled.
    virtual int Ask(const WString& title, const WString& text, const std::vector<WString>& buttons);
    /// Lets the user find a file that is missing; empty when he gives up.
    virtual WString FindFile(const WString& title, const WString& name);
    /// Takes a full-screen display out of the way, so that the desktop's own boxes can be seen.
    virtual void ShowDesktop() {}

    /// The one in use.
    static Notifier& Current();
    /// Null brings back the default.
    static void Use(Notifier* notifier);
    static Notifier& Default();
    /// The default shows boxes of the desktop where somebody is there to see them. Programs want this, tools
    /// and tests do not.
    static void UseDesktopBoxes();

private:
    static void SetDefault(Notifier& notifier);
};

} // namespace ambrel
