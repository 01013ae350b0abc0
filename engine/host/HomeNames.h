#pragma once

#include "engine/host/WString.h"

#include <map>
#include <string>
#include <vector>

namespace ambrel {

/// What the files of a published presentation were called where it was made. Scripts put such names together,
/// and publishing gives some files others.
class HomeNames {
public:
    struct Entry {
        WString home; ///< seen from the presentation's folder; of a file elsewhere, its last folder and name
        WString file; ///< that it is now
    };

    /// How an entry calls the file.
    static WString SeenFrom(const WString& folder, const WString& file);
    /// Names as they are compared.
    static std::u16string Key(const WString& name);

    /// Of several that share a name, the first one is meant by the name alone.
    void Add(const WString& home, const WString& file);
    void Add(const HomeNames& others);
    /// Before all that are known.
    void Prefer(const WString& home, const WString& file);
    bool IsEmpty() const { return entries_.empty(); }
    const std::vector<Entry>& Entries() const { return entries_; }
    /// The files that a name may mean, the likeliest first. With `inAnyFolder`, also those of that name whose
    /// folder was another one.
    std::vector<WString> Find(const WString& name, bool inAnyFolder) const;

private:
    std::vector<Entry> entries_;
    std::multimap<std::u16string, size_t> places_; ///< by the keys of their names without folders
};

} // namespace ambrel
