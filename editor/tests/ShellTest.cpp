#include "editor/bars/ButtonBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/SceneScrub.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/shell/CrashFile.h"
#include "editor/shell/Desk.h"
#include "editor/shell/FeatureFlags.h"
#include "editor/shell/Playing.h"
#include "editor/shell/ScreenMode.h"
#include "editor/tests/EditorTest.h"
#include "editor/windows/OpenWindows.h"
#include "editor/windows/ScriptEditor.h"
#include "editor/windows/Windows.h"
#include "engine/actors/TextActor.h"
#include "engine/commands/script/ScriptHost.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/controls/PropertyObject.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/settings/Registry.h"
#include "engine/presentation/publishing/Publish.h"
#include "tests/support/DecodedMovie.h"

namespace ambrel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class ShellTest : public EditorTest {
protected:
    /// Returns a presentation with scenes that end automatically.
    static fixture::Presentation Scenes(int count) {
        fixture::Presentation show{.width = 640, .height = 480};
        for (int i = 0; i < count; ++i)
            show.scenes.push_back(
                {.name = {char16_t(u'A' + i)}, .actors = {fixture::Text(u"Title", u"Hello")}, .endRule = 0});
        return show;
    }
    std::vector<std::string> PlayedScenes(const std::function<void()>& play) {
        std::vector<std::string> names;
        app->whilePlaying = [&](PlaySession& session) {
            const std::string name = session.CurrentScene()->GetName().ToUtf8();
            if (names.empty() || names.back() != name) names.push_back(name);
        };
        play();
        return names;
    }
    void RequestClose() {
        platform::Event close;
        close.kind = platform::EventKind::CloseRequest;
        desktop.Script(close);
    }
    static constexpr char CrashFileName[] = "c:\\TempABFile.vzn";
    /// Answers a later question after this number of seconds.
    void AnswerNext(int seconds, char16_t key) {
        desktop.ScriptAt(clock.Now() + std::chrono::seconds(seconds), platform::Event::Text(key));
    }
    bool HasCrashFile() const { return FileExists(CrashFileName); }
};

TEST_F(ShellTest, OpensOnTheStoryboard) {
    Start();
    EXPECT_EQ(editor().viewMode, ViewMode::Storyboard);
    WString status;
    GetRegistryValue("Status", status);
    EXPECT_EQ(status, "Running");
    app.reset();
    GetRegistryValue("Status", status);
    EXPECT_EQ(status, "Finished");
}

TEST_F(ShellTest, OpensTheFileFromTheCommandLine) {
    const WString file = Save(Scenes(2));
    Start(folder + "..\\" + GetLastPathPart(folder) + "\\" + GetPathFileName(file));
    EXPECT_FALSE(HasDotDotPart(editor().files->currentFileName)) << "the file name must not contain ..";
    ASSERT_EQ(editor().presentation->GetChapterCount(), 2);
    EXPECT_EQ(editor().currentChapter, editor().presentation->Scenes()[0].get());
    EXPECT_EQ(editor().presentation->properties.canvasWidth, 640);
    EXPECT_EQ(vscreen.canvasWidth, 640);
    EXPECT_FALSE(editor().IsModified());
    EXPECT_TRUE(editor().files->HasFileName());
}

TEST_F(ShellTest, ShowsWhyAFileCannotBeOpened) {
    fixture::Presentation newer = Scenes(1);
    newer.version = 2.5f;
    Write("broken.vzn", "no presentation");
    const std::string longName = std::string(245, 'n') + ".vzn";
    Write(longName, "whatever it holds");
    const std::pair<WString, const char*> files[] = {
        {Save(newer, "newer.vzn"), "later version"}, {folder + "broken.vzn", "corrupt"},
        {Save(Scenes(0), "empty.vzn"), "corrupt"},   {folder + "gone.vzn", "not found"},
        {folder + longName, "may have 259 letters"},
    };
    Start(Save(Scenes(1)));
    for (const auto& [name, reason] : files) {
        EXPECT_EQ(editor().files->Load(name), FileCommands::LoadResult::Failed) << name;
        EXPECT_THAT(editor().files->loadError.ToUtf8(), HasSubstr(reason));
        EXPECT_EQ(editor().viewMode, ViewMode::Storyboard);
        EXPECT_EQ(editor().presentation->GetChapterCount(), 0);
        EXPECT_EQ(WaitCursorCount(), 0);
    }
}

