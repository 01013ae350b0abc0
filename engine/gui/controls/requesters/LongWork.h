#pragma once

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/controls/ProgressBarObject.h"
#include "platform/Clock.h"

#include <optional>

namespace ambrel {

/// Shows a progress bar during a long operation, but not if the operation is short. If `mayEnd` is true, the
/// user can cancel the operation.
class LongWork {
public:
    LongWork(const char* caption, size_t steps, bool mayEnd = true)
        : caption_(caption), steps_(steps), mayEnd_(mayEnd) {}
    ~LongWork();
    LongWork(const LongWork&) = delete;
    LongWork& operator=(const LongWork&) = delete;

    /// Reports how many steps were completed since the last call. During a long step, call Step(0)
    /// repeatedly, so that the program continues to react to the user. Returns false if the user has
    /// cancelled.
    bool Step(size_t steps = 1);

private:
    bool Open();
    bool AskWhetherToStop() const;

    const ModalLoop loop_;
    const char* caption_;
    const size_t steps_;
    const bool mayEnd_;
    bool ended_ = false;
    size_t done_ = 0;
    platform::Clock::Duration last_ = platform::Clock::Current().Now();
    GuiPtr<ProgressBarObject> window_;
    /// Shows the normal mouse pointer, because the code that started the operation may have set the busy
    /// pointer.
    std::optional<NormalPointer> pointer_;
};

} // namespace ambrel
