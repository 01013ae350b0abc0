#pragma once

#include "engine/host/WString.h"

#include <cstdint>
#include <span>

namespace ambrel {

/// A file name that stands for "to be chosen later": nothing is searched for or published.
inline constexpr char16_t TemplateName[] = u"@Template";

/// What is in a file of a kind. Some kinds belong to several groups.
namespace filegroup {
constexpr uint8_t Picture = 0x01;
constexpr uint8_t PlayedPicture = 0x02; ///< may be an animation
constexpr uint8_t Movie = 0x04;
constexpr uint8_t Dvd = 0x08;
constexpr uint8_t Sound = 0x10;
constexpr uint8_t Midi = 0x20;
constexpr uint8_t CdTrack = 0x40;
constexpr uint8_t Model = 0x80;
/// Whatever media actors and players play.
constexpr uint8_t Media = PlayedPicture | Movie | Dvd | Sound | Midi | CdTrack;
} // namespace filegroup

/// What is done with files of a kind, besides reading those of old presentations.
namespace fileuse {
constexpr uint8_t Offered = 0x01;      ///< to authors who choose a file
constexpr uint8_t Saved = 0x02;        ///< pictures can be written as such files
constexpr uint8_t InFolders = 0x04;    ///< a folder that is played is played for these
constexpr uint8_t ThroughMedia = 0x08; ///< pictures that only the media layer reads
constexpr uint8_t Unreported = 0x10;   ///< reports know no name for it
constexpr uint8_t Drawn = 0x20;        ///< pictures made of drawing commands, without a size in pixels
} // namespace fileuse

/// A kind of file that the suite knows, by its extension.
struct FileKind {
    const char* extension;
    const char* name;
    uint8_t groups;
    uint8_t uses;
};

/// All of them; kinds of one name stand together.
std::span<const FileKind> FileKinds();
/// Null for a file of no known kind.
const FileKind* FindFileKind(const WString& fileName);
bool IsInFileGroup(const WString& fileName, uint8_t groups);
/// As file requesters take it: "*.avi;*.mp4". Kinds of any of the groups that have all of the uses.
WString FilterPattern(uint8_t groups, uint8_t uses = 0);

bool IsImageExtension(const WString& fileName);
bool IsDrawingExtension(const WString& fileName);
bool Is3DModelExtension(const WString& fileName);
bool IsWaveExtension(const WString& fileName);
/// Plain or packed.
bool IsPresentationExtension(const WString& fileName);

// What reports call the file of an actor; "Unknown Type" for others.

const char* ImageFileTypeName(const WString& fileName);
const char* MediaFileTypeName(const WString& fileName);
const char* ModelFileTypeName(const WString& fileName);

} // namespace ambrel