TEST_F(ShellTest, ShowsNothingBeforeThePasswordIsKnown) {
    Start(Save(Scenes(2)));
    PublishSettings settings{
        .type = PublishType::MultiFile, .fileName = folder + "secret.vzn", .password = "Quokka"};
    settings.passworded = true;
    ASSERT_EQ(CreatePackage(settings, *editor().presentation), PublishResult::Done);
    Answer(platform::key::Escape);
    // Closes the message that the password was wrong.
    desktop.ScriptAt(clock.Now() + std::chrono::seconds(2), platform::Event::Text(platform::key::Enter));
    EXPECT_EQ(editor().files->Load(settings.fileName), FileCommands::LoadResult::Cancelled);
    EXPECT_EQ(editor().presentation->GetChapterCount(), 0);
}

TEST_F(ShellTest, PlaysEverySceneAndReturnsToTheStoryboard) {
    Start(Save(Scenes(3)));
    Playing& playing = *editor().playing;
    EXPECT_THAT(PlayedScenes([&] { playing.Play(); }), ElementsAre("A", "B", "C"));
    EXPECT_EQ(editor().viewMode, ViewMode::Storyboard);

    VisionChapter& scene = *editor().presentation->Scenes()[1];
    editor().scenes->EditChapter(&scene);
    editor().currentChapter = &scene;
    editor().viewMode = ViewMode::Actors;
    editor().SetPresentationModified(false);
    EXPECT_THAT(PlayedScenes([&] { playing.Play(); }), ElementsAre("A", "B", "C"));
    EXPECT_THAT(PlayedScenes([&] { playing.Preview(); }), ElementsAre("B"));
    EXPECT_EQ(editor().viewMode, ViewMode::Actors);
    EXPECT_EQ(editor().currentChapter, &scene);
    EXPECT_FALSE(scene.IsPurged());
    EXPECT_FALSE(editor().IsModified());
    EXPECT_FALSE(playing.IsPlaying());
    EXPECT_TRUE(ShowBackdrop);

    editor().scenes->EnterEditChapterView();
    scene.SetPurgeState(false); // the scene is loaded, as after painting its thumbnail
    EXPECT_THAT(PlayedScenes([&] { playing.Preview(); }), ElementsAre("B"));
    EXPECT_FALSE(scene.GetActor(0)->FirstObject()->IsVisible()) << "the storyboard is open again";
}

TEST_F(ShellTest, APreviewHasTheColourOfTheSceneAroundTheCanvas) {
    Start(Save(Scenes(1)));
    editor().presentation->Scenes()[0]->backgroundColour = Colour(255, 0, 0);
    uint32_t corner = 0;
    app->whilePlaying = [&](PlaySession&) { corner = desktop.PictureOf(*desktop.MainWindow()).At(0, 0); };
    editor().playing->Preview();
    EXPECT_EQ(corner & 0xFFFFFF, 0xFF0000u);
}

TEST_F(ShellTest, APreviewCanCallScriptFunctionsOfThePresentation) {
    fixture::Presentation show = Scenes(1);
    show.scripts = {{u"\"Presentation\".\"Birth\"",
                     u"ABFunction \"Presentation\".\"Birth\"\nfunction newGame() { return 42 }"},
                    {u"Begin", u"ABFunction \"Global\".\"Begin\"\nnewGame()"}};
    show.variables = {{u"Points", u""}};
    show.scenes[0].programs[fixture::Birth] = {fixture::RunScript(u"Begin", u"", u"", u"Points"),
                                               fixture::EndPresentation()};
    Start(Save(show));
    ScriptHost::Get().Run(u"newGame = undefined");
    editor().playing->Preview();
    EXPECT_EQ(editor().presentation->variables.FindVariableByName("Points")->GetValue(), u"42");
}

