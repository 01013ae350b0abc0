#include "editor/windows/Windows.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/TitleBar.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/storyboard/CanvasChange.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Desk.h"
#include "editor/shell/Help.h"
#include "editor/tests/EditorTest.h"
#include "editor/windows/OpenWindows.h"
#include "editor/windows/ReportWindow.h"
#include "editor/windows/WelcomeWindow.h"
#include "engine/display/Bitmap.h"
#include "engine/display/files/PdfWriter.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/view/WriteMovie.h"
#include "engine/host/settings/Registry.h"
#include "tests/support/Await.h"
#include "tests/support/FakePrograms.h"

#include <filesystem>
#include <span>
#include <sstream>
#include <zlib.h>

namespace ambrel {
namespace {

using platform::Event;
using platform::EventKind;
using platform::MovieKind;

class WindowsTest : public EditorTest {
protected:
    WindowsTest() { Start(); }

    /// Adds an event that arrives while a window is waiting for input. Events are one second apart.
    void Later(Event event) { desktop.ScriptAt(clock.Now() + std::chrono::seconds(++delay_), event); }

    static std::string TextIn(const GObject& window) {
        for (const GObject* child : window.GetChildren())
            if (const auto* area = dynamic_cast<const TextAreaObject*>(child))
                return area->Field().GetText().ToUtf8();
        return {};
    }

private:
    int delay_ = 0;
};

TEST_F(WindowsTest, TheReportIsHiddenWithTheBars) {
    EditNewScene(u"Lake");
    AddButton({100, 100, 80, 30});
    OpenReportWindow(editor());
    OpenReportWindow(editor());
    EXPECT_EQ(editor().windows.size(), 1u);
    ReportWindow& window = *FindWindow<ReportWindow>(editor());
    EXPECT_THAT(TextIn(window),
                testing::AllOf(testing::HasSubstr("Scene:Lake"), testing::HasSubstr("Actor: Button")));

    editor().desk->HideGUI();
    EXPECT_FALSE(window.IsVisible());
    editor().desk->ReshowGUI();
    EXPECT_TRUE(window.IsVisible());
    Photograph("report");

    app.reset();
    EXPECT_TRUE(ProgramRunning) << "the program can end while the window is open";
}

TEST_F(WindowsTest, WindowsAreHiddenForScreenshots) {
    OpenScriptEditor(editor(), {});
    const GObject& window = *editor().windows.back();
    editor().desk->HideGUI(Desk::KeepPathView | Desk::KeepSizeBoxes);
    EXPECT_TRUE(window.IsVisible()) << "only bars are hidden";
    editor().desk->HideGUI();
    EXPECT_FALSE(window.IsVisible());
    editor().desk->ReshowGUI();
    EXPECT_TRUE(window.IsVisible());
}

TEST_F(WindowsTest, EnterLosesNoWork) {
    EditNewScene(u"Lake");
    editor().SetPresentationModified(true);
    Answer(platform::key::Enter);
    EXPECT_FALSE(editor().files->CheckLoseChanges());
    desktop.fileAnswers.push_back({{native + "/lake.vzn"}, 0});
    Answer(platform::key::Enter);
    EXPECT_TRUE(editor().ConfirmExit());
    EXPECT_TRUE(FileExists(folder + "lake.vzn"));
}

TEST_F(WindowsTest, EachButtonOfTheHelpWindowOpensWhatItIsCalled) {
    constexpr std::pair<char16_t, HelpChoice> cases[] = {{u'm', HelpChoice::Manual},
                                                         {u't', HelpChoice::Tutorial},
                                                         {u'c', HelpChoice::Contents},
                                                         {u'a', HelpChoice::Cancel}};
    for (const auto& [key, choice] : cases) {
        Answer(key);
        EXPECT_EQ(RunHelpWindow(), choice) << static_cast<char>(key);
    }
}

TEST_F(WindowsTest, PicturesBecomeScenes) {
    for (const char* name : {"b.png", "a.png"}) {
        Bitmap picture;
        ASSERT_TRUE(picture.Create({.width = 40, .height = 30}));
        WString file = folder + WString(name);
        ASSERT_TRUE(picture.Save(file));
    }
    desktop.fileAnswers.push_back({{native + "/b.png", native + "/a.png"}, 0});
    Later(Event::Text(platform::key::Enter));
    OpenSlideShowWindow(editor());
    const auto& scenes = editor().presentation->Scenes();
    ASSERT_EQ(scenes.size(), 2u);
    EXPECT_EQ(scenes[0]->GetName(), "a");
    EXPECT_EQ(scenes[1]->GetName(), "b");
    EXPECT_NEAR(editor().presentation->CalcLength(), 10, 0.1);
    const Actor& picture = *scenes[0]->GetFirstActor();
    EXPECT_EQ(picture.FirstObject(), nullptr) << "photographs are only loaded when their scene is opened";
    editor().scenes->EditChapter(scenes[0].get());
    ASSERT_TRUE(picture.FirstObject());
    EXPECT_EQ(picture.FirstObject()->GetWidth(), 800) << "the picture is fitted into the canvas";
    EXPECT_TRUE(editor().IsModified());
    EXPECT_TRUE(editor().titleBar->IsEntryAvailable(MenuCommand::Save));
}

TEST_F(WindowsTest, ASlideShowThatWasOpenedAgainStillFitsItsPictures) {
    const auto save = [this](const char* name, int width, int height) {
        Bitmap picture;
        EXPECT_TRUE(picture.Create({.width = width, .height = height}));
        WString file = folder + WString(name);
        EXPECT_TRUE(picture.Save(file));
        return file;
    };
    save("wide.png", 40, 30);
    const WString upright = save("upright.png", 30, 40);
    desktop.fileAnswers.push_back({{native + "/wide.png"}, 0});
    Later(Event::Text(platform::key::Enter));
    OpenSlideShowWindow(editor());
    editor().presentation->Save(folder + "show.vzn");
    ASSERT_EQ(editor().files->Load(folder + "show.vzn"), FileCommands::LoadResult::Loaded);
    VisionChapter& scene = *editor().presentation->Scenes().front();
    editor().scenes->EditChapter(&scene);
    Actor& picture = *scene.GetFirstActor();
    EXPECT_EQ(picture.FirstObject()->GetWidth(), 800);
    editor().actors->ChangeActorFile(picture, upright, true);
    EXPECT_EQ(picture.FirstPath()->GetSize(1), (Vector3{450, 600, 0}));
    EXPECT_EQ(picture.FirstObject()->GetHeight(), 600);
}

TEST_F(WindowsTest, PhotographsComeAsTheFileWindowListsThemAndOneMessageNamesTheBrokenOnes) {
    std::vector<std::string> chosen;
    for (const char* name : {"IMG10.png", "half.png", "Broken.png", "img9.png"}) {
        Bitmap picture;
        ASSERT_TRUE(picture.Create({.width = 40, .height = 20}));
        WString file = folder + WString(name);
        ASSERT_TRUE(picture.Save(file));
        chosen.push_back(native + "/" + name);
    }
    std::filesystem::resize_file(native + "/half.png", std::filesystem::file_size(native + "/half.png") - 20);
    std::ofstream(native + "/Broken.png") << "no picture";
    desktop.fileAnswers.push_back({chosen, 0});
    Later(Event::Text(platform::key::Enter));
    OpenSlideShowWindow(editor());
    guiSettings.attended = false;
    testing::internal::CaptureStderr();
    Pass();
    const std::string told = testing::internal::GetCapturedStderr();
    EXPECT_THAT(told, testing::AllOf(testing::HasSubstr("Broken.png"), testing::HasSubstr("half.png")));
    EXPECT_EQ(told.find("File Error"), told.rfind("File Error"))
        << "all broken files are listed in one message";
    const auto& scenes = editor().presentation->Scenes();
    ASSERT_EQ(scenes.size(), 3u);
    EXPECT_EQ(scenes[1]->GetName(), "img9");
    EXPECT_EQ(scenes[2]->GetName(), "IMG10");

    // The size of the pictures depends on the canvas.
    const Actor& photograph = *scenes[1]->GetFirstActor();
    EXPECT_EQ(photograph.FirstPath()->GetSize(1).x, 800);
    StepPath& zoom = *scenes[2]->GetFirstActor()->FirstPath();
    zoom.SetSize(1, {1600, 800, 0});
    Actor* cropped =
        scenes[2]->AddActor(ActorTypeCode::Image, scenes[2]->GetFirstActor()->GetFileName(), true);
    ASSERT_TRUE(cropped);
    StepPath& growth = *cropped->FirstPath();
    growth.SetPosition(1, {400, 300, 2});
    growth.SetPosition(2, {400, 300, 2});
    growth.SetSize(1, {1200, 600, 0});
    growth.SetSize(2, {1800, 900, 0});
    Actor* lastScene = scenes[1]->AddActor(ActorTypeCode::LastScene, "", true);
    ASSERT_TRUE(lastScene);
    StepPath& flight = *lastScene->FirstPath();
    flight.ScalePathToSize(1, {800, 600, 1});
    flight.SetPosition(2, {-400, 300, 3});
    PresentationProperties properties = editor().presentation->properties;
    properties.canvasWidth = 1000;
    properties.canvasHeight = 400;
    ChangeProperties(editor(), properties);
    EXPECT_EQ(photograph.FirstPath()->GetSize(1), (Vector3{800, 400, 0}));
    EXPECT_EQ(photograph.FirstPath()->GetPosition(1).x, 500);
    EXPECT_EQ(zoom.GetPosition(1).x, 500)
        << "pictures that shrink to the size of the canvas are centred, too";
    EXPECT_EQ(growth.GetSize(1), (Vector3{1000, 500, 0})) << "the picture fills the canvas without a border";
    EXPECT_EQ(growth.GetSize(2), (Vector3{1500, 750, 0}));
    EXPECT_EQ(growth.GetPosition(1).x, 500);
    EXPECT_EQ(flight.GetSize(1), (Vector3{1000, 400, 1}));
    EXPECT_EQ(flight.GetPosition(2), (Vector3{-500, 200, 3})) << "the actor still moves out of the canvas";
    editor().undo->Undo();
    EXPECT_EQ(editor().presentation->properties.canvasWidth, 800);
    EXPECT_EQ(photograph.FirstPath()->GetPosition(1).x, 400);
    editor().undo->Undo();
    EXPECT_TRUE(scenes.empty());
    EXPECT_FALSE(editor().IsModified()) << "there is nothing to save";
}

TEST_F(WindowsTest, AMovieGetsTheExtensionOfItsFormat) {
    constexpr std::pair<const char*, const char*> cases[] = {{"Greeting", "Greeting.mp4"},
                                                             {"Greeting.avi", "Greeting.mp4"},
                                                             {"Greeting.mp4.avi", "Greeting.mp4"},
                                                             {"Version 1.2", "Version 1.2.mp4"}};
    for (const auto& [name, written] : cases) {
        MovieSettings settings{.fileName = folder + WString(name), .width = 320, .height = 240};
        Answer(platform::key::Enter);
        EXPECT_TRUE(RunMovieWindow(editor(), settings, 1));
        EXPECT_EQ(settings.fileName, folder + WString(written));
    }
}

TEST_F(WindowsTest, TheMovieWindowProposesWhatTheAuthorHasChosenLast) {
    /// `stored` are the settings that the last movie has left: whether it was a QuickTime movie, and the
    /// compressor for QuickTime movies.
    const struct {
        std::pair<const char*, const char*> stored;
        MovieKind format;
        const char* compressor;
        const char* file;
    } cases[] = {
        // "Animation" was not chosen, but earlier versions stored it with each AVI movie.
        {{"false", "Animation"}, MovieKind::Avi, "H.264", "film.avi"},
        {{"false", "PNG"}, MovieKind::Avi, "PNG", "film.avi"},
        {{"true", "Animation"}, MovieKind::QuickTime, "Animation", "film.mov"},
        {{"true", "MPEG-4 Video"}, MovieKind::QuickTime, "MPEG-4 Video", "film.mp4"},
    };
    for (const auto& [stored, format, compressor, file] : cases) {
        SCOPED_TRACE(file + std::string(" ") + stored.second);
        ASSERT_TRUE(MakeRegistryRoot(MakerKey));
        SetRegistryValue("DefaultMovieQuickTime", stored.first);
        SetRegistryValue("DefaultQTMovieCodec", stored.second);
        MovieSettings settings{.fileName = folder + "film", .width = 320, .height = 240};
        Answer(platform::key::Enter);
        EXPECT_TRUE(RunMovieWindow(editor(), settings, 1));
        EXPECT_EQ(settings.format, format);
        EXPECT_EQ(settings.quickTimeCompressor, compressor);
        EXPECT_EQ(settings.fileName, folder + file);
    }
}

TEST_F(WindowsTest, PhotographsInPdfFilesAreSmallAndDrawingsExact) {
    constexpr int Side = 200;
    Bitmap photograph, drawing, page;
    photograph.Create({.width = Side, .height = Side});
    drawing.Create({.width = Side, .height = Side});
    const BitmapLock photographLock(photograph), drawingLock(drawing);
    for (int y = 0; y < Side; ++y)
        for (int x = 0; x < Side; ++x) {
            const int grain = x * y % 7; // cameras add a little noise
            photograph.SetPixelColour(x, y, Colour(x + grain, 128 + grain, y + grain));
            drawing.SetPixelColour(x, y, (x + y) % 20 ? Colour(255, 255, 255) : Colour(0, 0, 200));
        }
    PdfWriter document(folder + "pages.pdf");
    document.AddPage(photograph);
    document.AddPage(drawing);
    document.Close();

    const std::string file = Read("pages.pdf");
    const size_t first = file.find("/Filter/DCTDecode"), second = file.find("/Filter/FlateDecode");
    ASSERT_LT(first, second);
    ASSERT_NE(second, std::string::npos);
    const size_t jpeg = file.find("stream\n", first) + 7;
    Write("page.jpg", file.substr(jpeg, file.find("\nendstream", jpeg) - jpeg));
    ASSERT_TRUE(page.Load(folder + "page.jpg", true));
    const BitmapLock pageLock(page);
    const Colour colour = page.GetPixelColour(150, 50);
    EXPECT_NEAR(colour.Red(), 153, 8);
    EXPECT_NEAR(colour.Green(), 131, 8);
    EXPECT_NEAR(colour.Blue(), 53, 8);
}

TEST_F(WindowsTest, AllScenesArePrintedAsOneJob) {
    const FakePrograms printing(native + "/bin");
    printing.Add("lpstat", "echo office");
    printing.Add("lp", "echo \"$@\" >> " + native + "/jobs; for file; do :; done; cp \"$file\" " + native +
                           "/printed.pdf");
    EditNewScene(u"A").backgroundColour = Colour(255, 0, 0);
    EditNewScene(u"B").backgroundColour = Colour(0, 0, 255);
    editor().files->currentFileName = folder + "my show.vzn";
    Later(Event::Text(platform::key::Enter));
    CreatePrintScenesWindow(editor());
    const std::string jobs = Read("jobs"), document = Read("printed.pdf");
    EXPECT_EQ(std::ranges::count(jobs, '\n'), 1);
    EXPECT_NE(jobs.find("-t my show"), std::string::npos);
    EXPECT_NE(document.find("/Count 2"), std::string::npos) << "each scene on a page of its own";
    // PDF readers start at the end of the file, where the position of the table is stored.
    const size_t table = std::stoul(document.substr(document.rfind("startxref") + 10));
    EXPECT_TRUE(document.substr(table).starts_with("xref\n0 9\n"));
    const size_t pages = std::stoul(document.substr(document.find('\n', table + 10) + 1));
    EXPECT_TRUE(document.substr(pages).starts_with("1 0 obj\n<</Type/Pages"));
    const size_t picture = document.find("stream\n") + 7;
    std::vector<uint8_t> pixels(vscreen.canvasWidth * vscreen.canvasHeight * 6); // more than a page needs
    uLongf size = pixels.size();
    EXPECT_EQ(uncompress(pixels.data(), &size, reinterpret_cast<const Bytef*>(&document[picture]),
                         document.size() - picture),
              Z_OK);
    EXPECT_THAT(std::span(pixels).first(3), testing::ElementsAre(128, 128, 128)) << "the frame";
    EXPECT_THAT(std::span(pixels).subspan(vscreen.canvasWidth * 30 + 30, 3), testing::ElementsAre(255, 0, 0));

    // Print a single scene after switching off the option for all scenes.
    const int top = (600 - (40 + 13 * 27 + 40)) / 2 + 40;
    for (const platform::Point place : {platform::Point{242, top + 10}, {400, top + 27 + 16 + 12}}) {
        Later(Event::Pointer(EventKind::PointerMove, place));
        Later(Event::Pointer(EventKind::PointerDown, place, PointerButton::Left));
        Later(Event::Pointer(EventKind::PointerUp, place, PointerButton::Left));
        // The first Enter has no effect, because no scene is selected.
        Later(Event::Text(platform::key::Enter));
    }
    CreatePrintScenesWindow(editor());
    EXPECT_NE(Read("printed.pdf").find("/Count 1"), std::string::npos);
}

TEST_F(WindowsTest, ABugReportGoesToTheMailProgram) {
    const FakePrograms mailing(native + "/bin");
    mailing.Add("xdg-email", "echo \"$@\" > " + native + "/mail.txt");
    const platform::Point summary{380, 160};
    Later(Event::Pointer(EventKind::PointerDown, summary, PointerButton::Left));
    Later(Event::Pointer(EventKind::PointerUp, summary, PointerButton::Left));
    for (const char16_t character : std::u16string_view(u"Crash\r\r")) Later(Event::Text(character));
    HelpPages pages;
    SendBug(pages);
    const std::string sent = native + "/mail.txt";
    EXPECT_TRUE(
        fixture::Await([&] { return std::filesystem::exists(sent) && !std::filesystem::is_empty(sent); }));
    std::ifstream mail(sent);
    std::string attached;
    while (mail >> attached && !attached.ends_with(".txt")) {
    }
    std::stringstream report;
    report << std::ifstream(attached).rdbuf();
    EXPECT_THAT(report.str(),
                testing::AllOf(testing::HasSubstr("[Hardware]\nInspecting"), testing::HasSubstr("#version")));
}

TEST_F(WindowsTest, ABugReportThatNobodyMailsIsKept) {
    const FakePrograms mailing(native + "/bin");
    // xdg-email returns this exit code if there is no mail program.
    mailing.Add("xdg-email", "exit 3");
    for (const char16_t character : std::u16string_view(u"Crash\r\r")) Later(Event::Text(character));
    HelpPages pages;
    SendBug(pages);
    Requests none;
    EXPECT_TRUE(fixture::Await([&] {
        pages.DoPendingWork(none);
        return HasNotifications();
    }));
    Answer(platform::key::Enter);
    DoNotifications();
}

TEST_F(WindowsTest, TheWelcomeTellsWhatItFound) {
    Later(Event::Text(platform::key::Enter));
    Later(Event::Text(platform::key::Enter));
    WelcomeWindow window;
    EXPECT_TRUE(window.Run(true));
    EXPECT_THAT(TextIn(window), testing::HasSubstr("Memory: "));
}

} // namespace
} // namespace ambrel
