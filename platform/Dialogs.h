#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace ambrel::platform {

struct Question {
    enum class Kind { Note, Warning, Error };
    Kind kind = Kind::Note;
    std::string title{};
    std::string text{};
    std::vector<std::string> buttons{"OK"};
    int enterButton = 0;
    /// What Escape and closing the box mean. If unset, they mean Cancelled, and the box has a button for
    /// that.
    std::optional<int> escapeButton{};
    /// The box closes as Cancelled if nobody answers within this time; 0 waits forever.
    std::chrono::milliseconds patience{};
};

struct FileFilter {
    std::string name{};
    std::vector<std::string> patterns{}; ///< "*.png"; letter case does not matter
};

struct FileQuestion {
    enum class Kind { Open, Save, Folder };
    Kind kind = Kind::Open;
    std::string title{};
    std::string folder{};
    std::string name{};
    std::vector<FileFilter> filters{};
    int filter = 0;
    bool multiple = false;
};

struct FileAnswer {
    std::vector<std::string> names{}; ///< whole paths; none when the user cancelled
    int filter = 0;                   ///< the filter that was chosen
    bool asked = true;                ///< false when this desktop has no file chooser
};

/// Boxes of the desktop itself, for moments when the program's own requesters cannot serve.
class Dialogs {
public:
    static constexpr int Cancelled = -1;

    virtual ~Dialogs() = default;
    /// The number of the chosen button, or Cancelled.
    virtual int Ask(const Question& question) = 0;
    virtual FileAnswer AskFile(const FileQuestion& question) = 0;

    void Tell(Question::Kind kind, const std::string& title, const std::string& text) {
        Ask({kind, title, text});
    }
};

/// Nobody is there when there is no display, or when CI or AMBREL_UNATTENDED is set.
bool IsSomebodyThere();

/// For a program that cannot go on: the box needs neither its windows nor its events, and may come from any
/// thread. A line on standard error where nobody is there.
void TellLastWords(const std::string& title, const std::string& text);

/// Writes each box as a line to standard error and answers Cancelled.
std::unique_ptr<Dialogs> MakeUnattendedDialogs();

} // namespace ambrel::platform