TEST_F(ShellTest, APreviewShowsOnlyTheFirstErrorAboutSomethingUndefined) {
    fixture::Presentation show = Scenes(1);
    auto& birth = show.scenes[0].programs[fixture::Birth];
    for (const char16_t* line : {u"\"Misspelt\".hide()", u"unsetPoints + 1", u"unsetLives + 1",
                                 u"unsetList.sort()", u"throw 'too late'"}) {
        const fixture::Str name = fixture::Str(u"Script ") + char16_t(u'A' + birth.size());
        show.scripts[name] = fixture::Str(u"ABFunction \"Global\".\"") + name + u"\"\n" + line;
        birth.push_back(fixture::RunScript(name));
    }
    birth.push_back(fixture::EndPresentation());
    Start(Save(show));
    guiSettings.attended = false; // messages do not wait for an answer
    const auto shown = [](const std::function<void()>& play) {
        testing::internal::CaptureStderr();
        play();
        return testing::internal::GetCapturedStderr();
    };
    const std::string preview = shown([&] { editor().playing->Preview(); });
    EXPECT_THAT(preview,
                testing::AllOf(HasSubstr("unsetPoints"), HasSubstr("press P"), HasSubstr("too late")));
    EXPECT_THAT(preview, testing::Not(testing::AnyOf(HasSubstr("unsetLives"), HasSubstr("unsetList"))));
    editor().presentation->variables.AddVariable("unsetPoints", true);
    EXPECT_THAT(shown([&] { editor().playing->Preview(); }),
                testing::AllOf(HasSubstr("the variable unsetPoints"), testing::Not(HasSubstr("press P"))));
    const std::string whole = shown([&] { editor().playing->Play(); });
    EXPECT_THAT(whole,
                testing::AllOf(HasSubstr("unsetPoints"), HasSubstr("unsetLives"), HasSubstr("unsetList")));
    EXPECT_THAT(whole, testing::Not(HasSubstr("press P")));
}

TEST_F(ShellTest, PlayingDoesNotChangeTheAuthorsTexts) {
    Start(Save(Scenes(2)));
    editor().scenes->EditChapter(editor().presentation->Scenes()[0].get());
    TextObject& text = *static_cast<TextActor*>(editor().currentChapter->GetActor(0))->GetTextObject();
    text.SetText("Good morning");
    const WString written = text.GetFormattedString();
    editor().playing->Preview();
    EXPECT_EQ(text.GetFormattedString(), written);
    editor().playing->Play();
    EXPECT_EQ(text.GetFormattedString(), written);
    {
        SceneScrub scrub(editor());
        scrub.ShowTime(1);
        scrub.ShowTime(0);
    }
    EXPECT_EQ(text.GetFormattedString(), written);
    EXPECT_TRUE(text.IsEditable());
}

TEST_F(ShellTest, PlayingEndsBeforeTheQuestionAboutUnsavedWork) {
    fixture::Presentation show = Scenes(1);
    show.scenes[0].endRule = 1;
    Start(Save(show));
    editor().SetPresentationModified(true);
    int passes = 0;
    app->whilePlaying = [&](PlaySession&) {
        if (++passes != 3) return;
        RequestClose();
        DoRequester("Script", "Nobody answers this.");
    };
    editor().playing->Preview();
    EXPECT_FALSE(editor().playing->IsPlaying());
    Answer(u'c');
    Pass();
    EXPECT_TRUE(ProgramRunning);
    EXPECT_FALSE(editor().requests.exit);
}

TEST_F(ShellTest, EscapeEndsAPreview) {
    fixture::Presentation show = Scenes(1);
    show.ignoreEscape = show.ignoreSpaceBar = true;
    show.scenes[0].endRule = 1;
    Start(Save(show));
    int passes = 0;
    app->whilePlaying = [&](PlaySession& session) {
        if (++passes == 3) Type(platform::key::Space);
        EXPECT_FALSE(session.IsPaused());
        if (passes == 10)
            desktop.Script(platform::Event::Key(platform::EventKind::KeyUp, platform::key::Escape));
    };
    editor().playing->Preview();
    EXPECT_GE(passes, 10);
}

TEST_F(ShellTest, APreviewShowsTheWholeOfACanvasThatIsLargerThanTheWindow) {
    fixture::Presentation show = Scenes(1);
    show.width = 1600;
    show.height = 900;
    Start(Save(show));
    editor().scenes->EditChapter(editor().presentation->Scenes()[0].get());
    const Vector3 before = editor().view->GetScale(), place = editor().view->GetOffset();
    Vector3 seen;
    app->whilePlaying = [&](PlaySession&) { seen = editor().view->GetScale(); };
    editor().playing->Preview();
    EXPECT_EQ(seen.x, 0.5);
    EXPECT_EQ(editor().view->GetScale(), before);
    EXPECT_EQ(editor().view->GetOffset(), place);
}

