#pragma once

#include "engine/host/FileState.h"
#include "engine/host/TemporaryFolder.h"

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

namespace ambrel {

/// Writes a published version of a presentation (an "edition") into a folder that may contain other files,
/// too.
///
/// A hidden list beside the main file names the files of the published version. The next version is built in
/// a temporary folder. When it is complete, it replaces the previous one, and files that only the previous
/// version had are deleted. Files that were changed since, or that were not published, are never replaced or
/// deleted. If a document was changed in the published folder, e.g. a price list, the next version uses the
/// changed document.
class PublishedFolder {
public:
    /// `mainFile` is the published presentation file, or the page or program that opens it. Creates the
    /// folder if it is missing, and removes it again if MoveFilesIntoPlace() is not called. Throws
    /// veltroFileException if the folder is not writable. If `isEdition` is false, the author goes on editing
    /// the files, so no list of published files is written.
    explicit PublishedFolder(const WString& mainFile, bool isEdition = true);
    ~PublishedFolder();
    PublishedFolder(const PublishedFolder&) = delete;
    PublishedFolder& operator=(const PublishedFolder&) = delete;

    /// The temporary folder in which the new published version is built. Ends in a backslash.
    WString TemporaryBuildFolder() const { return build_->Path() + "\\"; }
    /// True if the published folder has a file called `name` that the new version must not replace. Returns
    /// false if the file can be used as it is: it has the contents of `source`, or is a document that was
    /// changed after it was published.
    bool IsNameTaken(const WString& name, const WString& source = {}) const;
    /// Allows the new published version to replace the file, even if the file does not belong to an earlier
    /// version.
    void AllowReplacingFile(const WString& name) { claimed_.insert(Key(name)); }
    /// Prevents a file of the previous published version from being deleted although the new version does not
    /// contain it.
    void PreventDeletion(const WString& name) { kept_.insert(Key(name)); }
    /// True if the previous published version left a list of its files. Very old versions have none.
    bool HasPublishedFileList() const { return hasList_; }
    /// Moves the files of the new version from the temporary folder to the published folder, the main file
    /// last. After a failure, which throws veltroFileException, the previous version is unchanged. If the
    /// program is killed meanwhile, each file exists in its old or new version. `step` is called regularly
    /// before the first file is moved, and may throw to cancel.
    void MoveFilesIntoPlace(const std::function<void()>& step = {});
    /// Must be called after MoveFilesIntoPlace(). Returns documents that were changed in the published
    /// folder, but that the new published version does not use.
    std::vector<WString> UnusedChangedDocuments() const;
    /// Documents that were changed twice: in the published folder and by the author. The author's versions
    /// were not published.
    const std::vector<WString>& ConflictingDocuments() const { return notReplaced_; }

    /// True if the main file was changed after it was published.
    static bool WasPublishedFileChanged(const WString& mainFile);
    /// Returns the name in a normal form, so that different spellings of one file name are equal.
    static WString Key(const WString& name);

private:
    struct File {
        WString name;
        /// Known states of the file. While a new published version replaces the file, there are two: the old
        /// and the new one.
        std::vector<FileState> states;

        bool IsFileUnchanged(const WString& file, const IfUnreadable& ifAway = TreatAsEmpty) const;
        bool MatchesPublishedChecksum(uint32_t contents) const;
    };
    using Files = std::map<WString, File>; ///< the map's keys are made by Key()

    static WString FileListName(const WString& mainFile) { return "." + mainFile + ".published"; }
    static Files ReadPublishedFileList(const WString& list, const IfUnreadable& ifUnreadable);
    void WritePublishedFileList(const Files& files) const;
    /// Protects published files that another presentation in the same folder uses, too. This happens if
    /// somebody opens the published presentation and saves it there under another name.
    void ProtectFilesOfOtherPresentations();
    /// True if the file is a document that was published here and has been changed since then. If another
    /// presentation published the document, also requires that `source` still has the published contents.
    bool IsEditedPublishedDocument(const WString& name, const WString& source) const;
    bool MayReplaceFile(const WString& key) const {
        return claimed_.contains(key) || lastEdition_.contains(key);
    }
    /// Returns the names of the files that must be moved from the temporary folder to the published folder,
    /// the main file last. `written` receives all files that belong to the new published version.
    std::vector<WString> ListNewFiles(Files& written, const std::function<void()>& step);

    WString folder_;
    WString mainFile_; ///< name without the folder
    WString made_;     ///< the topmost folder that was missing and has been created
    std::optional<TemporaryFolder> build_;
    const bool isEdition_;
    bool hasList_ = false;
    Files listed_;      ///< all files that the previous published version wrote
    Files lastEdition_; ///< published files that nobody has changed since
    Files edited_;      ///< published documents that somebody has changed
    Files shared_;      ///< files that other presentations in the folder use, too
    std::set<WString> claimed_;
    std::set<WString> kept_;
    std::vector<WString> notReplaced_;
};

} // namespace ambrel
