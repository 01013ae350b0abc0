#include "engine/host/log/Notifier.h"

#include <iostream>
#include <utility>

namespace ambrel {

namespace {
Notifier standardError;
Notifier* standard = &standardError;
Notifier* current = standard;
} // namespace

void Notifier::Tell(const WString& title, const WString& text) {
    WString line = title + ": " + text;
    line.ReplaceAll(u"\n", u" ");
    std::cerr << line << std::endl;
}

int Notifier::Ask(const WString& title, const WString& text, const std::vector<WString>&) {
    Tell(title, text);
    return Cancelled;
}

int Notifier::AskWithTimeLimit(const WString& title, const WString& text, const std::vector<WString>& buttons,
                               std::chrono::milliseconds) {
    if (!buttons.empty()) return Ask(title, text, buttons);
    Tell(title, text);
    return Cancelled;
}

WString Notifier::AskForMissingFile(const WString& title, const WString& name) {
    Tell(title, name);
    return {};
}

Notifier& Notifier::Current() {
    return *current;
}

Notifier& Notifier::Default() {
    return *standard;
}

void Notifier::Use(Notifier* notifier) {
    current = notifier ? notifier : standard;
}

void Notifier::SetDefaultNotifier(Notifier& notifier) {
    if (current == std::exchange(standard, &notifier)) current = standard;
}

} // namespace ambrel
