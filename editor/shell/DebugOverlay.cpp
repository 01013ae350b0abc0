#include "editor/shell/DebugOverlay.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/DebugKeys.h"
#include "engine/host/Format.h"
#include "platform/Clock.h"
#include "platform/desktop/Desktop.h"

#include <utility>

namespace ambrel {

namespace {

namespace key = platform::key;

WString& statsText = DebugText[0];
WString& objectsText = DebugText[1];

void Toggle(WString& text) {
    text = text.IsEmpty() ? WString(" ") : WString();
    vscreen.GetScreen()->Invalidate();
}

struct DebugKey {
    int key;
    void (*act)(Screen& screen);
};
constexpr DebugKey Keys[] = {
    {key::F1 + 1,
     [](Screen& screen) {
         WString name = "c:\\dump.bmp";
         screen.GetBitmap()->Save(name);
     }},
    {key::F1 + 2, [](Screen&) { Toggle(statsText); }},
    {key::F1 + 3, [](Screen&) { Toggle(objectsText); }},
    {key::F1 + 5, [](Screen& screen) { screen.Invalidate(); }},
    {key::F1 + 6,
     [](Screen&) {
         if (GOver) GOver->ReportChildren(true);
     }},
    {key::F1 + 7, [](Screen& screen) { screen.ReportChildren(true); }},
    {key::F1 + 10, [](Screen&) { mouse.presses = 0; }},
};

bool KeyPressed(int pressed, intptr_t, void*, bool initialise) {
    if (initialise) {
        statsText.Clear();
        objectsText.Clear();
        return true;
    }
    platform::Desktop& desktop = platform::Desktop::Current();
    Screen* screen = vscreen.GetScreen();
    if (pressed < key::F1 || pressed > key::F12 || !screen || !desktop.IsKeyDown(key::Shift) ||
        !desktop.IsKeyDown(key::Control))
        return false;
    for (const DebugKey& entry : Keys)
        if (entry.key == pressed) entry.act(*screen);
    return true;
}

/// Returns the number of frames per second, as an average over several frames.
double FrameRate() {
    using namespace std::chrono_literals;
    static platform::Clock::Duration start{}, lastShown{};
    static int frames = 0;
    static double rate = 0;
    const platform::Clock::Duration now = platform::Clock::Current().Now();
    const platform::Clock::Duration shown = vscreen.GetScreen()->LastFrameTime();
    if (shown != std::exchange(lastShown, shown)) ++frames;
    if (const std::chrono::duration<double> time = now - start; time >= 1s) {
        rate = frames / time.count();
        frames = 0;
        start = now;
    }
    return rate;
}

WString Describe(const GObject& object) {
    return Format("%hs \"%s\"\n", ObjectTypeName(object.GetType()), object.GetText());
}

WString DescribeObjects() {
    WString text = "GOver:";
    if (const GObject* over = GOver.Get()) {
        text << Describe(*over)
             << Format("X: %d, Y: %d, Z: %d\nWidth: %d, Height: %d\n", static_cast<int>(over->GetX()),
                       static_cast<int>(over->GetY()), static_cast<int>(over->GetZ()),
                       static_cast<int>(over->GetWidth()), static_cast<int>(over->GetHeight()));
        if (const GObject* parent = over->GetParent()) text << "Parent: " << Describe(*parent);
    } else {
        text << " none\n";
    }
    if (const GObject* focused = GetKeyboardFocus()) text << "Focused: " << Describe(*focused);
    if (!ExclusiveObjects.empty()) text << "Exclusive List:\n";
    for (const GObject* object : ExclusiveObjects) text << Describe(*object);
    for (const auto& [message, listeners] : MessageListeners) {
        if (!listeners.empty()) text << MessageName(message) << ":\n";
        for (const GObject* object : listeners) text << Describe(*object);
    }
    return text;
}

} // namespace

void AddDebugOverlay() {
    AddRunTimeDebugKeysHook(KeyPressed, nullptr);
    InitRunTimeDebugKeys();
}

void RemoveDebugOverlay() {
    RemoveRunTimeDebugKeysHook(KeyPressed);
}

void UpdateDebugOverlay() {
    if (!statsText.IsEmpty()) statsText = Format("%.2f fps\nMouse Clicks :%d", FrameRate(), mouse.presses);
    if (!objectsText.IsEmpty()) objectsText = DescribeObjects();
}

} // namespace ambrel
