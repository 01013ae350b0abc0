#pragma once

#include "engine/host/OriginalNames.h"

namespace ambrel {

/// Finds the files that a presentation names, and says where it writes its own files.
///
/// A presentation reads and writes files beside the file that the user opened. If it may not write there,
/// e.g. on a disc, it writes to its data folder below `c:\` instead.
class PresentationFiles {
public:
    /// The presentation's name, which its file stores. Equal to the file's name without extension, except on
    /// published discs, where all presentations are called "menu.vzn".
    WString title = "Untitled";
    /// Original names of files that were renamed when the presentation was published or copied. Its actions
    /// and scripts may still use these names.
    OriginalNames originalNames;

    // The presentation's own file

    /// Sets the file that the user has opened, and the folder that contains the presentation file. For a
    /// package, this is the temporary folder with its unpacked files.
    void SetOpenedFile(const WString& file, const WString& folder, bool isPackage);
    /// Must be called when the presentation was saved under another name or in another folder.
    void SetPresentationFolder(const WString& folder);
    /// The folder of the presentation file. For a package, this is the temporary folder with its unpacked
    /// files. Empty if the presentation was never saved.
    const WString& Folder() const { return folder_; }
    /// The file that the user opened: the presentation file, its package, or the program that contains the
    /// package.
    WString OpenedFile() const { return file_.IsEmpty() ? folder_ + title + ".vzn" : file_; }
    /// The folder of the opened file. Empty if the presentation was never saved.
    WString OpenedFolder() const;
    /// True if the presentation was unpacked from a package. It can be played, but not changed.
    bool IsFromPackage() const { return isFromPackage_; }
    /// True if the opened folder cannot be reached because its disk was removed or its connection is lost.
    /// Files written there are queued until the disk is back.
    bool IsDiskUnavailable() const;

    // Files that the presentation uses

    /// Returns the file that the presentation means by `name`, or `name` itself if there is no such file.
    WString Find(const WString& name) const;
    /// Returns the file of the presentation called `name`, or an empty text if there is none. Also finds the
    /// presentation if it was packed, or moved together with this one.
    ///
    /// With `toPlay`, also finds published programs that contain the presentation. The caller may only play
    /// the presentation in them. It must never start such a program, because its origin is unknown.
    WString FindPresentation(const WString& name, bool toPlay = false) const;

    // Files that the presentation writes

    /// Returns where to write the file `name`: beside the opened file or, if that is not allowed, in the data
    /// folder.
    WString PathToWrite(const WString& name) const;
    /// The presentation's folder below `c:\`.
    WString DataFolder() const;
    /// Returns the file `name` if the presentation saved it in its data folder, e.g. while it was played from
    /// a disc. Returns an empty text otherwise, and always in the editor.
    WString FindInDataFolder(const WString& name) const;
    /// Uses the data folder of the presentation that plays this one, so that each of the two finds the files
    /// that the other has written.
    void UseDataFolderOf(const PresentationFiles& caller);

    // Identity of the presentation

    /// Identifies the presentation, so that its data folder is found again after it was moved or renamed.
    /// Empty until the presentation is saved or published for the first time.
    WString PresentationId() const;
    void SetPresentationId(const WString& identity);
    static WString MakePresentationId();
    /// The presentation's identity as its file stores it. Older files may contain another text in this place.
    /// It is saved unchanged.
    const WString& StoredPresentationId() const { return identity_; }

private:
    WString PathInDataFolder(const WString& name) const;
    /// The data folder that the presentation uses if no other presentation plays it.
    WString OwnDataFolder() const;

    WString folder_;
    WString file_; ///< the opened file; empty if it is the file `title` in `folder_`
    bool isFromPackage_ = false;
    WString identity_;
    /// Data about the presentation that the user has started. Only used if that presentation plays this one.
    struct {
        WString openedFolder;
        WString dataFolder;
        WString originalName; ///< name of its presentation file before it was published
        WString openedFile;
    } first_;
};

} // namespace ambrel