TEST_F(ShellTest, ResizingTheWindowDuringAPreviewCentresTheScene) {
    fixture::Presentation show = Scenes(1);
    show.scenes[0].endRule = 1;
    Start(Save(show));
    editor().scenes->EditChapter(editor().presentation->Scenes()[0].get());
    platform::Window& window = *vscreen.GetScreen()->Window();
    const platform::Point before = OnScreen(0, 0);
    window.SetSize({window.ClientArea().width + 200, window.ClientArea().height + 100});
    Pass();
    const platform::Point expected = OnScreen(0, 0);
    EXPECT_NE(expected.x, before.x);
    window.SetSize({window.ClientArea().width - 200, window.ClientArea().height - 100});
    Pass();
    int passes = 0;
    app->whilePlaying = [&](PlaySession& session) {
        if (++passes == 3)
            window.SetSize({window.ClientArea().width + 200, window.ClientArea().height + 100});
        if (passes == 10) session.state.events |= play::Stop;
    };
    editor().playing->Preview();
    EXPECT_EQ(OnScreen(0, 0).x, expected.x);
    EXPECT_EQ(OnScreen(0, 0).y, expected.y);
}

TEST_F(ShellTest, PlaysAnotherPresentationWithoutTouchingTheEditedOne) {
    Start(Save(Scenes(2)));
    fixture::Presentation other = Scenes(1);
    other.scenes[0].name = u"Other";
    other.width = 320;
    const WString name = Save(other, "other.vzn");
    EXPECT_THAT(PlayedScenes([&] { editor().playing->PlayPresentationFile(name); }), ElementsAre("Other"));
    EXPECT_TRUE(PlayedScenes([&] { editor().playing->PlayPresentationFile(folder + "gone"); }).empty());
    EXPECT_EQ(editor().presentation->GetChapterCount(), 2);
    EXPECT_EQ(vscreen.canvasWidth, 640);
    EXPECT_EQ(editor().viewMode, ViewMode::Storyboard);
}

TEST_F(ShellTest, RecordsAMovieOfThePresentation) {
    Start(Save(Scenes(2)));
    vscreen.GetScreen()->Window()->SetSize({500, 400});
    Pass();
    const MovieSettings settings{
        .fileName = folder + "show.mov", .width = 320, .height = 240, .quickTimeRate = 10};
    MovieRequests::Record(settings, 2, [&] {
        EXPECT_EQ(vscreen.GetScreenWidth(), 640) << "the whole canvas fits on the screen";
        vscreen.GetScreen()->Window()->SetSize({520, 400});
        desktop.Script(platform::Event::Key(platform::EventKind::SystemKeyDown, platform::key::Enter));
        editor().playing->Play();
        EXPECT_EQ(vscreen.GetScreenWidth(), 640) << "resizing the window does not matter";
    });
    EXPECT_EQ(vscreen.GetScreenWidth(), 520);
    EXPECT_FALSE(editor().requests.screenChange);
    EXPECT_TRUE(FileExists(settings.fileName));
    EXPECT_TRUE(HasNotifications());
    Answer(platform::key::Enter);
    Pass();

    MovieRequests::Record({.fileName = folder + "no\\such\\folder.avi"}, 2,
                          [] { ADD_FAILURE() << "the movie file cannot be created, so nothing is played"; });
    EXPECT_TRUE(HasNotifications());
    Answer(platform::key::Enter);
    Pass();
    EXPECT_FALSE(playback.recordingStopped);
}

TEST_F(ShellTest, TheProposedMoviePlaysInBrowsers) {
    Start(Save(Scenes(1)));
    Answer(platform::key::Enter);         // the settings of the movie
    AnswerNext(60, platform::key::Enter); // the note that it was created
    editor().requests.presentationMovie = true;
    Pass();
    const fixture::DecodedMovie movie(native + "/show.mp4");
    EXPECT_EQ(movie.errors, "");
    EXPECT_EQ(movie.codec, "h264");
    EXPECT_EQ(movie.width, 640);

    // The presentation now shows this film, so the next movie gets another name.
    std::filesystem::rename(native + "/show.mp4", native + "/Show.MP4");
    editor().scenes->EditChapter(editor().presentation->Scenes().front().get());
    ASSERT_TRUE(editor().actors->AddActor(ActorTypeCode::Media, folder + "Show.MP4"));
    Answer(platform::key::Enter);
    AnswerNext(60, platform::key::Enter);
    editor().requests.presentationMovie = true;
    Pass();
    EXPECT_TRUE(FileExists(folder + "show movie.mp4"));
}

