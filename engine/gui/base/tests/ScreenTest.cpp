/*
 * Checks screens, windows and monitors against a scripted desktop, so that sizes, events and the
 * windows of other programs can be set at will. A typical test puts objects on the screen, plays
 * events or changes the settings, lets the main loop run, and then reads pixels, window areas or
 * recorded messages. Tests that reopen the screen close the old one first and store the new
 * pointer in the screen member, as the old pointer must not be used any more.
 */
#include "engine/gui/base/tests/GuiTest.h"

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/DisplayDevices.h"
#include "engine/host/log/Notifier.h"
#include "engine/host/settings/Registry.h"

using namespace ambrel;
using testing::ElementsAre;

namespace {

class ScreenTest : public GuiTest {
protected:
    static Event Resized(int width, int height) {
        Event event;
        event.kind = EventKind::Resize;
        event.area = {0, 0, width, height};
        return event;
    }
};

// Records the notes meant for the user. It is in use from construction to destruction, so it must
// exist before the call whose notes are wanted.
struct Notes : Notifier {
    Notes() { Use(this); }
    ~Notes() override { Use(nullptr); }
    void Tell(const WString&, const WString& text) override { texts.push_back(text); }
    std::vector<WString> texts;
};

} // namespace

TEST_F(ScreenTest, ObjectsAppearInTheWindow) {
    TestBox box(Colour(10, 200, 30));
    box.Create(screen, {tag::X(20), tag::Y(30), tag::Width(40), tag::Height(50)});
    MainLoopPass();
    // The colour 10, 200, 30 is 0A, C8, 1E in hexadecimal. The box covers the columns 20 to 59 and
    // the rows 30 to 79, so column 60 is the first one outside.
    EXPECT_EQ(PixelAt(20, 30), 0x0AC81Eu);
    EXPECT_EQ(PixelAt(59, 79), 0x0AC81Eu);
    EXPECT_EQ(PixelAt(60, 79), 0u);
}

TEST_F(ScreenTest, DraggingAnEdgeLeavesNoGarbage) {
    TestBox box;
    box.Create(screen, {tag::X(0), tag::Y(0), tag::Width(2000), tag::Height(2000)});
    Play({Resized(801, 601)});
    // A window width of 801 gives a screen width of 802, and the window's last pixel at 800, 600
    // must still be painted. The box is larger than the window, so an unpainted edge would show.
    EXPECT_EQ(screen->GetWidth(), 802);
    EXPECT_EQ(PixelAt(800, 600), 0xFF0000u);
    Play({Resized(100, 40)});
    EXPECT_EQ(screen->GetWidth(), Screen::LeastWidth);
    EXPECT_EQ(screen->GetHeight(), Screen::LeastHeight);
}

TEST_F(ScreenTest, AFullScreenAndTheWayBack) {
    TestBox box;
    box.Create(screen, {tag::X(0), tag::Y(0), tag::Width(2000), tag::Height(2000)});
    DisplaySettings full = screen->Settings();
    const DisplaySettings framed = full;
    full.mode = ScreenMode::Custom;
    full.depth = 16;
    ASSERT_TRUE(vscreen.ChangeScreen(0, full));
    EXPECT_TRUE(screen->Window()->IsFullScreen());
    EXPECT_EQ(screen->GetBitmap()->GetBitsPerPixel(), 16);
    MainLoopPass();
    EXPECT_EQ(PixelAt(639, 479), 0xFF0000u);
    ASSERT_TRUE(vscreen.ChangeScreen(0, framed));
    EXPECT_FALSE(screen->Window()->IsFullScreen());
    MainLoopPass();
    EXPECT_EQ(screen->GetBitmap()->GetBitsPerPixel(), 32);
    EXPECT_EQ(PixelAt(639, 479), 0xFF0000u);
}

