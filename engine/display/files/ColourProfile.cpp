#include "engine/display/files/ColourProfile.h"

#include "engine/host/files/VeltroFile.h"

#include <algorithm>
#include <cstdlib>
#include <lcms2.h>
#include <mutex>
#include <set>
#include <string_view>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

thread_local bool keepsOwnColours = false;

std::mutex namesInUse; // protects the list, because pictures are also loaded on a background thread
std::set<WString>& Names() {
    static std::set<WString> names;
    return names;
}

cmsHPROFILE MakeAdobeRgb() {
    const cmsCIExyY white = {0.3127, 0.3290, 1};
    const cmsCIExyYTRIPLE primaries = {{0.64, 0.33, 1}, {0.21, 0.71, 1}, {0.15, 0.06, 1}};
    constexpr double gamma = 563 / 256.0;
    cmsToneCurve* curve = cmsBuildGamma(nullptr, gamma);
    cmsToneCurve* curves[] = {curve, curve, curve};
    const cmsHPROFILE profile = cmsCreateRGBProfile(&white, &primaries, curves);
    cmsFreeToneCurve(curve);
    return profile;
}

/// Reads Exif data, i.e. information stored by cameras. They consist of linked directories with entries.
/// Returns 0 for missing entries.
class ExifData {
public:
    explicit ExifData(std::span<const uint8_t> bytes) : bytes_(bytes) {
        constexpr size_t name = 6; // length of the signature: "Exif" and two zero bytes
        if (bytes_.size() > name && bytes_[0] == 'E') bytes_ = bytes_.subspan(name);
    }

    size_t First() const { return Number(4, 4); }
    size_t FindEntry(size_t directory, size_t tag) const {
        constexpr size_t entrySize = 12;
        if (directory == 0) return 0;
        for (size_t i = 0, count = Number(directory, 2); i < count; ++i) {
            const size_t entry = directory + 2 + i * entrySize;
            if (Number(entry, 2) == tag) return entry;
        }
        return 0;
    }
    size_t Directory(size_t directory, size_t tag) const {
        const size_t entry = FindEntry(directory, tag);
        return entry == 0 ? 0 : Number(entry + 8, 4);
    }
    /// Returns position and length of the value to which an entry refers. Short values have no position,
    /// because they are stored in the entry itself.
    std::pair<size_t, size_t> Content(size_t entry) const {
        return {Number(entry + 8, 4), Number(entry + 4, 4)};
    }
    std::string_view Text(size_t at, size_t size) const {
        if (at + size > bytes_.size()) return {};
        return {reinterpret_cast<const char*>(bytes_.data()) + at, size};
    }

private:
    size_t Number(size_t at, size_t size) const {
        const bool littleEndian = !bytes_.empty() && bytes_[0] == 'I';
        size_t value = 0;
        for (size_t i = 0; i < size && at + size <= bytes_.size(); ++i)
            value |= size_t{bytes_[at + i]} << 8 * (littleEndian ? i : size - 1 - i);
        return value;
    }

    std::span<const uint8_t> bytes_;
};

/// True if the conversion visibly changes colours. Many colour profiles have another name than that of the
/// screen, but describe the same colours. They need no conversion.
bool ChangesColours(cmsHTRANSFORM transform) {
    constexpr int Step = 51, Unseen = 3;
    std::vector<uint8_t> colours;
    for (int i = 0; i < 6 * 6 * 6; ++i)
        for (const int level : {i % 6, i / 6 % 6, i / 36, 0})
            colours.push_back(static_cast<uint8_t>(level * Step));
    std::vector<uint8_t> converted(colours.size());
    cmsDoTransform(transform, colours.data(), converted.data(),
                   static_cast<cmsUInt32Number>(colours.size() / 4));
    return !std::equal(colours.begin(), colours.end(), converted.begin(),
                       [](int a, int b) { return std::abs(a - b) <= Unseen; });
}

cmsHPROFILE OpenProfile(std::span<const uint8_t> icc) {
    return cmsOpenProfileFromMem(icc.data(), static_cast<cmsUInt32Number>(icc.size()));
}

// --- Finding colour profiles in picture files ---
//
// Only the necessary parts of a file are read, because the whole file may be larger than the memory.

