#pragma once

#include "engine/host/files/Folders.h"

namespace ambrel {

/// Returns the folder in which the media files of a presentation are searched for. Returns an empty text if
/// the presentation is not a file, but exists only in memory.
WString GetMediaFolder(const WString& presentationName);

/// Sets the folder in which files are searched for if their names contain no folder. The destructor restores
/// the previous folder, unless Keep() was called.
class MediaFolder {
public:
    /// Does not change the folder. If other code changes it later, the destructor restores it.
    MediaFolder();
    /// Sets the folder. If `folder` is empty, nothing changes.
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
