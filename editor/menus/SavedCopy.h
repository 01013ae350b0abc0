#pragma once

#include "engine/host/WString.h"

#include <set>
#include <unordered_map>
#include <vector>

namespace ambrel {

class FileNameTranslator;
class Vision;

// Functions for "Save As" into another folder. The README explains the steps.

/// Copies the documents that a presentation reads into the folder of its copy. Remembers the ones that could
/// not be copied, so that the next save tries again.
class DocumentCopier {
public:
    /// Copies files that the presentation's actions and scripts read from its folder. Files that are already
    /// in the folder of `copy` stay as they are. Documents in other places are copied, too, but their copies
    /// are read only while the originals cannot be reached. Names in `known` are skipped. Returns the names
    /// that change in the copy of the presentation: old name, new name.
    std::unordered_map<WString, WString> CopyDocuments(Vision& presentation, const WString& copy,
                                                       const FileNameTranslator& translator,
                                                       const std::set<WString>& known = {});
    /// Tries again to copy the files that could not be copied into the folder `from`. Copies them into the
    /// folder `to` instead.
    void RetryFailedCopies(const WString& from, const WString& to);
    void ClearFailedCopies() { missing_.clear(); }

    void Copy(const WString& source, const WString& target);
    /// Shows one message with all files that could not be copied since the last call.
    void ShowCopyProblems();

private:
    std::unordered_map<WString, WString> missing_; ///< target path, source path
    WString problems_;
};

/// If the presentation's folder cannot be reached any more, e.g. because its USB stick was removed, names the
/// documents that the copy lacks.
void ShowUnreachableDocuments(const Vision& presentation, const WString& copy);
/// Tells the author that pictures, sounds, films and called presentations are not copied into the folder of
/// `copy`, and how to copy them. If scenes of another presentation were inserted, `joined` is the folder of
/// that presentation.
void ShowUncopiedMedia(const Vision& presentation, const WString& copy, const WString& joined = {});

/// Translates file names in older parts of the presentation, i.e. in undo steps and in the clipboard. If the
/// presentation was saved in another folder since, their names are relative to the earlier folder. Store the
/// FolderCount() together with each such part.
class FileNameTranslator {
public:
    size_t FolderCount() const { return moves_.size(); }
    /// Must be called after the presentation was saved from `folder` into another one. `renamed` has the new
    /// names of files there.
    void RememberRenamedFiles(const WString& folder, const std::unordered_map<WString, WString>& renamed);
    void Clear() { moves_.clear(); }
    /// True if an older part of the presentation may use `name` for a file other than `present`.
    bool MayNameOtherFile(const WString& name, const WString& present) const;
    /// Translates the names in `returned`, an older part of the presentation, to those of `presentation`.
    /// `folderCount` is the FolderCount() that was stored with the part. Also copies documents that the
    /// presentation did not use when it was saved.
    void TranslateFileNames(Vision& returned, size_t folderCount, const Vision& presentation,
                            DocumentCopier& copier);

private:
    struct Move {
        WString from;
        std::unordered_map<WString, WString> renamed; ///< old and new name of each copied file
    };
    WString UnusedFileName(const WString& name, const WString& source, const WString& folder) const;

    std::vector<Move> moves_;
};

} // namespace ambrel
