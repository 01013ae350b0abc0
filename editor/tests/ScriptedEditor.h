#pragma once

#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/shell/EditorApp.h"
#include "engine/actors/Actor.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/settings/Registry.h"
#include "engine/host/settings/StartOptions.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/desktop/ScriptedDesktop.h"

#include <cstdio>
#include <cstdlib>
#include <functional>
#include <memory>
#include <stdexcept>

namespace ambrel {

/// Runs the editor on a simulated desktop. Provides functions for mouse and keyboard input.
class ScriptedEditor {
public:
    /// Does not start the editor yet. Call Start() after setting the folders.
    explicit ScriptedEditor(platform::Size monitor) { UseMonitor(monitor); }

    /// Sets the size of the monitor. The editor's window can fill it completely, because the window's frame
    /// may lie outside.
    void UseMonitor(platform::Size size) {
        constexpr int Frame = 30;
        desktop.monitors.front().area = {0, 0, size.width, size.height};
        desktop.monitors.front().room = {-Frame, -Frame, size.width + 2 * Frame, size.height + 2 * Frame};
    }

    void Start(const WString& file = {}) {
        // Prevents questions during the start.
        setenv("AMBREL_UNATTENDED", "1", true);
        Options().fileToOpen = file;
        app = std::make_unique<App>();
        if (!app->Start()) throw std::runtime_error("the editor does not start");
        // Disable windows that would wait for an answer.
        editor().prefs.showCreateWin = false;
        if (MakeRegistryRoot(MakerKey)) SetRegistryValue("ShowScenePropOnCreate", "false");
        guiSettings.attended = true;
        Pass();
    }
    Editor& editor() { return app->TheEditor(); }

    /// Creates a scene and opens it for editing.
    VisionChapter& EditNewScene(const WString& name) {
        const int index = editor().presentation->AddChapter(name);
        VisionChapter& scene = *editor().presentation->Scenes()[index];
        // The usual canvas does not fit into the small window of the tests. Show it in its own size
        // nevertheless, so that tests can calculate with canvas pixels.
        scene.viewScaleX = scene.viewScaleY = 1;
        editor().scenes->EditChapter(&scene);
        return scene;
    }
    Actor& AddButton(const Rect& place) {
        Actor& actor = *editor().currentChapter->AddActor(ActorTypeCode::Button, u"Button");
        StepPath& path = *actor.FirstPath();
        path.SetSizeRange(0, path.GetLastPointIndex(), {place.width, place.height, COORD_UNSET});
        path.MovePathToPoint(1, {place.x + place.width / 2, place.y + place.height / 2, COORD_UNSET});
        editor().selection->SetupEditHooks(actor);
        actor.ShowAtPathPoint(1);
        return actor;
    }

    void Pass(int count = 3) {
        for (int i = 0; i < count && ProgramRunning; ++i) MainLoopPass();
    }

    // Functions for mouse and keyboard input. Positions are in pixels of the window. The input is handled in
    // the next passes of the main loop.

    using PointerButton = platform::PointerButton;
    void Click(platform::Point at, PointerButton button = PointerButton::Left) { Drag(at, at, button); }
    void Click(const GObject& object, PointerButton button = PointerButton::Left) {
        Click(MiddleOf(object), button);
    }
    static platform::Point MiddleOf(const GObject& object) {
        return {static_cast<int>(object.ScreenX() + object.GetWidth() / 2),
                static_cast<int>(object.ScreenY() + object.GetHeight() / 2)};
    }
    /// Converts a position on the canvas to the window.
    platform::Point OnScreen(double x, double y) {
        editor().view->MapPoint(x, y, Mapping::Position);
        return {RoundCoordinate(x), RoundCoordinate(y)};
    }
    void Drag(platform::Point from, platform::Point to, PointerButton button = PointerButton::Left) {
        using platform::Event;
        using platform::EventKind;
        desktop.Script({Event::Pointer(EventKind::PointerMove, from),
                        Event::Pointer(EventKind::PointerDown, from, button)});
        Pass();
        desktop.Script(
            {Event::Pointer(EventKind::PointerMove, to), Event::Pointer(EventKind::PointerUp, to, button)});
        Pass();
    }
    void DoubleClick(platform::Point at) {
        using platform::Event;
        using platform::EventKind;
        desktop.Script({Event::Pointer(EventKind::DoubleClick, at, PointerButton::Left),
                        Event::Pointer(EventKind::PointerUp, at, PointerButton::Left)});
        Pass();
    }
    /// Types a character.
    void TypeCharacter(char16_t character) {
        desktop.Script(platform::Event::Text(character));
        Pass();
    }
    void Type(int key) {
        using platform::Event;
        using platform::EventKind;
        desktop.Script({Event::Key(EventKind::KeyDown, key), Event::Key(EventKind::KeyUp, key)});
        Pass();
    }
    /// Answers the next question: with the shortcut letter of a button, Enter or Escape. Unanswered questions
    /// would wait forever.
    void Answer(char16_t key) {
        using platform::Event;
        desktop.ScriptAt(clock.Now() + std::chrono::seconds(1),
                         key == platform::key::Escape ? Event::Key(platform::EventKind::KeyUp, key)
                                                      : Event::Text(key));
    }

    struct App : EditorApp {
        /// Called in each pass while a scene plays.
        std::function<void(PlaySession&)> whilePlaying;
        void ShowPlayTime(double) override {
            if (whilePlaying) whilePlaying(*PlaySession::Current());
        }
    };

    /// Ends the program if a question was not answered.
    class ImpatientClock : public platform::ManualClock {
    public:
        void Sleep(Duration duration) override {
            Advance(duration);
            if (Now() < std::chrono::hours(1)) return;
            std::fputs("The editor waits for an answer.\n", stderr);
            std::abort();
        }
    };
    ImpatientClock clock;
    platform::ClockInUse clockInUse{clock};
    platform::ScriptedDesktop desktop;
    platform::DesktopInUse desktopInUse{desktop};
    std::unique_ptr<App> app;
};

} // namespace ambrel
