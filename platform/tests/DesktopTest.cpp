#include "platform/desktop/FileChooser.h"
#include "platform/desktop/ScriptedDesktop.h"
#include "platform/desktop/SdlDesktop.h"

#include <gmock/gmock.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <random>

using namespace ambrel::platform;
using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

struct DesktopTest : testing::Test {
    ManualClock clock;
    ClockInUse clockInUse{clock};
    ScriptedDesktop desktop;

    std::vector<EventKind> Drain() {
        std::vector<EventKind> kinds;
        for (Event event; desktop.NextEvent(event);) kinds.push_back(event.kind);
        return kinds;
    }
};

} // namespace

TEST_F(DesktopTest, AWindowBecomesActiveAndPaintsOnceWhenFirstShown) {
    const auto window = desktop.OpenWindow({.title = "one", .size = {20, 10}});
    window->Invalidate({2, 2, 3, 3});
    EXPECT_THAT(Drain(), ElementsAre(EventKind::Activate, EventKind::Paint));
    const auto other = desktop.OpenWindow({.title = "two", .size = {20, 10}});
    EXPECT_THAT(Drain(), ElementsAre(EventKind::Paint));
}

TEST_F(DesktopTest, DamageGathersBehindAllOtherEvents) {
    const auto window = desktop.OpenWindow({.size = {100, 100}});
    Drain();
    window->Invalidate({10, 10, 5, 5});
    window->Invalidate({50, 20, 10, 10});
    desktop.Script(Event::Text('a'));
    Event event;
    ASSERT_TRUE(desktop.NextEvent(event));
    EXPECT_EQ(event.kind, EventKind::Character);
    ASSERT_TRUE(desktop.NextEvent(event));
    EXPECT_EQ(event.area, (Area{10, 10, 50, 20}));
    EXPECT_FALSE(desktop.NextEvent(event));
}

TEST_F(DesktopTest, WaitingMovesTheClockToTheNextEvent) {
    const auto window = desktop.OpenWindow({});
    Drain();
    desktop.ScriptAt(30ms, Event::Key(EventKind::KeyDown, 'A'));
    EXPECT_FALSE(desktop.WaitForEvent(10ms));
    EXPECT_EQ(clock.CurrentMilliseconds(), 10);
    EXPECT_TRUE(desktop.WaitForEvent(1000ms));
    EXPECT_EQ(clock.CurrentMilliseconds(), 30);
    EXPECT_THAT(Drain(), ElementsAre(EventKind::KeyDown));
}

TEST_F(DesktopTest, PicturesOfEveryDepthShowTheSameColours) {
    const auto window = desktop.OpenWindow({.size = {2, 1}});
    const uint16_t five[] = {0xF800, 0x07FF};
    const uint16_t four[] = {0x7C00, 0x03FF};
    const uint8_t three[] = {0, 0, 255, 255, 255, 0};
    const uint32_t all[] = {0x55FF0000, 0x0000FFFF};
    const Frame frames[] = {
        {reinterpret_cast<const uint8_t*>(five), 2, 1, 4, {16, 0xF800, 0x07E0, 0x001F}},
        {reinterpret_cast<const uint8_t*>(four), 2, 1, 4, {16, 0x7C00, 0x03E0, 0x001F}},
        {three, 2, 1, 6, {24, 0xFF0000, 0xFF00, 0xFF}},
        {reinterpret_cast<const uint8_t*>(all), 2, 1, 8, {}},
    };
    for (const Frame& frame : frames) {
        window->ShowFrameArea(frame, {0, 0, 2, 1}, {0, 0});
        EXPECT_THAT(desktop.PictureOf(*window).pixels, ElementsAre(0xFF0000u, 0x00FFFFu))
            << frame.layout.bitsPerPixel;
    }
}

