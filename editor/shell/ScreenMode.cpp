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

/// The window opens where the last one was.
DisplaySettings WindowSettings(const EditorPrefs& prefs, const std::optional<WindowPlace>& place) {
    DisplaySettings settings = FullScreenSettings(prefs);
    settings.mode = ScreenMode::Windowed;
    settings.bufferCount = 1;
    if (place) {
        settings.modeWidth = settings.screenWidth = place->area.width;
        settings.modeHeight = settings.screenHeight = place->area.height;
        settings.maximised = place->maximised;
    }
    return settings;
}

} // namespace

void ChangeScreen(Editor& editor) {
    const CallTrace trace("ChangeScreen()");
    Screen& screen = *vscreen.GetScreen();
    const int pointer = CurrentPointer();
    WindowPlace::Remember(screen);
    if (editor.prefs.windowed) {
        const std::optional<WindowPlace> place = WindowPlace::Remembered();
        vscreen.ChangeScreen(0, WindowSettings(editor.prefs, place));
        if (place && place->IsInReach()) screen.Window()->MoveTo({place->area.x, place->area.y});
        if (place) screen.Window()->Maximise(place->maximised);
    } else {
        vscreen.ChangeScreen(0, FullScreenSettings(editor.prefs));
    }
    editor.titleBar->UpdateWindowButtons();
    editor.titleBar->SetTick(MenuCommand::FullScreen, !editor.prefs.windowed);
    editor.view->SetScale({1, 1, 0});
    editor.view->CenterView();
    if (editor.viewMode == ViewMode::Actors && editor.currentChapter) {
        screen.SetBackgroundColour(editor.currentChapter->backgroundColour);
        editor.desk->UpdateView();
    }
    VeltroGUI::SetCursor(pointer);
}

} // namespace ambrel
