#include "editor/shell/Help.h"

#include "editor/Editor.h"
#include "editor/shell/Playing.h"
#include "editor/windows/Windows.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/controls/Notifications.h"
#include "engine/gui/controls/RequesterClass.h"
#include "engine/host/Files.h"
#include "engine/host/Folders.h"
#include "engine/host/Registry.h"
#include "platform/Processes.h"

#include <algorithm>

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

bool OpenFile(const WString& name) {
    return FileExists(name) && platform::OpenWithDesktop(NativePath(name));
}

void TellWhereToDownload(const char* what) {
    DoRequester("Note", WString("You do not have the ") + what + " installed.\nYou can download it from " +
                            AddressOf(Site::Home) + ".");
}

constexpr char Tutorial[] = "TutorialFiles\\Main.vzn";

} // namespace

WString SupportPage() {
    return AddressOf(Site::Support);
}

void OpenHelp(HelpTopic topic) {
    const bool hotKeys = topic == HelpTopic::HotKeys;
    if (OpenFile(FindInstalled(hotKeys ? "Docs\\help\\uihotkeys.html" : "Docs\\help\\slTitle.html"))) return;
    PostNotification({.message = "Ambrel Media was unable to load the helpfile\nThe latest copy of the Help "
                                 "file can be\ndownloaded or viewed at\n" +
                                 AddressOf(Site::Support),
                      .buttons = "Ok",
                      .title = "Help not Found",
                      .width = 350,
                      .height = 150});
}

void OpenWebPage(WebPage page) {
    const auto open = [](Site site) { platform::OpenWithDesktop(AddressOf(site).ToUtf8()); };
    switch (page) {
    case WebPage::Site: open(Site::Home); break;
    case WebPage::Questions: open(Site::Questions); break;
    case WebPage::Forum: open(Site::Forum); break;
    case WebPage::Manual: OpenManual(); break;
    case WebPage::BugReport: SendBug(); break;
    case WebPage::None: break;
    }
}

void OpenManual() {
    const WString manual = FindInstalled("Docs\\Ambrel Manual.pdf");
    if (FileExists(manual))
        OpenFile(manual);
    else
        TellWhereToDownload("Manual");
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