TEST_F(DesktopTest, PresentCutsWhatLiesOutside) {
    const auto window = desktop.OpenWindow({.size = {3, 2}});
    const uint32_t pixels[] = {1, 2, 3, 4};
    const Frame frame{reinterpret_cast<const uint8_t*>(pixels), 2, 2, 8, {}};
    window->ShowFrameArea(frame, {-1, 0, 9, 9}, {1, 0});
    EXPECT_THAT(desktop.PictureOf(*window).pixels, ElementsAre(0u, 0u, 1u, 0u, 0u, 3u));
}

TEST_F(DesktopTest, BoxesAreAnsweredInOrderAndThenCancelled) {
    desktop.answers = {1};
    EXPECT_EQ(desktop.GetDialogs().Ask({.text = "Save?", .buttons = {"Yes", "No"}}), 1);
    EXPECT_EQ(desktop.GetDialogs().Ask({.text = "Again?"}), Dialogs::Cancelled);
    EXPECT_TRUE(desktop.GetDialogs().AskFile({}).names.empty());
    EXPECT_EQ(desktop.questions.size(), 2u);
}

TEST(UnattendedDialogs, WriteALineAndCancel) {
    testing::internal::CaptureStderr();
    EXPECT_EQ(MakeUnattendedDialogs()->Ask({.title = "Error", .text = "Disc full.\nFree some."}),
              Dialogs::Cancelled);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Error: Disc full. Free some.\n");
}

TEST(FileChooser, TakesPathsOutOfAddresses) {
    EXPECT_EQ(PathFromUri("file:///home/u/caf%C3%A9%20%23.vzn"), "/home/u/caf\xC3\xA9 #.vzn");
    EXPECT_EQ(PathFromUri("file://host/a%zz"), "/a%zz");
    EXPECT_EQ(PathFromUri("https://host/a"), "");
}

TEST(SdlKeys, AreTheNumbersThatPresentationsStore) {
    struct Case {
        SDL_Scancode place;
        SDL_Keycode sym;
        int modifiers;
        int number;
        char16_t base;
    };
    const Case cases[] = {
        {SDL_SCANCODE_Q, SDLK_a, 0, 'A', 'a'}, // French keyboard
        {SDL_SCANCODE_1, '&', 0, '1', '&'},    // French keyboard, row of digits
        {SDL_SCANCODE_F, 0x430, 0, 'F', 'f'},  // Cyrillic keyboard
        {SDL_SCANCODE_KP_4, SDLK_KP_4, KMOD_NUM, 0x64, 0},
        {SDL_SCANCODE_KP_4, SDLK_KP_4, 0, key::Left, 0},
        {SDL_SCANCODE_F12, SDLK_F12, 0, key::F12, 0},
        {SDL_SCANCODE_RETURN, SDLK_RETURN, 0, 13, 13},
        {SDL_SCANCODE_DELETE, SDLK_DELETE, 0, key::Delete, 0},
        {SDL_SCANCODE_SLASH, '-', 0, key::Minus, '-'}, // German keyboard
        {SDL_SCANCODE_VOLUMEUP, SDLK_VOLUMEUP, 0, 0, 0},
    };
    for (const Case& c : cases) {
        const SDL_Keysym pressed{c.place, c.sym, static_cast<Uint16>(c.modifiers), 0};
        EXPECT_EQ(KeyNumber(pressed), c.number) << c.place;
        EXPECT_EQ(BaseCharacter(pressed), c.base) << c.place;
    }
}