TEST_F(ShellTest, AMovieChangesNoScrollPositions) {
    Start(Save(Scenes(2)));
    const auto& scenes = editor().presentation->Scenes();
    const auto positions = [&] {
        std::vector<Vector3> found;
        for (const int scene : {1, 0}) {
            editor().scenes->EditChapter(scenes[scene].get());
            Pass();
            found.push_back(editor().desk->SceneScrollPosition());
        }
        return found;
    };
    for (const int width : {900, 500}) { // the second window is smaller than the canvas
        vscreen.GetScreen()->Window()->SetSize({width, 700});
        Pass();
        for (const auto& scene : scenes) {
            editor().scenes->EditChapter(scene.get());
            editor().desk->ScrollScene(30, 40);
        }
        positions(); // the canvas moves below the bars when the scenes are opened for the first time
        const std::vector<Vector3> before = positions();
        EXPECT_EQ(before[0].x, 30);
        MovieRequests::Record({.fileName = folder + "a.avi", .width = 320, .height = 240, .aviRate = 10}, 2,
                              [&] { editor().playing->Preview(); });
        Answer(platform::key::Enter);
        Pass();
        EXPECT_EQ(editor().desk->SceneScrollPosition(), before[1]) << width;
        EXPECT_EQ(positions(), before) << width;
    }
}

TEST_F(ShellTest, ChangesBetweenWindowAndFullScreen) {
    Start(Save(Scenes(1)));
    platform::Window& window = *vscreen.GetScreen()->Window();
    window.SetSize({620, 450});
    window.MoveTo({30, 40});
    Pass();
    const auto change = [&](bool windowed) {
        editor().prefs.windowed = windowed;
        editor().requests.screenChange = true;
        Pass();
        EXPECT_EQ(window.IsFullScreen(), !windowed);
    };
    change(false);
    EXPECT_EQ(vscreen.GetScreenWidth(), desktop.monitors.front().area.width);
    change(true);
    EXPECT_EQ(vscreen.GetScreenWidth(), 620);
    EXPECT_EQ(window.ClientArea().x, 30);
    for (const bool windowed : {false, true}) {
        desktop.PressFullScreenKey(window);
        Pass();
        EXPECT_EQ(editor().prefs.windowed, windowed);
        EXPECT_EQ(vscreen.IsScreenMode(ScreenMode::Windowed), windowed);
    }
    EXPECT_EQ(vscreen.GetScreenWidth(), 620);
    app.reset();
    Start();
    EXPECT_EQ(vscreen.GetScreenWidth(), 620) << "the window has its last size after a restart";
}

TEST_F(ShellTest, APresentationCanRequireAWindowOrFullScreen) {
    Start(Save(Scenes(1)));
    platform::Window& window = *vscreen.GetScreen()->Window();
    for (const bool windowed : {true, false}) {
        SetWindowed(editor(), windowed);
        Pass();
        const platform::Area place = window.ClientArea();
        PresentationProperties& properties = editor().presentation->properties;
        properties.forceFullScreen = windowed;
        properties.forceWindowed = !windowed;
        bool wasFullScreen = !windowed;
        app->whilePlaying = [&](PlaySession& session) {
            wasFullScreen = window.IsFullScreen();
            session.state.events |= play::Stop;
        };
        editor().playing->Play();
        EXPECT_EQ(wasFullScreen, windowed);
        EXPECT_EQ(window.IsFullScreen(), !windowed);
        EXPECT_EQ(window.ClientArea().x, place.x);
        EXPECT_EQ(window.ClientArea().width, place.width);
    }
}

TEST_F(ShellTest, APresentationStaysInFullScreenWhenTheMonitorChanges) {
    Start(Save(Scenes(1)));
    SetWindowed(editor(), true);
    Pass();
    const PresentationProperties& properties = editor().presentation->properties;
    editor().presentation->properties.forceFullScreen = true;
    const Screen& screen = *vscreen.GetScreen();
    int pass = 0;
    app->whilePlaying = [&](PlaySession& session) {
        if (++pass == 2) {
            desktop.monitors.front().area = {0, 0, 1024, 768};
            platform::Event change;
            change.kind = platform::EventKind::DisplayChanged;
            desktop.Script(change);
        }
        if (pass < 6) return;
        EXPECT_TRUE(screen.Window()->IsFullScreen());
        EXPECT_EQ(screen.GetWidth(), properties.canvasWidth);
        session.Stop();
    };
    editor().playing->Play();
    EXPECT_EQ(pass, 6);
    EXPECT_FALSE(screen.Window()->IsFullScreen());
}

