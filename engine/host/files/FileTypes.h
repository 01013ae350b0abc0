#pragma once

#include "engine/host/WString.h"

#include <cstdint>
#include <span>

namespace ambrel {

/// The file name of a placeholder, which the author replaces later. Such files are not searched for or
/// published.
inline constexpr char16_t TemplateName[] = u"@Template";

/// Groups of file formats. A format may belong to several groups.
namespace filegroup {
constexpr uint8_t Picture = 0x01;
/// Pictures that may be animated.
constexpr uint8_t PlayedPicture = 0x02;
constexpr uint8_t Movie = 0x04;
constexpr uint8_t Dvd = 0x08;
constexpr uint8_t Sound = 0x10;
constexpr uint8_t Midi = 0x20;
constexpr uint8_t CdTrack = 0x40;
constexpr uint8_t Model = 0x80;
/// Everything that can be played: animated pictures, films and sounds.
constexpr uint8_t Media = PlayedPicture | Movie | Dvd | Sound | Midi | CdTrack;
} // namespace filegroup

/// Flags that tell where a file format is used. A format without flags is only supported because older
/// presentations contain it.
namespace fileuse {
/// The format is listed in file dialogs.
constexpr uint8_t Offered = 0x01;
/// Pictures can be saved in this format.
constexpr uint8_t Saved = 0x02;
/// If the author chooses a folder instead of a file, all its files of this format are played.
constexpr uint8_t InFolders = 0x04;
/// Pictures of this format are read by the library that also plays films. For TIFF, the picture plug-in is
/// tried first.
constexpr uint8_t ThroughMedia = 0x08;
/// Reports on actors show "Unknown Type" instead of the name of this format.
constexpr uint8_t Unreported = 0x10;
/// The format contains vector pictures, which have no size in pixels.
constexpr uint8_t Drawn = 0x20;
} // namespace fileuse

/// A supported file format.
struct FileKind {
    const char* extension;
    const char* name;
    uint8_t groups;
    uint8_t uses;
};

/// Returns all formats. Formats with the same name are next to each other.
std::span<const FileKind> FileKinds();
/// Returns the format that belongs to the extension of a file name, or null if the extension is unknown.
const FileKind* FindFileKind(const WString& fileName);
bool IsInFileGroup(const WString& fileName, uint8_t groups);
/// Returns a pattern for file dialogs, e.g. "*.avi;*.mp4". It contains the formats that belong to at least
/// one of `groups` and have all flags in `uses`.
WString FilterPattern(uint8_t groups, uint8_t uses = 0);

bool IsImageExtension(const WString& fileName);
bool IsDrawingExtension(const WString& fileName);
bool Is3DModelExtension(const WString& fileName);
bool IsWaveExtension(const WString& fileName);
/// True for plain and packed presentations.
bool IsPresentationExtension(const WString& fileName);
/// True for slide shows of other programs.
bool IsSlideShowExtension(const WString& fileName);

// The following functions return the name of a file's format for reports on actors. They return "Unknown
// Type" for unknown formats and for those with the flag Unreported.

const char* ImageFileTypeName(const WString& fileName);
const char* MediaFileTypeName(const WString& fileName);
const char* ModelFileTypeName(const WString& fileName);

} // namespace ambrel
