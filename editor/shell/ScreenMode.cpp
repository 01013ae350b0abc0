#include "editor/shell/ScreenMode.h"

#include "editor/Editor.h"
#include "editor/menus/MenuCommand.h"
#include "editor/menus/TitleBar.h"
#include "editor/shell/Desk.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/host/CallTrace.h"
#include "engine/presentation/VisionChapter.h"
#include "platform/Desktop.h"

#include <algorithm>

namespace ambrel {

namespace {

DisplaySettings FullScreenSettings(const EditorPrefs& prefs) {
    DisplaySettings settings;
    settings.mode = ScreenMode::Custom;
    settings.modeWidth = settings.screenWidth = prefs.screenWidth;
    settings.modeHeight = settings.screenHeight = prefs.screenHeight;
    settings.depth = prefs.colourDepth;
    settings.bufferCount = prefs.doubleBuffered ? 2 : 1;
    settings.monitor = prefs.monitor;
    settings.safeMode = prefs.safeMode;
    return settings;
}

DisplaySettings WindowSettings(const EditorPrefs& prefs) {
    DisplaySettings settings = FullScreenSettings(prefs);
    settings.mode = ScreenMode::Windowed;
    settings.bufferCount = 1;
    const platform::Size size = FirstWindowSize();
    settings.modeWidth = settings.screenWidth = size.width;
    settings.modeHeight = settings.screenHeight = size.height;
    WindowPlace::Remembered().GiveSize(settings);
    return settings;
}

} // namespace

platform::Size FirstWindowSize() {
    const std::vector<platform::Monitor> monitors = platform::Desktop::Current().Monitors();
    if (monitors.empty()) return {800, 600};
    const platform::Area& monitor = monitors.front().area;
    return {std::clamp(monitor.width * 9 / 10, 800, 1280), std::clamp(monitor.height * 9 / 10, 600, 900)};
}

void SetWindowed(Editor& editor, bool windowed) {
    EditorPrefs prefs = editor.prefs;
    prefs.windowed = windowed;
    editor.UsePreferences(prefs);
    editor.requests.screenChange = true;
}

void ChangeScreen(Editor& editor) {
    const CallTrace trace("ChangeScreen()");
    Screen& screen = *vscreen.GetScreen();
    const int pointer = CurrentPointer();
    WindowPlace::Remember(screen);
    if (editor.prefs.windowed) {
        const DisplaySettings settings = WindowSettings(editor.prefs);
        vscreen.ChangeScreen(0, settings);
        if (const auto corner = WindowPlace::Remembered().Corner()) screen.Window()->MoveTo(*corner);
        screen.Window()->Maximise(settings.maximised);
    } else {
        vscreen.ChangeScreen(0, FullScreenSettings(editor.prefs));
    }
    editor.titleBar->UpdateWindowButtons();
    editor.titleBar->SetTick(MenuCommand::FullScreen, !editor.prefs.windowed);
    editor.view->SetScale({1, 1, 0});
    editor.desk->CentreScene();
    if (editor.viewMode == ViewMode::Actors && editor.currentChapter)
        screen.SetBackgroundColour(editor.currentChapter->backgroundColour);
    VeltroGUI::SetCursor(pointer);
}

} // namespace ambrel
