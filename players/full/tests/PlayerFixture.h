#pragma once

#include "players/full/FullPlayer.h"

#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/host/files/Folders.h"
#include "engine/host/settings/Registry.h"
#include "engine/host/settings/StartOptions.h"
#include "engine/host/tests/TempFolder.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/desktop/ScriptedDesktop.h"
#include "tests/support/PresentationWriter.h"
#include "tests/support/TestFilm.h"

#include <gmock/gmock.h>

void AddProgramResources();

namespace ambrel::playertest {

using namespace std::chrono_literals;
using platform::Event;
using platform::EventKind;
using platform::PointerButton;

class TestPlayer : public FullPlayer {
public:
    using PlayerApp::Start;
    void Command(PlayCommand command) { static_cast<PlayCommands&>(*this).Do(command); }

    std::function<void()> inEachPass;
    /// Called in each pass while a presentation plays.
    std::function<void(PlaySession&)> whilePlaying;

    void ServeRequests() override {
        FullPlayer::ServeRequests();
        if (inEachPass) inEachPass();
    }
    void ShowPlayTime(double) override {
        if (whilePlaying) whilePlaying(*PlaySession::Current());
    }
};

/// Runs AmbrelPlayer on a simulated desktop.
class FullPlayerTest : public TempFolder {
protected:
    FullPlayerTest() {
        AddProgramResources();
        ProgramFolders().pluginFolder = StoredPath(AMBREL_SUITE "/PlugIns/");
    }
    ~FullPlayerTest() override {
        player.reset();
        Options() = {};
        GuiState::Reset();
    }

    void Start(const WString& file = {}) {
        player = std::make_unique<TestPlayer>();
        Options().fileToOpen = file;
        ASSERT_TRUE(player->Start());
        guiSettings.attended = true;
        Pass();
    }
    void Pass(int count = 3) {
        for (int i = 0; i < count && ProgramRunning; ++i) MainLoopPass();
    }
    void WaitUntil(const std::function<bool()>& reached) {
        for (int i = 0; i < 1000 && !reached(); ++i) Pass(1);
        EXPECT_TRUE(reached());
    }

    /// Returns a button of the bar or the open menu, or null if it is not visible.
    static GObject* FindButton(PlayCommand command) {
        const auto isSeen = [](const GObject* object) {
            while (object && object->IsVisible()) object = object->GetParent();
            return !object;
        };
        for (GObject* object : GObject::All()) {
            const bool hasId = object->GetId() == static_cast<int>(command);
            if (hasId && object->GetType() == ObjectType::Button && isSeen(object)) return object;
        }
        return nullptr;
    }
    void Click(platform::Point at, PointerButton button = PointerButton::Left) {
        desktop.Script({Event::Pointer(EventKind::PointerMove, at),
                        Event::Pointer(EventKind::PointerDown, at, button),
                        Event::Pointer(EventKind::PointerUp, at, button)});
    }
    void Press(PlayCommand command) {
        const GObject* button = FindButton(command);
        ASSERT_TRUE(button) << static_cast<int>(command);
        Click({static_cast<int>(button->ScreenX() + button->GetWidth() / 2),
               static_cast<int>(button->ScreenY() + button->GetHeight() / 2)});
    }
    void Type(int key) {
        std::vector<Event> events{Event::Key(EventKind::KeyDown, key)};
        if (key < platform::key::PageUp || key >= '0')
            events.push_back(Event::Text(static_cast<char16_t>(key)));
        events.push_back(Event::Key(EventKind::KeyUp, key));
        desktop.Script(events);
    }

    std::string Film(const std::string& name, int width = 320, int height = 160) {
        fixture::TestFilm::Write(native + "/" + name, {.pictures = 10, .width = width, .height = height});
        return native + "/" + name;
    }
    WString Show(int scenes) {
        fixture::Presentation show{.width = 640, .height = 480};
        for (int i = 0; i < scenes; ++i)
            show.scenes.push_back({.name = {char16_t(u'A' + i)}, .endRule = 1, .colour = 0xFFFFFF});
        const std::vector<uint8_t> bytes = show.Write();
        Write("show.vzn", {bytes.begin(), bytes.end()});
        return folder + "show.vzn";
    }

    platform::ScriptedDesktop desktop;
    platform::DesktopInUse desktopInUse{desktop};
    std::unique_ptr<TestPlayer> player;
};

} // namespace ambrel::playertest
