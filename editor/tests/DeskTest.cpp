#include "editor/shell/Desk.h"

#include "editor/bars/CommandsBar.h"
#include "editor/bars/MiniBar.h"
#include "editor/bars/PosBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/storyboard/CanvasChange.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Playing.h"
#include "editor/shell/TextEditing.h"
#include "editor/tests/EditorTest.h"
#include "editor/windows/Windows.h"
#include "engine/actors/TextActor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/controls/FieldOrder.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/host/ScopedValue.h"
#include "tests/support/TestFilm.h"

namespace ambrel {
namespace {

class DeskTest : public EditorTest {
protected:
    DeskTest() {
        Start();
        EditNewScene(u"Scene");
        editor().selection->EditActor(&AddButton({100, 100, 80, 40}));
        Pass(); // bars get their height in this pass
    }
    Desk& desk() { return *editor().desk; }
    /// Waits until the scene has moved. It does not move while a double click is still possible.
    void WaitForScene() {
        clock.Advance(std::chrono::seconds(1));
        Pass();
    }
    std::vector<const GObject*> Visible() {
        std::vector<const GObject*> visible;
        for (const GuiRef<>& bar : desk().barList)
            if (bar->IsVisible()) visible.push_back(bar.Get());
        return visible;
    }
};

TEST_F(DeskTest, HiddenBarsAreShownAgain) {
    editor().bars->OpenPage(Page::Size);
    const auto before = Visible();
    EXPECT_THAT(before, testing::Contains(editor().bars->position.get()));
    desk().HideGUI(Desk::KeepPathView | Desk::KeepSizeBoxes);
    EXPECT_THAT(Visible(), testing::IsEmpty());
    EXPECT_TRUE(editor().pathView->IsVisible());
    desk().HideGUI(); // hides the path, too, as while playing
    EXPECT_FALSE(editor().pathView->IsVisible());
    desk().ReshowGUI();
    EXPECT_EQ(Visible(), before);
    EXPECT_TRUE(editor().pathView->IsVisible());

    editor().bars->position->Hide();
    desk().ReshowGUI();
    EXPECT_FALSE(editor().bars->position->IsVisible()) << "the author has closed this bar in the meantime";

    desk().ToggleToolBars();
    editor().scenes->EnterEditChapterView();
    EXPECT_TRUE(editor().titleBar->IsVisible() && editor().toolButtonsBar->IsVisible());
}

TEST_F(DeskTest, TheSceneMovesDownIfABarWouldCoverIt) {
    const auto top = [this] { return -editor().view->GetOffset().y; };
    WaitForScene();
    const double before = top();
    Click(OnScreen(10, 300));
    editor().bars->OpenPage(Page::Actions);
    Pass();
    EXPECT_EQ(top(), before) << "otherwise, the second click of a double click would miss";
    WaitForScene();
    const double height = editor().bars->commands->GetHeight();
    EXPECT_EQ(top(), before + height);

    editor().currentChapter->endRule = EndRule::AtOnce;
    editor().playing->Preview();
    Pass();
    EXPECT_EQ(top(), before + height);
    desk().HideGUI();
    Pass();
    EXPECT_EQ(top(), before + height);
    desk().ReshowGUI();
    Pass();
    EXPECT_EQ(top(), before + height);
    editor().scenes->EnterEditChapterView();
    editor().scenes->EnterEditActorView();
    Pass();
    EXPECT_EQ(top(), before) << "the page is closed";

    editor().desk->ScrollScene(0, -200);
    const double free = top();
    editor().bars->OpenPage(Page::Actions);
    WaitForScene();
    EXPECT_EQ(top(), free) << "the bar does not cover the scene";
}

TEST_F(DeskTest, ASceneCentredBelowAPageMovesUpWhenThePageCloses) {
    const auto top = [this] { return -editor().view->GetOffset().y; };
    for (const double zoom : {0.5, 1., 2.}) {
        desk().ZoomTo(zoom);
        desk().CentreScene();
        const double centred = top();
        editor().bars->OpenPage(Page::Actions);
        desk().CentreScene();
        EXPECT_GE(top(), centred);
        editor().bars->TogglePage(Page::Actions);
        WaitForScene();
        EXPECT_EQ(top(), centred) << zoom;
    }
}

TEST_F(DeskTest, TheSceneDoesNotMoveWhenTheTimeLineChangesItsHeight) {
    const auto top = [this] { return -editor().view->GetOffset().y; };
    WaitForScene();
    const double before = top();
    editor().actors->AddActor(ActorTypeCode::Text, "Text Actor");
    editor().selection->SelectAllActors();
    editor().bars->OpenPage(Page::TimeLine);
    WaitForScene();
    const double opened = top();
    EXPECT_GT(opened, before);
    const int margin = editor().view->GetTopMargin();
    editor().selection->SelectNoActors();
    WaitForScene();
    ASSERT_LT(editor().view->GetTopMargin(), margin);
    EXPECT_EQ(top(), opened);
    editor().bars->TogglePage(Page::TimeLine);
    WaitForScene();
    EXPECT_EQ(top(), before);
}

TEST_F(DeskTest, ObjectsArePlacedBelowBarsThatWouldCoverThem) {
    for (const GuiRef<>& bar : desk().barList) bar->Hide();
    EXPECT_EQ(desk().SnapToVisibleObjects(300, 100, 0, 20), 0);
    editor().titleBar->Show();
    const double bottom = editor().titleBar->GetY() + editor().titleBar->GetHeight();
    EXPECT_EQ(desk().SnapToVisibleObjects(300, 100, 0, 20), bottom);

    // The insertion bar covers only the left side of the window.
    GObject& bar = *editor().objectBar;
    bar.Show();
    editor().titleBar->Hide();
    EXPECT_EQ(desk().SnapToVisibleObjects(bar.GetWidth() + 10, 100, 0, 20), 0);
    EXPECT_EQ(desk().SnapToVisibleObjects(bar.GetWidth(), 100, 0, 60), bar.GetY() + bar.GetHeight());
}

TEST_F(DeskTest, TheListOfActorsShowsTheEditedScene) {
    desk().MakeActorListview();
    ListViewObject& list = editor().toolButtonsBar->ActorList().GetList();
    EXPECT_EQ(list.GetRowCount(), 1);
    EXPECT_TRUE(editor().titleBar->IsEntryAvailable(MenuCommand::ShowActorProperties));
    EditNewScene(u"Empty");
    desk().MakeActorListview();
    EXPECT_EQ(list.GetRowCount(), 0);
    EXPECT_FALSE(editor().titleBar->IsEntryAvailable(MenuCommand::ShowActorProperties));
}

TEST_F(DeskTest, ADroppedPictureIsPlacedAtTheMouse) {
    editor().prefs.useGrid = false;
    editor().view->SetOffset({-30, -60, 0});
    Bitmap picture;
    ASSERT_TRUE(picture.Create({.width = 100, .height = 50}));
    WString name = folder + "boat.png";
    ASSERT_TRUE(picture.Save(name));

    platform::Event drop;
    drop.kind = platform::EventKind::Drop;
    drop.position = {430, 360};
    drop.names = {native + "/boat.png"};
    desktop.Script(drop);
    Pass();
    const Actor& actor = *editor().selection->CurrentActor();
    EXPECT_EQ(actor.TypeCode(), ActorTypeCode::Image);
    EXPECT_EQ(actor.FirstObject()->GetX(), 400 - 50);
    EXPECT_EQ(actor.FirstObject()->GetY(), 300 - 25);

    drop.names.push_back(native + "/Old bridge.png");
    ASSERT_TRUE(picture.Save(name = folder + "Old bridge.png"));
    desktop.Script(drop);
    Pass();
    const Actor& second = *editor().selection->CurrentActor();
    EXPECT_EQ(second.Name(), u"Old bridge");
    EXPECT_EQ(second.FirstObject()->GetX(), 400 - 50 + 20) << "the pictures must not hide each other";
    EXPECT_EQ(second.FirstObject()->GetY(), 300 - 25 + 20);

    const int count = editor().currentChapter->GetActorCount();
    desktop.Script(drop);
    Answer(platform::key::Escape);
    DoRequester("Question", "What is dropped now changes nothing.");
    EXPECT_EQ(editor().currentChapter->GetActorCount(), count);
}

TEST_F(DeskTest, NewTextsAndButtonsDoNotCoverEachOther) {
    const auto fromMiddle = [this](ActorTypeCode kind, const WString& content) {
        const double x = editor().actors->AddActor(kind, content)->FirstPath()->GetPosition(1).x;
        return std::abs(x - editor().presentation->CanvasWidth() / 2.0);
    };
    EXPECT_LT(fromMiddle(ActorTypeCode::Image, MakePicture()), 1);
    EXPECT_LT(fromMiddle(ActorTypeCode::Text, "Text Actor"), 1);
    EXPECT_GT(fromMiddle(ActorTypeCode::Text, "Text Actor"), 9);
}

TEST_F(DeskTest, APhotographIsScaledToFitTheCanvas) {
    editor().prefs.useGrid = false;
    Bitmap photograph;
    ASSERT_TRUE(photograph.Create({.width = 1200, .height = 1600}));
    WString name = folder + "garden.png";
    ASSERT_TRUE(photograph.Save(name));
    const auto place = [](const Actor& actor) {
        const Rect& place = actor.FirstObject()->GetPlacement();
        return Rect(place.x, place.y, place.width, place.height);
    };
    EXPECT_EQ(place(*editor().actors->AddActor(ActorTypeCode::Image, name)), Rect(175, 0, 450, 600));
    editor().bars->mini->ExecuteMenuEntry(18);
    EXPECT_EQ(place(*editor().selection->CurrentActor()), Rect(-200, -500, 1200, 1600)) << "Original Size";

    platform::Event drop;
    drop.kind = platform::EventKind::Drop;
    drop.position = OnScreen(790, 500);
    drop.names = {native + "/garden.png", native + "/garden.png"};
    desktop.Script(drop);
    Pass();
    const auto& actors = editor().currentChapter->Actors();
    EXPECT_EQ(place(*actors[actors.size() - 2]), Rect(350, 0, 450, 600))
        << "the picture lies completely on the canvas";
    EXPECT_EQ(place(*actors.back()), Rect(370, 20, 450, 600)) << "the pictures must not hide each other";
}

TEST_F(DeskTest, EachPictureOrFilmDroppedBesideTheThumbnailsGetsItsOwnScene) {
    // Although this setting normally opens a window for each new scene, dropping files must not open it.
    SetRegistryValue("ShowScenePropOnCreate", "true");
    MakePicture("a.bmp");
    fixture::TestFilm::Write(native + "/b.mkv", {.width = 40});
    const auto& scenes = editor().presentation->Scenes();
    editor().scenes->EnterEditChapterView();
    platform::Event drop;
    drop.kind = platform::EventKind::Drop;
    drop.position = {600, 500};
    drop.names = {native + "/a.bmp", native + "/b.mkv"};
    desktop.Script(drop);
    Pass();
    ASSERT_EQ(scenes.size(), 3u);
    EXPECT_EQ(editor().viewMode, ViewMode::Storyboard);
    EXPECT_EQ(scenes[1]->GetName(), "a");
    EXPECT_EQ(scenes[2]->GetName(), "b");
    for (const int added : {1, 2}) {
        ASSERT_EQ(scenes[added]->GetActorCount(), 1);
        EXPECT_EQ(scenes[added]->GetFirstActor()->FirstPath()->GetSize(1).x, 40);
    }
    editor().undo->Undo();
    EXPECT_EQ(scenes.size(), 1u) << "all dropped files are one undo step";
    EXPECT_EQ(editor().viewMode, ViewMode::Storyboard);
    editor().undo->Redo();
    ASSERT_EQ(scenes.size(), 3u);
    EXPECT_EQ(scenes[2]->GetActorCount(), 1);

    // Files that are dropped on the thumbnail of a scene are all added to this scene.
    drop.position = MiddleOf(*editor().storyboard->FindOrCreateThumbnail(scenes[0].get())->Picture());
    const int before = scenes[0]->GetActorCount();
    desktop.Script(drop);
    Pass();
    EXPECT_EQ(scenes[0]->GetActorCount(), before + 2);
    EXPECT_EQ(scenes.size(), 3u);

    editor().scenes->EnterEditChapterView();
    fixture::TestFilm::Write(native + "/song.wav", {.pictures = 0});
    drop.position = {600, 500};
    drop.names = {native + "/song.wav", native + "/a.bmp"};
    desktop.Script(drop);
    Pass();
    ASSERT_EQ(scenes.size(), 4u);
    ASSERT_EQ(scenes[3]->GetActorCount(), 2) << "the song is added to the scene of the picture";
    EXPECT_EQ(scenes[3]->Actors()[0]->persistence, Actor::Persistence::None);
    EXPECT_EQ(scenes[3]->Actors()[1]->persistence, Actor::Persistence::Always);

    Answer(u'n'); // "No": the first song must not continue with the next one
    desktop.Script(drop);
    Pass();
    ASSERT_EQ(scenes.size(), 5u);
    EXPECT_EQ(scenes[3]->Actors()[1]->persistence, Actor::Persistence::UntilScene);
    EXPECT_EQ(scenes[3]->Actors()[1]->untilSceneName, scenes[3]->GetName());
    EXPECT_EQ(scenes[4]->Actors()[1]->persistence, Actor::Persistence::Always);
    editor().undo->Undo();
    EXPECT_EQ(scenes.size(), 4u);
    EXPECT_EQ(scenes[3]->Actors()[1]->persistence, Actor::Persistence::Always);
}

TEST_F(DeskTest, OneMessageListsTheDroppedFilesThatNoActorCanShow) {
    EditNewScene("Second");
    editor().scenes->EnterEditChapterView();
    platform::Event drop;
    drop.kind = platform::EventKind::Drop;
    drop.position = {600, 500};
    for (const char letter : std::string_view("ABCDEFGHIJKL"))
        drop.names.push_back(native + "/" + letter + ".HEIC");
    guiSettings.attended = false; // messages are written to standard error
    testing::internal::CaptureStderr();
    desktop.Script(drop);
    Pass();
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::AllOf(testing::HasSubstr(": A.HEIC"), testing::HasSubstr("J.HEIC and 2 more "),
                               testing::HasSubstr("save them as JPEG")));
    EXPECT_FALSE(HasNotifications());
    EXPECT_EQ(editor().viewMode, ViewMode::Storyboard) << "no scene is opened";