TEST_F(ScreenTest, AFullScreenCoversTheMonitorOnWhichTheWindowStands) {
    desktop.monitors.push_back({"Projector", {1920, 0, 1024, 768}, {}, {{1024, 768}}});
    screen->Window()->MoveTo({2000, 100});
    const platform::Area place = screen->Window()->ClientArea();
    DisplaySettings settings = screen->Settings();
    // The monitor's own resolution, and a larger one.
    for (const int width : {0, 2000}) {
        // Width 0 asks for the monitor's own 1024. With 2000 the screen is larger than the
        // monitor, yet the window must still cover just the 1024 by 768 pixels of the projector.
        settings.mode = ScreenMode::Custom;
        settings.modeWidth = settings.screenWidth = width;
        ASSERT_TRUE(screen->Change(settings));
        EXPECT_EQ(screen->Window()->OuterArea(), (platform::Area{1920, 0, 1024, 768}));
        EXPECT_EQ(screen->GetWidth(), width ? width : 1024);
        settings.mode = ScreenMode::Windowed;
        settings.modeWidth = settings.screenWidth = 0;
        ASSERT_TRUE(screen->Change(settings));
        EXPECT_EQ(screen->Window()->ClientArea(), place);
        EXPECT_EQ(screen->GetWidth(), place.width);
    }
}

TEST_F(ScreenTest, ASizeBeyondTheMonitorComesDownWithANote) {
    Notes notes;
    DisplaySettings large;
    large.depth = 32;
    large.modeWidth = large.screenWidth = 2560;
    large.modeHeight = large.screenHeight = 1600;
    vscreen.CloseAll();
    screen = vscreen.OpenScreen(large);
    EXPECT_EQ(screen->GetWidth(), 1280);
    EXPECT_EQ(screen->Settings().depth, 32);
    // The note names the size that was really opened, and gives the bit depth as the number of
    // colours.
    EXPECT_THAT(notes.texts,
                ElementsAre(u"AB was unable to open the specified resolution.\nThe resolution was "
                            u"dropped to\n1280x1024 with 32 colors"));
}

TEST_F(ScreenTest, TheChosenMonitorIsUsedAndAMissingOneIsNot) {
    desktop.monitors.push_back({"Projector", {1920, 0, 1024, 768}, {}, {{1024, 768}}});
    ASSERT_TRUE(detectscreens());
    // Two monitors give three entries, but a single one gives one, as the check further down
    // shows. Entry 2 is the monitor with index 1, and the unknown entry 7 falls back to index 0.
    EXPECT_EQ(DisplayDeviceCount, 3);
    EXPECT_EQ(MonitorForSettingsEntry(2), 1);
    EXPECT_EQ(MonitorForSettingsEntry(7), 0);

    DisplaySettings full;
    full.monitor = 2;
    full.modeWidth = full.modeHeight = 1600;
    Notes notes;
    vscreen.CloseAll();
    screen = vscreen.OpenScreen(full);
    EXPECT_EQ(screen->Window()->OuterArea(), (platform::Area{1920, 0, 1024, 768}));
    EXPECT_EQ(screen->GetWidth(), 1024) << "the size is limited to that of the projector";
    desktop.MovePointer({2000, 10});
    Rect monitor;
    ASSERT_TRUE(GetMonitorRectAtCursor(monitor));
    EXPECT_EQ(monitor.x, 1920);
    EXPECT_EQ(monitor.width, 1025) << "menus need one pixel more than the monitor's width";

    desktop.monitors.pop_back();
    detectscreens();
    EXPECT_EQ(DisplayDeviceCount, 1);
    EXPECT_EQ(DisplayDevices[1].description, u"Scripted");
    EXPECT_EQ(FindDisplayMode(DisplayDevices[1].modes, 1024, 768, 20), -1);
    EXPECT_EQ(FindDisplayMode(DisplayDevices[1].modes, 320, 240, 16), 0);
}

