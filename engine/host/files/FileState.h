#pragma once

#include "engine/host/WString.h"

#include "platform/files/ReadFile.h"

#include <functional>

namespace ambrel {

/// Size, time and checksum of a file at one moment, to find out later whether another program has changed it.
struct FileState {
    /// Size in bytes, or -1 if the file did not exist.
    int64_t size = -1;
    /// Time of the last change, in nanoseconds.
    int64_t time = 0;
    /// Checksum of the contents.
    uint32_t contents = 0;

    /// Returns the current state of a file. `step` is called after each block that was read, and may throw to
    /// cancel.
    static FileState Of(const WString& name, const std::function<void()>& step = {});
    /// True if the file still has the same contents, even if its time changed. `ifAway` is called if the disk
    /// does not respond.
    bool IsFileUnchanged(const WString& name,
                         const platform::IfUnreadable& ifAway = platform::TreatAsEmpty) const;
};

} // namespace ambrel
