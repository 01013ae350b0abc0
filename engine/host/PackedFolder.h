#pragma once

#include "engine/host/WString.h"

#include <functional>

/// A published presentation in one file: a folder with all that is in it, each file compressed on its own.
namespace ambrel {

class ArrivingFiles;
class VeltroFile;

/// Packs every file below the folder. False when one was empty or could not be read (the others are packed
/// all the same), or when the archive could not be written.
bool PackFolder(const WString& folder, const WString& archive);
/// The same into an open file, at its present place; what cannot be written throws a veltroFileException.
/// `step` hears after each piece how many there are, and ends the work with false.
bool PackFolder(const WString& folder, VeltroFile& archive,
                const std::function<bool(size_t pieces)>& step = {});

/// Whether a packed folder or a zip archive begins at the file's place.
bool IsPackedFolder(VeltroFile& file);

struct UnpackOptions {
    uint64_t start = 0; ///< of the archive in its file
    /// Takes the long sounds for which the other answers true, and has to be started afterwards.
    ArrivingFiles* following = nullptr;
    bool (*mayFollow)(const WString& entryName) = nullptr;
    /// Leaves the others out of a packed folder.
    bool (*isWanted)(const WString& entryName) = nullptr;
};

/// Writes the files of a packed folder or a zip archive below the destination, and nowhere else. Damaged
/// entries are left out and make the answer false; a file of any other kind is left alone. Throws a
/// veltroNoRoomException when the disk is too full.
bool ExtractPackedFolder(const WString& archive, const WString& destination,
                         const UnpackOptions& options = {});

} // namespace ambrel
