#include "platform/Processes.h"

#include "platform/desktop/Dialogs.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

extern char** environ;

namespace ambrel::platform {

NamedLock::NamedLock(std::string_view name) {
    const std::string path = NativePath(DriveCFolder()) + std::string(name) + ".lock";
    file_ = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // If the lock file cannot be created, assume that there is no other process.
    existedBefore_ = file_ >= 0 && flock(file_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}

NamedLock::~NamedLock() {
    if (file_ >= 0) close(file_);
}

namespace {

std::vector<char*> Arguments(const std::vector<std::string>& texts) {
    std::vector<char*> arguments;
    for (const std::string& text : texts) arguments.push_back(const_cast<char*>(text.c_str()));
    arguments.push_back(nullptr);
    return arguments;
}

} // namespace

bool StartProgram(const std::vector<std::string>& programAndArguments) {
    const std::vector<char*> arguments = Arguments(programAndArguments);
    if (!arguments[0]) return false;

    // The child process writes to this pipe if the program cannot be started. If it starts, the pipe is
    // closed automatically.
    int report[2];
    if (pipe2(report, O_CLOEXEC) != 0) return false;
    const pid_t child = fork();
    if (child == 0) {
        // Start the program from a second child process, and end the first one at once. The system then
        // cleans up after the program, so that this process need not wait for its end.
        if (fork() == 0) {
            setsid();
            execvp(arguments[0], arguments.data());
            const char failed = 1;
            [[maybe_unused]] const ssize_t ignored = write(report[1], &failed, 1);
        }
        _exit(0);
    }
    close(report[1]);
    char failed = 0;
    const bool started = child > 0 && read(report[0], &failed, 1) == 0;
    close(report[0]);
    if (child > 0) waitpid(child, nullptr, 0);
    return started;
}

std::optional<ProgramResult> RunProgram(const std::vector<std::string>& programAndArguments,
                                        const std::function<bool()>& goOn) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return std::nullopt;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    // Start the program in a process group of its own, so that its child processes can be stopped together
    // with it.
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP);
    const std::vector<char*> arguments = Arguments(programAndArguments);
    pid_t process = 0;
    const bool started =
        posix_spawnp(&process, arguments[0], &actions, &attributes, arguments.data(), environ) == 0;
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);

    std::optional<ProgramResult> result;
    if (started) result.emplace();
    int status = 0;
    // Read the output until the program ends. The end of the output is not enough: a program may close its
    // output earlier, or other programs that it has started may keep the output open.
    for (bool open = started, running = started; running;) {
        pollfd waiting{open ? ends[0] : -1, POLLIN, 0};
        if (poll(&waiting, 1, open ? 20 : 1) > 0) {
            char part[4096];
            const ssize_t count = read(ends[0], part, sizeof part);
            if (count > 0) result->output.append(part, static_cast<size_t>(count));
            open = count > 0;
        } else {
            running = waitpid(process, &status, WNOHANG) == 0;
            result->succeeded = !running && WIFEXITED(status) && WEXITSTATUS(status) == 0;
        }
        if (running && !goOn()) {
            kill(-process, SIGKILL);
            waitpid(process, nullptr, 0);
            result.emplace();
            break;
        }
    }
    close(ends[0]);
    return result;
}

bool MayStartDesktopProgram(const std::vector<std::string>& programAndArguments) {
    if (IsUserPresent()) return true;
    std::string line;
    for (const std::string& argument : programAndArguments) line += ' ' + argument;
    std::replace(line.begin(), line.end(), '\n', ' ');
    std::fprintf(stderr, "Not started, since nobody is there:%s\n", line.c_str());
    return false;
}

bool StartDesktopProgram(const std::vector<std::string>& programAndArguments) {
    return MayStartDesktopProgram(programAndArguments) && StartProgram(programAndArguments);
}

bool OpenWithDesktop(const std::string& addressOrFile) {
    return StartDesktopProgram({"xdg-open", addressOrFile});
}

DesktopOpening::DesktopOpening(const std::vector<std::string>& programAndArguments) {
    const std::vector<char*> arguments = Arguments(programAndArguments);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    // Start the command in a session of its own, so that it continues when this program ends.
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
    if (!MayStartDesktopProgram(programAndArguments) ||
        posix_spawnp(&process_, arguments[0], nullptr, &attributes, arguments.data(), environ) != 0)
        succeeded_ = false;
    posix_spawnattr_destroy(&attributes);
}

std::optional<bool> DesktopOpening::HasCommandSucceeded() {
    int status = 0;
    if (!succeeded_ && waitpid(process_, &status, WNOHANG) != 0)
        succeeded_ = WIFEXITED(status) && WEXITSTATUS(status) == 0;
    return succeeded_;
}

namespace {

volatile std::sig_atomic_t toldToEnd = 0;
void (*endHandlers[NSIG])(int) = {};

void HandleEndSignal(int signal) {
    toldToEnd = 1;
    endHandlers[signal](signal);
}

} // namespace

void WatchEndSignals() {
    for (const int signal : {SIGTERM, SIGINT}) {
        struct sigaction action {};
        sigaction(signal, nullptr, &action);
        if (action.sa_handler == SIG_DFL || action.sa_handler == SIG_IGN ||
            action.sa_handler == HandleEndSignal)
            continue;
        endHandlers[signal] = std::exchange(action.sa_handler, HandleEndSignal);
        sigaction(signal, &action, nullptr);
    }
}

bool IsEndRequested() {
    return toldToEnd;
}

namespace {

void (*suddenEndHandler)() = nullptr;
std::atomic<void (*)(const std::string&)> complaintHandler = nullptr;

/// Saves the user's work if a library calls exit(). exit() destroys thread_local objects first. So this
/// object is thread_local, and all other objects still exist when its destructor runs.
struct WatchOnExit {
    ~WatchOnExit() {
        if (suddenEndHandler) ExitImmediately(EXIT_FAILURE);
    }
};

} // namespace

void ExitImmediately(int exitCode) {
    // Remove the handler before calling it, because it may call ExitImmediately again.
    if (void (*handler)() = std::exchange(suddenEndHandler, nullptr)) handler();
    std::_Exit(exitCode);
}

void SetSuddenEndHandler(void (*handler)()) {
    [[maybe_unused]] static thread_local WatchOnExit watch;
    suddenEndHandler = handler;
}

void ReportProblem(const std::string& text) {
    if (const auto handler = complaintHandler.load())
        handler(text);
    else
        std::fprintf(stderr, "%s\n", text.c_str());
}

void SetProblemHandler(void (*handler)(const std::string& text)) {
    complaintHandler = handler;
}

namespace {

constexpr int fatalSignals[] = {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT};
void (*fatalHandler)(int) = nullptr;

void HandleFatalSignal(int signal) {
    // The handler is already removed (SA_RESETHAND), so a crash inside it ends the process.
    fatalHandler(signal);
    raise(signal);
}

} // namespace

void SetFatalSignalHandler(void (*handler)(int signal)) {
    // The handler needs its own stack, because the normal one may have overflowed.
    static std::array<char, 64 * 1024> stack;
    fatalHandler = handler;
    stack_t alternate{};
    alternate.ss_sp = stack.data();
    alternate.ss_size = stack.size();
    sigaltstack(&alternate, nullptr);
    struct sigaction action {};
    action.sa_handler = HandleFatalSignal;
    action.sa_flags = SA_ONSTACK | SA_RESETHAND;
    for (const int signal : fatalSignals) sigaction(signal, &action, nullptr);
}

} // namespace ambrel::platform
