#pragma once

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/controls/ProgressBarObject.h"
#include "platform/Clock.h"

#include <optional>

namespace ambrel {

/// Says how far long work has come, and lets the user end it there if he may. Short work shows nothing.
class LongWork {
public:
    LongWork(const char* caption, size_t steps, bool mayEnd = true)
        : caption_(caption), steps_(steps), mayEnd_(mayEnd) {}
    ~LongWork();
    LongWork(const LongWork&) = delete;
    LongWork& operator=(const LongWork&) = delete;

    /// After each step, and with 0 within long ones. False when he has had enough.
    bool Step(size_t steps = 1);

private:
    bool Open();
    bool IsToEnd() const;

    const ModalLoop loop_;
    const char* caption_;
    const size_t steps_;
    const bool mayEnd_;
    bool ended_ = false;
    size_t done_ = 0;
    platform::Clock::Duration last_ = platform::Clock::Current().Now();
    GuiPtr<ProgressBarObject> window_;
    std::optional<AttentivePointer> pointer_; ///< who has begun the work may have put up the wait pointer
};

} // namespace ambrel