uint64_t ReadNumber(VeltroFile& file, size_t size, bool littleEndian = false) {
    uint8_t bytes[8] = {};
    file.ReadBytes(bytes, size);
    uint64_t value = 0;
    for (size_t i = 0; i < size; ++i) value |= uint64_t{bytes[i]} << 8 * (littleEndian ? i : size - 1 - i);
    return value;
}

/// Reads the next `size` bytes. Returns nothing if the file ends before.
std::vector<uint8_t> ReadPart(VeltroFile& file, uint64_t size) {
    return size > file.RemainingBytes() ? std::vector<uint8_t>() : file.ReadBlock(size);
}

bool Skip(VeltroFile& file, uint64_t size) {
    return size <= file.RemainingBytes() && file.Seek(static_cast<int64_t>(size), VeltroFile::FromHere);
}

std::vector<uint8_t> ProfileOfTiff(VeltroFile& file) {
    constexpr size_t Start = 8, LongestDirectory = 2 + 0xFFFF * 12;
    constexpr int Profile = 0x8773;
    std::vector<uint8_t> parts(Start + LongestDirectory);
    file.ReadBytes(parts.data(), Start);
    file.Seek(static_cast<int64_t>(ExifData(parts).First()), VeltroFile::FromStart);
    file.ReadBytes(&parts[Start], LongestDirectory);
    const ExifData data(parts);
    const size_t entry = data.FindEntry(Start, Profile);
    if (entry == 0) return {};
    const auto [place, size] = data.Content(entry);
    file.Seek(static_cast<int64_t>(place), VeltroFile::FromStart);
    return ReadPart(file, size);
}

std::vector<uint8_t> ProfileOfWebP(VeltroFile& file) {
    constexpr uint64_t Header = 12;
    for (bool more = Skip(file, Header); more && file.RemainingBytes() > 0;) {
        const uint64_t id = ReadNumber(file, 4), size = ReadNumber(file, 4, true);
        if (id == ChunkId("ICCP")) return ReadPart(file, size);
        more = Skip(file, size + size % 2);
    }
    return {};
}

/// Returns the colour profile of a Photoshop file. The profile is in a list of resources that follows the
/// header and the palette.
std::vector<uint8_t> ProfileOfPhotoshop(VeltroFile& file) {
    constexpr uint64_t Header = 26, Profile = 0x040F;
    if (!Skip(file, Header) || !Skip(file, ReadNumber(file, 4))) return {};
    const uint64_t resources = ReadNumber(file, 4), end = file.Tell() + resources;
    while (file.Tell() < end && ReadNumber(file, 4) == ChunkId("8BIM")) {
        const uint64_t id = ReadNumber(file, 2), nameSize = ReadNumber(file, 1);
        // Skip the name of the resource. A byte with its length precedes it, and both together are padded to
        // an even number of bytes.
        if (!Skip(file, nameSize | 1)) break;
        const uint64_t size = ReadNumber(file, 4);
        if (id == Profile) return ReadPart(file, size);
        if (!Skip(file, size + size % 2)) break;
    }
    return {};
}

std::vector<uint8_t> ProfileOfJpeg2000(VeltroFile& file) {
    while (file.RemainingBytes() > 0) {
        const uint64_t start = file.Tell();
        uint64_t size = ReadNumber(file, 4);
        const uint64_t id = ReadNumber(file, 4);
        if (size == 1) size = ReadNumber(file, 8);
        // This part of the file only contains other parts, which are read next.
        if (id == ChunkId("jp2h")) continue;
        const uint64_t header = file.Tell() - start;
        if (size < header) break;
        size -= header;
        if (id == ChunkId("colr")) {
            constexpr uint64_t Notes = 3, Icc = 2;
            const uint64_t kind = ReadNumber(file, Notes) >> 16;
            if (size < Notes) break;
            size -= Notes;
            if (kind == Icc) return ReadPart(file, size);
        }
        if (!Skip(file, size)) break;
    }
    return {};
}

} // namespace

ColourProfile::ColourProfile(std::span<const uint8_t> icc, const WString& picture)
    : ColourProfile(OpenProfile(icc), cmsSigRgbData, TYPE_BGRA_8, picture) {}

