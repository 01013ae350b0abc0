#pragma once

#include "engine/host/OriginalNames.h"
#include "engine/host/WString.h"
#include "platform/FolderIndex.h"

#include <functional>
#include <set>
#include <unordered_map>
#include <vector>

namespace ambrel {

struct MentionedFile;

/// Says how files are copied into a published package.
struct PackageRules {
    /// Converts pictures that simple players cannot read to PNG.
    bool convertsPictures = false;
    /// Converts MIDI music to sound files, because the player cannot play MIDI everywhere.
    bool convertsMusic = false;
    /// Replaces special characters in file names, because some memory sticks, discs and archives do not
    /// accept them.
    bool hasPlainNames = false;
    /// Puts each file into a sub-folder that is named after the checksum of its contents. A relative name
    /// then means the same file on every computer.
    bool usesChecksumFolders = false;
    /// Allows symbolic links instead of copies. Only useful for a temporary folder that is packed and then
    /// deleted.
    bool allowsLinks = false;
    /// Returns true if the target folder has another file called `name`, which must not be replaced by
    /// `source`.
    std::function<bool(const WString& name, const WString& source)> isTaken{};
    /// Called regularly during the work. May throw to cancel it.
    std::function<void()> step{};
};

/// Copies the media files of a presentation into a package, each under a unique name. Throws
/// veltroFileException if a file cannot be written.
class PackageFiles {
public:
    /// `folder` must end in a backslash.
    explicit PackageFiles(const WString& folder, PackageRules rules = {})
        : folder_(folder), rules_(std::move(rules)) {}

    /// Copies the file into a sub-folder of the package, or to its top if `subFolder` is empty. A file that
    /// is missing or cannot be used is only listed, e.g. in Missing(). `key` identifies the file in
    /// PublishedNameByFile(). If `key` differs from `source`, the file is a film and is not converted.
    void Add(const WString& source, const WString& subFolder) { Add(source, subFolder, source); }
    void Add(const WString& source, const WString& subFolder, const WString& key);
    /// Copies the file and its companions, e.g. a 3D model and its textures, into a separate folder. All of
    /// them keep their names, because the model refers to its textures by name. If two companions have the
    /// same name, they stay in their sub-folders if possible. Missing companions are left out.
    void AddFileWithCompanions(const WString& source, const std::vector<WString>& companions,
                               const WString& subFolder);
    void Add(const MentionedFile& file);
    /// Copies all files of the folder `source` and its subfolders into the folder `published` of the package,
    /// under their own names. Linked subfolders become normal ones.
    void AddFolder(const WString& source, const WString& published);
    /// Registers another presentation that this presentation plays. The other presentation is not copied: the
    /// author must put it beside the package.
    void AddPlayedPresentation(const WString& name, const WString& published);
    /// Registers the published name of a file without copying the file.
    void AddPublishedName(const WString& name, const WString& published) { names_.emplace(name, published); }

    /// Maps the key of each file, usually its original name, to its published name, including the sub-folder.
    const std::unordered_map<WString, WString>& PublishedNameByFile() const { return names_; }
    /// Returns the original names of pictures, films, sounds and models, relative to the presentation's
    /// `folder`, each with its name in the package. If the presentation was published before, `former`
    /// contains still older names. They are included, too.
    OriginalNames FindOriginalFileNames(const WString& folder, const OriginalNames& former) const;
    const std::vector<WString>& Missing() const { return missing_; }
    const std::vector<WString>& Empty() const { return empty_; }
    /// Files that were not copied because they have the wrong type, e.g. a letter that an actor names as its
    /// picture. Otherwise, a presentation by another author could publish any private file on this disk.
    const std::vector<WString>& FilesOfWrongType() const { return unfit_; }
    const std::vector<WString>& Failed() const { return failed_; }
    const std::vector<WString>& MissingCompanionFiles() const { return missingCompanions_; }
    /// Companion files, e.g. textures of a 3D model, that were left out because another companion has the
    /// same name.
    const std::vector<WString>& OmittedCompanionFiles() const { return replaced_; }
    const std::vector<WString>& Played() const { return played_; }
    /// Files and folders that are left out on purpose: private files, system files, files that other
    /// presentations save, and folders outside the presentation's folder.
    const std::vector<WString>& ExcludedFiles() const { return leftBehind_; }

private:
    /// The file whose bytes go into the package: the source itself, or a converted copy.
    struct Content {
        WString path;
        WString name;
        bool isTemporary = false;
    };
    /// Finds the file and checks whether it can be published. If not, lists it, e.g. in Missing(), and
    /// returns false.
    bool Find(const WString& source, const WString& subFolder, Content& content);
    std::vector<Content> FindCompanionFiles(const WString& source, const std::vector<WString>& companions);
    void Convert(Content& content);
    void ConvertMusic(Content& content);
    WString NameInPackage(const WString& name) const;
    /// Returns a sub-folder named after the checksum of the file, or an empty text if
    /// PackageRules::usesChecksumFolders is false.
    WString ChecksumFolder(const Content& content) const;
    /// Copies the file into `subFolder` under a free name, and returns this name.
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
    std::vector<Placed> placed_;          ///< copied files, in the order in which they were copied
    std::set<std::u16string> ownFolders_; ///< case-folded names of folders for one file and its companions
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
