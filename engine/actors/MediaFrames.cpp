#include "engine/actors/MediaActor.h"
#include "engine/display/Bitmap.h"
#include "engine/display/PictureFilters.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/controls/LongWork.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/MediaPictures.h"
#include "engine/host/Files.h"
#include "engine/host/Format.h"
#include "engine/host/Log.h"

namespace ambrel {

namespace {

WString AskForDestination() {
    FileRequest request{
        .title = "Select Destination...", .kind = FileRequest::Save, .requester = "SaveMediaFrames"};
    for (const PictureFileKind& kind : PictureSaveKinds())
        request.filters.push_back({kind.name, kind.pattern});
    return FileRequester(request);
}

/// `names` has all that were begun, also when the disc is full or the user gives up before the end.
bool SavePictures(const MediaActor& film, const WString& base, const WString& extension,
                  std::vector<WString>& names) {
    LongWork progress("Saving Frames...",
                      static_cast<size_t>(film.GetLength() * film.GetMediaObject()->GetFrameRate()));
    const std::unique_ptr<MediaPicture> pictures = OpenMediaPictures(film.GetFileName());
    while (const Bitmap* picture = pictures ? pictures->NextFrame() : nullptr) {
        WString name = Format("%s%03d%s", base, names.size(), extension);
        names.push_back(name);
        if (!picture->Save(name)) {
            LogPrintfLn("The picture %s could not be written.", name);
            return false;
        }
        if (!progress.Step()) return false;
    }
    return !names.empty();
}

} // namespace

bool MediaActor::SaveFrames(WString& destination) {
    if (destination.IsEmpty()) destination = AskForDestination();
    if (destination.IsEmpty() || !HasPicture()) return false;
    std::vector<WString> names;
    return SavePictures(*this, GetPathWithoutExtension(destination), GetPathExtension(destination), names);
}

bool MediaActor::SaveFramesAsAnimation(const WString& bankFile, const BankBuilder& build) {
    if (!HasPicture()) return false;
    std::vector<WString> pictures;
    const bool built = SavePictures(*this, MakeTempFileName(), ".png", pictures) && build(pictures, bankFile);
    for (const WString& picture : pictures) DeleteFileForced(picture);
    return built;
}

} // namespace ambrel