ColourProfile::ColourProfile(void* profile, uint32_t colourSpace, uint32_t pixels, const WString& picture) {
    if (!profile) return;
    if (cmsGetColorSpace(profile) == colourSpace) {
        const cmsHPROFILE screen = cmsCreate_sRGBProfile();
        const bool isForPrint = colourSpace == cmsSigCmykData;
        // Choose the method for colours that the screen cannot show. For printing colours (CMYK), the
        // perceptual method would turn black into dark grey.
        const int intent = isForPrint ? INTENT_RELATIVE_COLORIMETRIC : INTENT_PERCEPTUAL;
        // Copy the opacity of the pixels. Printing colours have none, and newer versions of the library lcms
        // would report an error.
        const uint32_t opacity = isForPrint ? 0 : cmsFLAGS_COPY_ALPHA;
        transform_.reset(cmsCreateTransform(profile, pixels, screen, TYPE_BGRA_8, intent,
                                            opacity | cmsFLAGS_BLACKPOINTCOMPENSATION),
                         [](cmsHTRANSFORM transform) {
                             if (transform) cmsDeleteTransform(transform);
                         });
        cmsCloseProfile(screen);
    }
    cmsCloseProfile(profile);
    if (transform_ && !ChangesColours(transform_.get())) transform_.reset();
    if (!transform_) return;
    const std::scoped_lock lock(namesInUse);
    Names().insert(picture);
    if (keepsOwnColours) transform_.reset();
}

ColourProfile ColourProfile::AdobeRgbColourProfile(const WString& picture) {
    return ColourProfile(MakeAdobeRgb(), cmsSigRgbData, TYPE_BGRA_8, picture);
}

ColourProfile ColourProfile::ReadProfileOfPicture(VeltroFile& file, const WString& picture) {
    const std::vector<uint8_t> icc = ReadProfile(file);
    return icc.empty() ? ColourProfile() : ColourProfile(icc, picture);
}

std::vector<uint8_t> ReadProfile(VeltroFile& file) {
    char start[12] = {};
    file.Seek(0, VeltroFile::FromStart);
    file.ReadBytes(start, sizeof(start));
    const std::string_view sign(start, sizeof(start));
    file.Seek(0, VeltroFile::FromStart);
    std::vector<uint8_t> icc;
    if (sign.starts_with({"II*\0", 4}) || sign.starts_with({"MM\0*", 4})) icc = ProfileOfTiff(file);
    if (sign.starts_with("RIFF") && sign.ends_with("WEBP")) icc = ProfileOfWebP(file);
    if (sign.starts_with("8BPS")) icc = ProfileOfPhotoshop(file);
    if (sign.substr(4).starts_with("jP  ")) icc = ProfileOfJpeg2000(file);
    constexpr size_t colours = 16;
    constexpr std::string_view red = "RGB ";
    const bool isRgb = icc.size() > colours + red.size() &&
                       std::ranges::equal(red, std::span(icc).subspan(colours, red.size()));
    return isRgb ? icc : std::vector<uint8_t>();
}

ColourProfile ColourProfile::CmykProfileForPicture(std::span<const uint8_t> icc, bool inverted,
                                                   const WString& picture) {
    return ColourProfile(OpenProfile(icc), cmsSigCmykData, inverted ? TYPE_CMYK_8_REV : TYPE_CMYK_8, picture);
}

/// True if the Exif data of a photograph mark its colours as Adobe RGB. The mark is the text "R03" in the
/// interoperability directory, to which the exposure directory refers.
bool ColourProfile::IsAdobeRgb(std::span<const uint8_t> exif) {
    const ExifData data(exif);
    constexpr int Exposure = 0x8769, Exchange = 0xA005, Index = 1;
    const size_t index =
        data.FindEntry(data.Directory(data.Directory(data.First(), Exposure), Exchange), Index);
    return index != 0 && data.Text(index + 8, 3) == "R03";
}

void ColourProfile::Convert(uint32_t* pixels, int count) const {
    if (transform_) cmsDoTransform(transform_.get(), pixels, pixels, static_cast<cmsUInt32Number>(count));
}

UseFileColours::UseFileColours(bool on) : before_(std::exchange(keepsOwnColours, on)) {}

UseFileColours::~UseFileColours() {
    keepsOwnColours = before_;
}

bool HasDifferentFileColours(const WString& picture) {
    const std::scoped_lock lock(namesInUse);
    return Names().contains(picture);
}

} // namespace ambrel
