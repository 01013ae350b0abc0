#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <cstdint>
#include <functional>
#include <unordered_map>

namespace ambrel {

/// Hands on everything in a text that may be the name of a file: the text itself, what stands in quotes, and
/// names between blanks or commas there.
/// Answers the text with the names that come back.
WString RenameFilesIn(const WString& text, const std::function<WString(const WString& name)>& newName);

constexpr float CurrentFileVersion = 2.15f;

/// What a reader or writer of records must know of the file it works on. Every VeltroFile carries one, so
/// that a presentation loaded while another plays cannot disturb it.
struct RecordContext {
    /// The version of the file being read. Writers always write the current layout.
    float version = CurrentFileVersion;

    /// The actor whose record is being read: commands of very old files act on it without naming it.
    WString actorName;
    /// The control point at which the same actor is seen from outside; -1 for the last one.
    int32_t snapshotPoint = -1;

    /// Whether chunk headers carry three more words. No file says so of itself: its kind does.
    bool longChunkHeaders = false;

    /// Where the file itself lies. It names the files in there without this folder, so that all of them can
    /// be moved together. Without a folder, names are stored whole.
    WString folder;

    /// While publishing: the name under which each source file stands in the package.
    std::unordered_map<WString, WString> publishedNames;

    /// While writing: texts that no reader would take back are cut, not refused; and whether one was.
    bool cutsLongTexts = false;
    bool hasCutText = false;
    WString cutTextPlace; ///< the first one's, for the author to find it

    /// Thresholds are single-precision constants, as the files store them.
    bool AtLeast(float threshold) const { return version > threshold || NearlyEqual(version, threshold); }

    /// The whole name of a file of which the record holds this much. The presentation may be saved elsewhere.
    WString FullName(const WString& name) const;
    /// What leads to a file in the folder from there; the whole name of another.
    WString FromFolder(const WString& name) const;
    /// What a record holds of a file's name: the published one, or that from the folder.
    WString StoredName(const WString& name) const;
    /// The same for a presentation that is played. Those that play each other move with the folder around
    /// theirs, and are named as seen from their own.
    WString StoredPresentation(const WString& name) const;
    /// The same for a table that presentations share, which lies in the folder around theirs and moves with
    /// them. The user's own folders are none of a work.
    WString StoredTable(const WString& name) const;
    /// A text with the stored names of the files that stand in it.
    WString StoredText(const WString& text) const;
};

} // namespace ambrel