TEST_F(ScreenTest, AWindowComesBackAsFarAsTodaysMonitorsAllow) {
    SetHostProfile(EditorProfile);
    ASSERT_TRUE(MakeRegistryRoot(MakerKey));
    const platform::Area large{0, 0, 1920, 1080}, small{0, 0, 1024, 600}, right{1920, 0, 1920, 1080};
    // A window as it was left, the monitors at the next start, and the client area expected then.
    // Of the window at -170, 230 of 400 columns remain visible and it stays. Of the one at 700,
    // only 324 of 800 fit on the small monitor and it moves to 0, 0. The one that is too large
    // shrinks to 1024 - 2 = 1022 by 600 - 25 = 575, as the frame takes 24 pixels at the top and
    // one on each other side.
    struct Case {
        const char* what;
        platform::Area left;
        std::vector<platform::Area> monitors;
        platform::Area expected;
    };
    // The window's frame is 1 pixel wide and 24 pixels high at the top.
    for (const Case& c :
         {Case{"as it was", {301, 203, 801, 601}, {large}, {301, 203, 801, 601}},
          Case{"partly outside", {-170, 50, 400, 300}, {large}, {-170, 50, 400, 300}},
          Case{"on the second monitor", {2000, 100, 800, 600}, {large, right}, {2000, 100, 800, 600}},
          Case{"which is unplugged", {2000, 100, 800, 600}, {large}, {0, 0, 800, 600}},
          Case{"mostly beyond a smaller monitor", {700, 100, 800, 500}, {small}, {0, 0, 800, 500}},
          Case{"larger than the monitor", {150, 60, 1700, 950}, {small}, {1, 24, 1022, 575}}}) {
        vscreen.CloseAll();
        DeleteAllQueuedObjects();
        desktop.monitors = {{"", large, {}, {}}, {"", right, {}, {}}};
        DisplaySettings settings{.mode = ScreenMode::Windowed};
        screen = vscreen.OpenScreen(settings);
        screen->Window()->SetSize({c.left.width, c.left.height});
        screen->Window()->MoveTo({c.left.x, c.left.y});
        WindowPlace::Remember(*screen);
        vscreen.CloseAll();
        DeleteAllQueuedObjects();
        desktop.monitors.clear();
        for (const platform::Area& area : c.monitors) desktop.monitors.push_back({"", area, {}, {}});
        screen = vscreen.OpenScreen(settings);
        EXPECT_EQ(screen->Window()->ClientArea(), c.expected) << c.what;
    }
}

TEST_F(ScreenTest, ASecondProgramDoesNotHideTheFirst) {
    SetHostProfile(EditorProfile);
    ASSERT_TRUE(MakeRegistryRoot(MakerKey));
    const platform::Area place{100, 200, 800, 600};
    const auto open = [&] {
        vscreen.CloseAll();
        DeleteAllQueuedObjects();
        screen = vscreen.OpenScreen({.mode = ScreenMode::Windowed});
        return screen->Window()->ClientArea();
    };
    open();
    screen->Window()->SetSize({place.width, place.height});
    screen->Window()->MoveTo({place.x, place.y});
    WindowPlace::Remember(*screen);
    desktop.otherWindows = {{100, 200}, {132, 232}};
    // The remembered place and the next one, 32 pixels further in both directions, are taken, so
    // the window opens at 100 + 2 * 32 = 164 and 200 + 2 * 32 = 264.
    EXPECT_EQ(open(), (platform::Area{164, 264, 800, 600}));
    // Remembering the shifted window must not replace the place the user chose, or the window
    // would wander with each start.
    WindowPlace::Remember(*screen);
    desktop.otherWindows.clear();
    EXPECT_EQ(open(), place) << "the window opens where the user has left it";
}

TEST_F(ScreenTest, AMinimisedWindowIsNotDrawn) {
    TestBox box;
    box.Create(screen, {tag::Width(100), tag::Height(100)});
    Settle();
    screen->Window()->Minimise();
    // Counted after minimising, so that only frames caused by the change of colour would raise it.
    const int shown = Shown();
    box.colour = Colour(0, 255, 0);
    box.Invalidate();
    Settle();
    EXPECT_EQ(Shown(), shown);
    screen->Window()->BringWindowToFront();
    Settle();
    EXPECT_EQ(PixelAt(50, 50), 0x00FF00u);
}

