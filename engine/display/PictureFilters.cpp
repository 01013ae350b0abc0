#include "engine/display/PictureFilters.h"

#include "engine/host/FileTypes.h"

namespace ambrel {

namespace {

PicturePort* boundFilters = nullptr;
AskPictureName* askPictureName = nullptr;

} // namespace

PicturePort* PictureFilters() {
    return boundFilters;
}
void SetPictureFilters(PicturePort* filters) {
    boundFilters = filters;
}

const std::vector<PictureFileKind>& PictureSaveKinds() {
    static const std::vector<PictureFileKind> kinds = [] {
        std::vector<PictureFileKind> saved;
        for (const PictureType& type : PictureTypes()) {
            const WString extension = WString(".") + type.extension;
            if (type.use == PictureType::Saved)
                saved.push_back({WString(type.name) + " (" + extension + ")", "*" + extension});
        }
        return saved;
    }();
    return kinds;
}

void SetAskPictureName(AskPictureName* ask) {
    askPictureName = ask;
}
WString AskForPictureName() {
    return askPictureName ? askPictureName() : WString();
}

} // namespace ambrel