TEST_F(ShellTest, ScrollBarsStayHiddenWhenAPreviewChangesToFullScreen) {
    Start(Save(Scenes(1)));
    editor().scenes->EditChapter(editor().presentation->Scenes().front().get());
    editor().showScrollBars = true;
    SetWindowed(editor(), true);
    Pass();
    const GObject& scroller = *editor().view->GetHorizontalScroller();
    EXPECT_TRUE(scroller.IsVisible());
    int pass = 0;
    bool wasFullScreen = false, wereSeen = true;
    app->whilePlaying = [&](PlaySession& session) {
        if (++pass == 2)
            desktop.Script(platform::Event::Key(platform::EventKind::SystemKeyDown, platform::key::Enter));
        if (pass < 6) return;
        wasFullScreen = vscreen.GetScreen()->Window()->IsFullScreen();
        wereSeen = scroller.IsVisible();
        session.Stop();
    };
    editor().playing->Preview();
    EXPECT_TRUE(wasFullScreen);
    EXPECT_FALSE(wereSeen);
    Pass();
    EXPECT_TRUE(scroller.IsVisible());
}

TEST_F(ShellTest, PreferencesTakeEffectAndAreSavedAtOnce) {
    Start();
    vscreen.GetScreen()->SetBackgroundColour(Colour(255, 0, 0));
    const auto groundIsPlain = [&] {
        Pass();
        return desktop.PictureOf(*desktop.MainWindow()).pixels.back() == 0xFF0000;
    };
    EXPECT_FALSE(groundIsPlain());
    EditorPrefs prefs = editor().prefs;
    prefs.usePathShadow = !prefs.usePathShadow;
    prefs.drawGUITextures = false;
    editor().UsePreferences(prefs);
    EXPECT_EQ(editor().pathView->Shows(PathViewObject::PathShadow), prefs.usePathShadow);
    EXPECT_TRUE(groundIsPlain());
    Preferences().RemoveSettings(); // simulates that the program is killed
    LoadPreferences(Preferences(), ProgramFolders().preferenceFile);
    EditorPrefs kept;
    kept.Read();
    EXPECT_EQ(kept, prefs);
}

TEST_F(ShellTest, DebugKeysShowInformationForDevelopers) {
    Start();
    Options().debugKeys = true;
    const auto press = [&](int functionKey) { Type(platform::key::F1 + functionKey - 1); };
    guiSettings.attended = false; // without Ctrl and Shift, F3 offers help, which would wait for an answer
    press(3);
    EXPECT_TRUE(DebugText[0].IsEmpty());
    desktop.SetKeyDown(platform::key::Control, true);
    desktop.SetKeyDown(platform::key::Shift, true);
    press(3);
    press(4);
    EXPECT_THAT(DebugText[0].ToUtf8(), HasSubstr("fps"));
    EXPECT_THAT(DebugText[1].ToUtf8(), HasSubstr("GOver:"));
    press(2);
    EXPECT_TRUE(FileExists("c:\\dump.bmp"));
    press(3);
    press(4);
    EXPECT_TRUE(DebugText[0].IsEmpty() && DebugText[1].IsEmpty());
}

TEST_F(ShellTest, SoundsCanBeSwitchedOff) {
    Start();
    EditorPrefs prefs = editor().prefs;
    prefs.disableSound = true;
    editor().UsePreferences(prefs);
    app.reset();
    Start();
    EXPECT_TRUE(IsSoundDisabled());
}

TEST_F(ShellTest, FeaturesCanBeSwitchedOffInTheSettings) {
    Start();
    EXPECT_TRUE(IsFeatureEnabled(Feature::DvCommands)) << "all features are enabled by default";
    PropertySet& switches = PropertyRegistry()["SuperUser"];
    std::ranges::find(switches.properties, "dvcmds", &PropertySet::Property::key)->value = "No";
    switches.Save();
    InvalidateFeatureFlags();
    EXPECT_FALSE(IsFeatureEnabled(Feature::DvCommands));
    app.reset();
    Start();
    EXPECT_FALSE(IsFeatureEnabled(Feature::DvCommands)) << "remembered";
    EXPECT_TRUE(IsFeatureEnabled(Feature::Mail));
}

TEST_F(ShellTest, AsksBeforeUnsavedWorkIsLost) {
    Start(Save(Scenes(1)));
    editor().SetPresentationModified(true);
    Answer(u'c');
    editor().requests.exit = true;
    Pass();
    EXPECT_TRUE(ProgramRunning) << "cancelled";
    RequestClose();
    Answer(u'e');
    Pass();
    EXPECT_FALSE(ProgramRunning);
}

