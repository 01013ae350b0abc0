#include "engine/display/files/PictureFilters.h"

#include "engine/host/files/FileTypes.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace ambrel {

namespace {

PicturePort* boundFilters = nullptr;
AskPictureName* askPictureName = nullptr;

} // namespace

PicturePort* PictureFormatPlugIn() {
    return boundFilters;
}
void SetPictureFormatPlugIn(PicturePort* filters) {
    boundFilters = filters;
}

std::vector<PictureFileKind> PictureSaveKinds() {
    std::vector<PictureFileKind> kinds;
    std::string_view last;
    for (const FileKind& kind : FileKinds()) {
        if (!(kind.uses & fileuse::Saved)) continue;
        const WString extension = kind.extension;
        if (std::exchange(last, kind.name) == kind.name)
            kinds.back().pattern += ";*." + extension; // this is another extension of the same picture format
        else
            kinds.push_back({kind.name + (" (." + extension + ")"), "*." + extension});
    }
    // List PNG first in the file dialog, because it supports transparency.
    std::stable_partition(kinds.begin(), kinds.end(),
                          [](const auto& kind) { return kind.pattern == "*.png"; });
    return kinds;
}

void SetPictureNameDialog(AskPictureName* ask) {
    askPictureName = ask;
}
WString AskForPictureName() {
    return askPictureName ? askPictureName() : WString();
}

} // namespace ambrel
