#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ambrel::platform {

/// Detects whether the same user already runs another process that has created a NamedLock with the same
/// name. The name is free again when that process ends.
class NamedLock {
public:
    explicit NamedLock(std::string_view name);
    ~NamedLock();
    NamedLock(const NamedLock&) = delete;
    NamedLock& operator=(const NamedLock&) = delete;

    /// True if another process already had the name when this object was created.
    bool WasNameAlreadyTaken() const { return existedBefore_; }

private:
    int file_ = -1;
    bool existedBefore_ = false;
};

/// Starts a program without waiting for it. Arguments are passed directly, not through a shell.
bool StartProgram(const std::vector<std::string>& programAndArguments);
struct ProgramResult {
    bool succeeded = false;
    std::string output{};
};
/// Runs a program until it ends and returns its output, or nothing if there is no such program. Meanwhile,
/// `goOn` is called repeatedly. If it returns false, the program is stopped and the result is empty.
std::optional<ProgramResult> RunProgram(const std::vector<std::string>& programAndArguments,
                                        const std::function<bool()>& goOn);

/// True if programs of the desktop (browser, mail, printer, speech) may be started. In an unattended run,
/// returns false and writes the command to standard error.
bool MayStartDesktopProgram(const std::vector<std::string>& programAndArguments);
/// Starts a program of the desktop without waiting for it. In an unattended run, only writes the command to
/// standard error and returns false.
bool StartDesktopProgram(const std::vector<std::string>& programAndArguments);
/// Opens a web page, document or mail form with the desktop's default program.
bool OpenWithDesktop(const std::string& addressOrFile);

/// Opens a web page, document or mail form with the desktop's default program, and reports whether this
/// worked.
class DesktopOpening {
public:
    explicit DesktopOpening(const std::string& addressOrFile)
        : DesktopOpening(std::vector<std::string>{"xdg-open", addressOrFile}) {}
    /// Runs the given command instead of "xdg-open".
    explicit DesktopOpening(const std::vector<std::string>& programAndArguments);
    /// Returns nothing while the command runs. On some desktops, it runs until the opened program ends.
    std::optional<bool> HasCommandSucceeded();

private:
    int process_ = 0;
    std::optional<bool> succeeded_;
};

/// Starts watching for SIGTERM and SIGINT. Must be called after SDL has installed its handlers, which are
/// still called.
void WatchEndSignals();
/// True if SIGTERM or SIGINT has arrived. Long operations and questions to the user check this and stop.
bool IsEndRequested();

/// Ends the process immediately without destroying objects, e.g. because the connection to the display was
/// lost.
[[noreturn]] void ExitImmediately(int exitCode);
/// Sets a function that saves the user's work. ExitImmediately calls it, and it is also called if a library
/// calls exit(). It must not show anything. Null removes the function.
void SetSuddenEndHandler(void (*handler)());

/// Reports a minor problem. The program continues normally.
void ReportProblem(const std::string& text);
/// Sets the function that receives the texts passed to ReportProblem, e.g. to write them to the log. Without
/// it, the texts go to standard error.
void SetProblemHandler(void (*handler)(const std::string& text));

/// Calls `handler` on a separate stack when a signal is about to end the process (a crash). The handler may
/// only use functions that are safe in signal handlers.
void SetFatalSignalHandler(void (*handler)(int signal));

} // namespace ambrel::platform
