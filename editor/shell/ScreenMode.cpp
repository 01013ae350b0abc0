#include "editor/shell/ScreenMode.h"

#include "editor/Editor.h"
#include "editor/menus/MenuCommand.h"
#include "editor/menus/TitleBar.h"
#include "editor/shell/Desk.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/log/CallTrace.h"
#include "engine/presentation/VisionChapter.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>

namespace ambrel {

namespace {

DisplaySettings SettingsOf(const EditorPrefs& prefs) {
    DisplaySettings settings;
    settings.mode = prefs.windowed ? ScreenMode::Windowed : ScreenMode::Custom;
    settings.modeWidth = prefs.windowed ? 0 : prefs.screenWidth;
    settings.modeHeight = prefs.windowed ? 0 : prefs.screenHeight;
    settings.depth = prefs.colourDepth;
    settings.bufferCount = prefs.doubleBuffered && !prefs.windowed ? 2 : 1;
    settings.monitor = prefs.monitor;
    settings.safeMode = prefs.safeMode;
    return settings;
}

} // namespace

platform::Size EditorInitialWindowSize() {
    const platform::Area monitor = platform::Desktop::Current().Monitors().front().area;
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
    const int pointer = CurrentMousePointer();
    WindowPlace::Remember(screen);
    vscreen.ChangeScreen(0, SettingsOf(editor.prefs));
    editor.titleBar->UpdateWindowButtons();
    editor.titleBar->SetCheckMark(MenuCommand::FullScreen, !editor.prefs.windowed);
    if (editor.viewMode == ViewMode::Actors && editor.currentChapter)
        screen.SetBackgroundColour(editor.currentChapter->backgroundColour);
    VeltroGUI::SetCursor(pointer);
}

} // namespace ambrel
