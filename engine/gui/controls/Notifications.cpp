#include "engine/gui/controls/Notifications.h"

#include "engine/gui/base/FileRequester.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/controls/AlertSound.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/RequesterParts.h"
#include "engine/host/Files.h"
#include "engine/host/ScopedValue.h"

#include <deque>
#include <utility>

namespace ambrel {

namespace {

std::deque<Notification> notifications;
bool showing = false;

RequesterOptions OptionsOf(const Notification& notification) {
    RequesterOptions options;
    if (notification.width > 0) options.width = notification.width;
    if (notification.height > 0) options.height = notification.height;
    options.dontShowKey = notification.dontShowKey;
    return options;
}

/// In a window that is smaller than the program's own boxes, those of the desktop can be read.
bool IsTooSmall() {
    const RequesterOptions usual;
    return vscreen.GetScreenWidth() < usual.width || vscreen.GetScreenHeight() < usual.height;
}

} // namespace

void PostNotification(Notification notification) {
    notifications.push_back(std::move(notification));
}

bool HasNotifications() {
    return showing || !notifications.empty();
}

void DoNotifications() {
    if (showing || notifications.empty()) return;
    // Out of the queue first: the requester runs passes of its own, which would show it again.
    const Notification shown = std::move(notifications.front());
    notifications.pop_front();
    const ScopedValue isShowing(showing, true);
    alertSound();
    RequesterClass().Requester(shown.message, 0, shown.buttons, shown.title, OptionsOf(shown));
}

void RequesterNotifier::Tell(const WString& title, const WString& text) {
    if (!guiSettings.attended) return Notifier::Tell(title, text);
    if (IsTooSmall()) return Default().Tell(title, text);
    DoRequester(title, MarkupOfPlainText(text)); // a line of a script is no markup
}

int RequesterNotifier::Ask(const WString& title, const WString& text, const std::vector<WString>& buttons) {
    if (guiSettings.attended && IsTooSmall()) return Default().Ask(title, text, buttons);
    WString labels;
    for (const WString& button : buttons) {
        if (!labels.IsEmpty()) labels += u"||";
        labels += button;
    }
    RequesterOptions options;
    if (buttons.size() > 2) options.width = 375;
    const int answer = RequesterClass().Requester(MarkupOfPlainText(text), 0, labels, title, options);
    return answer >= 0 && answer < static_cast<int>(buttons.size()) ? answer : Cancelled;
}

WString RequesterNotifier::FindFile(const WString& title, const WString& name) {
    // Of many missing files, others share the name, and the file window of a desktop may not show it.
    return FileRequester(
        {.title = title + ": " + ShownFileName(name), .name = GetPathFileName(name), .requester = title});
}

void RequesterNotifier::ShowDesktop() {
    const Screen* screen = vscreen.GetScreen();
    if (screen && screen->Window()) screen->Window()->LeaveFullScreen();
}

} // namespace ambrel
