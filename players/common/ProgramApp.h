#pragma once

#include "engine/gui/base/MainLoop.h"
#include "engine/host/HostProfile.h"
#include "engine/presentation/PlaybackHost.h"
#include "platform/Geometry.h"
#include "players/common/PlugIns.h"

namespace ambrel {

/// The frame of every program: command line, settings, log, plug-ins, display, and the passes of the main
/// loop.
class ProgramApp : public ClientHandler, public PlaybackHost {
public:
    explicit ProgramApp(const HostProfile& profile);
    ~ProgramApp() override;

    /// The program from its first to its last step; answers its exit code.
    int Run(int count, char** arguments);
    /// Opens the program; false when it cannot go on, and the user knows why.
    bool Start();
    bool ClientPass() final;

protected:
    /// False when the command line leaves nothing to do; no window opens then.
    virtual bool HasWork() const { return true; }
    /// The settings can be read, the display is not open yet. Answers the size of a window that the user has
    /// never sized.
    virtual platform::Size PlanWindow() { return {800, 600}; }
    /// The display is open, and so are the controls. False ends the program.
    virtual bool DisplayOpened() = 0;
    /// What the program does in each pass. False ends it.
    virtual bool Serve() = 0;
    /// Nobody has started a program of the suite here before.
    bool IsFirstStart() const { return firstStart_; }
    /// False in passes that run inside a playing presentation or an open requester.
    bool IsOutermostPass() const { return depth_ == 1; }

    const HostProfile& profile_;
    int exitCode_ = 0; ///< of a program that did start

private:
    /// False when there is no place for them, which only players can do without.
    bool OpenSettings();
    /// What the user has chosen and done, for the next start.
    void StoreSettings();
    static void HandleSuddenEnd();

    PlugIns plugIns_;
    bool hasSettings_ = false;
    bool isRunning_ = false; ///< the start has succeeded
    bool firstStart_ = false;
    int depth_ = 0;
};

} // namespace ambrel
