#include "players/full/PlayFiles.h"

#include "engine/host/files/FileTypes.h"

namespace ambrel {

PlayFileKind GetPlayFileKind(const WString& file) {
    if (file.IsEmpty()) return PlayFileKind::None;
    if (IsPresentationExtension(file)) return PlayFileKind::Presentation;
    if (file.HasExtension("vzu")) return PlayFileKind::Playlist;
    return IsInFileGroup(file, filegroup::Media) ? PlayFileKind::Media : PlayFileKind::Unplayable;
}

bool IsFolderPlayable(const WString& file) {
    const FileKind* kind = FindFileKind(file);
    return IsPresentationExtension(file) || (kind && (kind->uses & fileuse::InFolders));
}

std::vector<FileRequest::Filter> PlayFileFilters() {
    using namespace filegroup;
    const WString presentations = "*.vzn;*.vzp";
    return {
        {"All Media Files", presentations + ";" + FilterPattern(Media)},
        {"Ambrel Media Files", presentations},
        {"Movie Files", FilterPattern(Movie)},
        {"DVD Files", FilterPattern(Dvd)},
        {"Image Files", FilterPattern(PlayedPicture)},
        {"Sound Files", FilterPattern(Sound)},
        {"CD Tracks", FilterPattern(CdTrack)},
        {"Midi Files", FilterPattern(Midi)},
        {"All Files", "*.*"},
    };
}

} // namespace ambrel