namespace {

void PushKey(Uint32 type, SDL_Scancode place, SDL_Keycode sym, int modifiers, const char* text = "") {
    SDL_Event event{};
    event.type = type;
    event.key.keysym = {place, sym, static_cast<Uint16>(modifiers), 0};
    SDL_PushEvent(&event);
    if (!*text) return;
    event = {};
    event.type = SDL_TEXTINPUT;
    std::strcpy(event.text.text, text);
    SDL_PushEvent(&event);
}

/// Simulates Ctrl + C in a program that receives the events only when all keys have been released. Returns
/// true if Control still counts as pressed while the letter is handled, and as released afterwards.
bool KnowsTheModifiersOfAShortcut() {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    SdlDesktop desktop;
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_LCTRL, SDLK_LCTRL, KMOD_LCTRL);
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_C, 0x441, KMOD_LCTRL, "\xD1\x81"); // Cyrillic keyboard
    PushKey(SDL_KEYUP, SDL_SCANCODE_C, 0x441, KMOD_LCTRL);
    PushKey(SDL_KEYUP, SDL_SCANCODE_LCTRL, SDLK_LCTRL, KMOD_NONE);

    int held = 0;
    for (Event event; desktop.NextEvent(event);)
        if (event.kind == EventKind::Character) held += desktop.IsKeyDown(key::Control);
    return held == 1 && !desktop.IsKeyDown(key::Control);
}

/// Returns the shortcut letters that some keys of a German keyboard produce. Keys pressed together with Alt
/// are shown as numbers in brackets.
std::string HotKeysOfAGermanKeyboard() {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    SdlDesktop desktop;
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_Y, SDLK_z, 0, "z");
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_Q, SDLK_q, KMOD_RALT, "@");
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_Q, SDLK_q, KMOD_LALT, "q");
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_RIGHT, SDLK_RIGHT, KMOD_RALT);
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_8, SDLK_8, KMOD_RALT, "[");
    // AltGr + 8 in a remote desktop with an English keyboard
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_LEFTBRACKET, SDLK_LEFTBRACKET, KMOD_RALT | KMOD_MODE, "[");
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_GRAVE, SDLK_SCANCODE_MASK, 0); // accent key
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_KP_4, SDLK_KP_4, KMOD_NUM, "4");
    std::string meant;
    for (Event event; desktop.NextEvent(event);) {
        if (event.kind == EventKind::Character) meant += static_cast<char>(HotKeyOf(event, false));
        if (event.kind == EventKind::SystemKeyDown) meant += '(' + std::to_string(event.key) + ')';
    }
    return meant;
}

/// Changes single pixels of a picture, and returns how many rows the window then shows wrongly.
int WrongRowsAfterChanges() {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    SdlDesktop desktop;
    constexpr int Width = 50, Height = 30, Left = 7, Top = 5;
    const std::unique_ptr<Window> window = desktop.OpenWindow({.size = {Width + Left, Height + Top}});
    std::vector<uint32_t> pixels(Width * Height);
    const Frame frame{reinterpret_cast<const uint8_t*>(pixels.data()), Width, Height, Width * 4, {}};
    std::minstd_rand random;
    int wrong = 0;
    for (int i = 0; i < 1000; ++i) {
        for (int change = i % 4; change > 0; --change) pixels[random() % pixels.size()] = random() & 0xFFFFFF;
        window->ShowFrameArea(frame, {0, 0, Width, Height}, {Left, Top});
        const SDL_Surface* shown = SDL_GetWindowSurface(SDL_GetWindowFromID(window->Id()));
        for (int y = 0; y < Height; ++y) {
            const auto* row =
                static_cast<const uint8_t*>(shown->pixels) + (Top + y) * shown->pitch + Left * 4;
            wrong += std::memcmp(row, &pixels[y * Width], Width * 4) != 0;
        }
    }
    return wrong;
}

void PushText(Uint32 type, const char* text) {
    SDL_Event event{};
    event.type = type;
    std::strcpy(type == SDL_TEXTINPUT ? event.text.text : event.edit.text, text);
    SDL_PushEvent(&event);
}

void PushButton(Uint32 type, Uint8 button, Uint32 window) {
    SDL_Event event{};
    event.type = type;
    event.button.windowID = window;
    event.button.button = button;
    event.button.clicks = 1;
    SDL_PushEvent(&event);
}