TEST_F(ScreenTest, LostSurfacesAreRemadeWithTheNextFrame) {
    TestBox box;
    box.Create(screen, {tag::Width(100), tag::Height(100)});
    AddMessageListener(&box, MSG_SCREENREMADE);
    Settle();
    box.heard.clear();
    ASSERT_TRUE(VeltroGUI::RemakeEverything());
    Settle();
    EXPECT_THAT(box.heard, testing::Contains(MSG_UPDATEOBJECT));
    EXPECT_EQ(PixelAt(50, 50), 0xFF0000u);
}

TEST_F(ScreenTest, AWindowInTheMiddleStaysThere) {
    const double width = screen->GetWidth(), height = screen->GetHeight();
    struct Window : TestBox {
        explicit Window(GObject* parent) {
            Prepare(parent, {tag::Width(100), tag::Height(60)}, 0, ObjectType::Window);
            FinishCreation();
        }
    } middle(screen), corner(screen);
    middle.SetPosition((width - 100) / 2, (height - 60) / 2);
    corner.SetPosition(20, 30);
    screen->Resize({0, 0, width + 200, height + 100});
    // A centred window keeps to the middle: on a width of 800 it would move from 350 to (1000 -
    // 100) / 2 = 450. The height grows by 100, which gives (height + 100 - 60) / 2.
    EXPECT_EQ(middle.GetX(), (width + 100) / 2);
    EXPECT_EQ(middle.GetY(), (height + 40) / 2);
    EXPECT_EQ(corner.GetX(), 20);
    EXPECT_EQ(corner.GetY(), 30);
}

TEST_F(ScreenTest, ClosingWaitsForModalObjects) {
    Event close;
    close.kind = EventKind::CloseRequest;
    RegisterGObject(screen);
    Play({close});
    EXPECT_FALSE(CloseRequested);
    ++playback.playing;
    Play({close});
    // The flag is reset at once, or the last check would succeed even if the third request were
    // ignored.
    EXPECT_TRUE(std::exchange(CloseRequested, false))
        << "closing must end a presentation, even if its scripts ask questions";
    --playback.playing;
    UnregisterGObject(screen);
    Play({close});
    EXPECT_TRUE(CloseRequested);
}

TEST_F(ScreenTest, DroppedFilesBecomeActorsUntilAPresentationComes) {
    // Static because the lambda below captures nothing and still has to reach it. It is emptied
    // because it outlives a repeated run of the test.
    static std::vector<std::string> drops;
    drops.clear();
    screen->AddMessHandler([](GObject*, GObject*, int message, MessParam p1, MessParam p2, void*) {
        if (message != MSG_ADDACTOR && message != MSG_DROPPRES) return;
        const DropPoint& point = *PointerFromMessageParam<DropPoint>(p1);
        drops.push_back((message == MSG_ADDACTOR ? "actor " : "presentation ") + std::to_string(point.x) +
                        " " + PointerFromMessageParam<WString>(p2)->ToUtf8());
    });
    vscreen.canvasWidth = 600;
    Event drop;
    drop.kind = EventKind::Drop;
    drop.position = {120, 100};
    drop.names = {"/a.txt", "/B.VZN", "/c.vzn"};
    Play({drop});
    // The actor gets 100 for the drop at 120, while the presentation gets the point as it was. The
    // ending counts in capitals too, slashes are turned, and the file after the presentation is
    // not reported.
    EXPECT_THAT(drops, ElementsAre("actor 100 \\a.txt", "presentation 120 \\B.VZN"));
}

