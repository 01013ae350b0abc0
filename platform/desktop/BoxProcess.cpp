#include "platform/desktop/BoxProcess.h"

#include "platform/Clock.h"
#include "platform/Processes.h"

#include <SDL.h>
#include <array>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <string>
#include <sys/prctl.h>
#include <unistd.h>
#include <vector>

namespace ambrel::platform {

namespace {

// Command line for showing a message box: the program starts itself a second time with these arguments.
// Published presentations come without any other program that could show the box.
constexpr const char* ThisProgram = "/proc/self/exe";
constexpr const char* BoxWord = "--show-a-box-of";
constexpr const char* Leaving = "nobody";
constexpr const char* Staying = "its-parent";
enum Word { Program, Box, Owner, Kind, EnterButton, EscapeButton, Title, Text, FirstButton };

/// Breaks long lines between words, because SDL would make the message box wider than the monitor.
std::string BreakLongLines(std::string text) {
    constexpr size_t Longest = 90;
    size_t start = 0, blank = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\n') start = i + 1;
        if (text[i] == ' ') blank = i;
        if (i < start + Longest || blank <= start) continue;
        text[blank] = '\n';
        start = blank + 1;
    }
    return text;
}

int Show(int count, char** words) {
    constexpr Uint32 kinds[] = {SDL_MESSAGEBOX_INFORMATION, SDL_MESSAGEBOX_WARNING, SDL_MESSAGEBOX_ERROR};
    std::vector<SDL_MessageBoxButtonData> buttons;
    // SDL needs a button for the Escape key. If no button means "cancel", add one.
    const int last = count - FirstButton - 1;
    int escape = last == 0 ? 0 : std::atoi(words[EscapeButton]);
    for (int i = 0; i <= last && escape < 0; ++i)
        if (std::strcmp(words[FirstButton + i], "Cancel") == 0) escape = i;
    if (escape < 0)
        buttons.push_back({SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT, Dialogs::Cancelled, "Cancel"});
    // SDL shows the buttons from left to right. Add them in reverse order, so that the first one is at the
    // right.
    for (int i = last; i >= 0; --i) {
        Uint32 flags = i == std::atoi(words[EnterButton]) ? SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT : 0;
        if (i == escape) flags |= SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT;
        buttons.push_back({flags, i, words[FirstButton + i]});
    }
    const std::string text = BreakLongLines(words[Text]);
    const SDL_MessageBoxData box{kinds[std::atoi(words[Kind])],    nullptr,        words[Title], text.c_str(),
                                 static_cast<int>(buttons.size()), buttons.data(), nullptr};
    int answer = Dialogs::Cancelled;
    if (SDL_ShowMessageBox(&box, &answer) != 0) return EXIT_FAILURE;
    // If the user has closed the message box with its close button, return the escape button that the
    // question names. If it names none, return Dialogs::Cancelled.
    if (answer == Dialogs::Cancelled) answer = std::atoi(words[EscapeButton]);
    std::printf("%d\n", answer);
    std::fflush(stdout);
    return EXIT_SUCCESS;
}

/// If this process was only started to show a message box, shows it and ends the process. Runs before main(),
/// so that the rest of the program is not initialised.
[[gnu::constructor]] void ServeAsBox(int count, char** words, char**) {
    if (count <= Box || std::strcmp(words[Box], BoxWord) != 0) return;
    // Do not continue as an ordinary start: the same message would start the program again, without end.
    if (count <= FirstButton) _exit(EXIT_FAILURE);
    if (std::strcmp(words[Owner], Staying) == 0) {
        // On SIGTERM, end the whole process group, because SDL shows the box in a child process, which must
        // end, too.
        std::signal(SIGTERM, [](int) { kill(0, SIGKILL); });
        prctl(PR_SET_PDEATHSIG, SIGTERM);
    }
    _exit(Show(count, words));
}

} // namespace

std::optional<int> ShowMessageBox(const Question& question, const std::function<bool()>& goOn) {
    std::vector<std::string> words(FirstButton);
    words[Program] = ThisProgram;
    words[Box] = BoxWord;
    words[Owner] = Staying;
    words[Kind] = std::to_string(static_cast<int>(question.kind));
    words[EnterButton] = std::to_string(question.enterButton);
    words[EscapeButton] = std::to_string(question.escapeButton.value_or(Dialogs::Cancelled));
    words[Title] = question.title;
    words[Text] = question.text;
    words.insert(words.end(), question.buttons.begin(), question.buttons.end());
    bool closed = false;
    const Clock& clock = Clock::Current();
    const Clock::Duration opened = clock.Now();
    const auto result = RunProgram(words, [&] {
        const bool abandoned = question.patience.count() > 0 && clock.Now() - opened >= question.patience;
        if (abandoned) ReportProblem("Nobody has answered \"" + question.title + "\": " + question.text);
        return !(closed = abandoned || !goOn());
    });
    if (closed) return Dialogs::Cancelled;
    if (!result || !result->succeeded) return std::nullopt;
    return std::atoi(result->output.c_str());
}

void ShowBoxAfterCrash(const char* title, const char* text) {
    std::array<const char*, FirstButton + 2> words{ThisProgram, BoxWord, Leaving, "2", "0",
                                                   "-1",        title,   text,    "OK"};
    // After vfork, the new process may only make system calls until it starts the program.
    if (vfork() != 0) return;
    setsid();
    sigset_t none;
    sigemptyset(&none);
    sigprocmask(SIG_SETMASK, &none, nullptr);
    // Replace the output that was inherited from the parent process. Otherwise, a program that reads this
    // output to its end would wait until the user closes the box.
    const int nothing = open("/dev/null", O_RDWR);
    for (const int file : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO}) dup2(nothing, file);
    execve(ThisProgram, const_cast<char**>(words.data()), environ);
    _exit(EXIT_FAILURE);
}

void ShowLastMessage(const std::string& title, const std::string& text) {
    const Question words{Question::Kind::Error, title, text};
    if (!IsUserPresent() || !ShowMessageBox(words, [] { return !IsEndRequested(); }))
        MakeUnattendedDialogs()->Ask(words);
}

} // namespace ambrel::platform