/// Returns the events that a program receives while another program comes to the front: "+" and "-" when it
/// becomes active or inactive, "d" and "u" when a mouse button is pressed or released.
std::string ButtonsThatOutlastTheFocus() {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    SdlDesktop desktop;
    const std::unique_ptr<Window> window = desktop.OpenWindow({.size = {400, 300}});
    window->Show();
    const Uint32 id = window->Id();
    PushButton(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, id);
    PushButton(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_RIGHT, id);
    std::string heard;
    const auto listen = [&] {
        for (Event event; desktop.NextEvent(event);) {
            if (event.kind == EventKind::PointerDown) heard += 'd';
            if (event.kind == EventKind::PointerUp) heard += 'u';
            if (event.kind == EventKind::Activate) heard += event.active ? '+' : '-';
        }
    };
    listen();
    // In newer versions of SDL, this window has the keyboard focus, and SDL reports here that it has lost it.
    // For older versions, that event is added below.
    SDL_HideWindow(SDL_GetWindowFromID(id));
    SDL_Event lost{};
    lost.type = SDL_WINDOWEVENT;
    lost.window.windowID = id;
    lost.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
    SDL_PushEvent(&lost);
    listen();
    PushButton(SDL_MOUSEBUTTONUP, SDL_BUTTON_RIGHT, id);
    PushButton(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, id);
    PushButton(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, id);
    listen();
    heard += ' ';
    PushButton(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, id);
    listen();
    PushButton(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, id);
    PushButton(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, id);
    PushButton(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, id);
    desktop.RedrawWhileWaiting(); // called while a message box is open
    listen();
    return heard;
}

struct Touch {
    Uint32 time; ///< in milliseconds
    Uint32 type;
    int finger;
    float x;                     ///< 0 at the left edge of the window, 1 at the right edge
    bool isMessageShown = false; ///< true while a message box is open
};

/// Returns the mouse events that a program receives from a touch screen: "d" for a press, "D" for a double
/// click, "m" for a move and "u" for a release, each with its horizontal position.
std::string MouseEventsOf(const std::vector<Touch>& touches, SdlDesktop& desktop, Uint32 window) {
    std::string heard;
    for (const Touch& touch : touches) {
        SDL_Event event{};
        event.type = touch.type;
        event.tfinger.timestamp = touch.time;
        event.tfinger.fingerId = touch.finger;
        event.tfinger.x = touch.x;
        event.tfinger.windowID = window;
        SDL_PeepEvents(&event, 1, SDL_ADDEVENT, 0, 0); // SDL_PushEvent would replace the time
        if (touch.isMessageShown) desktop.RedrawWhileWaiting();
        for (Event mouse; desktop.NextEvent(mouse);) {
            const char* const kind = mouse.kind == EventKind::PointerDown   ? "d"
                                     : mouse.kind == EventKind::DoubleClick ? "D"
                                     : mouse.kind == EventKind::PointerMove ? "m"
                                     : mouse.kind == EventKind::PointerUp   ? "u"
                                                                            : nullptr;
            if (kind) heard += kind + std::to_string(mouse.position.x) + ' ';
        }
    }
    return heard;
}

