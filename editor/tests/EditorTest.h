#pragma once

#include "editor/scene/Scenes.h"
#include "editor/scene/Selection.h"
#include "editor/shell/EditorApp.h"
#include "engine/gui/base/MouseTracking.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/host/Folders.h"
#include "engine/host/Registry.h"
#include "engine/host/StartOptions.h"
#include "engine/host/tests/TempFolder.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/PlaySession.h"
#include "engine/presentation/Vision.h"
#include "platform/ScriptedDesktop.h"
#include "tests/support/PresentationWriter.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <fstream>

void AddProgramResources();

namespace ambrel {

/// The whole editor on a desktop without a display, with settings and files of its own.
class EditorTest : public TempFolder {
protected:
    EditorTest() {
        AddProgramResources();
        ProgramFolders().pluginFolder = StoredPath(AMBREL_SUITE "/PlugIns/");
        desktop.monitors.front().area = {0, 0, 800, 600}; // the window's size, too
    }
    ~EditorTest() override {
        app.reset();
        Options() = {};
        MessageListeners.clear();
        mouse = {};
        playback = {};
        ProgramRunning = true;
        AppActive = CloseRequested = SessionEnds = false;
    }

    void Start(const WString& file = {}) {
        Options().fileToOpen = file;
        app = std::make_unique<TestApp>();
        ASSERT_TRUE(app->Start());
        // These would wait for an answer.
        editor().prefs.showCreateWin = false;
        if (MakeRegistryRoot(MakerKey)) SetRegistryValue("ShowScenePropOnCreate", "false");
        guiSettings.attended = true;
        Pass();
    }
    Editor& editor() { return app->TheEditor(); }

    /// A scene that is open for editing, and an actor in it that needs no file.
    VisionChapter& EditNewScene(const WString& name) {
        const int index = editor().presentation->AddChapter(name);
        VisionChapter& scene = *editor().presentation->Scenes()[index];
        editor().scenes->EditChapter(&scene);
        return scene;
    }
    Actor& AddButton(const Rect& place) {
        Actor& actor = *editor().currentChapter->AddActor(ActorTypeCode::Button, u"Button");
        StepPath& path = *actor.FirstPath();
        path.SetSizeRange(0, path.GetLastPointIndex(), {place.width, place.height, COORD_UNSET});
        path.MovePathToPoint(1, {place.x + place.width / 2, place.y + place.height / 2, COORD_UNSET});
        editor().selection->SetupEditHooks(actor);
        actor.ShowAtPoint(1);
        return actor;
    }

    void Pass(int count = 3) {
        for (int i = 0; i < count && ProgramRunning; ++i) MainLoopPass();
    }

    // Input, in pixels of the window; it arrives with the next passes.

    using PointerButton = platform::PointerButton;
    void Click(platform::Point at, PointerButton button = PointerButton::Left) { Drag(at, at, button); }
    void Click(const GObject& object, PointerButton button = PointerButton::Left) {
        Click({static_cast<int>(object.ScreenX() + object.GetWidth() / 2),
               static_cast<int>(object.ScreenY() + object.GetHeight() / 2)},
              button);
    }
    /// In the window, a place on the canvas.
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
    /// A key that types something.
    void TypeCharacter(char16_t character) {
        desktop.Script(platform::Event::Text(character));
        Pass();
    }
    /// Answers the question that comes next: with the key of a button, Enter or Escape. Without an answer, a
    /// question waits for ever.
    void Answer(char16_t key) {
        using platform::Event;
        desktop.ScriptAt(clock.Now() + std::chrono::seconds(1),
                         key == platform::key::Escape ? Event::Key(platform::EventKind::KeyUp, key)
                                                      : Event::Text(key));
    }
    void Type(int key) {
        using platform::Event;
        using platform::EventKind;
        desktop.Script({Event::Key(EventKind::KeyDown, key), Event::Key(EventKind::KeyUp, key)});
        Pass();
    }

    /// A presentation to open.
    WString Save(const fixture::Presentation& show, const std::string& name = "show.vzn") const {
        show.Save(native + "/" + name);
        return folder + WString::FromUtf8(name);
    }

    struct TestApp : EditorApp {
        /// Called in each pass while a scene plays.
        std::function<void(PlaySession&)> whilePlaying;
        void ShowPlayTime(double) override {
            if (whilePlaying) whilePlaying(*PlaySession::Current());
        }
    };

    platform::ManualClock clock;
    platform::ClockInUse clockInUse{clock};
    /// Saves what the window shows as NAME.ppm in the folder that AMBREL_PICTURES names, for looking at it.
    void Photograph(const std::string& name) {
        const char* folder = std::getenv("AMBREL_PICTURES");
        if (!folder) return;
        Pass();
        const platform::Snapshot picture = desktop.PictureOf(*desktop.MainWindow());
        std::ofstream file(std::string(folder) + "/" + name + ".ppm", std::ios::binary);
        file << "P6 " << picture.width << ' ' << picture.height << " 255\n";
        for (const uint32_t pixel : picture.pixels)
            for (const int shift : {16, 8, 0}) file.put(static_cast<char>(pixel >> shift));
    }

    platform::ScriptedDesktop desktop;
    platform::DesktopInUse desktopInUse{desktop};
    std::unique_ptr<TestApp> app;
};

} // namespace ambrel
