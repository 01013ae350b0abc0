#include "engine/host/FileTypes.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr PictureType pictures[] = {
    {"bmp", "Bitmap", PictureType::Saved},
    {"fpx", "FlashPix", PictureType::Known},
    {"gif", nullptr, PictureType::Offered},
    {"ico", "Windows Icon Files", PictureType::Offered},
    {"iff", "InterChange File Format", PictureType::Offered},
    {"jif", "JPEG", PictureType::Known},
    {"jng", "JPEG network Graphics", PictureType::Offered},
    {"jpeg", "JPEG", PictureType::Offered},
    {"jpg", "JPEG", PictureType::Saved},
    {"koa", "Koala Paint", PictureType::Known},
    {"lbm", "DeluxPaint", PictureType::Offered},
    {"mng", "MultiImage Network Graphics", PictureType::Offered},
    {"pbm", "Portable Bitmap", PictureType::Offered},
    {"pcd", "Kodac PhotoCD", PictureType::Offered},
    {"pcx", "ZSoft Paintbrush", PictureType::Offered},
    {"pgm", "Portable GreyMap", PictureType::Offered},
    {"pict", nullptr, PictureType::Known},
    {"png", "Portable Network Graphics", PictureType::Saved},
    {"ppm", "Portable PixelMap", PictureType::Offered},
    {"psd", "PhotoShop", PictureType::Offered},
    {"qif", nullptr, PictureType::Known},
    {"qti", nullptr, PictureType::Known},
    {"qtif", nullptr, PictureType::Known},
    {"ras", "Sun Raster Image", PictureType::Offered},
    {"tga", "TrueVision Targa", PictureType::Offered},
    {"tif", "Tagged Image File Format", PictureType::Saved},
    {"tiff", nullptr, PictureType::Offered},
    {"wbm", nullptr, PictureType::Known},
    {"wbmp", "Wireless Bitmap", PictureType::Saved},
    {"webp", nullptr, PictureType::Offered},
    {"wmf", nullptr, PictureType::Offered},
};
constexpr std::u16string_view models[] = {u"lwo", u"3ds", u"dxf", u"cob"};
constexpr std::u16string_view sounds[] = {u"wav"};

template <size_t Count>
bool IsOneOf(const WString& fileName, const std::u16string_view (&extensions)[Count]) {
    WString extension;
    return fileName.GetExtension(extension) &&
           std::ranges::find(extensions, extension.Lowered().View()) != std::end(extensions);
}

} // namespace

std::span<const PictureType> PictureTypes() {
    return pictures;
}
const PictureType* FindPictureType(const WString& fileName) {
    WString extension;
    if (!fileName.GetExtension(extension)) return nullptr;
    extension = extension.Lowered();
    const auto found =
        std::ranges::find_if(pictures, [&](const PictureType& type) { return extension == type.extension; });
    return found == std::end(pictures) ? nullptr : found;
}

bool IsImageExtension(const WString& fileName) {
    return FindPictureType(fileName) != nullptr;
}
bool Is3DModelExtension(const WString& fileName) {
    return IsOneOf(fileName, models);
}
bool IsWaveExtension(const WString& fileName) {
    return IsOneOf(fileName, sounds);
}

} // namespace ambrel
