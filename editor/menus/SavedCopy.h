#pragma once

#include "engine/host/WString.h"

#include <set>
#include <unordered_map>
#include <vector>

namespace ambrel {

class FileNameTranslator;
class Vision;

// Functions for "Save As" into another folder. The README explains the steps.

/// Copies the documents that a presentation reads, e.g. text files, into its folder. Used when it is saved in
/// another folder, and when scenes of another presentation are inserted. If a document cannot be copied, the
/// next save tries again.
class DocumentCopier {
public:
    /// Copies the files that actions and scripts of the presentation read into the folder of `copy`, the new
    /// file of the presentation. Existing files are not replaced: if another file already has the same name,
    /// the copied file gets a new name. Returns the old and new names. Files in `known` are not copied.
    ///
    /// If a file is outside the presentation's folder, the presentation still reads the original. It only
    /// uses the copy if the original cannot be reached.
    std::unordered_map<WString, WString> CopyDocuments(Vision& presentation, const WString& copy,
                                                       const FileNameTranslator& translator,
                                                       const std::set<WString>& known = {});
    /// Tries again to copy documents that could not be copied into the folder `from`. This time, they are
    /// copied into the folder `to`, which can be the same.
    void RetryFailedCopies(const WString& from, const WString& to);
    void ClearFailedCopies() { missing_.clear(); }

    void Copy(const WString& source, const WString& target);
    /// Shows one message with all files that could not be copied since the last call.
    void ShowCopyProblems();

private:
    /// Files that could not be copied. Key: file path of the copy, value: file path of the original.
    std::unordered_map<WString, WString> missing_;
    WString problems_;
};

/// Shows a message with the names of documents that could not be copied because the old folder of the
/// presentation cannot be reached, e.g. on a USB stick that was removed. `copy` is the new file of the
/// presentation.
void ShowUnreachableDocuments(const Vision& presentation, const WString& copy);
/// Tells the author that pictures, sounds and films were not copied into the folder of `copy`, and how he can
/// copy them. If the scenes were inserted from another presentation, `joined` is the folder of that
/// presentation.
void ShowUncopiedMedia(const Vision& presentation, const WString& copy, const WString& joined = {});

/// Warns the author if the presentation uses pictures, sounds and films in the folder for temporary files,
/// e.g. screenshots and files from mails.
class TemporaryMedia {
public:
    /// Searches the saved presentation for such files. Ignores those that earlier calls have checked.
    void FindNewFiles(const Vision& presentation);
    /// Shows one note about all files that were found since the last call.
    void ShowNote();

private:
    std::set<WString> checked_;
    std::vector<WString> found_;
};

/// Undo steps and the clipboard contain file names. When the presentation is saved in another folder, files
/// may get new names there. This class remembers the new names, and corrects the old ones after an undo or
/// paste.
///
/// Each undo step and each copy on the clipboard must store the value that FolderCount() had when it was
/// made. It tells TranslateFileNames() which files were renamed later.
class FileNameTranslator {
public:
    size_t FolderCount() const { return moves_.size(); }
    /// Must be called after the presentation was saved in another folder. `folder` is the old folder.
    /// `renamed` contains the old and new names of files that got another name in the new folder.
    void RememberRenamedFiles(const WString& folder, const std::unordered_map<WString, WString>& renamed);
    void Clear() { moves_.clear(); }
    /// True if an undo step or the clipboard may use `name` for another file. Then, the file `present` must
    /// not be renamed to `name`.
    bool MayNameOtherFile(const WString& name, const WString& present) const;
    /// Corrects the file names in `returned`, a part of the presentation that comes back through undo or
    /// paste. `folderCount` is the FolderCount() that was stored with this part. If the part needs documents
    /// that were not copied into the new folder, copies them now.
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
