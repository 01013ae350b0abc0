#pragma once

#include "engine/host/WString.h"

#include "platform/ReadFile.h"

#include <functional>

namespace ambrel {

/// What a file held at some time. Others may have changed it since.
struct FileState {
    int64_t size = -1;     ///< -1: there was no such file
    int64_t time = 0;      ///< of its last change, in nanoseconds
    uint32_t contents = 0; ///< their check sum

    /// `step` hears of each piece that is read, and may throw to end it.
    static FileState Of(const WString& name, const std::function<void()>& step = {});
    /// Whether the file holds the same still. Who only touched it or took it elsewhere has not changed it.
    /// `ifAway` hears when its disk does not answer.
    bool IsStateOf(const WString& name,
                   const platform::IfUnreadable& ifAway = platform::GoOnWithNothing) const;
};

} // namespace ambrel
