#pragma once

#include "editor/Requests.h"
#include "platform/Clock.h"
#include "platform/Processes.h"

#include <functional>
#include <vector>

namespace ambrel {

class Editor;

/// Opens the help, the manual and web pages in the browser or another program of the desktop.
class HelpPages {
public:
    /// Opens the help pages that the user has requested. Must be called in each pass of the main loop.
    void DoPendingWork(Requests& requests);
    /// Calls `failed` if the program that displays a help page cannot be started, or soon ends with an error.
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

/// Web sites of the company that publishes the editor.
enum class Site { Home, Forum, Support };
/// Returns the address of a web site. It is a setting. If there is none, returns an empty text.
WString WebSiteAddress(Site site);
/// Plays the tutorial. Afterwards, shows the window for new presentations again.
void StartTutorial(Editor& editor);
void PlayTutorial(Editor& editor);
void ShowAboutPresentation(Editor& editor);

} // namespace ambrel
