/*
 * Lists printers and prints files by running the commands lpstat and lp. Run starts each one,
 * collects its output and waits for its end, so callers block until then.
 */
#include "platform/Printing.h"

#include <algorithm>
#include <fcntl.h>
#include <spawn.h>
#include <sstream>
#include <sys/wait.h>
#include <unistd.h>

extern char** environ;

namespace ambrel::platform {

namespace {

// The text is kept even when done is false, which also covers an exit code other than 0.
struct Answer {
    bool done = false;
    std::string text;
};

// Runs a program to its end and takes what it writes.
Answer Run(std::vector<std::string> command) {
    Answer answer;
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return answer;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);

    std::vector<char*> arguments;
    for (std::string& argument : command) arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    pid_t process = 0;
    const bool started =
        posix_spawnp(&process, arguments[0], &actions, nullptr, arguments.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    // While this process held the writing end open, read would never report the end of the output.
    close(ends[1]);
    char buffer[4096];
    for (ssize_t count; started && (count = read(ends[0], buffer, sizeof(buffer))) > 0;)
        answer.text.append(buffer, static_cast<size_t>(count));
    close(ends[0]);
    int status = 0;
    // Waits only after reading, because a program blocks when the pipe is full. Without a started
    // process there is nothing to wait for.
    answer.done =
        started && waitpid(process, &status, 0) == process && WIFEXITED(status) && WEXITSTATUS(status) == 0;
    return answer;
}

} // namespace

std::vector<std::string> Printers() {
    std::vector<std::string> printers;
    std::istringstream names(Run({"lpstat", "-e"}).text);
    for (std::string name; std::getline(names, name);)
        if (!name.empty()) printers.push_back(name);
    // "system default destination: name", in whatever language
    const std::string standard = Run({"env", "LC_ALL=C", "lpstat", "-d"}).text;
    const size_t colon = standard.find(": ");
    // From "system default destination: office" this takes "office". Without a default there is no
    // such name, and the order stays as lpstat gave it.
    if (colon != std::string::npos) {
        const std::string name = standard.substr(colon + 2, standard.find('\n') - colon - 2);
        std::stable_partition(printers.begin(), printers.end(),
                              [&](const std::string& printer) { return printer == name; });
    }
    return printers;
}

bool PrintFile(const std::string& file, const std::string& printer) {
    // The "--" keeps a file name that begins with a dash from being read as an option. Success
    // means that lp accepted the job, not that the pages are printed.
    return Run({"lp", "-d", printer, "-o", "fit-to-page", "--", file}).done;
}

} // namespace ambrel::platform
