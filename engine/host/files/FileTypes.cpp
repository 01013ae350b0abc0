#include "engine/host/files/FileTypes.h"

#include <algorithm>

namespace ambrel {

namespace {

using namespace filegroup;
using namespace fileuse;

constexpr FileKind Kinds[] = {
    {"bmp", "Bitmap", Picture, Offered | Saved},
    {"lbm", "DeluxPaint", Picture, Offered},
    {"fpx", "FlashPix", Picture, ThroughMedia},
    {"gif", "Graphics Interchange Format", Picture | PlayedPicture, Offered | ThroughMedia | Unreported},
    {"iff", "InterChange File Format", Picture, Offered},
    {"jpg", "JPEG", Picture, Offered | Saved},
    {"jpeg", "JPEG", Picture, Offered | Saved},
    {"jif", "JPEG", Picture, Offered},
    {"jfif", "JPEG", Picture, Offered},
    {"jng", "JPEG network Graphics", Picture, 0},
    {"koa", "Koala Paint", Picture, 0},
    {"pcd", "Kodac PhotoCD", Picture, Offered},
    {"pict", "Macintosh Picture", Picture, ThroughMedia | Unreported},
    {"mng", "MultiImage Network Graphics", Picture, 0},
    {"psd", "PhotoShop", Picture, Offered},
    {"pbm", "Portable Bitmap", Picture, Offered},
    {"pgm", "Portable GreyMap", Picture, Offered},
    {"png", "Portable Network Graphics", Picture, Offered | Saved},
    {"ppm", "Portable PixelMap", Picture, Offered},
    {"qtif", "QuickTime Image", Picture, ThroughMedia | Unreported},
    {"qif", "QuickTime Image", Picture, ThroughMedia | Unreported},
    {"qti", "QuickTime Image", Picture, ThroughMedia | Unreported},
    {"ras", "Sun Raster Image", Picture, Offered},
    {"tif", "Tagged Image File Format", Picture | PlayedPicture, Offered | Saved | ThroughMedia},
    {"tiff", "Tagged Image File Format", Picture | PlayedPicture,
     Offered | Saved | ThroughMedia | Unreported},
    {"tga", "TrueVision Targa", Picture, Offered},
    {"webp", "WebP", Picture, Offered | Unreported},
    {"ico", "Windows Icon Files", Picture, Offered},
    {"wmf", "Windows Metafile", Picture, Offered | Unreported | Drawn},
    {"emf", "Windows Metafile", Picture, Offered | Unreported | Drawn},
    {"wbmp", "Wireless Bitmap", Picture, Offered | Saved},
    {"wbm", "Wireless Bitmap", Picture, Offered | Unreported},
    {"pcx", "ZSoft Paintbrush", Picture, Offered},

    {"fli", "Autodesk Animation", Movie, Unreported},
    {"avi", "AVI Movie", Movie, Offered | InFolders},
    {"vob", "DVD Movie", Dvd, Offered | InFolders | Unreported},
    {"flv", "Flash Movie", Movie, Offered | InFolders | Unreported},
    {"mkv", "Matroska Movie", Movie, Offered | InFolders | Unreported},
    {"mpg", "MPEG Movie", Movie, Offered | InFolders},
    {"mpeg", "MPEG Movie", Movie, Offered | InFolders},
    {"mpe", "MPEG Movie", Movie, Offered | InFolders},
    {"m1v", "MPEG Movie", Movie, Offered | InFolders},
    {"sfk", "MPEG Movie", Movie, InFolders},
    {"ivf", "MPEG Movie", Movie, InFolders},
    {"m2p", "MPEG Movie", Movie, Offered | Unreported},
    {"mp2", "MPEG Movie", Movie, Unreported},
    {"mp4", "MPEG Movie", Movie, Offered | InFolders | Unreported},
    {"m4v", "MPEG Movie", Movie, Offered | InFolders | Unreported},
    {"ts", "MPEG Movie", Movie, Offered | InFolders | Unreported},
    {"mts", "MPEG Movie", Movie, Offered | InFolders | Unreported},
    {"m2ts", "MPEG Movie", Movie, Offered | InFolders | Unreported},
    {"3gp", "MPEG Movie", Movie, Offered | InFolders | Unreported},
    {"ogv", "Ogg Movie", Movie, Offered | InFolders | Unreported},
    {"mov", "QuickTime Movie", Movie, Offered | InFolders},
    {"qt", "QuickTime Movie", Movie, Offered},
    {"swf", "ShockWave Movie", Movie, 0},
    {"webm", "WebM Movie", Movie, Offered | InFolders | Unreported},

    {"wav", "Sound", Sound, Offered | InFolders},
    {"aif", "Sound", Sound, Offered | InFolders},
    {"aifc", "Sound", Sound, InFolders},
    {"aiff", "Sound", Sound, Offered | InFolders},
    {"asf", "Sound", Movie | Sound, InFolders},
    {"wmv", "Sound", Movie | Sound, Offered | InFolders},
    {"mp3", "MPEG Music", Sound, Offered | InFolders},
    {"wma", "MPEG Music", Sound, Offered | InFolders},
    {"m4a", "MPEG Music", Sound, Offered | InFolders | Unreported},
    {"aac", "MPEG Music", Sound, Offered | InFolders | Unreported},
    {"ogg", "Ogg Music", Sound, Offered | InFolders | Unreported},
    {"oga", "Ogg Music", Sound, Offered | InFolders | Unreported},
    {"opus", "Ogg Music", Sound, Offered | InFolders | Unreported},
    {"flac", "Lossless Music", Sound, Offered | InFolders | Unreported},
    {"mid", "Midi Music", Midi, Offered | InFolders},
    {"midi", "Midi Music", Midi, Offered | InFolders},
    {"rmi", "Midi Music", Midi, InFolders},
    {"cda", "CD Track", CdTrack, InFolders},

    {"lwo", "LightWave Model", Model, Offered},
    {"3ds", "3DS Max Model", Model, Offered},
    {"dxf", "AutoCAD Model", Model, Offered},
    {"cob", "AutoCAD Model", Model, Offered},
};

const char* TypeName(const WString& fileName, uint8_t groups) {
    const FileKind* kind = FindFileKind(fileName);
    return kind && (kind->groups & groups) && !(kind->uses & Unreported) ? kind->name : "Unknown Type";
}

} // namespace

std::span<const FileKind> FileKinds() {
    return Kinds;
}

const FileKind* FindFileKind(const WString& fileName) {
    WString text;
    fileName.GetExtension(text);
    const std::string extension = text.Lowered().ToUtf8();
    const auto found =
        std::ranges::find_if(Kinds, [&](const FileKind& kind) { return extension == kind.extension; });
    return found == std::end(Kinds) ? nullptr : found;
}

bool IsInFileGroup(const WString& fileName, uint8_t groups) {
    const FileKind* kind = FindFileKind(fileName);
    return kind && (kind->groups & groups);
}

WString FilterPattern(uint8_t groups, uint8_t uses) {
    WString pattern;
    for (const FileKind& kind : Kinds) {
        if (!(kind.groups & groups) || (kind.uses & uses) != uses) continue;
        pattern << (pattern.IsEmpty() ? "*." : ";*.") << kind.extension;
    }
    return pattern;
}

bool IsImageExtension(const WString& fileName) {
    return IsInFileGroup(fileName, Picture);
}
bool IsDrawingExtension(const WString& fileName) {
    const FileKind* kind = FindFileKind(fileName);
    return kind && (kind->uses & Drawn);
}
bool Is3DModelExtension(const WString& fileName) {
    return IsInFileGroup(fileName, Model);
}
bool IsWaveExtension(const WString& fileName) {
    return fileName.HasExtension("wav");
}

bool IsPresentationExtension(const WString& fileName) {
    return fileName.HasExtension("vzn") || fileName.HasExtension("vzp");
}

bool IsSlideShowExtension(const WString& fileName) {
    constexpr const char* Extensions[] = {"ppt", "pps", "pptx", "ppsx", "odp"};
    return std::ranges::any_of(
        Extensions, [&fileName](const char* extension) { return fileName.HasExtension(extension); });
}

const char* ImageFileTypeName(const WString& fileName) {
    return TypeName(fileName, Picture);
}
const char* MediaFileTypeName(const WString& fileName) {
    return TypeName(fileName, Media & ~PlayedPicture);
}
const char* ModelFileTypeName(const WString& fileName) {
    return TypeName(fileName, Model);
}

} // namespace ambrel
