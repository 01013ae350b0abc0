#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ambrel::platform {

/// Held by the user's first process that takes the name, until that process ends.
class NamedLock {
public:
    explicit NamedLock(std::string_view name);
    ~NamedLock();
    NamedLock(const NamedLock&) = delete;
    NamedLock& operator=(const NamedLock&) = delete;

    /// Whether another process has it.
    bool ExistedBefore() const { return existedBefore_; }

private:
    int file_ = -1;
    bool existedBefore_ = false;
};

/// Starts a program and does not wait for it. No shell sees the arguments.
bool StartProgram(const std::vector<std::string>& programAndArguments);
struct ProgramResult {
    bool succeeded = false;
    std::string output{};
};
/// Runs a program to its end and takes what it prints; nothing when there is no such program. Meanwhile
/// `goOn` is called again and again; once it answers false, the program is ended and its output dropped.
std::optional<ProgramResult> RunProgram(const std::vector<std::string>& programAndArguments,
                                        const std::function<bool()>& goOn);

/// Whether a program of the user's desktop (browser, mail, printer, speech) may start. Where nobody is there
/// none does, and a line on standard error says which would have.
bool MayStartDesktopProgram(const std::vector<std::string>& programAndArguments);
/// Starts one, if it may.
bool StartDesktopProgram(const std::vector<std::string>& programAndArguments);
/// Shows a web page, a document or a mail form in the program that the user's desktop has for it.
bool OpenWithDesktop(const std::string& addressOrFile);

/// The same for who wants to know whether there is such a program.
class DesktopOpening {
public:
    explicit DesktopOpening(const std::string& addressOrFile)
        : DesktopOpening(std::vector<std::string>{"xdg-open", addressOrFile}) {}
    /// By another way than the usual one.
    explicit DesktopOpening(const std::vector<std::string>& programAndArguments);
    /// Nothing as long as it is open: some desktops end with the program that shows it.
    std::optional<bool> Succeeded();

private:
    int process_ = 0;
    std::optional<bool> succeeded_;
};

/// Notes from now on when the program is told to end, and leaves the signals to those who serve them.
void WatchEndSignals();
/// Whether that has happened. What takes long, or waits for the user, looks here and gives up.
bool IsToldToEnd();

/// Ends the program at once, with nothing taken down: the display has gone, or something does not stop for
/// anybody.
[[noreturn]] void EndSuddenly(int exitCode);
/// What is saved before, without showing anything. Null for nothing. Until then, a library that wants to end
/// the program in order ends it so, too.
void OnSuddenEnd(void (*handler)());

/// For what goes wrong without anybody having to do something about it.
void Complain(const std::string& text);
/// Who writes it down; standard error does without anybody.
void OnComplaint(void (*handler)(const std::string& text));

/// Calls the handler for signals that end the process, on a stack of its own; then the signal takes its
/// usual course. The handler may only do what is safe in a signal.
void OnFatalSignal(void (*handler)(int signal));

} // namespace ambrel::platform