TEST_F(ShellTest, TheEndOfTheSessionLosesNoWork) {
    Start(Save(Scenes(1)));
    editor().SetPresentationModified(true);
    Answer(u'c');
    editor().requests.exit = true; // the program ends even while a question is open
    platform::Event end;
    end.kind = platform::EventKind::EndOfSession;
    desktop.Script(end);
    Pass();
    EXPECT_FALSE(ProgramRunning);
    app.reset();
    EXPECT_TRUE(HasCrashFile());
}

/// The author saves without pressing Enter in the field first.
TEST_F(ShellTest, SavingIncludesTheFieldBeingEdited) {
    const auto nameIn = [this](const ComboObject& list) {
        Click({static_cast<int>(list.ScreenX() + 20), static_cast<int>(list.ScreenY() + 10)});
    };
    const std::pair<const char*, std::function<void()>> places[] = {
        {"a scene on the storyboard",
         [&] {
             editor().scenes->EnterEditChapterView();
             Pass();
             Click(*editor().storyboard->FindOrCreateThumbnail(editor().currentChapter)->NameLabel());
         }},
        {"the list of scenes", [&] { nameIn(editor().toolButtonsBar->SceneList()); }},
        {"the list of actors", [&] { nameIn(editor().toolButtonsBar->ActorList()); }},
        {"a caption",
         [&] {
             editor().bars->OpenPage(Page::States);
             editor().bars->button->SelectCaptionText();
         }},
        {"a script",
         [&] {
             OpenScriptEditor(editor(), {"A", "", "Birth", ""});
             Pass();
             Click(*FindWindow<ScriptEditor>(editor()));
         }},
    };
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"saving",
         [&] {
             desktop.SetKeyDown(platform::key::Control, true);
             platform::Event save = platform::Event::Text('s' - 'a' + 1);
             save.base = 's';
             desktop.Script(save);
             Pass();
             desktop.SetKeyDown(platform::key::Control, false);
         }},
        {"closing",
         [&] {
             Answer(u's');
             RequestClose();
             Pass();
         }},
        {"the end of the session",
         [&] {
             platform::Event end;
             end.kind = platform::EventKind::EndOfSession;
             desktop.Script(end);
             Pass();
         }},
    };
    for (const auto& [place, open] : places) {
        for (const auto& [end, happens] : ends) {
            SCOPED_TRACE(testing::Message() << place << ", " << end);
            const WString file = Save(Scenes(1));
            Start(file);
            editor().scenes->EditChapter(editor().presentation->Scenes()[0].get());
            editor().selection->EditActor(&AddButton({100, 300, 80, 40}));
            Pass();
            open();
            Pass();
            for (const char16_t letter : {u'K', u'i', u'w', u'i'}) TypeCharacter(letter);
            happens();
            std::string saved =
                Read(HasCrashFile() ? NativePath(CrashFileName).substr(native.size() + 1) : "show.vzn");
            std::erase(saved, '\0');
            EXPECT_THAT(saved, HasSubstr("Kiwi"));
            app.reset();
            DeleteFileForced(CrashFileName);
            ProgramRunning = true;
        }
    }
}

TEST_F(ShellTest, AnUnchangedPresentationNeedsNoQuestion) {
    Start(Save(Scenes(1)));
    RequestClose();
    Pass();
    EXPECT_FALSE(ProgramRunning);
}

TEST_F(ShellTest, OffersToRestoreWorkAfterACrash) {
    const WString named = Save(Scenes(1));
    for (const bool accepted : {true, false}) {
        Scenes(2).Save(NativePath(CrashFileName));
        Answer(accepted ? platform::key::Enter : platform::key::Escape);
        if (!accepted) AnswerNext(2, platform::key::Enter); // closes the message that tells where the file is
        Start(named);
        EXPECT_EQ(editor().presentation->GetChapterCount(), accepted ? 2 : 1);
        EXPECT_EQ(editor().files->HasFileName(), !accepted);
        EXPECT_EQ(editor().IsModified(), accepted) << "restored work is not saved yet";
        WString last;
        GetRegistryValue("LastFile", last);
        EXPECT_FALSE(CrashFile::IsCrashFileName(last)) << "rejected work has another file name";
        Answer(u'e');
        RequestClose();
        Pass();
        app.reset();
        ProgramRunning = true;
        EXPECT_FALSE(HasCrashFile());
        EXPECT_EQ(FileExists("c:\\Rescued.vzn"), !accepted);
    }
}

