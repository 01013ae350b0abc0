#include "players/full/PlayFiles.h"

#include <algorithm>
#include <string_view>

namespace ambrel {

namespace {

struct MediaExtension {
    std::u16string_view extension;
    bool inFolders; ///< a folder full of music also holds covers, which nobody wants to see as tracks
};
constexpr MediaExtension MediaExtensions[] = {
    {u"avi", true},
    {u"mpg", true},
    {u"ivf", true},
    {u"mpeg", true},
    {u"mov", true},
    {u"qt", false},
    {u"swf", false},
    {u"fli", false},
    {u"mpe", true},
    {u"sfk", true},
    {u"mp3", true},
    {u"m1v", true},
    {u"aif", true},
    {u"aifc", true},
    {u"aiff", true},
    {u"asf", true},
    {u"asx", true},
    {u"wav", true},
    {u"wax", true},
    {u"wma", true},
    {u"wmv", true},
    {u"wvx", true},
    {u"cda", true},
    {u"mid", true},
    {u"midi", true},
    {u"rmi", true},
    {u"gif", false},
    {u"tif", false},
    {u"tiff", false},
    {u"mp2", false},
    {u"m2p", false},
    {u"vob", true},
    // What today's cameras and shops make.
    {u"mp4", true},
    {u"m4v", true},
    {u"m4a", true},
    {u"webm", true},
    {u"mkv", true},
    {u"ogg", true},
    {u"ogv", true},
    {u"oga", true},
    {u"opus", true},
    {u"flac", true},
    {u"aac", true},
};

const MediaExtension* FindMedia(const WString& extension) {
    const auto found = std::ranges::find(MediaExtensions, extension.View(), &MediaExtension::extension);
    return found == std::end(MediaExtensions) ? nullptr : found;
}

WString ExtensionOf(const WString& file) {
    WString extension;
    file.GetExtension(extension);
    return extension.Lowered();
}

bool IsPresentation(const WString& extension) {
    return extension == "vzn" || extension == "vzp";
}

} // namespace

PlayFileKind GetPlayFileKind(const WString& file) {
    if (file.IsEmpty()) return PlayFileKind::None;
    const WString extension = ExtensionOf(file);
    if (IsPresentation(extension)) return PlayFileKind::Presentation;
    if (extension == "vzu") return PlayFileKind::Playlist;
    return FindMedia(extension) ? PlayFileKind::Media : PlayFileKind::Unplayable;
}

bool IsFolderPlayable(const WString& file) {
    const WString extension = ExtensionOf(file);
    const MediaExtension* media = FindMedia(extension);
    return IsPresentation(extension) || (media && media->inFolders);
}

std::vector<FileRequest::Filter> PlayFileFilters() {
    return {
        {"All Media Files", "*.vzn;*.vzp;*.avi;*.mpg;*.mov;*.qt;*.swf;*.fli;*.mpe;*.sfk;*.ivf;*.mpeg;*.mp3;*."
                            "m1v;*.aif;*.aifc;*.aiff;"
                            "*.asf;*.asx;*.wav;*.wax;*.wma;*.wmv;*.wvx;*.cda;*.mid;*.midi;*.rmi;*.gif;*.tiff;"
                            "*.tif;*.m2p;*.mp2;*.vob;"
                            "*.mp4;*.m4v;*.m4a;*.webm;*.mkv;*.ogg;*.ogv;*.oga;*.opus;*.flac;*.aac"},
        {"Ambrel Media Files", "*.vzn;*.vzp"},
        {"Movie Files", "*.avi;*.mpg;*.mov;*.qt;*.swf;*.fli;*.mpe;*.sfk;*.ivf;*.mpeg;*.m1v;*.m2p;*.mp2;"
                        "*.mp4;*.m4v;*.webm;*.mkv;*.ogv"},
        {"DVD Files", "*.vob"},
        {"Image Files", "*.gif;*.tiff;*.tif"},
        {"Sound Files", "*.aif;*.aifc;*.aiff;*.asf;*.asx;*.wav;*.wax;*.wma;*.mp3;*.wmv;*.wvx;"
                        "*.m4a;*.ogg;*.oga;*.opus;*.flac;*.aac"},
        {"CD Tracks", "*.cda"},
        {"Midi Files", "*.mid;*.midi;*.rmi"},
        {"All Files", "*.*"},
    };
}

} // namespace ambrel
