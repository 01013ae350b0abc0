#include "engine/host/log/Notifier.h"

#include "platform/desktop/Desktop.h"

// This class has a file of its own, because plug-ins are compiled together with Notifier.cpp and do not need
// the code for desktop message boxes.
namespace ambrel {

namespace {

class DesktopNotifier : public Notifier {
public:
    void Tell(const WString& title, const WString& text) override { AskWithTimeLimit(title, text, {}, {}); }
    int Ask(const WString& title, const WString& text, const std::vector<WString>& buttons) override {
        return AskWithTimeLimit(title, text, buttons, {});
    }
    int AskWithTimeLimit(const WString& title, const WString& text, const std::vector<WString>& buttons,
                         std::chrono::milliseconds timeLimit) override {
        if (!platform::IsUserPresent()) {
            Notifier::Tell(title, text);
            return Cancelled;
        }
        platform::Question question{.title = title.ToUtf8(), .text = text.ToUtf8(), .patience = timeLimit};
        // Without buttons, keep the default button "OK".
        if (!buttons.empty()) question.buttons.clear();
        for (const WString& button : buttons) {
            WString label = button;
            // Remove "&", which marks the shortcut letter of a button.
            label.ReplaceAll(u"&", u"");
            question.buttons.push_back(label.ToUtf8());
        }
        return platform::Desktop::Current().GetDialogs().Ask(question);
    }
};

} // namespace

void Notifier::UseDesktopMessageBoxes() {
    static DesktopNotifier notifier;
    SetDefaultNotifier(notifier);
}

} // namespace ambrel
