#include "engine/actors/MediaActor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/controls/LongWork.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/MediaPictures.h"
#include "engine/host/Files.h"
#include "engine/host/Format.h"

namespace ambrel {

namespace {

/// `names` has all that were begun, also when the disc is full or the user gives up before the end.
bool SavePictures(const MediaActor& film, const WString& base, const WString& extension,
                  std::vector<WString>& names) {
    LongWork progress("Saving Frames...",
                      static_cast<size_t>(film.GetLength() * film.GetMediaObject()->GetFrameRate()));
    const std::unique_ptr<MediaPicture> pictures = OpenMediaPictures(film.GetFileName());
    while (const Bitmap* picture = pictures ? pictures->NextFrame() : nullptr) {
        const WString name = Format("%s%03d%s", base, names.size(), extension);
        names.push_back(name);
        picture->Write(name);
        if (!progress.Step()) return false;
    }
    return !names.empty();
}

} // namespace

bool MediaActor::SaveFrames(const WString& destination) {
    if (!HasPicture()) return false;
    std::vector<WString> names;
    return SavePictures(*this, GetPathWithoutExtension(destination), GetPathExtension(destination), names);
}

bool MediaActor::SaveFramesAsAnimation(const WString& bankFile, const BankBuilder& build) {
    if (!HasPicture()) return false;
    struct Pictures : std::vector<WString> {
        ~Pictures() {
            for (const WString& picture : *this) DeleteFileForced(picture);
        }
    } pictures;
    return SavePictures(*this, MakeTempFileName(), ".png", pictures) && build(pictures, bankFile);
}

} // namespace ambrel
