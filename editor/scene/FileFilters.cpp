#include "editor/scene/FileFilters.h"

#include "engine/host/NameSortKey.h"
#include "engine/host/files/FileTypes.h"

#include <algorithm>
#include <cstring>

namespace ambrel {

namespace {

constexpr char AllFiles[] = "*.*";

FileRequest::Filter AllMusic() {
    return {"Sound Files", FilterPattern(filegroup::Sound | filegroup::Midi, fileuse::Offered)};
}

} // namespace

std::vector<FileRequest::Filter> ImageFileFilters() {
    return {
        {"All Image Files", FilterPattern(filegroup::Picture, fileuse::Offered)},
        {"JPEG (.jpg)", "*.jpg;*.jpeg"},
        {"Portable Network Graphics (.png)", "*.png"},
        {"Bitmap (.bmp)", "*.bmp"},
        {"All Files", AllFiles},
    };
}

std::vector<FileRequest::Filter> SoundFileFilters() {
    return {{"Sound Files", "*.wav"}, {"All Files", AllFiles}};
}

std::vector<FileRequest::Filter> MusicFileFilters() {
    return {AllMusic(), {"All Files", AllFiles}};
}

std::vector<FileRequest::Filter> MediaFileFilters() {
    using namespace filegroup;
    return {
        // GIF is the only picture format in this list, because such files are often animated.
        {"All Media Files", FilterPattern(Media & ~PlayedPicture, fileuse::Offered) + ";*.gif"},
        {"Movie Files", FilterPattern(Movie | Dvd, fileuse::Offered)},
        AllMusic(),
        {"All Files", AllFiles},
    };
}

std::vector<FileRequest::Filter> ModelFileFilters() {
    return {{"3D Files", FilterPattern(filegroup::Model)}, {"All Files", AllFiles}};
}

WString FileFormatsText(uint8_t groups) {
    WString list;
    const char* name = "";
    for (const FileKind& kind : FileKinds()) {
        if (!(kind.groups & groups) || !(kind.uses & fileuse::Offered)) continue;
        const bool isNew = std::strcmp(name, kind.name) != 0;
        if (isNew) list << (list.IsEmpty() ? "\t" : ")\n\t") << kind.name;
        list << (isNew ? " (*." : ";*.") << kind.extension;
        name = kind.name;
    }
    return list + ")";
}

std::vector<WString> AskForImageFiles(const WString& title, const WString& requester) {
    const WString chosen = FileRequester(
        {.title = title, .filters = ImageFileFilters(), .requester = requester, .multiple = true});
    if (chosen.IsEmpty()) return {};
    if (SelectedFiles.empty()) return {chosen};
    // Sort the files by name. Otherwise, they would be in the order in which the author has clicked on them.
    std::ranges::sort(SelectedFiles, {}, NameSortKey);
    return SelectedFiles;
}

} // namespace ambrel
