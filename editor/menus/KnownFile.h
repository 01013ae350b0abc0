#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// How a file was when the editor last read or wrote it: others may have changed it since.
class KnownFile {
public:
    /// From now on this file, as it is.
    void Note(const WString& name);
    /// Whether it holds something else by now. A file that is gone has nothing to lose.
    bool HasChanged() const;

private:
    std::string path_;
    int64_t size_ = 0;
    int64_t time_ = 0;      ///< of its last change, in nanoseconds
    uint32_t contents_ = 0; ///< their check sum
};

} // namespace ambrel
