#include "engine/host/FileTypes.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr std::u16string_view images[] = {
    u"bmp", u"lbm",  u"gif", u"iff", u"jpg",  u"jpeg", u"jif", u"jng",  u"koa",  u"mng",  u"pcd",
    u"pcx", u"pict", u"psd", u"pbm", u"pgm",  u"png",  u"ppm", u"ras",  u"tif",  u"tiff", u"tga",
    u"wbm", u"ico",  u"wmf", u"fpx", u"qtif", u"qif",  u"qti", u"webp", u"wbmp",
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

bool IsImageExtension(const WString& fileName) {
    return IsOneOf(fileName, images);
}
bool Is3DModelExtension(const WString& fileName) {
    return IsOneOf(fileName, models);
}
bool IsWaveExtension(const WString& fileName) {
    return IsOneOf(fileName, sounds);
}

} // namespace ambrel
