#include "engine/gui/controls/requesters/Notifications.h"

#include "engine/gui/base/FileRequester.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/AlertSound.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/files/Files.h"

#include <deque>
#include <optional>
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

/// Leaves full-screen mode, because the window would cover the message boxes of the desktop as soon as the
/// user clicks it. The destructor returns to full-screen mode.
class WindowedModeGuard {
public:
    WindowedModeGuard() {
        if (!window_ || !window_->IsFullScreen()) return;
        const platform::Area picture = window_->ClientArea();
        size_ = {picture.width, picture.height};
        window_->LeaveFullScreen();
    }
    ~WindowedModeGuard() {
        if (size_) window_->EnterFullScreen(*size_);
    }
    WindowedModeGuard(const WindowedModeGuard&) = delete;
    WindowedModeGuard& operator=(const WindowedModeGuard&) = delete;

private:
    platform::Window* window_ = vscreen.GetScreen() ? vscreen.GetScreen()->Window() : nullptr;
    std::optional<platform::Size> size_;
};

} // namespace

void PostNotification(Notification notification) {
    notifications.push_back(std::move(notification));
}

bool HasNotifications() {
    return showing || !notifications.empty();
}

void DoNotifications() {
    if (showing || notifications.empty()) return;
    // Remove the message from the queue before showing it. The message box calls the main loop, which would
    // otherwise show the message again.
    const Notification shown = std::move(notifications.front());
    notifications.pop_front();
    const ScopedValue isShowing(showing, true);
    alertSound();
    RequesterClass().Requester(shown.message, 0, shown.buttons, shown.title, OptionsOf(shown));
}

void RequesterNotifier::Tell(const WString& title, const WString& text) {
    AskWithTimeLimit(title, text, {}, {});
}

int RequesterNotifier::Ask(const WString& title, const WString& text, const std::vector<WString>& buttons) {
    return AskWithTimeLimit(title, text, buttons, {});
}

int RequesterNotifier::AskWithTimeLimit(const WString& title, const WString& text,
                                        const std::vector<WString>& buttons,
                                        std::chrono::milliseconds timeLimit) {
    if (!guiSettings.attended) {
        Notifier::Tell(title, text);
        return Cancelled;
    }
    WString labels;
    for (const WString& button : buttons) {
        if (!labels.IsEmpty()) labels += u"||";
        labels += button;
    }
    if (buttons.empty()) labels = u"&Ok";
    RequesterOptions options;
    options.timeLimit = timeLimit;
    options.mustFit = true;
    if (buttons.size() > 2) options.width = 375;
    // Convert the text, because it may contain "|", which would be read as a formatting code.
    const int answer = RequesterClass().Requester(PlainTextToMarkup(text), 0, labels, title, options);
    // If the program's window is too small, use the message boxes of the desktop.
    if (answer == RequesterClass::TooLarge) {
        const AttentionGuard attention;
        const WindowedModeGuard guard;
        return Default().AskWithTimeLimit(title, text, buttons, timeLimit);
    }
    return answer >= 0 && answer < static_cast<int>(buttons.size()) ? answer : Cancelled;
}

WString RequesterNotifier::AskForMissingFile(const WString& title, const WString& name) {
    // The title of the dialog contains the folder of the missing file, because several missing files may have
    // the same name.
    return FileRequester({.title = title + ": " + PathOrNameForDisplay(name),
                          .name = GetPathFileName(name),
                          .requester = title});
}

void RequesterNotifier::LeaveFullScreenForMessage() {
    const Screen* screen = vscreen.GetScreen();
    if (screen && screen->Window()) screen->Window()->LeaveFullScreen();
}

} // namespace ambrel
