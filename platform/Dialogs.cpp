#include "platform/Dialogs.h"

#include "platform/Desktop.h"

#include <cstdio>
#include <cstdlib>

namespace ambrel::platform {

namespace {

bool IsSet(const char* variable) {
    const char* value = std::getenv(variable);
    return value && *value;
}

std::string OneLine(std::string text) {
    for (char& c : text)
        if (c == '\n' || c == '\r') c = ' ';
    return text;
}

class UnattendedDialogs : public Dialogs {
public:
    int Ask(const Question& question) override {
        std::fprintf(stderr, "%s: %s\n", OneLine(question.title).c_str(), OneLine(question.text).c_str());
        return Cancelled;
    }
    FileAnswer AskFile(const FileQuestion& question) override {
        std::fprintf(stderr, "%s: no file was chosen, since nobody is there\n",
                     OneLine(question.title).c_str());
        return {};
    }
};

} // namespace

bool IsSomebodyThere() {
    return Desktop::HasDisplay() && !IsSet("CI") && !IsSet("AMBREL_UNATTENDED");
}

std::unique_ptr<Dialogs> MakeUnattendedDialogs() {
    return std::make_unique<UnattendedDialogs>();
}

} // namespace ambrel::platform
