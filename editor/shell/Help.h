#pragma once

#include "editor/Requests.h"
#include "platform/Clock.h"
#include "platform/Processes.h"

#include <functional>
#include <vector>

namespace ambrel {

class Editor;

/// Opens the help, the manual and web pages. The files are in the program folder and are opened with the
/// desktop's default programs.
class HelpPages {
public:
    /// Opens the requested help pages, and shows a message if no program can display them. Called in each
    /// pass of the main loop.
    void DoPendingWork(Requests& requests);
    /// Calls `failed` if the program that displays a help page cannot be started, or ends with an error soon
    /// after its start.
    void CallIfProgramFails(platform::DesktopOpening program, std::function<void()> failed);

private:
    struct Opening {
        platform::DesktopOpening program;
        platform::Clock::Duration start;
        std::function<void()> failed;
    };
    void Open(const std::string& addressOrFile, std::function<void()> failed);
    void OpenHelp(HelpTopic topic);
    void OpenManual();
    void OpenSite(const WString& address);
    void OpenWebPage(WebPage page);

    std::vector<Opening> openings_;
};

/// Web sites of the editor's publisher.
enum class Site { Home, Forum, Support };
/// Returns the address of the web site from the shared settings. Returns an empty text if the publisher has
/// not set one.
WString WebSiteAddress(Site site);
/// Plays the tutorial. Called from the window for new presentations, which is shown again afterwards.
void StartTutorial(Editor& editor);
void PlayTutorial(Editor& editor);
void ShowAboutPresentation(Editor& editor);

} // namespace ambrel
