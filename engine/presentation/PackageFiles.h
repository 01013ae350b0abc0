#pragma once

#include "engine/host/WString.h"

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
    /// Puts a file beside another one that was added, under its own name.
    void AddCompanion(const WString& source, const WString& of);

    /// Key and published name, with the sub-folder.
    const std::unordered_map<WString, WString>& Names() const { return names_; }
    const std::vector<WString>& Missing() const { return missing_; }
    const std::vector<WString>& Failed() const { return failed_; }

private:
    /// The file whose bytes go into the package: the source itself, or a converted copy.
    struct Content {
        WString path;
        WString name;
        bool isTemporary = false;
    };
    bool Prepare(const WString& source, bool isFilm, Content& content);
    bool Place(const Content& content, const WString& target);

    WString folder_;
    bool convertPictures_;
    std::unordered_map<WString, WString> names_;
    std::vector<WString> missing_;
    std::vector<WString> failed_;
};

} // namespace ambrel
