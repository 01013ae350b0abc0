#include "engine/host/Notifier.h"

#include "platform/Desktop.h"

#include <iostream>

namespace ambrel {

namespace {
Notifier standardError;
Notifier* current = &standardError;
bool usesDesktopBoxes = false;
} // namespace

void Notifier::Tell(const WString& title, const WString& text) {
    if (usesDesktopBoxes && platform::IsSomebodyThere())
        return platform::Desktop::Current().GetDialogs().Tell(platform::Question::Kind::Note, title.ToUtf8(),
                                                              text.ToUtf8());
    WString line = title + ": " + text;
    line.ReplaceAll(u"\n", u" ");
    std::cerr << line << std::endl;
}

int Notifier::Ask(const WString& title, const WString& text, const std::vector<WString>& buttons) {
    if (!usesDesktopBoxes || !platform::IsSomebodyThere()) {
        Tell(title, text);
        return Cancelled;
    }
    platform::Question question{platform::Question::Kind::Note, title.ToUtf8(), text.ToUtf8(), {}};
    for (const WString& button : buttons) {
        WString label = button;
        label.ReplaceAll(u"&", u""); // marks the letter of a requester's key
        question.buttons.push_back(label.ToUtf8());
    }
    return platform::Desktop::Current().GetDialogs().Ask(question);
}

WString Notifier::FindFile(const WString& title, const WString& name) {
    Tell(title, name);
    return {};
}

Notifier& Notifier::Current() {
    return *current;
}

void Notifier::UseDesktopBoxes() {
    usesDesktopBoxes = true;
}

void Notifier::Use(Notifier* notifier) {
    current = notifier ? notifier : &standardError;
}

} // namespace ambrel
