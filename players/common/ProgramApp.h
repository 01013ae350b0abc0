#pragma once

#include "engine/gui/base/MainLoop.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/presentation/playing/PlaybackHost.h"
#include "platform/Geometry.h"
#include "players/common/PlugIns.h"

namespace ambrel {

/// Base class of the editor and all players. Reads the command line and the settings, loads plug-ins, opens
/// the display, and runs the main loop.
class ProgramApp : public ClientHandler, public PlaybackHost {
public:
    explicit ProgramApp(const HostProfile& profile);
    ~ProgramApp() override;

    /// Runs the program and returns its exit code.
    int Run(int count, char** arguments);
    /// Loads settings and plug-ins, and opens the display. If this fails, shows a message and returns false.
    bool Start();
    bool RunMainLoopPass() final;

protected:
    /// Returns false if the program has nothing to do. It then ends without opening a window.
    virtual bool HasWork() const { return true; }
    /// Returns the initial size of the window. It is only used if the user has never changed the size.
    virtual platform::Size InitialWindowSize() { return {800, 600}; }
    /// Called when the display is open. Creates the controls of the program. Returns false to end the
    /// program.
    virtual bool CreateProgramControls() = 0;
    /// Called in each pass of the main loop. Does everything that this program must do regularly. Returns
    /// false to end the program.
    virtual bool DoPendingWork() = 0;
    /// True if the user has never started the editor or a player before.
    bool IsFirstStart() const { return firstStart_; }
    /// False if the main loop runs inside another main loop, because a presentation is playing or a dialog is
    /// open.
    bool IsOutermostLoopPass() const { return depth_ == 1; }

    const HostProfile& profile_;
    /// Exit code of the program. Only used if the program has started successfully.
    int exitCode_ = 0;

private:
    /// Opens the settings. Returns false if they cannot be written and the program is the editor, which needs
    /// them.
    bool OpenSettings();
    /// Saves the settings for the next start.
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
