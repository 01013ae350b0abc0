#pragma once

#include "engine/gui/base/Messages.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/presentation/Vision.h"
#include "platform/Geometry.h"
#include "players/common/ProgramApp.h"

namespace ambrel {

/// What all players share: one presentation, and the screen it plays on. By itself it plays the presentation
/// that it was started for, and ends with it.
class PlayerApp : public ProgramApp {
public:
    explicit PlayerApp(const HostProfile& profile) : ProgramApp(profile) {}
    ~PlayerApp() override;

    void PropertiesRead(Vision& presentation) override;
    bool AsksPassword(PasswordMode mode) const override;
    void PasswordRefused(Vision& presentation) override;
    GObject* View() override { return view_.get(); }
    void CentreView() final;

protected:
    /// The stage is there: the time to load what the program was started for. False ends the program.
    virtual bool Begin() = 0;
    virtual void TellLoadFailure(const WString& name, const WString& reason);

    /// That of the disc on which the program lies: its icon is the one that people find there. Empty
    /// elsewhere.
    static WString PresentationOfDisc();
    /// Null, with a reason, for what cannot be played; without one when the user has given up.
    static std::unique_ptr<Vision> Load(const WString& name, WString& reason);
    /// Makes it the program's presentation. False after telling the user what is wrong with the file.
    bool LoadFile(const WString& name);
    /// Returns when it has ended.
    static void PlayPresentation(Vision& presentation);

    /// What this program does in each pass, after all programs' share.
    virtual void ServeRequests();
    /// Ends the program with the next pass, and with it whatever plays.
    static void Quit();

    /// The size of the screen that covers a monitor; the monitor shows it as large as it can.
    virtual platform::Size FullScreenSize() const;
    /// From the full screen, the window comes back with the size of the stage.
    virtual void SetFullScreen(bool fullScreen);
    virtual void ScreenResized() { PlaceView(); }
    /// Gives the screen the size of its window now, before another frame is drawn.
    static void FollowWindow();
    /// The same where it covers a monitor, which may be another one now.
    void FollowMonitor();

    /// The size of a window without what stands below its picture. A full screen leaves it as it is, for the
    /// way back.
    platform::Size stage_{800, 600};
    std::unique_ptr<Vision> presentation_;
    WString title_;
    bool playRequested_ = false;

private:
    bool DisplayOpened() final;
    bool Serve() final;
    void MakeStage();
    void PlaceView();
    void NoteStage();
    static void ScreenHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                           void* app);

    GuiPtr<ViewObject> view_;
    GuiPtr<OnScreenKBObject> keyboard_; ///< hidden until a presentation asks for it
    bool screenChanged_ = false;
};

} // namespace ambrel