    std::filesystem::create_directory(native + "/Holiday");
    drop.names = {native + "/Holiday"};
    testing::internal::CaptureStderr();
    desktop.Script(drop);
    Pass();
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::HasSubstr("open the folder and drag the files"));
}

TEST_F(DeskTest, DroppedSongsPlayOneAfterTheOther) {
    for (const char* song : {"/a.wav", "/b.wav", "/c.wav"})
        fixture::TestFilm::Write(native + song, {.pictures = 0, .soundSeconds = 1.2});
    for (const char* picture : {"1.bmp", "2.bmp", "3.bmp", "4.bmp"}) MakePicture(picture);
    const auto drop = [&](const std::vector<std::string>& names, const GObject* thumbnail = nullptr) {
        editor().scenes->EnterEditChapterView();
        Pass();
        platform::Event files;
        files.kind = platform::EventKind::Drop;
        files.position = thumbnail ? MiddleOf(*thumbnail) : platform::Point{600, 500};
        for (const std::string& name : names) files.names.push_back(native + "/" + name);
        desktop.Script(files);
        Pass();
    };
    // Plays the presentation and returns the names of the songs in the order in which they were heard.
    const auto heard = [&] {
        std::string songs, before = " "; // a blank stands for silence
        app->whilePlaying = [&](const PlaySession& session) {
            std::string now;
            for (const Actor* actor : session.CurrentScene()->Actors())
                if (actor->IsPlaying()) now += actor->Name().ToUtf8();
            if (now.empty()) now = " ";
            if (std::exchange(before, now) != now) songs += now;
            clock.Advance(std::chrono::milliseconds(10));
        };
        const ScopedValue recording(playback.recording, true); // songs follow the time of the scenes
        editor().playing->Play();
        return songs;
    };
    const auto& scenes = editor().presentation->Scenes();
    const auto thumbnail = [&](int scene) {
        return editor().storyboard->FindOrCreateThumbnail(scenes[scene].get())->Picture();
    };
    const auto remove = [&](const char16_t* song) {
        editor().scenes->EditChapter(scenes[1].get());
        editor().selection->EditActor(scenes[1]->FindActorByName(song));
        editor().actors->EditActorDelete();
    };
    drop({"a.wav", "1.bmp", "2.bmp", "b.wav", "3.bmp", "4.bmp"});
    ASSERT_EQ(scenes.size(), 5u);
    EXPECT_EQ(heard(), "abab") << "no scene waits for the end of a song";
    drop({"c.wav"});
    EXPECT_EQ(heard(), "abca");
    editor().undo->Undo();
    EXPECT_EQ(heard(), "abab");
    for (const auto& [deleted, left] : {std::pair(u"a", "b"), {u"b", "a"}}) {
        remove(deleted);
        EXPECT_EQ(heard(), left) << "the remaining song is repeated";
        editor().undo->Undo();
        EXPECT_EQ(heard(), "abab");
    }
    drop({"c.wav"}, thumbnail(1));
    EXPECT_EQ(heard(), "abca") << "the song joins those for all scenes";
    for (const auto& [deleted, left] : {std::pair(u"a", "bcbc"), {u"b", "acac"}, {u"c", "abab"}}) {
        remove(deleted);
        EXPECT_EQ(heard(), left);
        editor().undo->Undo();
    }
    EXPECT_EQ(heard(), "abca");
    editor().undo->Undo();
    editor().undo->Undo();
    drop({"a.wav", "b.wav"}, thumbnail(0));
    EXPECT_EQ(heard(), "ab ") << "the scene lasts until both songs have ended";
    editor().scenes->EditChapter(scenes[0].get());
    editor().selection->EditActor(scenes[0]->FindActorByName(u"a"));
    editor().actors->EditActorDelete();
    EXPECT_EQ(heard(), "b") << "the scene does not wait for the deleted song";
}

