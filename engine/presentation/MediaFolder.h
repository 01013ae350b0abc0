#pragma once

#include "engine/host/Folders.h"

namespace ambrel {

/// The folder of a presentation file; empty for data that lies in memory.
WString GetMediaFolder(const WString& presentationName);

/// The folder in which media names without a path are looked for. The one before comes back when this object
/// dies, with what its presentation wants, unless the folder was kept.
class MediaFolder {
public:
    /// Remembers the present folder and leaves it as it is.
    MediaFolder();
    /// An empty one leaves things as they are.
    explicit MediaFolder(const WString& folder);
    ~MediaFolder();
    MediaFolder(const MediaFolder&) = delete;
    MediaFolder& operator=(const MediaFolder&) = delete;

    void Keep() { kept_ = true; }

private:
    WString current_;
    Folders folders_;
    bool kept_ = false;
};

} // namespace ambrel
