#include "editor/shell/Help.h"

#include "editor/Editor.h"
#include "editor/shell/Playing.h"
#include "editor/windows/Windows.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/controls/Notifications.h"
#include "engine/gui/controls/RequesterClass.h"
#include "engine/host/Files.h"
#include "engine/host/Folders.h"
#include "engine/host/Registry.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

/// Where the pages of the suite's makers are. Whoever distributes the suite gives the real addresses in the
/// shared settings.
enum class Site { Home, Questions, Forum, Support };
constexpr struct {
    Site site;
    const char* setting;
    const char* address;
} Sites[] = {
    {Site::Home, "HomePage", "https://ambrel.example.org/"},
    {Site::Questions, "QuestionsPage", "https://ambrel.example.org/faq.html"},
    {Site::Forum, "ForumPage", "https://ambrel.example.org/forum/"},
    {Site::Support, "SupportPage", "https://ambrel.example.org/support.html"},
};

WString AddressOf(Site site) {
    const auto& row = *std::ranges::find(Sites, site, [](const auto& entry) { return entry.site; });
    WString address = row.address;
    GetRegistryValue(row.setting, address);
    return address;
}

void TellWhereToDownload(const char* what) {
    DoRequester("Note", WString("You do not have the ") + what + " installed.\nYou can download it from " +
                            AddressOf(Site::Home) + ".");
}

/// Whoever has no program for it may find one himself.
WString NothingShows(const WString& what) {
    return "No program was found to show\n" + MarkupOfPlainText(what);
}

void TellHelpNotFound(const WString& file) {
    WString message = "Ambrel Media was unable to load the helpfile\nThe latest copy of the Help file can "
                      "be\ndownloaded or viewed at\n" +
                      AddressOf(Site::Support);
    if (FileExists(file)) message << "\n\n" << NothingShows(ShownPath(file));
    PostNotification(
        {.message = message, .buttons = "Ok", .title = "Help not Found", .width = 350, .height = 150});
}

constexpr char Tutorial[] = "TutorialFiles\\Main.vzn";

} // namespace

WString SupportPage() {
    return AddressOf(Site::Support);
}

void HelpPages::Serve(Requests& requests) {
    if (const auto topic = std::exchange(requests.help, HelpTopic::None); topic != HelpTopic::None)
        OpenHelp(topic);
    if (const auto page = std::exchange(requests.webPage, WebPage::None); page != WebPage::None)
        OpenWebPage(page);
    // A browser that ends later has shown something.
    constexpr auto longestSearch = std::chrono::seconds(20);
    std::erase_if(openings_, [longestSearch](Opening& opening) {
        const std::optional<bool> succeeded = opening.program.Succeeded();
        if (succeeded == false && platform::Clock::Current().Now() - opening.start < longestSearch)
            opening.failed();
        return succeeded.has_value();
    });
}

void HelpPages::Watch(platform::DesktopOpening program, std::function<void()> failed) {
    openings_.push_back({std::move(program), platform::Clock::Current().Now(), std::move(failed)});
}

void HelpPages::Open(const std::string& addressOrFile, std::function<void()> failed) {
    Watch(platform::DesktopOpening(addressOrFile), std::move(failed));
}

void HelpPages::OpenHelp(HelpTopic topic) {
    const WString file = FindInstalled(topic == HelpTopic::HotKeys ? "Docs\\help\\uihotkeys.html"
                                                                   : "Docs\\help\\slTitle.html");
    if (!FileExists(file)) return TellHelpNotFound(file);
    Open(NativePath(file), [file] { TellHelpNotFound(file); });
}

void HelpPages::OpenManual() {
    const WString manual = FindInstalled("Docs\\Ambrel Manual.pdf");
    if (!FileExists(manual)) return TellWhereToDownload("Manual");
    Open(NativePath(manual), [manual] { PostNotification({NothingShows(ShownPath(manual)), "Ok", "Note"}); });
}

void HelpPages::OpenSite(const WString& address) {
    Open(address.ToUtf8(), [address] { PostNotification({NothingShows(address), "Ok", "Note"}); });
}

void HelpPages::OpenWebPage(WebPage page) {
    switch (page) {
    case WebPage::Site: OpenSite(AddressOf(Site::Home)); break;
    case WebPage::Questions: OpenSite(AddressOf(Site::Questions)); break;
    case WebPage::Forum: OpenSite(AddressOf(Site::Forum)); break;
    case WebPage::Manual: OpenManual(); break;
    case WebPage::BugReport: SendBug(*this); break;
    case WebPage::None: break;
    }
}

void StartTutorial(Editor& editor) {
    if (!FileExists(FindInstalled(Tutorial))) return TellWhereToDownload("Tutorials");
    QueueDeferredCall([&editor] {
        PlayTutorial(editor);
        QueueDeferredCall([&editor] { CreatePresWindow(editor); });
    });
}

void PlayTutorial(Editor& editor) {
    editor.playing->PlayPresentationFile(FindInstalled(Tutorial));
}

void ShowAboutPresentation(Editor& editor) {
    editor.playing->PlayPresentationFile(FindInstalled("AboutWindow\\AboutWindow.vzn"));
}

} // namespace ambrel
