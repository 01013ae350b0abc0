#include "players/common/ResolutionChoice.h"

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/screen/DisplayDevices.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/ListRequester.h"
#include "engine/gui/controls/requesters/RequesterParts.h"

namespace ambrel {

namespace {

/// Returns all resolutions of a monitor. Each one is only contained once, even if there are several colour
/// depths for it.
std::vector<DisplayMode> SizesOfMonitor(int device) {
    const bool known = device >= 0 && device < static_cast<int>(DisplayDevices.size());
    std::vector<DisplayMode> sizes;
    if (DisplayDevices.empty()) return sizes;
    for (const DisplayMode& mode : DisplayDevices[known ? device : 0].modes) {
        if (sizes.empty() || sizes.back().width != mode.width || sizes.back().height != mode.height)
            sizes.push_back(mode);
    }
    return sizes;
}

class Answer : public GObject {
public:
    ~Answer() override { Uninitialise(); }
    void OnMess(GObject*, int message, MessParam p1, MessParam, MessParam) override {
        if (message == MSG_CUSTOM5 || (message == MSG_CUSTOM1 && p1 != ListRequester::AnswerRow))
            given = true;
        if (message == MSG_CUSTOM1) accepted = p1 == 0;
    }

    bool given = false;
    bool accepted = false;
};

/// Asks the user for one of the given sizes. Returns its index, or -1 if the user cancels.
int AskForSize(const std::vector<DisplayMode>& sizes) {
    Answer answer;
    const GuiPtr<ListRequester> requester(new ListRequester);
    ListRequesterOptions options;
    options.common.width = 260;
    options.common.height = 300;
    options.listPlace = {15, 65, 230, 190};
    // Do not block input to the rest of the program, so that the user can close the program instead of
    // answering.
    options.captures = false;
    if (!requester->Requester(&answer, "Choose the size of the display:", 0, "&Ok||&Cancel", "Resolution",
                              options))
        return -1;
    requester->GetListView()->SetViewMode(ListViewObject::View::List);
    for (const DisplayMode& size : sizes) requester->AddRow(Format("%d x %d", size.width, size.height));
    requester->GetListView()->SelectRow(0);

    const AttentionGuard attention;
    const ModalLoop loop;
    requester->Show();
    while (!answer.given && !CloseRequested && ProgramRunning) MainLoopPass();
    requester->Hide();
    return answer.accepted ? requester->SelectedRowIndex() : -1;
}

} // namespace

bool IsResolutionToBeAsked() {
    WString text;
    return Preferences().GetItemString("System", "Resolution", text) && text.Lowered() == "prompt";
}

void AskForResolution() {
    if (!IsResolutionToBeAsked()) return;
    Screen& screen = *vscreen.GetScreen();
    DisplaySettings settings = screen.Settings();
    const std::vector<DisplayMode> sizes = SizesOfMonitor(settings.monitor);
    const int chosen = guiSettings.attended && !sizes.empty() ? AskForSize(sizes) : -1;
    if (chosen >= 0) {
        settings.modeWidth = settings.screenWidth = sizes[chosen].width;
        settings.modeHeight = settings.screenHeight = sizes[chosen].height;
        screen.Change(settings);
    }
    // Save the size of the window now, because AmbrelPlayer reads the saved size next.
    WindowPlace::Remember(screen);
}

} // namespace ambrel
