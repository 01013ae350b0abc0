#include "editor/shell/Help.h"

#include "editor/Editor.h"
#include "editor/shell/Playing.h"
#include "editor/windows/Windows.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"
#include "engine/host/settings/Registry.h"

#include <utility>

namespace ambrel {

namespace {

/// Returns a line of text with the address of a web site. Returns an empty text if the address is unknown.
WString LineWithAddress(const char* text, Site site) {
    const WString address = WebSiteAddress(site);
    return address.IsEmpty() ? WString() : WString("\n") + text + address;
}

void TellNotInstalled(const char* what) {
    DoRequester("Note", WString("You do not have the ") + what + " installed." +
                            LineWithAddress("You can download it from ", Site::Home));
}

/// Returns a message that says that the file or web page cannot be displayed. It contains the name, so that
/// the user can open it himself.
WString NothingShows(const WString& what) {
    return "No program was found that can show\n" + PlainTextToMarkup(what);
}

void TellHelpNotFound(const WString& file) {
    WString message =
        "Ambrel Media was unable to load the helpfile" +
        LineWithAddress("The latest copy of the Help file can be\ndownloaded or viewed at\n", Site::Support);
    if (FileExists(file)) message << "\n\n" << NothingShows(PathForDisplay(file));
    PostNotification(
        {.message = message, .buttons = "Ok", .title = "Help not Found", .width = 350, .height = 150});
}

constexpr char Tutorial[] = "TutorialFiles\\Main.vzn";

} // namespace

WString WebSiteAddress(Site site) {
    constexpr const char* settings[] = {"HomePage", "ForumPage", "SupportPage"};
    WString address;
    GetRegistryValue(settings[static_cast<int>(site)], address);
    return address;
}

void HelpPages::DoPendingWork(Requests& requests) {
    if (const auto topic = std::exchange(requests.help, HelpTopic::None); topic != HelpTopic::None)
        OpenHelp(topic);
    if (const auto page = std::exchange(requests.webPage, WebPage::None); page != WebPage::None)
        OpenWebPage(page);
    // An error within this time means that the browser could not be started. Later errors are ignored,
    // because the page was already displayed.
    constexpr auto longestSearch = std::chrono::seconds(20);
    std::erase_if(openings_, [longestSearch](Opening& opening) {
        const std::optional<bool> succeeded = opening.program.HasCommandSucceeded();
        if (succeeded == false && platform::Clock::Current().Now() - opening.start < longestSearch)
            opening.failed();
        return succeeded.has_value();
    });
}

void HelpPages::CallIfProgramFails(platform::DesktopOpening program, std::function<void()> failed) {
    openings_.push_back({std::move(program), platform::Clock::Current().Now(), std::move(failed)});
}

void HelpPages::Open(const std::string& addressOrFile, std::function<void()> failed) {
    CallIfProgramFails(platform::DesktopOpening(addressOrFile), std::move(failed));
}

void HelpPages::OpenHelp(HelpTopic topic) {
    const WString file = FindInstalledFile(topic == HelpTopic::HotKeys ? "Docs\\help\\uihotkeys.html"
                                                                       : "Docs\\help\\slTitle.html");
    if (!FileExists(file)) return TellHelpNotFound(file);
    Open(NativePath(file), [file] { TellHelpNotFound(file); });
}

void HelpPages::OpenManual() {
    const WString manual = FindInstalledFile("Docs\\Ambrel Manual.pdf");
    if (!FileExists(manual)) return TellNotInstalled("Manual");
    Open(NativePath(manual), [manual] {
        PostNotification({NothingShows(PathForDisplay(manual)), "Ok", "Note"});
    });
}

void HelpPages::OpenSite(const WString& address) {
    Open(address.ToUtf8(), [address] { PostNotification({NothingShows(address), "Ok", "Note"}); });
}

void HelpPages::OpenWebPage(WebPage page) {
    switch (page) {
    case WebPage::Site: OpenSite(WebSiteAddress(Site::Home)); break;
    case WebPage::Forum: OpenSite(WebSiteAddress(Site::Forum)); break;
    case WebPage::Manual: OpenManual(); break;
    case WebPage::BugReport: SendBug(*this); break;
    case WebPage::None: break;
    }
}

void StartTutorial(Editor& editor) {
    if (!FileExists(FindInstalledFile(Tutorial))) return TellNotInstalled("Tutorials");
    QueueDeferredCall([&editor] {
        PlayTutorial(editor);
        QueueDeferredCall([&editor] { CreatePresWindow(editor); });
    });
}

void PlayTutorial(Editor& editor) {
    editor.playing->PlayPresentationFile(FindInstalledFile(Tutorial));
}

void ShowAboutPresentation(Editor& editor) {
    editor.playing->PlayPresentationFile(FindInstalledFile("AboutWindow\\AboutWindow.vzn"));
}

} // namespace ambrel