TEST_F(DeskTest, DroppedPhotographsAreTimedLikeTheExistingScenes) {
    const WString picture = MakePicture("a.bmp");
    fixture::TestFilm::Write(native + "/b.mkv", {.width = 40});
    editor().selection->EditActor(editor().actors->AddActor(ActorTypeCode::Image, picture));
    editor().currentChapter->Actors().back()->FirstPath()->SetPathTime(7);
    const auto& scenes = editor().presentation->Scenes();
    const auto drop = [&](EndRule rule) {
        scenes[0]->endRule = rule;
        editor().scenes->EnterEditChapterView();
        platform::Event files;
        files.kind = platform::EventKind::Drop;
        files.position = {600, 500};
        files.names = {native + "/a.bmp", native + "/b.mkv"};
        desktop.Script(files);
        Pass();
    };
    drop(EndRule::AtOnce);
    ASSERT_EQ(scenes.size(), 3u);
    for (const int added : {1, 2}) EXPECT_EQ(scenes[added]->endRule, EndRule::AtOnce);
    EXPECT_DOUBLE_EQ(scenes[1]->CalcLength(), 7);
    EXPECT_LT(scenes[2]->CalcLength(), 7) << "the length of a film stays the same";

    editor().undo->Undo();
    drop(EndRule::MouseReleased);
    EXPECT_EQ(scenes[1]->endRule, EndRule::MouseReleased);
    EXPECT_LT(scenes[1]->CalcLength(), 7);

    // The author has chosen that new scenes go on "At the end".
    MakeRegistryRoot(MakerKey);
    SetRegistryValue("DefaultSceneForward", "0");
    for (const auto& [rule, seconds] : {std::pair(EndRule::AtOnce, 7.0), {EndRule::MouseReleased, 5.0}}) {
        editor().undo->Undo();
        drop(rule);
        EXPECT_EQ(scenes[1]->endRule, EndRule::AtOnce);
        EXPECT_DOUBLE_EQ(scenes[1]->CalcLength(), seconds);
    }
}

