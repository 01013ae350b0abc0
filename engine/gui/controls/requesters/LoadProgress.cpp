#include "engine/gui/controls/requesters/LoadProgress.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/ProgressBarObject.h"
#include "platform/Clock.h"

namespace ambrel {

void ShowLoadProgress(int done, int total) {
    constexpr double Width = 200, Height = 30;
    /// Minimum time between two updates of the progress bar, so that drawing does not slow down loading. If
    /// loading takes less time, no bar is shown.
    constexpr auto Interval = std::chrono::milliseconds(50);
    static GuiPtr<ProgressBarObject> bar;
    static platform::Clock::Duration last;

    Screen* screen = vscreen.GetScreen();
    const auto now = platform::Clock::Current().Now();
    if (done >= total || !screen) {
        if (bar) screen->Invalidate();
        bar.reset();
        return;
    }
    if (done == 0) last = now;
    if (now - last < Interval) return;
    last = now;

    if (!bar) {
        bar = NewObject<ProgressBarObject>(
            screen, {tag::X((vscreen.GetScreenWidth() - static_cast<int>(Width)) / 2),
                     tag::Y((vscreen.GetScreenHeight() - static_cast<int>(Height)) / 2), tag::Width(Width),
                     tag::Height(Height), tag::Z(depth::Questions)});
    }
    if (!bar) return;
    bar->minimum = 1;
    bar->maximum = static_cast<float>(total);
    bar->value = static_cast<float>(done);
    bar->Update();
    bar->Draw();
    screen->CopyToWindow({bar->GetX(), bar->GetY(), Width, Height});
}

} // namespace ambrel
