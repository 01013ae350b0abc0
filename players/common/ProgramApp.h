#pragma once

#include "engine/gui/base/MainLoop.h"
#include "engine/host/HostProfile.h"
#include "engine/presentation/PlaybackHost.h"
#include "platform/Geometry.h"
#include "players/common/PlugIns.h"

namespace ambrel {

/// Base class of all programs of the suite. Handles the command line, settings, log, plug-ins, display and
/// main loop.
class ProgramApp : public ClientHandler, public PlaybackHost {
public:
    explicit ProgramApp(const HostProfile& profile);
    ~ProgramApp() override;

    /// Runs the program and returns its exit code.
    int Run(int count, char** arguments);
    /// Loads settings and plug-ins and opens the display. If that fails, shows a message and returns false.
    bool Start();
    bool RunMainLoopPass() final;

protected:
    /// Returns false if the program has nothing to do. It then ends without opening a window.
    virtual bool HasWork() const { return true; }
    /// Called after the settings were opened, but before the display. Returns the initial size of the window.
    /// It is only used if the user has never changed the size.
    virtual platform::Size InitialWindowSize() { return {800, 600}; }
    /// Creates the program's own controls. Called after the display was opened. Returns false to end the
    /// program.
    virtual bool CreateProgramControls() = 0;
    /// Performs the program's own work in each pass of the main loop. Returns false to end the program.
    virtual bool DoPendingWork() = 0;
    /// True if no program of the suite was started on this user account before.
    bool IsFirstStart() const { return firstStart_; }
    /// False if this pass of the main loop runs within another one, because a presentation is playing or a
    /// dialog is open.
    bool IsOutermostLoopPass() const { return depth_ == 1; }

    const HostProfile& profile_;
    /// Exit code of the program, if it has started successfully.
    int exitCode_ = 0;

private:
    /// Returns false if there is no folder for the settings. Only players can run without settings.
    bool OpenSettings();
    /// Saves the settings, so that they are used at the next start.
    void StoreSettings();
    static void HandleSuddenEnd();

    PlugIns plugIns_;
    bool hasSettings_ = false;
    /// True after the program has started successfully.
    bool isRunning_ = false;
    bool firstStart_ = false;
    int depth_ = 0;
};

} // namespace ambrel