TEST_F(DeskTest, APictureDroppedOnAThumbnailIsAddedToItsScene) {
    MakePicture();
    platform::Event drop;
    drop.kind = platform::EventKind::Drop;
    drop.names = {native + "/picture.bmp"};
    EditNewScene("Target");
    EditNewScene("Other");
    editor().scenes->EnterEditChapterView();
    Pass();
    VisionChapter& target = *editor().presentation->FindChapterByName("Target");
    drop.position = MiddleOf(*editor().storyboard->FindOrCreateThumbnail(&target)->Picture());
    desktop.Script(drop);
    Pass();
    ASSERT_EQ(target.GetActorCount(), 1);
    const GObject& object = *target.GetFirstActor()->FirstObject();
    EXPECT_EQ(object.GetX() + object.GetWidth() / 2, vscreen.canvasWidth / 2);
    EXPECT_EQ(object.GetY() + object.GetHeight() / 2, vscreen.canvasHeight / 2);
    editor().undo->Undo();
    EXPECT_EQ(target.GetActorCount(), 0);
}

TEST_F(EditorTest, APictureDroppedOnAnEmptyPresentationCreatesAScene) {
    for (const bool isAsked : {false, true}) {
        SCOPED_TRACE(isAsked ? "while the first question is open" : "");
        Start();
        MakePicture();
        platform::Event drop;
        drop.kind = platform::EventKind::Drop;
        drop.position = {400, 300};
        drop.names = {native + "/picture.bmp"};
        desktop.Script(drop);
        editor().prefs.showCreateWin = isAsked;
        if (isAsked) Answer(platform::key::Escape); // closes the question if the picture does not
        CreatePresWindow(editor());
        Pass();
        ASSERT_EQ(editor().presentation->GetChapterCount(), 1);
        EXPECT_EQ(editor().presentation->Scenes()[0]->GetActorCount(), 1);
        app.reset();
    }
}

