#pragma once

#include "engine/host/WString.h"

#include <set>
#include <unordered_map>
#include <vector>

namespace ambrel {

/// The media files of a package: each source file once, under a name that no other has.
class PackageFiles {
public:
    /// `folder` ends in a backslash. With `convertPictures`, pictures that the small players cannot read
    /// become PNG files.
    PackageFiles(const WString& folder, bool convertPictures)
        : folder_(folder), convertPictures_(convertPictures) {}

    /// Puts the file into a sub-folder of the package, or at its top when none is given. A file that is not
    /// found or cannot be copied is noted. A file with a key that is not its name is a film: it stays as it
    /// is.
    void Add(const WString& source, const WString& subFolder) { Add(source, subFolder, source); }
    void Add(const WString& source, const WString& subFolder, const WString& key);
    /// Puts the file and its companions into a folder that no other source gets, all under their own names.
    void AddWithOwnFolder(const WString& source, const std::vector<WString>& companions,
                          const WString& subFolder);
    /// A presentation that is played from this one stays a file of its own.
    void AddPlayed(const WString& name);

    /// Key and published name, with the sub-folder.
    const std::unordered_map<WString, WString>& Names() const { return names_; }
    const std::vector<WString>& Missing() const { return missing_; }
    const std::vector<WString>& Empty() const { return empty_; }
    /// Among them those that their owner cannot show or play: a presentation from somebody else may name any
    /// file of this disk.
    const std::vector<WString>& Failed() const { return failed_; }
    const std::vector<WString>& Played() const { return played_; }

private:
    /// The file whose bytes go into the package: the source itself, or a converted copy.
    struct Content {
        WString path;
        WString name;
        bool isTemporary = false;
    };
    /// False for a file that cannot be published, which is noted.
    bool Find(const WString& source, const WString& subFolder, Content& content);
    bool Prepare(const WString& source, const WString& subFolder, bool isFilm, Content& content);
    bool Place(const Content& content, const WString& target);

    WString folder_;
    bool convertPictures_;
    std::unordered_map<WString, WString> names_;
    std::set<WString> ownFolders_; ///< in lower case
    std::vector<WString> missing_;
    std::vector<WString> empty_;
    std::vector<WString> failed_;
    std::vector<WString> played_;
};

} // namespace ambrel
