#include "players/common/FileBox.h"

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/FileWindow.h"
#include "engine/host/settings/HostProfile.h"
#include "platform/Processes.h"
#include "platform/desktop/Desktop.h"

#include <cstring>
#include <iostream>
#include <sstream>

namespace ambrel {

namespace {

constexpr char BoxWord[] = "--choose-a-file";
enum Word { Program, Box, Kind, Title, Folder, Name, Multiple, Filter, FirstFilter };

std::string Joined(const std::vector<std::string>& parts) {
    std::string text;
    for (const std::string& part : parts) text += part + ';';
    return text;
}

std::vector<std::string> Taken(const std::string& text, char separator) {
    std::istringstream in(text);
    std::vector<std::string> parts;
    for (std::string part; std::getline(in, part, separator);) parts.push_back(part);
    return parts;
}

/// Deletes released objects and runs deferred calls in each pass of the main loop while the file dialog is
/// open. Ends the dialog when the user closes its window.
class BoxPass : public ClientHandler {
public:
    BoxPass() { SetClientHandler(this); }
    ~BoxPass() override { SetClientHandler(nullptr); }
    bool RunMainLoopPass() override {
        DeleteQueuedObjects();
        RunDeferredCalls();
        return !CloseRequested;
    }
};

} // namespace

platform::FileAnswer ShowOwnFileDialog(const platform::FileQuestion& question) {
    if (vscreen.GetScreenWidth() >= FileWindow::Width && vscreen.GetScreenHeight() >= FileWindow::Height)
        return AskForFile(question);
    std::vector<std::string> words{"/proc/self/exe",
                                   BoxWord,
                                   std::to_string(static_cast<int>(question.kind)),
                                   question.title,
                                   question.folder,
                                   question.name,
                                   std::to_string(question.multiple),
                                   std::to_string(question.filter)};
    for (const platform::FileFilter& filter : question.filters) {
        words.push_back(filter.name);
        words.push_back(Joined(filter.patterns));
    }
    const auto result = platform::RunProgram(words, [] {
        platform::Desktop::Current().RedrawWhileWaiting();
        return !platform::IsEndRequested();
    });
    if (!result || !result->succeeded) return {};
    platform::FileAnswer answer{.names = Taken(result->output, '\n')};
    if (answer.names.empty()) return answer;
    answer.filter = std::stoi(answer.names.front());
    answer.names.erase(answer.names.begin());
    return answer;
}

std::optional<int> RunAsFileDialog(int count, char** words) {
    if (count < FirstFilter || std::strcmp(words[Box], BoxWord) != 0) return std::nullopt;
    platform::FileQuestion question{.kind = static_cast<platform::FileQuestion::Kind>(std::stoi(words[Kind])),
                                    .title = words[Title],
                                    .folder = words[Folder],
                                    .name = words[Name],
                                    .filter = std::stoi(words[Filter]),
                                    .multiple = std::stoi(words[Multiple]) != 0};
    for (int i = FirstFilter; i + 1 < count; i += 2)
        question.filters.push_back({words[i], Taken(words[i + 1], ';')});

    // Do not save the position of this window. Otherwise, the program's normal window would open there next
    // time.
    static HostProfile profile = Host();
    profile.windowSettings = nullptr;
    SetHostProfile(profile);
    const BoxPass pass;
    // This value normally means that a presentation is playing. Without it, the user could not close the
    // window while the dialog is open.
    playback.playing = 1;
    vscreen.Initialise();
    VeltroTimer::StartGlobalTimer(60);
    DisplaySettings settings;
    settings.mode = ScreenMode::Windowed;
    settings.modeWidth = static_cast<int>(FileWindow::Width);
    settings.modeHeight = static_cast<int>(FileWindow::Height - FileWindow::TitleHeight);
    const Screen* screen = vscreen.OpenScreen(settings);
    if (!screen) return EXIT_FAILURE;
    screen->Window()->SetTitle(question.title);
    InitialiseControls();
    const platform::FileAnswer answer = GuiPtr<FileWindow>(new FileWindow(question, true))->Ask();
    if (!answer.names.empty()) std::cout << answer.filter << '\n';
    for (const std::string& name : answer.names) std::cout << name << '\n';
    std::cout.flush();
    return EXIT_SUCCESS;
}

} // namespace ambrel