TEST_F(EditorTest, TheEditorCanBeStartedWithPictures) {
    Start();
    const WString picture = MakePicture();
    app.reset();
    Options().moreFiles = {picture};
    Start(picture);
    Options().moreFiles.clear();
    EXPECT_EQ(editor().presentation->GetChapterCount(), 2);
    EXPECT_FALSE(editor().files->HasFileName());
}

TEST_F(DeskTest, BarsWiderThanTheWindowScrollUnderTheMouse) {
    editor().bars->OpenPage(Page::Size);
    platform::Window& window = *vscreen.GetScreen()->Window();
    window.SetSize({450, 500});
    Pass();
    const PosBar& bar = *editor().bars->position;
    for (const int x : {440, 5}) {
        desktop.Script(platform::Event::Pointer(platform::EventKind::PointerMove,
                                                {x, static_cast<int>(bar.ScreenY()) + 2}));
        Pass();
        double left = 1000, right = 0;
        for (const GObject* gadget : bar.GetChildren()) {
            left = std::min(left, gadget->ScreenX());
            right = std::max(right, gadget->ScreenX() + gadget->GetWidth());
        }
        EXPECT_TRUE(x == 5 ? left >= 0 : right <= 450) << left << " to " << right;
    }
    window.SetSize({800, 500});
    Pass();
    EXPECT_EQ(bar.GetX(), 0);
    EXPECT_EQ(bar.GetWidth(), 800);
}