/// Returns the touches that are translated wrongly, with the resulting mouse events.
std::string WrongTouches() {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    SdlDesktop desktop;
    const std::unique_ptr<Window> window = desktop.OpenWindow({.size = {400, 300}});
    constexpr Uint32 Down = SDL_FINGERDOWN, Move = SDL_FINGERMOTION, Up = SDL_FINGERUP;
    const struct {
        const char* name;
        std::vector<Touch> touches;
        std::string heard;
    } cases[] = {
        {"a drag", {{1000, Down, 1, .25}, {1050, Move, 1, .5}, {1090, Up, 1, .5}}, "d100 m200 u200 "},
        {"a tap while another finger rests",
         {{2000, Down, 1, .25},
          {2200, Move, 1, .5},
          {2400, Down, 2, .75},
          {2450, Move, 1, .25},
          {2460, Up, 1, .25},
          {2480, Up, 2, .75}},
         "d100 m200 u200 d300 u300 "},
        {"a flat hand",
         {{3000, Down, 1, .25},
          {3040, Down, 2, .5},
          {3080, Down, 3, .75},
          {3300, Up, 1, .25},
          {3310, Up, 2, .5}},
         "d100 u100 "},
        {"two thumbs on a keyboard",
         {{3600, Down, 1, .25}, {3670, Down, 2, .5}, {3680, Up, 1, .25}, {3740, Up, 2, .5}},
         "d100 u100 d200 u200 "},
        {"a double tap",
         {{4000, Down, 1, .25}, {4080, Up, 1, .25}, {4200, Down, 2, .27f}, {4280, Up, 2, .27f}},
         "d100 u100 D108 u108 "},
        {"quick taps on two buttons",
         {{5000, Down, 1, .25}, {5040, Up, 1, .25}, {5080, Down, 2, .5}, {5120, Up, 2, .5}},
         "d100 u100 d200 u200 "},
        {"a finger that is lifted while a message box is open",
         {{6000, Down, 1, .25}, {6200, Down, 2, .5, true}, {6300, Up, 2, .5, true}, {6400, Up, 1, .25, true}},
         "d100 u100 "},
    };
    std::string wrong;
    for (const auto& [name, touches, right] : cases)
        if (const std::string heard = MouseEventsOf(touches, desktop, window->Id()); heard != right)
            wrong += std::string(name) + ": " + heard + '\n';
    return wrong;
}

/// Returns what a text field receives while the user types with an input method. "<" begins unfinished text,
/// ">" replaces it.
std::string TextTypedWithAnInputMethod() {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    SdlDesktop desktop;
    const std::unique_ptr<Window> window = desktop.OpenWindow({.size = {400, 300}});
    desktop.UseInputMethod(true);
    std::string typed;
    const auto listen = [&] {
        for (Event event; desktop.NextEvent(event);) {
            if (event.kind == EventKind::PointerDown) typed += '!';
            if (event.kind != EventKind::Character) continue;
            if (desktop.IsKeyDown(key::Control)) typed += '^';
            typed += event.character == key::BeginUnfinishedText     ? '<'
                     : event.character == key::ReplaceUnfinishedText ? '>'
                                                                     : static_cast<char>(event.character);
        }
        typed += ' ';
    };
    const auto edit = [](const char* text) { PushText(SDL_TEXTEDITING, text); };
    const auto commit = [](const char* text) { PushText(SDL_TEXTINPUT, text); };

    edit("n"), edit("ni"), commit("NI"), edit(""); // changed and accepted
    listen();
    edit("n"), edit(""); // cancelled
    listen();
    edit("ni");
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_1, SDLK_1, 0, "1"); // ends the word; the input method reports it later
    edit(""), commit("ni"), commit("x");
    listen();
    edit("ni");
    PushKey(SDL_KEYDOWN, SDL_SCANCODE_LCTRL, SDLK_LCTRL, KMOD_LCTRL);
    edit(""), commit("ni");
    PushKey(SDL_KEYUP, SDL_SCANCODE_LCTRL, SDLK_LCTRL, 0);
    listen();
    edit("ni");
    PushButton(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, window->Id());
    listen();
    edit(""), commit("ni"), edit("h");
    listen();
    return typed;
}

bool KnowsTheSizeThatItHasJustBeenGiven() {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    SdlDesktop desktop;
    const std::unique_ptr<Window> window = desktop.OpenWindow({.size = {400, 300}});
    window->SetSize({300, 200});
    return window->Framed().width == 300 && window->Framed().height == 200;
}

