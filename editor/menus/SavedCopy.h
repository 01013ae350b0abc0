#pragma once

#include "engine/host/WString.h"

#include <set>
#include <unordered_map>
#include <vector>

namespace ambrel {

class FileNameTranslator;
class Vision;

// "Save As" into another folder. The README explains the steps.

/// Copies the documents that a presentation reads into the folder of its copy. Remembers the ones that could
/// not be copied, so that the next save tries again.
class DocumentCopier {
public:
    /// Copies what the presentation's actions and scripts read beside it. Files that are in the folder of
    /// `copy` already stay as they are. Documents elsewhere are copied, too, but the copy is read only while
    /// the original cannot be reached. Names in `known` are skipped. Returns the names that change in the
    /// copy of the presentation: old name, new name.
    std::unordered_map<WString, WString> CopyDocuments(Vision& presentation, const WString& copy,
                                                       const FileNameTranslator& translator,
                                                       const std::set<WString>& known = {});
    /// Tries again to copy the files that failed. They were meant for the folder `from` and go to `to`.
    void CopyMissing(const WString& from, const WString& to);
    void ForgetMissing() { missing_.clear(); }

    void Copy(const WString& source, const WString& target);
    /// Shows one message with all files that could not be copied since the last call.
    void TellProblems();

private:
    std::unordered_map<WString, WString> missing_; ///< wanted path, source
    WString problems_;
};

/// If the presentation's folder cannot be reached any more, e.g. because its USB stick was removed, names the
/// documents that the copy lacks.
void TellOfLostFiles(const Vision& presentation, const WString& copy);
/// Says that pictures, sounds, films and called presentations are not copied into the folder of `copy`, and
/// how to copy them. After scenes of another work have joined, `joined` is the folder of that work.
void TellOfMediaLeftBehind(const Vision& presentation, const WString& copy, const WString& joined = {});

/// Translates file names when a part of the presentation comes back that is older than the last "Save As"
/// into another folder: an undo step or the contents of the clipboard. Its names are relative to the folder
/// of that time. Whoever keeps such a part also keeps the FolderCount() of that moment.
class FileNameTranslator {
public:
    size_t FolderCount() const { return moves_.size(); }
    /// The presentation was saved from `folder` into another one, where some files have new names.
    void AddFolder(const WString& folder, const std::unordered_map<WString, WString>& renamed);
    void Clear() { moves_.clear(); }
    /// True if an older part of the presentation may use `name` for another file than the one that is called
    /// `present` now.
    bool MayMeanAnother(const WString& name, const WString& present) const;
    /// Translates the names in `returned`, which dates from the time when there were `folderCount` folders,
    /// to those of `presentation`, and copies documents that nothing read when the presentation was saved.
    void Translate(Vision& returned, size_t folderCount, const Vision& presentation, DocumentCopier& copier);

private:
    struct Move {
        WString from;
        std::unordered_map<WString, WString> renamed; ///< has an entry for each copied file
    };
    WString FreeName(const WString& name, const WString& source, const WString& folder) const;

    std::vector<Move> moves_;
};

} // namespace ambrel