TEST_F(DeskTest, AllScenesAreCentredAfterTheWindowWasResized) {
    VisionChapter& first = *editor().currentChapter;
    desk().ScrollScene(50, 50);
    EditNewScene("Second");
    platform::Window& window = *vscreen.GetScreen()->Window();
    window.SetSize({window.ClientArea().width - 200, window.ClientArea().height - 100});
    Pass();
    const platform::Point middle = OnScreen(400, 300);
    editor().scenes->EditChapter(&first);
    EXPECT_EQ(OnScreen(400, 300).x, middle.x);
}

TEST_F(DeskTest, TheWholeSceneIsVisibleUntilTheAuthorZooms) {
    const auto setCanvas = [this](const platform::Size& size) {
        PresentationProperties properties = editor().presentation->properties;
        properties.canvasWidth = size.width;
        properties.canvasHeight = size.height;
        if (!(properties == editor().presentation->properties)) Answer(u'k'); // keep the sizes of the actors
        ChangeProperties(editor(), properties);
    };
    const struct {
        platform::Size canvas, window;
        double zoom;
    } cases[] = {
        {{800, 600}, {1230, 690}, 1},       {{800, 600}, {1230, 600}, 0.60},
        {{1920, 1080}, {1280, 900}, 0.61},  {{1920, 1080}, {1920, 1080}, 0.78},
        {{3840, 2160}, {1920, 1080}, 0.39}, {{1920, 1080}, {2560, 1440}, 1},
        {{1280, 720}, {1280, 900}, 0.92},   {{1920, 1080}, {1920, 1176}, 0.87},
        {{8192, 100}, {1280, 900}, 0.15},
    };
    UseMonitor({2560, 1440});
    desk().ShowWholeScene();
    editor().bars->OpenPage(Page::Actions);
    for (const auto& [canvas, window, zoom] : cases) {
        SCOPED_TRACE(testing::Message() << canvas.width << " in " << window.width << " x " << window.height);
        setCanvas(canvas);
        vscreen.GetScreen()->Window()->SetSize(window);
        WaitForScene();
        const ViewObject& view = *editor().view;
        EXPECT_NEAR(view.GetScale().x, zoom, 0.01);
        if (zoom == 1) continue;
        const platform::Point start = OnScreen(0, 0), end = OnScreen(canvas.width, canvas.height);
        EXPECT_TRUE(start.x >= 0 && start.y >= view.GetTopMargin()) << start.x << ", " << start.y;
        EXPECT_TRUE(end.x <= window.width && end.y <= window.height) << end.x << ", " << end.y;
    }

    setCanvas({1920, 1080});
    const double whole = editor().view->GetScale().x;
    editor().scenes->EnterEditChapterView();
    setCanvas({800, 600});
    editor().scenes->EnterEditActorView();
    EXPECT_EQ(editor().view->GetScale().x, 1);
    editor().undo->Undo();
    editor().scenes->EnterEditActorView();
    EXPECT_EQ(editor().view->GetScale().x, whole);
}