/// Displays a white line, one pixel wide, at a third of its size, and returns its lowest brightness at
/// different positions.
int FaintestThinLine() {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    SdlDesktop desktop;
    const Area monitor = desktop.Monitors().front().area;
    const std::unique_ptr<Window> window = desktop.OpenWindow({.size = {400, 300}});
    const Size size{3 * monitor.width, 3 * monitor.height};
    window->EnterFullScreen(size);
    int faintest = 255;
    for (int column = 300; column < 303; ++column) {
        std::vector<uint32_t> pixels(static_cast<size_t>(size.width) * size.height);
        for (int y = 0; y < size.height; ++y) pixels[static_cast<size_t>(y) * size.width + column] = 0xFFFFFF;
        const Frame frame{
            reinterpret_cast<uint8_t*>(pixels.data()), size.width, size.height, size.width * 4, {}};
        window->ShowFrameArea(frame, {0, 0, size.width, size.height}, {});
        uint32_t shown[5];
        const SDL_Rect row{98, monitor.height / 2, 5, 1};
        SDL_RenderReadPixels(SDL_GetRenderer(SDL_GetWindowFromID(window->Id())), &row, SDL_PIXELFORMAT_RGB888,
                             shown, sizeof shown);
        int brightest = 0;
        for (const uint32_t pixel : shown) brightest = std::max(brightest, static_cast<int>(pixel & 0xFF));
        faintest = std::min(faintest, brightest);
    }
    return faintest;
}

} // namespace

/// Runs in a separate process, because SDL connects to the desktop's message bus. Other tests in the same
/// process could then no longer connect to their own bus.
TEST(SdlDesktopDeathTest, ShortcutsWorkDuringASlowFrame) {
    EXPECT_EXIT(std::_Exit(KnowsTheModifiersOfAShortcut() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST(SdlDesktopDeathTest, AMuchSmallerPictureKeepsThinLines) {
    EXPECT_EXIT(std::_Exit(FaintestThinLine() > 25 ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST(SdlDesktopDeathTest, AWindowHasItsNewSizeAtOnce) {
    EXPECT_EXIT(std::_Exit(KnowsTheSizeThatItHasJustBeenGiven() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST(SdlDesktopDeathTest, ProgramsDoNotOutliveTheirDisplay) {
    const auto loseDisplay = [] {
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        SdlDesktop desktop;
        SDL_Event gone{};
        gone.type = SDL_QUIT;
        SDL_PushEvent(&gone);
        desktop.RedrawWhileWaiting(); // called while a message box is open
        std::_Exit(EXIT_SUCCESS);
    };
    EXPECT_EXIT(loseDisplay(), testing::ExitedWithCode(EXIT_FAILURE), "");
}

/// If the release of a mouse button were not reported, a dragged object would continue to follow the mouse.
TEST(SdlDesktopDeathTest, ButtonsAreReleasedWhenAnotherProgramComesToTheFront) {
    const auto print = [] {
        std::fputs(ButtonsThatOutlastTheFocus().c_str(), stderr);
        std::_Exit(0);
    };
    EXPECT_EXIT(print(), testing::ExitedWithCode(0), "^\\+dduu-du du$");
}

TEST(SdlDesktopDeathTest, TheNewestFingerIsTheMouse) {
    const auto print = [] {
        std::fputs(WrongTouches().c_str(), stderr);
        std::_Exit(0);
    };
    EXPECT_EXIT(print(), testing::ExitedWithCode(0), "^$");
}

TEST(SdlDesktopDeathTest, TheRightAltKeyChoosesCharacters) {
    const auto print = [] {
        std::fputs(HotKeysOfAGermanKeyboard().c_str(), stderr);
        std::_Exit(0);
    };
    EXPECT_EXIT(print(), testing::ExitedWithCode(0), "z@\\(81\\)\\(39\\)\\[\\[`4");
}

TEST(SdlDesktopDeathTest, AllChangesOfAPictureAreShown) {
    EXPECT_EXIT(std::_Exit(WrongRowsAfterChanges() > 0), testing::ExitedWithCode(0), "");
}

TEST(SdlDesktopDeathTest, UnfinishedTextStaysInItsField) {
    const auto print = [] {
        std::fputs(TextTypedWithAnInputMethod().c_str(), stderr);
        std::_Exit(0);
    };
    EXPECT_EXIT(print(), testing::ExitedWithCode(0), testing::StrEq("<n>ni>NI <n> <ni1x <ni>ni <ni! <h "));
}
