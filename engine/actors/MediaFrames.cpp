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

/// `names` has all that were begun, also when the disc is full before the end.
bool SavePictures(const WString& film, const WString& base, const WString& extension,
                  std::vector<WString>& names) {
    const std::unique_ptr<MediaPicture> pictures = OpenMediaPictures(film);
    while (const Bitmap* picture = pictures ? pictures->NextFrame() : nullptr) {
        WString name = Format("%s%03d%s", base, names.size(), extension);
        names.push_back(name);
        if (picture->Save(name)) continue;
        LogPrintfLn("The picture %s could not be written.", name);
        return false;
    }
    return !names.empty();
}

} // namespace

bool MediaActor::SaveFrames(WString& destination) {
    if (destination.IsEmpty()) destination = AskForDestination();
    if (destination.IsEmpty() || !HasPicture()) return false;
    std::vector<WString> names;
    return SavePictures(fileName_, GetPathWithoutExtension(destination), GetPathExtension(destination),
                        names);
}

bool MediaActor::SaveFramesAsAnimation(const WString& bankFile, const BankBuilder& build) {
    if (!HasPicture()) return false;
    std::vector<WString> pictures;
    const bool built =
        SavePictures(fileName_, MakeTempFileName(), ".png", pictures) && build(pictures, bankFile);
    for (const WString& picture : pictures) DeleteFileForced(picture);
    return built;
}

} // namespace ambrel
