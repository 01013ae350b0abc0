// Takes the screenshots for the help pages, the manual and the tutorial from the running editor, and lists
// its hot keys. Needs no display.

#include "docs/pictures/HotKeys.h"
#include "docs/pictures/Photographer.h"
#include "editor/bars/ButtonBar.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/FontBar.h"
#include "editor/bars/ImageBar.h"
#include "editor/bars/MovementBar.h"
#include "editor/bars/PosBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/StateBar.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/TitleBar.h"
#include "editor/publish/Templates.h"
#include "editor/shell/ContextMenu.h"
#include "editor/shell/Desk.h"
#include "editor/windows/Windows.h"
#include "engine/actors/ButtonActor.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/host/files/Folders.h"
#include "platform/files/Paths.h"
#include "tests/support/OwnHome.h"

#include <filesystem>
#include <iostream>

void AddProgramResources();

namespace ambrel {
namespace {

class Session : Photographer {
public:
    Session(const std::string& folder, std::filesystem::path suite)
        : Photographer(folder), suite_(std::move(suite)) {}

    void Run() {
        Begin(Sample("show"));
        TakeTop("storyboard", 300);
        editor().prefs.showCreateWin = true;
        PhotographDuring("begin", [this] { CreatePresWindow(editor()); });
        editor().prefs.showCreateWin = false;
        // Set the file name that is visible in the next screenshot. The file does not exist.
        editor().files->currentFileName = platform::StoredPath("/home/anna/Presentations/show.vzn");
        PhotographDuring("publish", Command(MenuCommand::PublishSingleFile));
        PhotographDuring("preferences", Command(MenuCommand::Preferences));
        FirstSteps();
        TheLake();
        TheShow();
        TheTemplates();
    }

private:
    WString Sample(const char* name) const {
        return platform::StoredPath((suite_ / "samples" / name).string() + ".vzn");
    }
    std::function<void()> Command(MenuCommand command) {
        return [this, command] { QueueMenuCommand(editor(), command); };
    }
    /// Saves a screenshot of the upper part of the window.
    void TakeTop(const std::string& name, double height = 790) { Take(name, {0, 0, 1044, height}); }
    void TakePage(const std::string& name, Page page, const PropertyBar& bar, double width = 760) {
        editor().bars->OpenPage(page);
        Pass();
        Take(name, {0, bar.ScreenY(), width, bar.GetHeight()});
    }

    platform::Point PointOfPath(int point) {
        const Vector3 at = editor().selection->Current().GetStepPath()->GetPosition(point);
        return OnScreen(at.x, at.y);
    }

    /// Follows the steps of the help page "First steps".
    void FirstSteps() {
        QueueMenuCommand(editor(), MenuCommand::AddBlankScene);
        Pass();
        editor().currentChapter->backgroundColour = Colour(31, 59, 106);
        vscreen.GetScreen()->SetBackgroundColour(editor().currentChapter->backgroundColour);

        editor().objectBar->TextButtonHit();
        Pass();
        TakeTop("first-text", 620);
        for (const char16_t letter : std::u16string_view(u"Good morning")) TypeCharacter(letter);
        Click(OnScreen(40, 560));

        editor().bars->OpenPage(Page::Path);
        Pass(60);
        Drag(PointOfPath(2), OnScreen(440, 140));
        Drag(PointOfPath(1), OnScreen(300, 480));
        TypeCharacter(u's');
        Drag(PointOfPath(2), OnScreen(290, 260));
        editor().selection->Current().GetStepPath()->SetPathTime(3);
        editor().bars->movement->ShowValues();
        TakeTop("first-path");

        editor().objectBar->ControlButtonHit(ActorTypeCode::Button);
        Pass(60);
        Drag(MiddleOf(*editor().selection->Current().Object()), OnScreen(660, 480));
        editor().bars->OpenPage(Page::Actions);
        auto& actor = static_cast<ButtonActor&>(*editor().selection->CurrentActor());
        ButtonStateAppearance look = actor.GetStateAppearance(0);
        look.text = "End";
        actor.SetStateAppearance(0, look);
        actor.Programs().GetProgram(event::LeftDown).AddCommand(command::EndPresentation);
        editor().bars->commands->SetEvent(CommandsBar::Mouse);
        editor().bars->commands->SetEditCommand(0);
        TakeTop("first-action");
    }

    /// Takes a screenshot of the editor in which the areas of its window are named.
    void NameTheAreas() {
        const PropertyBar& page = *editor().bars->movement;
        editor().bars->OpenPage(Page::Path);
        Pass(60);
        const double pageTop = page.ScreenY(), pageBottom = pageTop + page.GetHeight();
        TakeWithNames("areas", {0, 0, 1044, 620},
                      {{"Menus", {0, 0, 450, 24}, -106},
                       {"Tool buttons", {0, 24, 640, 24}, -106},
                       {"New actors", {0, 48, 204, 47}, -106},
                       {"Pages of the selected actor", {214, 48, 360, 47}, 585},
                       {"Open page", {0, pageTop, 760, page.GetHeight()}, -106},
                       {"Scene", {116, pageBottom + 6, 812, 610 - pageBottom}, -106}});
        editor().bars->TogglePage(Page::Path);
        Pass(60);
    }

