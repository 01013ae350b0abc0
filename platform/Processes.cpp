#include "platform/Processes.h"

#include "platform/Paths.h"

#include <array>
#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <unistd.h>

namespace ambrel::platform {

NamedLock::NamedLock(std::string_view name) {
    const std::string path = NativePath(UserFolder()) + std::string(name) + ".lock";
    file_ = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // Without a lock file every start counts as the first.
    existedBefore_ = file_ >= 0 && flock(file_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}

NamedLock::~NamedLock() {
    if (file_ >= 0) close(file_);
}

bool StartProgram(const std::vector<std::string>& programAndArguments) {
    std::vector<char*> arguments;
    for (const std::string& argument : programAndArguments)
        arguments.push_back(const_cast<char*>(argument.c_str()));
    arguments.push_back(nullptr);
    if (!arguments[0]) return false;

    // The pipe closes by itself when the program starts; otherwise it brings the reason.
    int report[2];
    if (pipe2(report, O_CLOEXEC) != 0) return false;
    const pid_t child = fork();
    if (child == 0) {
        // A grandchild belongs to nobody, so that no one has to wait for its end.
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

bool OpenWithDesktop(const std::string& addressOrFile) {
    return StartProgram({"xdg-open", addressOrFile});
}

namespace {

constexpr int fatalSignals[] = {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT};
void (*fatalHandler)(int) = nullptr;

void HandleFatalSignal(int signal) {
    // The handler is gone by now, so a fault inside it, or the signal raised again, ends the process.
    fatalHandler(signal);
    raise(signal);
}

} // namespace

void OnFatalSignal(void (*handler)(int signal)) {
    static std::array<char, 64 * 1024> stack; // the process's own may be what overflowed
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
