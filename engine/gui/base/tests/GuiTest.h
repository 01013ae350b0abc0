#pragma once

#include "engine/display/Bitmap.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/settings/HostProfile.h"
#include "platform/desktop/ScriptedDesktop.h"

#include <gmock/gmock.h>

namespace ambrel {

/// Provides a program with an open window on a simulated desktop. Time only advances when the test changes
/// the clock.
class GuiTest : public testing::Test {
protected:
    using Event = platform::Event;
    using EventKind = platform::EventKind;

    GuiTest() {
        SetHostProfile(SmallPlayerProfile);
        vscreen.Initialise();
        VeltroTimer::StartGlobalTimer(60);
        DisplaySettings settings;
        settings.mode = ScreenMode::Windowed;
        settings.modeWidth = 640;
        settings.modeHeight = 480;
        screen = vscreen.OpenScreen(settings);
        Settle();
    }
    ~GuiTest() override {
        GuiState::Reset();
        SetHostProfile(EditorProfile);
    }

    /// Runs enough passes to finish all pending work.
    void Settle() {
        for (int i = 0; i < 5; ++i) MainLoopPass();
    }
    void Play(std::vector<Event> events) {
        for (Event& event : events) {
            desktop.Script(std::move(event));
            MainLoopPass();
        }
        MainLoopPass();
    }
    void Click(int x, int y) {
        Play({Event::Pointer(EventKind::PointerDown, {x, y}, platform::PointerButton::Left),
              Event::Pointer(EventKind::PointerUp, {x, y}, platform::PointerButton::Left)});
    }
    uint32_t PixelAt(int x, int y) { return desktop.PictureOf(*screen->Window()).At(x, y); }
    int Shown() { return desktop.ShownFrameCount(*screen->Window()); }

    platform::ManualClock clock;
    platform::ClockInUse clockInUse{clock};
    platform::ScriptedDesktop desktop;
    platform::DesktopInUse desktopInUse{desktop};
    Screen* screen = nullptr;
};

/// A coloured rectangle that records its messages.
class TestBox : public GObject {
public:
    explicit TestBox(Colour colour = Colour(255, 0, 0)) : colour(colour) {}
    ~TestBox() override { Uninitialise(); }
    bool Create(GObject* parent, const TagList& tags = {}) override {
        Prepare(parent, tags, 0, ObjectType::Box);
        return FinishCreation();
    }
    void Draw() override {
        SetNeedsRedraw(false);
        if (TestFlags(FLAGS_INVISIBLE)) return;
        if (Bitmap* target = GetTargetBitmap())
            target->FillRect(Rect(GetScreenPosition().x, GetScreenPosition().y, GetWidth(), GetHeight()),
                             colour);
    }
    void OnMess(GObject*, int message, MessParam p1, MessParam p2, MessParam) override {
        heard.push_back(message);
        last[0] = p1, last[1] = p2;
        if (onMessage) onMessage(message);
    }
    QuickPress MessagesOnDoubleClick() override { return secondPress; }
    void TimerProc() override { ++ticks; }

    Colour colour;
    std::vector<int> heard;
    MessParam last[2] = {};
    std::function<void(int)> onMessage;
    QuickPress secondPress = QuickPress::Press;
    int ticks = 0;
};

} // namespace ambrel
