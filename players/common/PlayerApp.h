#pragma once

#include "engine/gui/base/Messages.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/presentation/Vision.h"
#include "platform/Geometry.h"
#include "players/common/ProgramApp.h"

namespace ambrel {

/// Base class of all programs that play presentations. Contains a presentation and the screen on which it
/// plays. By default, the program plays the presentation given at its start and then ends.
class PlayerApp : public ProgramApp {
public:
    explicit PlayerApp(const HostProfile& profile) : ProgramApp(profile) {}
    ~PlayerApp() override;

    void OnPropertiesRead(Vision& presentation) override;
    bool AsksPassword(PasswordMode mode) const override;
    void OnPasswordRefused(Vision& presentation) override;
    GObject* View() override { return view_.get(); }
    void ShowCentredCanvas() final;

protected:
    /// Loads the presentation given at the start of the program. Called after the display was opened. Returns
    /// false to end the program.
    virtual bool Begin() = 0;
    virtual void ShowLoadFailure(const WString& name, const WString& reason);

    /// If the program was started from a published disc, returns the file name of the disc's presentation.
    /// Otherwise, returns an empty text.
    static WString FindDiscPresentation();
    /// Loads a presentation. Returns null if the file cannot be played or the user cancels. If it cannot be
    /// played, `reason` contains the error.
    static std::unique_ptr<Vision> Load(const WString& name, WString& reason);
    /// Loads the presentation that this program plays. If that fails, shows a message and returns false.
    bool LoadFile(const WString& name);
    /// Plays a presentation and returns when it has ended.
    static void PlayPresentation(Vision& presentation);

    /// Executes requests of the user. Called in each pass of the main loop, after the work common to all
    /// programs.
    virtual void ServeRequests();
    /// Ends the presentation immediately, and the program in the next pass of the main loop.
    static void Quit();

    /// Returns the size in which the program draws when it covers the full screen. The result is scaled to
    /// the monitor.
    virtual platform::Size FullScreenSize() const;
    /// Switches between window and full screen. The window gets the size `stage_`.
    virtual void SetFullScreen(bool fullScreen);
    virtual void ScreenResized() { ResizeView(); }
    /// Changes the size of the program's screen to that of the window immediately, before the next frame is
    /// drawn.
    static void ResizeScreenToWindow();
    /// If the program covers the full screen, changes the size of its screen to that of the monitor, which
    /// may have changed.
    void AdaptToMonitor();

    /// Size of the picture in the window, without the controls below it. Stays unchanged in full screen, so
    /// that the window can get its old size again.
    platform::Size stage_{800, 600};
    std::unique_ptr<Vision> presentation_;
    WString title_;
    bool playRequested_ = false;

private:
    bool CreateProgramControls() final;
    bool DoPendingWork() final;
    void CreateView();
    void ResizeView();
    void StoreWindowedPictureSize();
    static void ScreenHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                           void* app);

    GuiPtr<ViewObject> view_;
    /// The on-screen keyboard. It is hidden until a presentation shows it.
    GuiPtr<OnScreenKBObject> keyboard_;
    bool screenChanged_ = false;
};

} // namespace ambrel
