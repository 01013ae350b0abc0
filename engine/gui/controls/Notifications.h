#pragma once

#include "engine/host/Notifier.h"

namespace ambrel {

/// Queues a requester for code that must not wait. A width or height of 0 is the usual one.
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
/// Shows the oldest one. The client handler calls it once in every pass while no requester is open.
void DoNotifications();

/// Tells and asks through requesters.
class RequesterNotifier : public Notifier {
public:
    void Tell(const WString& title, const WString& text) override;
    int Ask(const WString& title, const WString& text, const std::vector<WString>& buttons) override;
    WString FindFile(const WString& title, const WString& name) override;
    void ShowDesktop() override;
};

} // namespace ambrel