TEST_F(ScreenTest, OnlyCommandKeysArriveAsKeys) {
    TestBox box;
    box.Create(screen, {tag::Width(1), tag::Height(1), tag::TakesKeys(true)});
    AddKeyHandler(&box);
    Play({Event::Key(EventKind::KeyDown, 'A'), Event::Text('a'), Event::Key(EventKind::KeyUp, 'A'),
          Event::Key(EventKind::KeyDown, platform::key::Left),
          Event::Key(EventKind::SystemKeyDown, platform::key::F10)});
    // Five events give four messages: the key press of A is dropped, because the text event
    // already brings the letter. Left and F10 come without text and arrive as MSG_KEYDOWN.
    EXPECT_THAT(box.heard, ElementsAre(MSG_CHARKEYDOWN, MSG_KEYUP, MSG_KEYDOWN, MSG_KEYDOWN));
}

TEST_F(ScreenTest, ABusyEditorTakesNoInputButStillSizes) {
    SetHostProfile(EditorProfile);
    TestBox box;
    box.Create(screen, {tag::X(0), tag::Y(0), tag::Width(400), tag::Height(400)});
    PushWaitCursor();
    Click(50, 50);
    Play({Resized(700, 500)});
    EXPECT_EQ(screen->GetWidth(), 700);
    PopWaitCursor();
    EXPECT_TRUE(std::ranges::none_of(box.heard, [](int message) { return message == MSG_MBUTTON1DOWN; }));
}

TEST_F(ScreenTest, TheVisiblePartOfTheCanvas) {
    // The left edge of the view, the expected area and cut, and the expected result. At -10, 10 of
    // the 100 canvas columns lie off the left side, so 90 are visible and the cut is 10, -10. At
    // 600 only 40 fit before the screen ends at 640, so the cut's width is -60. At 5 the canvas
    // fits whole.
    struct Case {
        int viewX;
        double x, width, cutX, cutWidth;
        bool before;
    };
    vscreen.canvasWidth = 100;
    for (const Case& c :
         {Case{-10, 0, 90, 10, -10, true}, Case{600, 600, 40, 0, -60, false}, Case{5, 5, 100, 0, 0, false}}) {
        vscreen.viewX = c.viewX;
        Rect area, cut;
        EXPECT_EQ(vscreen.GetVisibleArea(area, cut), c.before);
        EXPECT_EQ(area.x, c.x);
        EXPECT_EQ(area.width, c.width);
        EXPECT_EQ(cut.x, c.cutX);
        EXPECT_EQ(cut.width, c.cutWidth);
    }
    vscreen.viewX = vscreen.canvasWidth = 0;
}

TEST(InitDisplay, ReadsThePreferences) {
    // A resolution text and the settings it must lead to. Without a leading width, as in x768 or
    // Prompt, the result is 800 by 600 with 32 bits. After a width alone the height is 600; a
    // capital X does not separate, so 1024X768 gives 600 as well. These widths of 1024 come
    // without a depth and get 16 bits, whereas 800x600x16 ends with 32.
    struct Case {
        const char16_t* resolution;
        int width, height, depth;
    };
    platform::ScriptedDesktop desktop;
    const platform::DesktopInUse inUse(desktop);
    SetHostProfile(SmallPlayerProfile);
    vscreen.Initialise();
    for (const Case& c :
         {Case{u"", 800, 600, 32}, Case{u"1024x768", 1024, 768, 16}, Case{u"1024", 1024, 600, 16},
          Case{u"x768", 800, 600, 32}, Case{u"1024X768", 1024, 600, 16}, Case{u"Prompt", 800, 600, 32},
          Case{u"800x600x16", 800, 600, 32}, Case{u"640x480x24", 640, 480, 24}}) {
        Preferences().SetItemString(u"System", u"Resolution", c.resolution);
        Preferences().SetItemString(u"System", u"Location", u"CUSTOM");
        VeltroGUI::InitDisplay();
        const DisplaySettings& settings = vscreen.GetScreen()->Settings();
        EXPECT_EQ(settings.modeWidth, c.width) << WString(c.resolution);
        EXPECT_EQ(settings.modeHeight, c.height) << WString(c.resolution);
        EXPECT_EQ(settings.depth, c.depth) << WString(c.resolution);
        vscreen.CloseAll();
        DeleteAllQueuedObjects();
    }
    Preferences().RemoveSettings();
    SetHostProfile(EditorProfile);
}
