#pragma once

#include "editor/Requests.h"
#include "platform/Clock.h"
#include "platform/Processes.h"

#include <functional>
#include <vector>

namespace ambrel {

class Editor;

/// Shows the help, the manual and the pages of the suite's makers. The files lie beside the programs and open
/// in the browser and the other programs that the user's desktop has for them.
class HelpPages {
public:
    /// In each pass: opens what is asked for, and tells when no program can show it.
    void Serve(Requests& requests);
    /// Tells by `failed` when the program ends soon without success.
    void Watch(platform::DesktopOpening program, std::function<void()> failed);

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

/// Pages of the suite's makers.
enum class Site { Home, Forum, Support };
/// Empty unless whoever distributes the suite has given it in the shared settings.
WString AddressOf(Site site);
/// From the chooser for new presentations, which comes back afterwards.
void StartTutorial(Editor& editor);
void PlayTutorial(Editor& editor);
void ShowAboutPresentation(Editor& editor);

} // namespace ambrel
