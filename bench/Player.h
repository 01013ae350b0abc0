#pragma once

#include "bench/LivelyScene.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/host/files/Folders.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/desktop/ScriptedDesktop.h"
#include "platform/files/Paths.h"
#include "players/common/PlayerApp.h"

namespace ambrel {

/// A simulated desktop as large as the presentation. Its clock only advances with each frame.
struct Stage {
    Stage(int width, int height) {
        desktop.monitors.front().area = {0, 0, width, height};
        ProgramFolders().pluginFolder = platform::StoredPath(AMBREL_SUITE "/PlugIns/");
    }

    platform::ManualClock clock;
    const platform::ClockInUse clockInUse{clock};
    platform::ScriptedDesktop desktop;
    const platform::DesktopInUse desktopInUse{desktop};
};

/// A player that stops after a number of frames.
class Player : public PlayerApp {
public:
    explicit Player(const WString& file) : PlayerApp(SmallPlayerProfile), file_(file) {}
    void PlayFrames(int count) {
        left_ = count;
        PlayPresentation(*presentation_);
    }

protected:
    bool Begin() override { return LoadFile(file_); }
    void ShowPlayTime(double) override {
        if (--left_ < 0) PlaySession::Current()->state.events |= play::Stop;
    }

private:
    const WString file_;
    int left_ = 0;
};

} // namespace ambrel
