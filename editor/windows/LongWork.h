#pragma once

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/controls/ProgressBarObject.h"
#include "platform/Clock.h"

namespace ambrel {

/// Says how far long work has come, and lets the user end it there. Short work shows nothing.
class LongWork {
public:
    LongWork(const char* caption, size_t steps) : caption_(caption), steps_(steps) {}
    ~LongWork();
    LongWork(const LongWork&) = delete;
    LongWork& operator=(const LongWork&) = delete;

    /// After each step. False when he has had enough.
    bool Step();

private:
    bool Open();

    const ModalLoop loop_;
    const char* caption_;
    const size_t steps_;
    size_t done_ = 0;
    platform::Clock::Duration last_ = platform::Clock::Current().Now();
    GuiPtr<ProgressBarObject> window_;
};

} // namespace ambrel
