#include "engine/actors/FileTypeNames.h"

#include "engine/host/FileTypes.h"

#include <span>

namespace ambrel {

namespace {

constexpr char unknownType[] = "Unknown Type";

struct FileTypeName {
    const char* extension;
    const char* name;
};

constexpr FileTypeName mediaTypes[] = {
    {"avi", "AVI Movie"},      {"mpg", "MPEG Movie"},      {"mpe", "MPEG Movie"}, {"sfk", "MPEG Movie"},
    {"ivf", "MPEG Movie"},     {"mpeg", "MPEG Movie"},     {"m1v", "MPEG Movie"}, {"mov", "QuickTime Movie"},
    {"qt", "QuickTime Movie"}, {"swf", "ShockWave Movie"}, {"aif", "Sound"},      {"aifc", "Sound"},
    {"aiff", "Sound"},         {"asf", "Sound"},           {"asx", "Sound"},      {"wav", "Sound"},
    {"wax", "Sound"},          {"wma", "MPEG Music"},      {"mp3", "MPEG Music"}, {"wmv", "Sound"},
    {"wvx", "Sound"},          {"cda", "CD Track"},        {"mid", "Midi Music"}, {"midi", "Midi Music"},
    {"rmi", "Midi Music"},
};

constexpr FileTypeName modelTypes[] = {
    {"lwo", "LightWave Model"},
    {"3ds", "3DS Max Model"},
    {"dxf", "AutoCAD Model"},
    {"cob", "AutoCAD Model"},
};

/// Playable, but without a name in reports.
constexpr const char* otherMedia[] = {"fli", "gif", "tif", "tiff", "m2p", "mp2", "vob"};

const char* FindTypeName(std::span<const FileTypeName> types, const WString& fileName) {
    for (const FileTypeName& type : types) {
        if (fileName.HasExtension(type.extension)) return type.name;
    }
    return nullptr;
}

const char* TypeNameOrUnknown(std::span<const FileTypeName> types, const WString& fileName) {
    const char* name = FindTypeName(types, fileName);
    return name ? name : unknownType;
}

} // namespace

const char* ImageFileTypeName(const WString& fileName) {
    const PictureType* type = FindPictureType(fileName);
    return type && type->name ? type->name : unknownType;
}
const char* MediaFileTypeName(const WString& fileName) {
    return TypeNameOrUnknown(mediaTypes, fileName);
}
const char* ModelFileTypeName(const WString& fileName) {
    return TypeNameOrUnknown(modelTypes, fileName);
}

bool HasMediaExtension(const WString& fileName) {
    for (const char* extension : otherMedia) {
        if (fileName.HasExtension(extension)) return true;
    }
    return FindTypeName(mediaTypes, fileName) != nullptr;
}

} // namespace ambrel
