#pragma once

#include "engine/host/log/Notifier.h"

namespace ambrel {

/// A message box that is shown later. Useful for code that cannot wait for the user's answer. If width or
/// height is 0, the default size is used.
struct Notification {
    WString message;
    WString buttons{"&Ok"};
    WString title{};
    int width = 0;
    int height = 0;
    WString dontShowKey{};
};
void PostNotification(Notification notification);
bool HasNotifications();
/// Shows the oldest waiting message box. Called in each pass of the main loop while no message box is open.
void DoNotifications();

/// Replaces the default Notifier, so that messages and questions appear in the program's own message boxes.
class RequesterNotifier : public Notifier {
public:
    void Tell(const WString& title, const WString& text) override;
    int Ask(const WString& title, const WString& text, const std::vector<WString>& buttons) override;
    int AskWithTimeLimit(const WString& title, const WString& text, const std::vector<WString>& buttons,
                         std::chrono::milliseconds timeLimit) override;
    WString AskForMissingFile(const WString& title, const WString& name) override;
    void LeaveFullScreenForMessage() override;
};

} // namespace ambrel