TEST_F(ShellTest, KeepsRescuedWorkThatCannotBeOpened) {
    std::ofstream(NativePath(CrashFileName)) << "half a file";
    Answer(platform::key::Enter);
    AnswerNext(2, platform::key::Enter);
    AnswerNext(3, platform::key::Enter);
    Start();
    app.reset();
    EXPECT_FALSE(HasCrashFile());
    EXPECT_TRUE(FileExists("c:\\Rescued.vzn"));
}

TEST_F(ShellTest, DoesNotRescueAPresentationWithoutScenes) {
    Start();
    editor().SetPresentationModified(true);
    EXPECT_TRUE(editor().crashFile->Save());
    EXPECT_FALSE(HasCrashFile()) << "a presentation without scenes could not be opened";
}

TEST_F(ShellTest, TwoRunningEditorsUseDifferentRescueFiles) {
    std::optional<platform::NamedLock> first(EditorProfile.name);
    std::ofstream(NativePath(CrashFileName)) << "work of the first";
    Start(Save(Scenes(2)));
    editor().SetPresentationModified(true);
    EXPECT_TRUE(editor().crashFile->Save());
    const WString second = editor().crashFile->Name();
    EXPECT_TRUE(FileExists(second));
    app.reset(); // simulates that the program crashes
    std::string kept;
    std::getline(std::ifstream(NativePath(CrashFileName)), kept);
    EXPECT_EQ(kept, "work of the first");

    first.reset();
    DeleteFileForced(CrashFileName);
    Answer(platform::key::Enter);
    Start();
    EXPECT_EQ(editor().presentation->GetChapterCount(), 2) << "the next editor restores the work";
    EXPECT_TRUE(HasCrashFile());
    EXPECT_FALSE(FileExists(second));
    EXPECT_FALSE(editor().files->HasFileName()) << "the original file has an older state";
    editor().files->SaveButtonHit();
    EXPECT_EQ(desktop.fileQuestions.back().folder + desktop.fileQuestions.back().name, native + "/show");
}

TEST_F(ShellTest, TheRescueFileIsNotChangedWhilePlaying) {
    Start(Save(Scenes(1)));
    editor().SetPresentationModified(true);
    VisionChapter& scene = *editor().presentation->Scenes()[0];
    scene.comment = "the author's";
    PlayedScenes([&] {
        app->whilePlaying = [&](PlaySession&) {
            scene.comment = "the visitor's";
            EXPECT_TRUE(editor().crashFile->Save());
        };
        editor().playing->Play();
    });
    EXPECT_EQ(scene.comment, "the visitor's");
    Vision copy;
    copy.Load(CrashFileName);
    EXPECT_EQ(copy.Scenes().at(0)->comment, "the author's");
}

TEST_F(ShellTest, LoggingOutDoesNotDeleteTheRescueFile) {
    Scenes(2).Save(NativePath(CrashFileName));
    platform::Event end;
    end.kind = platform::EventKind::EndOfSession;
    desktop.ScriptAt(clock.Now() + std::chrono::seconds(1), end);
    Start();
    app.reset();
    EXPECT_TRUE(HasCrashFile());
}

TEST_F(ShellTest, SavesARescueFileRegularly) {
    using namespace std::chrono_literals;
    Start(Save(Scenes(1)));
    const auto wait = [&](std::chrono::minutes time) {
        clock.Advance(time);
        Pass();
    };
    Pass();
    wait(6min);
    EXPECT_FALSE(HasCrashFile()) << "there are no unsaved changes";
    editor().SetPresentationModified(true);
    wait(4min);
    EXPECT_FALSE(HasCrashFile());
    mouse.buttons[0] = true;
    wait(2min);
    EXPECT_FALSE(HasCrashFile()) << "a mouse button is pressed";
    mouse.buttons[0] = false;
    Pass();
    EXPECT_TRUE(HasCrashFile());

    DeleteFileForced(CrashFileName);
    wait(4min);
    clock.Advance(59s);
    desktop.Script(platform::Event::Pointer(platform::EventKind::PointerMove, {400, 300}));
    Pass();
    clock.Advance(1s);
    Pass();
    EXPECT_FALSE(HasCrashFile()) << "the author has used the mouse a second ago";
    clock.Advance(2s);
    Pass();
    EXPECT_TRUE(HasCrashFile());

    DeleteFileForced(CrashFileName);
    std::filesystem::create_directories(NativePath(CrashFileName) + "/in the way");
    guiSettings.attended = false; // writes messages to standard error
    testing::internal::CaptureStderr();
    wait(6min);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("disk full"));
}

} // namespace
} // namespace ambrel
