#pragma once

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/Messages.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/host/HostProfile.h"
#include "engine/presentation/PlaybackHost.h"
#include "engine/presentation/Vision.h"

#include <memory>

namespace ambrel {

/// What all players share: opening the display, one presentation, and the passes of the main loop.
class PlayerApp : public ClientHandler, public PlaybackHost {
public:
    explicit PlayerApp(const HostProfile& profile);
    ~PlayerApp() override;

    /// The program from its first to its last step; answers its exit code.
    int Run(int count, char** arguments);

    bool ClientPass() override;
    GObject* View() override { return view_.get(); }
    void CentreView() override { view_->CenterView(); }

protected:
    /// Loads what the program was started for; false ends the program.
    virtual bool LoadPresentation() = 0;
    /// False after telling the user what is wrong with the file.
    bool LoadFile(const WString& name);

    Vision presentation_;

private:
    bool Start(int count, char** arguments);
    bool OpenDisplay();
    void PlayPresentation();
    void ChangeScreen();
    static void ScreenHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2, void* app);

    const HostProfile& profile_;
    GuiPtr<ViewObject> view_;
    WString title_;
    int depth_ = 0;
    bool playRequested_ = false;
    bool screenChanged_ = false;
};

} // namespace ambrel