TEST_F(DeskTest, AZoomSetByTheAuthorIsKept) {
    VisionChapter& scene = *editor().currentChapter;
    desk().ZoomTo(2);
    EditNewScene("Second");
    vscreen.GetScreen()->Window()->SetSize({700, 500});
    Pass();
    editor().scenes->EditChapter(&scene);
    EXPECT_EQ(editor().view->GetScale().x, 2);
    vscreen.GetScreen()->Window()->SetSize({800, 600});
    Pass();
    EXPECT_EQ(editor().view->GetScale().x, 2);
}

TEST_F(DeskTest, ASmallerZoomCentresTheSceneOnlyIfTheAuthorLooksAtIt) {
    desk().ZoomTo(2);
    desk().ScrollScene(0, 0);
    desk().ZoomTo(0.4);
    EXPECT_EQ(OnScreen(400, 0).x, editor().view->GetUncoveredArea().width / 2) << "the canvas is centred";

    desk().ZoomTo(2);
    const double middle = editor().view->GetUncoveredArea().width / 2;
    desk().ScrollScene(-250 * 2 - middle, 0);
    desk().ZoomTo(0.4);
    EXPECT_EQ(OnScreen(-250, 0).x, middle) << "an actor outside of the canvas stays in place";
}

TEST_F(DeskTest, ANewTextIsReadableOnItsBackground) {
    const Colour black(0, 0, 0), white(255, 255, 255), red(255, 0, 0), darkBlue(32, 56, 100);
    const ScopedValue look(TextActor::DefaultTextMarkup, WString());
    const struct {
        const char* name;
        Colour ground;
        const char* lastLook;
        Colour wanted;
    } cases[] = {
        {"white on a light scene", {240, 240, 200}, "|CFFFFFF|c000000", black},
        {"white on a dark scene", {0, 0, 90}, "|CFFFFFF|c000000", white},
        {"black on a dark scene", {0, 0, 90}, "|C000000|c000000", white},
        {"with a light background of its own", {0, 0, 90}, "|CFFFFFF|cFFFF00", black},
        {"with another color", {240, 240, 200}, "|CFF0000|c000000", red},
        {"dark blue on a dark scene", {0, 0, 0}, "|C203864|c000000", white},
        {"dark blue with an outline", {0, 0, 0}, "|OFFFFFF02|C203864|c000000", darkBlue},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        VisionChapter& scene = *editor().presentation->Scenes()[editor().presentation->AddChapter("Ground")];
        scene.backgroundColour = each.ground;
        editor().scenes->EditChapter(&scene);
        // The second text lies on the letters of the first one.
        for (int text = 0; text < 2; ++text) {
            TextActor::DefaultTextMarkup = WString("|F'Arial'60:") + each.lastLook;
            editor().objectBar->TextButtonHit();
            for (int i = 0; i < 8; ++i) TypeCharacter(u'M');
            auto& typed = *static_cast<TextActor&>(*scene.Actors().back()).GetTextObject();
            EXPECT_EQ(typed.GetDocument().lines[0].glyphs[0].style->textColour, each.wanted) << text;
        }
    }
}

