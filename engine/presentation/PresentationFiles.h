#pragma once

#include "engine/host/files/OriginalNames.h"

namespace ambrel {

/// Finds the files that a presentation needs, and determines where it writes its own files.
///
/// Normally, a presentation writes files into the folder of the presentation file. If this is impossible,
/// e.g. on a disc, it uses its data folder below `c:\` instead.
class PresentationFiles {
public:
    /// The presentation's title, which is normally the name of its file without the extension. Published
    /// discs are an exception: all their presentation files are called "menu.vzn".
    WString title = "Untitled";
    /// When a presentation is published or copied, some of its files get new names. These are the original
    /// names, which actions and scripts may still contain.
    OriginalNames originalNames;

    // The presentation's own file

    /// Sets the file that the user has opened. `folder` contains the presentation file. For a package, this
    /// is the temporary folder into which the package was unpacked.
    void SetOpenedFile(const WString& file, const WString& folder, bool isPackage);
    /// Must be called when the presentation was saved under another name or in another folder.
    void SetPresentationFolder(const WString& folder);
    /// The folder of the presentation file. For a package, this is the temporary folder into which it was
    /// unpacked. Empty if the presentation was never saved.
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

    /// Returns the full name of the file that actions or scripts call `name`. If there is no such file,
    /// returns `name` itself.
    WString Find(const WString& name) const;
    /// Like Find(), but for tables that the presentation loads. If it was unpacked from a package, a table
    /// with the same name replaces the packed one. It is searched for in the folder "Other" beside the
    /// package, and then directly beside the package.
    WString FindTable(const WString& name) const;
    /// Returns the file of another presentation called `name`, or an empty text if there is none. Also finds
    /// it if it was packed, or moved together with this presentation.
    ///
    /// With `toPlay`, also finds published programs, which contain a presentation. The caller may only play
    /// this presentation. It must never start the program, because its origin is unknown.
    WString FindPresentation(const WString& name, bool toPlay = false) const;

    // Files that the presentation writes

    /// Returns the full name under which the presentation must write the file `name`. Normally, this is in
    /// the folder of the opened file. If that folder is read-only, it is in the data folder.
    WString PathToWrite(const WString& name) const;
    /// The folder below `c:\` for files that the presentation cannot write beside itself.
    WString DataFolder() const;
    /// Returns the full name of a file that the presentation has written to its data folder. Returns an empty
    /// text if there is none, and always in the editor.
    WString FindInDataFolder(const WString& name) const;
    /// Makes this presentation use the data folder of the presentation that plays it. Each of them can then
    /// read the files that the other has written.
    void UseDataFolderOf(const PresentationFiles& caller);

    // Identifier of the presentation

    /// Returns an identifier by which the data folder is found again after the presentation was moved or
    /// renamed. Empty until the presentation is saved or published for the first time.
    WString PresentationId() const;
    void SetPresentationId(const WString& identity);
    static WString MakePresentationId();
    /// Returns the identifier exactly as it is stored in the presentation file. In older files, this may be
    /// any text. It is saved unchanged.
    const WString& StoredPresentationId() const { return identity_; }

private:
    /// Returns the full name of a file in the opened folder, or of one that the presentation has written.
    /// Returns an empty text if there is none.
    WString FindBeside(const WString& name) const;
    WString PathInDataFolder(const WString& name) const;
    /// The data folder of this presentation. It is not used while another presentation plays this one.
    WString OwnDataFolder() const;

    WString folder_;
    WString file_; ///< the opened file; empty if it is the file `title` in `folder_`
    bool isFromPackage_ = false;
    WString identity_;
    /// If another presentation plays this one: data about the presentation that the user has started.
    /// Otherwise, all members are empty.
    struct {
        WString openedFolder;
        WString dataFolder;
        WString originalName; ///< name of its presentation file before publishing
        WString openedFile;
    } first_;
};

} // namespace ambrel
