#include "engine/actors/MediaActor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/controls/requesters/LongWork.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/MediaPictures.h"
#include "engine/host/Format.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/FolderChanges.h"
#include "engine/host/files/TemporaryFolder.h"

#include <algorithm>
#include <limits>

namespace ambrel {

namespace {

std::unique_ptr<MediaPicture> OpenPlayedPart(const MediaActor& film) {
    // True if the film is played to the end of its file. Read it until there are no more frames, because the
    // duration of some files is only an estimate.
    const bool toItsEnd = film.settings.rangeEnd == film.GetMediaObject()->GetDuration();
    return OpenMediaPictures(film.GetFileName(), MediaObject::MediaTimeToSeconds(film.settings.rangeStart),
                             toItsEnd ? std::numeric_limits<double>::infinity()
                                      : MediaObject::MediaTimeToSeconds(film.settings.rangeEnd));
}

/// Returns the part of the film's frame `picture` that the author has chosen to show. If it is the whole
/// frame, returns `picture` itself.
const Bitmap* Cut(const Bitmap& picture, const MediaActor& film, Bitmap& part) {
    Rect area;
    const Bitmap* seen = film.settings.crop.on ? film.GetMediaObject()->GetShownPicture(area) : nullptr;
    const int width = RoundCoordinate(area.width), height = RoundCoordinate(area.height);
    if (!seen || width < 1 || height < 1) return &picture;
    if (!part.HasSurface() && !part.Create({.width = width, .height = height, .depth = 32})) return &picture;
    part.SetPixelOpacityEnabled(picture.HasPixelOpacity());
    part.CopyConverted(picture, area, Rect(0, 0, width, height));
    return &part;
}

/// Saves the frames in the played part of a film as picture files, and returns their names. Returns no names
/// if the user cancels.
std::vector<WString> SavePictures(const MediaActor& film, const WString& base, const WString& extension) {
    const double length =
        std::max(0.0, MediaObject::MediaTimeToSeconds(film.settings.rangeEnd - film.settings.rangeStart));
    LongWork progress("Saving Frames...",
                      static_cast<size_t>(length * film.GetMediaObject()->GetFrameRate()));
    const std::unique_ptr<MediaPicture> pictures = OpenPlayedPart(film);
    std::vector<WString> names;
    Bitmap part;
    while (const Bitmap* picture = pictures ? pictures->NextFrame() : nullptr) {
        const WString name = Format("%s%03d%s", base, names.size(), extension);
        Cut(*picture, film, part)->Write(name);
        names.push_back(name);
        if (!progress.Step()) return {};
    }
    return names;
}

} // namespace

bool MediaActor::SaveFrames(const WString& destination) {
    if (!HasPicture()) return false;
    // First save the pictures in a temporary folder, and then move them to `folder`. Existing pictures with
    // the same names are only replaced when all new ones are complete.
    const WString folder = GetPathFolder(destination), name = GetPathFileName(destination);
    const TemporaryFolder made(folder), replaced(folder);
    const std::vector<WString> pictures =
        SavePictures(*this, made.Path() + "\\" + GetPathWithoutExtension(name), GetPathExtension(name));
    FolderChanges changes(NativePath(RemoveTrailingSeparators(folder)), NativePath(replaced.Path()));
    for (const WString& picture : pictures)
        changes.ReplaceFile(NativePath(folder + GetPathFileName(picture)), NativePath(picture));
    changes.Keep();
    return !pictures.empty();
}

bool MediaActor::SaveFramesAsAnimation(const BankBuilder& build) {
    if (!HasPicture()) return false;
    const TemporaryFolder folder;
    const std::vector<WString> pictures = SavePictures(*this, folder.Path() + "\\", ".png");
    return !pictures.empty() && build(pictures);
}

} // namespace ambrel
