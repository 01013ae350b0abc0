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
    /// Index of the button that is chosen if the user presses Escape or closes the message box. If it is not
    /// set, Escape chooses the only button, or the button "Cancel", which is added if necessary. If the user
    /// closes the message box, Ask then returns Cancelled.
    std::optional<int> escapeButton{};
    /// If nobody answers the message box within this time, it closes, and Ask returns Cancelled. 0 means that
    /// the box waits forever.
    std::chrono::milliseconds patience{};
};

struct FileFilter {
    std::string name{};
    std::vector<std::string> patterns{}; ///< patterns of file names, such as "*.png"; letter case is ignored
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
    std::vector<std::string> names{}; ///< complete paths; empty if the user cancelled
    int filter = 0;                   ///< index of the filter that the user chose
    bool asked = true;                ///< false if the desktop has no file chooser
};

/// Shows the message boxes and file choosers of the desktop, as opposed to those that the program draws
/// itself.
class Dialogs {
public:
    static constexpr int Cancelled = -1;

    virtual ~Dialogs() = default;
    /// Returns the index of the chosen button, or Cancelled.
    virtual int Ask(const Question& question) = 0;
    virtual FileAnswer AskFile(const FileQuestion& question) = 0;

    void Tell(Question::Kind kind, const std::string& title, const std::string& text) {
        Ask({kind, title, text});
    }
};

/// True if a user can answer questions: there is a display, and none of the environment variables CI and
/// AMBREL_UNATTENDED is set.
bool IsUserPresent();

/// Shows a last message before the program ends because of an error. Needs neither the program's windows nor
/// its event loop, and may be called from any thread. In an unattended run, writes to standard error instead.
void ShowLastMessage(const std::string& title, const std::string& text);

/// Creates a replacement for the desktop's dialogs in unattended runs. It writes all questions to standard
/// error and answers them with Cancelled.
std::unique_ptr<Dialogs> MakeUnattendedDialogs();

} // namespace ambrel::platform
