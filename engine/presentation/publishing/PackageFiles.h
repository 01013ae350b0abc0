#pragma once

#include "engine/host/WString.h"
#include "engine/host/files/OriginalNames.h"
#include "platform/files/FolderIndex.h"

#include <functional>
#include <set>
#include <unordered_map>
#include <vector>

namespace ambrel {

struct MentionedFile;

/// Says how files are copied into a published package.
struct PackageRules {
    /// True if pictures are converted to PNG when simple players cannot read their format.
    bool convertsPictures = false;
    /// True if MIDI music is converted to sound files, because some computers cannot play MIDI.
    bool convertsMusic = false;
    /// True if special characters in file names are replaced, because some memory sticks, discs and archives
    /// do not accept them.
    bool hasPlainNames = false;
    /// True if each file gets its own sub-folder, which is named after the checksum of the file. Files with
    /// different contents then never have the same relative name.
    bool usesChecksumFolders = false;
    /// True if files may be replaced by symbolic links, which is faster than copying. Only useful for a
    /// temporary folder that is packed and then deleted.
    bool allowsLinks = false;
    /// Returns true if the target folder already contains a different file called `name`. The file `source`
    /// is then copied under another name.
    std::function<bool(const WString& name, const WString& source)> isTaken{};
    /// Called regularly during the work. May throw an exception to cancel the work.
    std::function<void()> step{};
};

/// Copies the media files of a presentation into a package, each under a unique name. Throws
/// veltroFileException if a file cannot be written.
class PackageFiles {
public:
    /// `folder` must end in a backslash.
    explicit PackageFiles(const WString& folder, PackageRules rules = {})
        : folder_(folder), rules_(std::move(rules)) {}

    /// Copies the file `source` into a sub-folder of the package, or into the main folder if `subFolder` is
    /// empty. If the file is missing or cannot be used, it is not copied. Missing() and similar functions
    /// then return its name.
    void Add(const WString& source, const WString& subFolder) { Add(source, subFolder, source); }
    /// Like the function above, but PublishedNameByFile() lists the file under the name `key` instead of
    /// `source`.
    void Add(const WString& source, const WString& subFolder, const WString& key);
    /// Copies a 3D model and its companions, i.e. the texture files that it needs, into a separate folder.
    /// The textures keep their names, because the model refers to them by name.
    void AddFileWithCompanions(const WString& source, const std::vector<WString>& companions,
                               const WString& subFolder);
    void Add(const MentionedFile& file);
    /// Copies the folder `source` with all files and subfolders into the package, where it is called
    /// `published`.
    void AddFolder(const WString& source, const WString& published);
    /// Tells the package the name of another presentation that this one plays. The other presentation is not
    /// copied: the author must put it beside the package.
    void AddPlayedPresentation(const WString& name, const WString& published);
    /// Adds the file to the result of PublishedNameByFile() without copying it.
    void AddPublishedName(const WString& name, const WString& published) { names_.emplace(name, published); }

    /// Returns the names of all published files. Each key is usually the original file name. The value is the
    /// name in the package, with its sub-folder.
    const std::unordered_map<WString, WString>& PublishedNameByFile() const { return names_; }
    /// Returns the original names of pictures, films, sounds and models, each with its name in the package.
    /// The names are relative to the presentation's `folder`. `former` contains the names that the files had
    /// before an earlier publication. They are included in the result.
    OriginalNames FindOriginalFileNames(const WString& folder, const OriginalNames& former) const;
    const std::vector<WString>& Missing() const { return missing_; }
    const std::vector<WString>& Empty() const { return empty_; }
    /// Files that were not copied because they have the wrong type, e.g. a letter instead of a picture.
    /// Without this check, a presentation by another author could publish private files from this computer.
    const std::vector<WString>& FilesOfWrongType() const { return unfit_; }
    const std::vector<WString>& Failed() const { return failed_; }
    const std::vector<WString>& MissingCompanionFiles() const { return missingCompanions_; }
    /// Textures of 3D models that were left out because another texture has the same name.
    const std::vector<WString>& OmittedCompanionFiles() const { return replaced_; }
    const std::vector<WString>& Played() const { return played_; }
    /// Files and folders that are left out on purpose: private files, system files, files that other
    /// presentations save, and folders outside the presentation's folder.
    const std::vector<WString>& ExcludedFiles() const { return leftBehind_; }

private:
    /// A file to copy into the package: the original file, or a temporary copy in another format.
    struct Content {
        WString path;
        WString name;
        bool isTemporary = false;
    };
    /// Finds the file and checks whether it can be published. If not, returns false, and Missing() or a
    /// similar function returns the name of the file.
    bool Find(const WString& source, const WString& subFolder, Content& content);
    std::vector<Content> FindCompanionFiles(const WString& source, const std::vector<WString>& companions);
    void Convert(Content& content);
    void ConvertMusic(Content& content);
    WString NameInPackage(const WString& name) const;
    /// Returns the name of a sub-folder, which is the checksum of the file. Returns an empty text if
    /// PackageRules::usesChecksumFolders is false.
    WString ChecksumFolder(const Content& content) const;
    /// Copies the file into `subFolder`. If its name is already taken there, changes the name. Returns the
    /// final name.
    WString CopyUnderFreeName(const Content& content, const WString& subFolder);
    /// Copies the file to `name` in the package. Returns false if another file already has this name.
    bool CopyToPackage(const Content& content, const WString& name);
    bool CanUsePackageName(const Content& content, const WString& name) const;
    void Copy(const WString& from, const WString& to) const;
    void Step() const {
        if (rules_.step) rules_.step();
    }

    WString folder_;
    PackageRules rules_;
    const platform::FolderSnapshot folders_;
    std::unordered_map<WString, WString> names_;
    struct Placed {
        WString source;
        WString name;
        bool isPicture; ///< true for pictures that scripts may name, false for textures of models
    };
    std::vector<Placed> placed_;
    /// Folders in the package that contain a 3D model and its textures. Each model has a folder of its own.
    /// The names are in lower case for comparison.
    std::set<std::u16string> ownFolders_;
    std::vector<WString> missing_;
    std::vector<WString> empty_;
    std::vector<WString> unfit_;
    std::vector<WString> failed_;
    std::vector<WString> missingCompanions_;
    std::vector<WString> replaced_;
    std::vector<WString> played_;
    std::vector<WString> leftBehind_;
};

} // namespace ambrel
