#pragma once

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/Messages.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/host/HostProfile.h"
#include "engine/presentation/PlaybackHost.h"
#include "engine/presentation/Vision.h"
#include "platform/Geometry.h"
#include "players/common/PlugIns.h"

namespace ambrel {

/// What all players share: opening the display, one presentation, and the passes of the main loop. By itself
/// it plays the presentation that it was started for, and ends with it.
class PlayerApp : public ClientHandler, public PlaybackHost {
public:
    explicit PlayerApp(const HostProfile& profile);
    ~PlayerApp() override;

    /// The program from its first to its last step; answers its exit code.
    int Run(int count, char** arguments);

    bool ClientPass() override;

    void PropertiesRead(Vision& presentation) override;
    void ShowLoadProgress(int done, int total) override;
    bool AsksPassword(PasswordMode mode) const override;
    WString AskPassword() override;
    void PasswordRefused(Vision& presentation) override;
    GObject* View() override { return view_.get(); }
    void CentreView() override;

protected:
    /// False when the command line leaves nothing to do; no window opens then.
    virtual bool HasWork() const { return true; }
    /// Settings and log, before the display opens. False ends the program; the user knows why.
    virtual bool Prepare();
    /// The display is open: the time to load what the program was started for. False ends the program.
    virtual bool Begin() = 0;
    virtual void TellLoadFailure(const WString& name, const WString& reason);

    /// False after telling the user what is wrong with the file.
    bool LoadFile(const WString& name);
    /// Returns when it has ended.
    void PlayPresentation();

    /// What this program does in each pass, after all programs' share.
    virtual void ServeRequests();
    /// False in passes that run inside a playing presentation or an open requester.
    bool IsOutermostPass() const { return depth_ == 1; }
    /// Ends the program with the next pass, and with it whatever plays.
    static void Quit();

    /// What is shown now, in its own size: the presentation's canvas.
    virtual platform::Size ContentSize() const;
    /// The size of the screen that covers a monitor; the monitor shows it as large as it can.
    virtual platform::Size FullScreenSize() const { return ContentSize(); }
    /// The window is about to become a full screen.
    virtual void LeavingWindow() {}
    virtual void ScreenResized() { CentreView(); }

    Vision presentation_;
    WString title_;
    int exitCode_ = 0; ///< of a program that did start
    bool playRequested_ = false;

    /// Opens the program; false when it cannot go on.
    bool Start();

private:
    void OpenDisplay();
    void ChangeScreen();
    static void ScreenHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                           void* app);

    const HostProfile& profile_;
    PlugIns plugIns_;
    GuiPtr<ViewObject> view_;
    GuiPtr<OnScreenKBObject> keyboard_; ///< hidden until a presentation asks for it
    /// Of the window that the full screen has replaced.
    platform::Size windowSize_;
    int depth_ = 0;
    bool screenChanged_ = false;
};

} // namespace ambrel
