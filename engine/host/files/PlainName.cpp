#include "engine/host/files/PlainName.h"

#include "engine/host/Crc32.h"
#include "engine/host/Format.h"
#include "engine/host/files/Files.h"
#include "platform/files/FolderIndex.h"

namespace ambrel {

namespace {

/// Maximum length of a simplified file name. Longer names are shortened, because systems limit the length of
/// a path, which also contains the folders.
constexpr size_t LongestPlainName = 100;

} // namespace

WString PortableFileName(const WString& name) {
    if (name.IsEmpty()) return name;
    std::u16string plain(name.View());
    for (char16_t& unit : plain) {
        const bool isLetter = (unit | 0x20) >= 'a' && (unit | 0x20) <= 'z';
        if (!isLetter && !(unit >= '0' && unit <= '9') && unit != '-' && unit != '.') unit = '_';
    }
    // A leading dot hides the file on Linux; a trailing dot is removed by other systems.
    if (plain.front() == '.') plain.front() = '_';
    if (plain.back() == '.') plain.back() = '_';
    if (plain.size() <= LongestPlainName) return plain;
    const size_t excess = plain.size() - LongestPlainName, stem = GetPathWithoutExtension(name).Length();
    plain.erase(stem > excess ? stem - excess : LongestPlainName, excess);
    return plain;
}

WString PortableNameWithHash(const WString& name) {
    // Calculate the hash without the extension. It then stays the same if the picture is converted to another
    // format.
    const WString stem = GetPathWithoutExtension(name);
    const std::u16string compared = platform::NameForComparison(stem.ToUtf8());
    WString plain = PortableFileName(name);
    const size_t excess = name.Length() - plain.Length();
    plain.Insert(
        stem.Length() > excess ? stem.Length() - excess : plain.Length(),
        Format("_%08x", CRC32(0, compared.data(), static_cast<int32_t>(compared.size() * sizeof(char16_t))))
            .View());
    return plain;
}

} // namespace ambrel
