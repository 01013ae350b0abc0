#pragma once

#include "engine/host/WString.h"

#include <functional>

/// Published presentations in a single file: a packed folder whose files are compressed individually.
namespace ambrel {

class BackgroundUnpacking;
class VeltroFile;

/// Packs all files in the folder and its subfolders. Returns false if the archive could not be written. Also
/// returns false if a file is empty or cannot be read, but packs all other files.
bool PackFolder(const WString& folder, const WString& archive);
/// Packs the folder into an open file at its current position. Throws veltroFileException if writing fails.
/// `step` is called for each block with the total number of blocks; if it returns false, packing stops.
bool PackFolder(const WString& folder, VeltroFile& archive,
                const std::function<bool(size_t pieces)>& step = {});

/// True if a packed folder or a zip archive begins at the file's current position.
bool IsPackedFolder(VeltroFile& file);

/// Options for ExtractPackedFolder.
struct UnpackOptions {
    /// Position in the file at which the archive begins.
    uint64_t start = 0;
    /// If set, long sounds for which `mayFollow` returns true are unpacked in the background. After
    /// ExtractPackedFolder, the caller must call BackgroundUnpacking::Start.
    BackgroundUnpacking* following = nullptr;
    bool (*mayFollow)(const WString& entryName) = nullptr;
    /// If set, only entries for which this function returns true are unpacked. Has no effect on zip archives.
    bool (*isWanted)(const WString& entryName) = nullptr;
};

/// Unpacks a packed folder or a zip archive. Writes only to files below the destination. Returns false if the
/// archive cannot be opened or a damaged entry was skipped. Does nothing and returns true if the file is
/// neither a packed folder nor a zip archive. Throws veltroNoRoomException if the disk is full.
bool ExtractPackedFolder(const WString& archive, const WString& destination,
                         const UnpackOptions& options = {});

} // namespace ambrel