    void TheLake() {
        Open(Sample("lake"));
        editor().scenes->EditChapter(editor().presentation->Scenes()[0].get());
        Pass();
        Select(u"balloon");
        editor().selection->EditActorPathClicked(3, 0);
        TakeTop("actor");
        NameTheAreas();
        editor().view->SetOffset({0, 70, 0}); // moves the balloon nearer to the bars
        editor().desk->UpdateView();
        editor().selection->SetSelectBox();
        Take("tour-window", {0, 0, 700, 340});
        editor().desk->CentreScene();
        Take("bars", {0, 48, 760, 47});
        Take("tour-insert", {0, 48, 204, 47});
        TakePage("page-path", Page::Path, *editor().bars->movement);
        TakePage("page-embellish", Page::Embellish, *editor().bars->state);
        TakePage("page-size", Page::Size, *editor().bars->position);
        TakePage("page-image", Page::Image, *editor().bars->image);
        editor().selection->SelectAllActors();
        editor().bars->OpenPage(Page::TimeLine);
        TakeTop("page-timeline", 560);
        Select(u"balloon");
        PhotographDuring("context-menu",
                         [this] { QueueDeferredCall([this] { ShowContextMenu(editor(), 3); }); });
        PhotographDuring("scene-properties", Command(MenuCommand::ShowSceneProperties));
        PhotographDuring("actor-properties", Command(MenuCommand::ShowActorProperties));
        editor().selection->ResetEditActors();
        Select(u"On to the evening");
        editor().bars->OpenPage(Page::Actions);
        editor().bars->commands->SetEvent(CommandsBar::Mouse);
        editor().bars->commands->SetEditCommand(0);
        editor().desk->ScrollScene(editor().desk->SceneScrollPosition().x, 0); // the button is at the bottom
        TakeTop("actions");
        Take("tour-actions", {0, 95, 700, 190});
        TakePage("page-states", Page::States, *editor().bars->button);
        Select(u"Title");
        TakePage("page-font", Page::Font, *editor().bars->font, 900);
        PathAlone();
    }

    /// Takes a screenshot of a path without its actor. The tutorial shows this screenshot and moves a balloon
    /// along the path.
    void PathAlone() {
        const VisionChapter& scene = *editor().currentChapter;
        scene.FindActorByName(u"balloon-far")->FirstObject()->Hide();
        Select(u"balloon").FirstObject()->Hide();
        StepPath& path = *editor().selection->Current().GetStepPath();
        path.SetPositionRange(path.GetLastPointIndex() - 1, path.GetLastPointIndex(),
                              {680, 170, COORD_UNSET});
        editor().selection->EditActorPathClicked(1, 0);
        editor().selection->Current().Object()->Hide();
        editor().desk->HideGUI(Desk::KeepPathView);
        Pass();
        const platform::Point corner = OnScreen(60, 130);
        Take("tour-path", {double(corner.x), double(corner.y), 660, 380});
        editor().desk->ReshowGUI();
    }

    void TheShow() {
        Open(Sample("show"));
        editor().scenes->EditChapter(editor().presentation->Scenes()[2].get());
        Select(u"Film");
        editor().bars->OpenPage(Page::Media);
        TakeTop("film");
    }

    void TheTemplates() {
        const std::vector<WString> templates = FindTemplates();
        Open(templates.at(0));
        for (size_t i = 1; i < templates.size(); ++i) editor().files->Merge(templates[i]);
        editor().scenes->EnterEditChapterView();
        Pass(60);
        Take("templates", {10, 48, 850, 135});
    }

    const std::filesystem::path suite_;
};

} // namespace
} // namespace ambrel

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "expected: the folder for the pictures, and the suite\n";
        return 2;
    }
    const std::filesystem::path folder = std::filesystem::absolute(arguments[1]);
    const std::filesystem::path suite = std::filesystem::absolute(arguments[2]);
    // Use separate settings, so that the user's own ones neither appear in the pictures nor change.
    const ambrel::OwnHome home;
    try {
        AddProgramResources();
        ambrel::ProgramFolders().runPath = ambrel::platform::StoredPath(suite.string() + "/");
        ambrel::ProgramFolders().pluginFolder = ambrel::platform::StoredPath(suite.string() + "/PlugIns/");
        ambrel::Session(folder, suite).Run();
        ambrel::WriteHotKeys(folder / "hot-keys.md");
    } catch (const std::exception& error) {
        std::cerr << "pictures: " << error.what() << '\n';
        return 1;
    }
}
