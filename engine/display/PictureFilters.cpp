#include "engine/display/PictureFilters.h"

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
    static const std::vector<PictureFileKind> kinds = {
        {"Bitmap (.bmp)", "*.bmp"},
        {"JPEG (.jpg)", "*.jpg"},
        {"Portable Network Graphics (.png)", "*.png"},
        {"Tagged Image File Format (.tif)", "*.tif"},
        {"Wireless Bitmap (.wbmp)", "*.wbmp"},
    };
    return kinds;
}

void SetAskPictureName(AskPictureName* ask) {
    askPictureName = ask;
}
WString AskForPictureName() {
    return askPictureName ? askPictureName() : WString();
}

} // namespace ambrel
