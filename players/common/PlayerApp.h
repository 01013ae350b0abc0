#pragma once

#include "engine/gui/base/Messages.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/presentation/Vision.h"
#include "platform/Geometry.h"
#include "players/common/ProgramApp.h"

namespace ambrel {

/// Base class of all players. By default, a player plays the presentation that is given at its start, and
/// then ends.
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
    /// Called when the display is open. Loads the presentation that is given at the start. Returns false to
    /// end the program.
    virtual bool Begin() = 0;
    virtual void ShowLoadFailure(const WString& name, const WString& reason);

    /// If the player is on a published disc, returns the file name of the presentation on this disc.
    /// Otherwise, returns an empty text.
    static WString FindDiscPresentation();
    /// Loads a presentation. Returns null if this fails or the user cancels. `reason` receives the error
    /// message.
    static std::unique_ptr<Vision> Load(const WString& name, WString& reason);
    /// Loads the presentation that this player will play. If this fails, shows a message and returns false.
    bool LoadFile(const WString& name);
    /// Plays a presentation and returns when it has ended.
    static void PlayPresentation(Vision& presentation);

    /// Handles requests, e.g. to play the loaded presentation. Called in each pass of the main loop.
    virtual void ServeRequests();
    /// Ends the presentation and the program.
    static void Quit();

    /// Returns the size of the picture that the program draws on the full screen. The picture is then scaled
    /// to the size of the monitor.
    virtual platform::Size FullScreenSize() const;
    /// Switches to the full screen if `fullScreen` is true, otherwise to a window with the size `stage_`.
    virtual void SetFullScreen(bool fullScreen);
    virtual void ScreenResized() { ResizeView(); }
    /// Gives the screen, i.e. the area in which the program draws, the size of the window.
    static void ResizeScreenToWindow();
    /// Sets the size of the screen while the program covers the full screen. Must be called when the monitor
    /// or the presentation has changed.
    void AdaptToMonitor();

    /// Size of the picture in the window. Controls below the picture do not count. It does not change in full
    /// screen, so that the window can get its old size again.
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
