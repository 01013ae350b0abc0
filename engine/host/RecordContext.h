#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <cstdint>
#include <functional>
#include <unordered_map>

namespace ambrel {

/// Replaces all file names in a text and returns the result. Calls `newName` for everything that may be a
/// file name: the whole text, its quoted parts, and words separated by spaces or commas.
WString ReplaceFileNamesInText(const WString& text,
                               const std::function<WString(const WString& name)>& newName);

constexpr float CurrentFileVersion = 2.15f;

/// Information about the file being read or written. Each VeltroFile has its own RecordContext, so that a
/// presentation can be loaded while another one plays.
struct RecordContext {
    /// Version of the file being read. Files are always written in the current version.
    float version = CurrentFileVersion;

    /// The actor that is being read. Commands in very old files do not contain the name of their actor.
    WString actorName;
    /// The preview picture of the actor is made for this control point of the actor's path of movement. -1
    /// means the last point.
    int32_t snapshotPoint = -1;

    /// True if chunk headers contain three additional numbers. The caller must set this, because it depends
    /// on the kind of file and cannot be detected.
    bool longChunkHeaders = false;

    /// The folder of the file. Names of files in this folder are stored relative to it, so that the folder
    /// can be moved. If empty, full names are stored.
    WString folder;

    /// When publishing: maps each source file to its name in the package.
    std::unordered_map<WString, WString> storedNames;

    /// When writing: true if texts that exceed the maximum length are cut. Otherwise, such a text causes an
    /// exception. `hasCutText` is set if a text was cut.
    bool cutsLongTexts = false;
    bool hasCutText = false;
    /// Describes where the first text was cut, for a message to the author.
    WString cutTextPlace;

    /// True if the file has at least this version. Compares in single precision, because files store the
    /// version that way.
    bool IsVersionAtLeast(float threshold) const {
        return version > threshold || NearlyEqual(version, threshold);
    }

    /// Converts a name stored in the file to a full name.
    WString FullFileName(const WString& name) const;
    /// Returns the name relative to the folder of this file, or the full name if the named file is elsewhere.
    WString RelativeToFolder(const WString& name) const;
    /// Returns the name to store in the file. When publishing, this is the name in the package, otherwise the
    /// name relative to the folder.
    WString FileNameToStore(const WString& name) const;
    /// Returns the name to store for another presentation that this one plays, e.g. for a lesson. If it is in
    /// the parent folder or below, the name is relative, because both presentations are often moved together.
    WString PresentationNameToStore(const WString& name) const;
    /// Returns the name to store for a file of variables that several presentations share. It is usually in
    /// the parent folder and is moved together with the presentations, so its name is relative. If the parent
    /// folder contains all kinds of files, e.g. the desktop, the complete name is stored.
    WString VariablesFileNameToStore(const WString& name) const;
    /// Returns the text with all file names in it converted to names as they are stored in files.
    WString ConvertFileNamesInText(const WString& text) const;
};

} // namespace ambrel