TEST_F(DeskTest, ATextActorGetsItsSizeAndNameFromTheTypedText) {
    auto& actor = static_cast<TextActor&>(
        *editor().actors->AddActor(ActorTypeCode::Text, TextActor::DefaultTextMarkup));
    ASSERT_EQ(actor.Name(), u"Text");
    TextObject& text = *actor.GetTextObject();
    text.EnterEditFocus();
    EXPECT_TRUE(editor().bars->IsPageOpen(Page::Font));
    text.SelectAll();
    const double before = actor.FirstObject()->GetWidth();
    for (const char16_t character : std::u16string_view(u"Lake at dawn, or much later"))
        TypeCharacter(character);
    const GObject& shown = *actor.FirstObject();
    EXPECT_NE(shown.GetWidth(), before);
    EXPECT_NEAR(actor.FirstPath()->GetSize(1).x, shown.GetWidth(), 0.001);
    EXPECT_NEAR(actor.FirstPath()->GetPosition(1).x, shown.GetX() + shown.GetWidth() / 2, 0.5);
    EXPECT_EQ(actor.Name(), u"Text");
    text.ExitEditFocus(true);
    EXPECT_EQ(actor.Name(), u"Lakeat");
    editor().undo->Undo();
    EXPECT_EQ(text.GetText(), u"") << "undo removes all typed letters";

    text.EnterEditFocus();
    TypeCharacter(u'!');
    editor().selection->SelectAllActors();
    editor().selection->EditActor(editor().currentChapter->GetFirstActor());
    EXPECT_EQ(actor.Name(), u"!") << "the name also changes if several actors are selected";
}

TEST_F(DeskTest, ShortcutsApplyToTheActorAfterTypingInAFieldOfABar) {
    auto& actor = static_cast<TextActor&>(*editor().actors->AddActor(ActorTypeCode::Text, "Hello"));
    actor.GetTextObject()->EnterEditFocus();
    TypeCharacter(u'!');
    editor().bars->OpenPage(Page::Size);
    MoveCaretToNextField(*editor().bars->position, nullptr, false);
    for (const char16_t character : std::u16string_view(u"100\t50\r")) TypeCharacter(character);
    const auto press = [this](char16_t letter) {
        desktop.SetKeyDown(platform::key::Control, true);
        TypeCharacter(letter);
        desktop.SetKeyDown(platform::key::Control, false);
    };
    const WString text = actor.GetTextObject()->GetText();
    const auto count = [this] { return editor().currentChapter->Actors().size(); };
    const size_t before = count();
    press(u'c');
    press(u'v');
    EXPECT_EQ(count(), before + 1);
    Type(platform::key::Delete);
    EXPECT_EQ(count(), before);
    platform::Event repeated = platform::Event::Key(platform::EventKind::KeyDown, platform::key::Delete);
    repeated.repeated = true;
    desktop.Script(repeated);
    Pass();
    EXPECT_EQ(count(), before) << "a held key deletes only once";
    EXPECT_EQ(actor.GetTextObject()->GetText(), text);
    EXPECT_EQ(actor.FirstPath()->GetPosition(1).x, 100);
}

TEST(TextNameTest, ANameConsistsOfTheFirstWords) {
    EXPECT_EQ(ActorNameFromText(u"  Hello world"), u"Hello");
    EXPECT_EQ(ActorNameFromText(u"a b c d e f"), u"abcde");
    EXPECT_EQ(ActorNameFromText(u"On\nthe lake"), u"Onthe");
    EXPECT_EQ(ActorNameFromText(u" \n"), u"Text");
}

} // namespace
} // namespace ambrel
