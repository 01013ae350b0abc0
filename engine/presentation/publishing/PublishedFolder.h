#pragma once

#include "engine/host/files/FileState.h"
#include "engine/host/files/TemporaryFolder.h"

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

namespace ambrel {

/// Writes a published presentation into a folder that may also contain other files.
///
/// A hidden list in this folder names all published files. When the author publishes again, the new version
/// is first built in a temporary folder. When it is complete, it replaces the old version. Files that only
/// the old version needed are deleted.
///
/// Files that somebody has changed or added are never replaced or deleted. If somebody has changed a document
/// in the published folder, e.g. a price list, the new version uses the changed document.
class PublishedFolder {
public:
    /// `mainFile` is the published presentation file, or the page or program that opens it. Creates its
    /// folder if necessary. If MoveFilesIntoPlace() is not called, the destructor removes the new folder
    /// again. Throws veltroFileException if the folder is not writable. If `isEdition` is false, no list of
    /// published files is written, because the author will edit the files.
    explicit PublishedFolder(const WString& mainFile, bool isEdition = true);
    ~PublishedFolder();
    PublishedFolder(const PublishedFolder&) = delete;
    PublishedFolder& operator=(const PublishedFolder&) = delete;

    /// The temporary folder in which the new published version is built. Ends in a backslash.
    WString TemporaryBuildFolder() const { return build_->Path() + "\\"; }
    /// True if the published folder contains a different file called `name`, which must not be replaced by
    /// `source`. Documents that somebody has changed after publishing do not count, because the new version
    /// uses them.
    bool IsNameTaken(const WString& name, const WString& source = {}) const;
    /// Allows the new version to replace this file, even if it was not published before.
    void AllowReplacingFile(const WString& name) { claimed_.insert(Key(name)); }
    /// Keeps a file of the previous version. Otherwise, it would be deleted if the new version does not
    /// contain it.
    void PreventDeletion(const WString& name) { kept_.insert(Key(name)); }
    /// True if the previous published version left a list of its files. Very old versions have none.
    bool HasPublishedFileList() const { return hasList_; }
    /// Moves the new version from the temporary folder to the published folder. If this fails, throws
    /// veltroFileException and restores the previous version. `step` is called regularly before the first
    /// file is moved, and may throw an exception to cancel.
    void MoveFilesIntoPlace(const std::function<void()>& step = {});
    /// Returns documents that somebody has changed in the published folder, but that the new version does not
    /// use. Must be called after MoveFilesIntoPlace().
    std::vector<WString> UnusedChangedDocuments() const;
    /// Documents that were changed in two places: in the published folder, and by the author. The new version
    /// uses those from the published folder.
    const std::vector<WString>& ConflictingDocuments() const { return notReplaced_; }

    /// True if the main file was changed after it was published.
    static bool WasPublishedFileChanged(const WString& mainFile);
    /// Returns the name in a normal form, so that different spellings of one file name are equal.
    static WString Key(const WString& name);

private:
    struct File {
        WString name;
        /// Checksum, size and time of the published file. While a new version replaces the file, there are
        /// two elements: for the old and for the new file.
        std::vector<FileState> states;

        bool IsFileUnchanged(const WString& file, const IfUnreadable& ifAway = TreatAsEmpty) const;
        bool MatchesPublishedChecksum(uint32_t contents) const;
    };
    using Files = std::map<WString, File>; ///< the map's keys are made by Key()

    static WString FileListName(const WString& mainFile) { return "." + mainFile + ".published"; }
    static Files ReadPublishedFileList(const WString& list, const IfUnreadable& ifUnreadable);
    void WritePublishedFileList(const Files& files) const;
    /// Other presentations in the folder may use files that belong to this one. Removes these files from
    /// `lastEdition_`, so that they are not replaced or deleted.
    void ProtectFilesOfOtherPresentations();
    /// True if the new version must use the document in the published folder instead of `source`. This is so
    /// if somebody has changed the published document. It is also so if another presentation uses this
    /// document, and `source` has not changed since it was published.
    bool IsEditedPublishedDocument(const WString& name, const WString& source) const;
    bool MayReplaceFile(const WString& key) const {
        return claimed_.contains(key) || lastEdition_.contains(key);
    }
    /// Returns the names of the files to move from the temporary folder to the published folder. The main
    /// file is the last one. `written` receives all files that belong to the new version.
    std::vector<WString> ListNewFiles(Files& written, const std::function<void()>& step);

    WString folder_;
    WString mainFile_; ///< name without the folder
    /// The topmost folder that the constructor has created; empty if the published folder existed.
    WString made_;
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
