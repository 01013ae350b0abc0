#include "platform/desktop/Dialogs.h"

#include <cstdio>

namespace ambrel::platform {

namespace {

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

std::unique_ptr<Dialogs> MakeUnattendedDialogs() {
    return std::make_unique<UnattendedDialogs>();
}

} // namespace ambrel::platform
