#include "engine/gui/controls/requesters/LongWork.h"

#include "engine/gui/base/Depths.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/requesters/RequesterClass.h"

namespace ambrel {

LongWork::~LongWork() {
    if (window_) UnregisterGObject(window_.get());
}

bool LongWork::Step(size_t steps) {
    constexpr auto interval = std::chrono::milliseconds(50);
    done_ += steps;
    const auto now = platform::Clock::Current().Now();
    if (now - last_ < interval) return true;
    if (!window_ && !Open()) return true;
    window_->value = static_cast<float>(done_);
    window_->Update();
    MainLoopPass();
    last_ = platform::Clock::Current().Now();
    if (window_->WasCancelPressed()) ended_ = AskWhetherToStop();
    return ProgramRunning && !ended_;
}

/// Asks the user whether to cancel the operation, because a single key press should not discard minutes of
/// work.
bool LongWork::AskWhetherToStop() const {
    enum { GoOn, Stop };
    return RequesterClass().Requester("Do you want to stop here?", GoOn, "&Go On||&Stop", caption_) == Stop;
}

bool LongWork::Open() {
    constexpr double width = 230, height = 60;
    window_ = NewObject<ProgressBarObject>(
        nullptr,
        {tag::X((vscreen.GetScreenWidth() - width) / 2), tag::Y((vscreen.GetScreenHeight() - height) / 2),
         tag::Width(width), tag::Height(height), tag::Text(caption_), tag::Z(depth::Questions),
         mayEnd_ ? ProgressBarObject::Window(true) : ProgressBarObject::WindowWithoutCancel(true)});
    if (!window_) return false;
    window_->minimum = 1;
    window_->maximum = static_cast<float>(steps_);
    if (mayEnd_) pointer_.emplace();
    // Let only the progress window receive mouse input, so that the user cannot edit anything during the
    // operation.
    RegisterGObject(window_.get());
    return true;
}

} // namespace ambrel
