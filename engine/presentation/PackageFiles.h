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

/// How the files of a package are taken.
struct PackageRules {
    /// Pictures that the small players cannot read become PNG files.
    bool convertsPictures = false;
    /// Players hear no MIDI music where nothing plays it: it becomes a sound file.
    bool convertsMusic = false;
    /// Sticks, discs and archives change or refuse some names: files get those that all of them keep.
    bool hasPlainNames = false;
    /// Presentations elsewhere name files in this folder, and each user has one of that name: no name may
    /// lead to one file here and to another there.
    bool tellsContents = false;
    /// The folder is packed and then gone: links will do.
    bool takesLinks = false;
    /// Where the package goes, others have files, too: whether one of theirs keeps the name from this one.
    std::function<bool(const WString& name, const WString& source)> isTaken{};
    /// Hears of each piece of the work, and throws to end it.
    std::function<void()> step{};
};

/// The media files of a package: each source file once, under a name that no other has. What cannot be
/// written throws a veltroFileException.
class PackageFiles {
public:
    /// `folder` ends in a backslash.
    explicit PackageFiles(const WString& folder, PackageRules rules = {})
        : folder_(folder), rules_(std::move(rules)) {}

    /// Puts the file into a sub-folder of the package, or at its top when none is given. A file that is not
    /// found or cannot be read is noted. A file with a key that is not its name is a film: it stays as it
    /// is.
    void Add(const WString& source, const WString& subFolder) { Add(source, subFolder, source); }
    void Add(const WString& source, const WString& subFolder, const WString& key);
    /// Puts the file and its companions into a folder that no other source gets, all under their own names.
    /// Companions that share a name keep their folders, as far as these lie beside the file: it looks there
    /// first. What is missing of them is left out.
    void AddWithOwnFolder(const WString& source, const std::vector<WString>& companions,
                          const WString& subFolder);
    void Add(const MentionedFile& file);
    /// Puts everything in a folder into the package, under the names that it has.
    void AddFolder(const WString& source, const WString& published);
    /// A presentation that is played from this one stays a file of its own, which has to be put there.
    void AddPlayed(const WString& name, const WString& published);
    /// Of what is there without being added.
    void AddName(const WString& name, const WString& published) { names_.emplace(name, published); }

    /// Key and published name, with the sub-folder.
    const std::unordered_map<WString, WString>& Names() const { return names_; }
    /// Returns the names that pictures, films, sounds and models have relative to the presentation's
    /// `folder`, with their names in the package. Includes the `former` names from before an earlier
    /// publication.
    OriginalNames FindOriginalNames(const WString& folder, const OriginalNames& former) const;
    const std::vector<WString>& Missing() const { return missing_; }
    const std::vector<WString>& Empty() const { return empty_; }
    /// Their owner cannot show or play them: a presentation from somebody else may name any file of this
    /// disk.
    const std::vector<WString>& Unfit() const { return unfit_; }
    const std::vector<WString>& Failed() const { return failed_; }
    const std::vector<WString>& MissingCompanions() const { return missingCompanions_; }
    /// Companions that found no place beside others of their name.
    const std::vector<WString>& Replaced() const { return replaced_; }
    const std::vector<WString>& Played() const { return played_; }
    /// Documents that nobody would give away, for the same reason; programs; and folders elsewhere.
    const std::vector<WString>& LeftBehind() const { return leftBehind_; }

private:
    /// The file whose bytes go into the package: the source itself, or a converted copy.
    struct Content {
        WString path;
        WString name;
        bool isTemporary = false;
    };
    /// False for a file that cannot be published, which is noted.
    bool Find(const WString& source, const WString& subFolder, Content& content);
    std::vector<Content> FindCompanions(const WString& source, const std::vector<WString>& companions);
    void Convert(Content& content);
    void ConvertMusic(Content& content);
    WString NameFor(const WString& name) const;
    /// The folder within the sub-folder that only a file of these contents gets; empty where none is needed.
    WString OwnPart(const Content& content) const;
    /// Answers the name that it gets.
    WString PlaceFreely(const Content& content, const WString& subFolder);
    /// False when another file has that name.
    bool Place(const Content& content, const WString& name);
    bool Fits(const Content& content, const WString& name) const;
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
        bool isPicture; ///< which scripts ask for; textures of models are not
    };
    std::vector<Placed> placed_;          ///< in the order in which they came
    std::set<std::u16string> ownFolders_; ///< as names are compared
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
