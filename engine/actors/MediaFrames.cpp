#include "engine/actors/MediaActor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/MediaPictures.h"
#include "engine/host/Files.h"
#include "engine/host/Format.h"
#include "engine/host/Log.h"

namespace ambrel {

namespace {

WString AskForDestination() {
    return FileRequester({.title = "Select Destination...",
                          .kind = FileRequest::Save,
                          .filters = {{"Bitmap (.bmp)", "*.bmp"},
                                      {"JPEG (.jpg)", "*.jpg"},
                                      {"Portable Network Graphics (.png)", "*.png"},
                                      {"Tagged Image File Format (.tif)", "*.tif"},
                                      {"Wireless Bitmap (.wbmp)", "*.wbmp"}},
                          .requester = "SaveMediaFrames"});
}

/// The names of the pictures that were saved; the last one may be missing when the disc is full.
std::vector<WString> SavePictures(const WString& film, const WString& base, const WString& extension) {
    std::vector<WString> names;
    const std::unique_ptr<MediaPicture> pictures = OpenMediaPictures(film);
    while (const Bitmap* picture = pictures ? pictures->NextFrame() : nullptr) {
        WString name = Format("%s%03d%s", base, names.size(), extension);
        if (!picture->Save(name)) {
            LogPrintfLn("The picture %s could not be written.", name);
            return {};
        }
        names.push_back(name);
    }
    return names;
}

} // namespace

bool MediaActor::SaveFrames(WString& destination) {
    if (destination.IsEmpty()) destination = AskForDestination();
    if (destination.IsEmpty() || !HasPicture()) return false;
    return !SavePictures(fileName_, GetPathWithoutExtension(destination), GetPathExtension(destination))
                .empty();
}

bool MediaActor::SaveFramesAsAnimation(const WString& bankFile, const BankBuilder& build) {
    if (!HasPicture()) return false;
    const std::vector<WString> pictures = SavePictures(fileName_, MakeTempFileName(), ".png");
    const bool built = !pictures.empty() && build(pictures, bankFile);
    for (const WString& picture : pictures) DeleteFileForced(picture);
    return built;
}

} // namespace ambrel
