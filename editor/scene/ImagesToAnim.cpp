#include "editor/scene/ImagesToAnim.h"

#include "editor/scene/FileFilters.h"
#include "engine/display/Bitmap.h"
#include "engine/display/PictureFilters.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/controls/FileToWrite.h"
#include "engine/gui/controls/Notifications.h"
#include "engine/host/CallTrace.h"
#include "engine/host/FileTypes.h"
#include "engine/host/Files.h"

#include <algorithm>

namespace ambrel {

namespace {

std::vector<WString> AskForPictures() {
    std::vector<WString> pictures = AskForImageFiles("Select Image files", "ConvertToAnimImages");
    if (pictures.empty()) {
        PostNotification({"You must specify more than one file for an anim.", "Ok", "Error", 350, 150});
        return {};
    }
    std::erase_if(pictures, [](const WString& name) { return !IsImageExtension(name); });
    return pictures;
}

/// The lines by which readers find the items survive in pictures that keep each colour.
bool KeepsMarkers(const WString& name) {
    return !name.HasExtension("jpg") && !name.HasExtension("jpeg") && !name.HasExtension("wbmp");
}

/// The extension of banks stands before that of the picture: walk.png becomes walk.bnk.png.
WString AskForBankName() {
    FileRequest request{.title = "Select Bank file", .kind = FileRequest::Save, .requester = "SaveBank"};
    for (const PictureFileKind& kind : PictureSaveKinds())
        if (KeepsMarkers(kind.pattern)) request.filters.push_back({kind.name, kind.pattern});
    const WString chosen = FileRequester(request);
    if (chosen.IsEmpty()) return {};
    WString name = GetPathWithoutExtension(chosen);
    if (!name.HasExtension("bnk")) name += ".bnk";
    const WString extension = GetPathExtension(chosen);
    name += extension.Length() > 1 && KeepsMarkers(chosen) ? extension : WString(".png");
    return MayReplaceFile(name) ? name : WString();
}

/// The lines by which readers of banks find the item.
void DrawMarkers(Bitmap& bank, double y, double height) {
    const Colour start(255, 0, 0), end(0, 255, 0);
    const double width = bank.GetWidth();
    bank.FillRect({0, y, 1, height}, start);
    bank.FillRect({0, y, width, 1}, start);
    bank.FillRect({0, y + height - 1, width, 1}, end);
    bank.FillRect({width - 1, y, 1, height}, end);
}

} // namespace

bool ConvertToAnimImages(std::vector<WString> pictures) {
    const CallTrace trace("ConvertToAnimImages()");
    if (pictures.empty()) pictures = AskForPictures();
    std::erase_if(pictures, [](const WString& name) { return !FileExists(name); });
    if (pictures.empty()) return false;

    Bitmap bank;
    {
        const WaitCursorGuard wait;
        constexpr int markers = 2;
        int width = markers, height = markers;
        for (const WString& name : pictures) {
            int pictureWidth = 0, pictureHeight = 0;
            if (!Bitmap::GetBitmapSize(name, pictureWidth, pictureHeight)) continue;
            width = std::max(width, pictureWidth + markers);
            height = std::max(height, pictureHeight + markers);
        }
        const int64_t wholeHeight = static_cast<int64_t>(height) * static_cast<int64_t>(pictures.size());
        if (wholeHeight > Surface::MaxSize ||
            !bank.Create({.width = width, .height = static_cast<int>(wholeHeight), .depth = 32})) {
            PostNotification({"All pictures together are too large for one file.", "Ok", "Error"});
            return false;
        }
        bank.FillRect({0, 0, static_cast<double>(width), static_cast<double>(wholeHeight)}, Colour(0, 0, 0));
        double y = 0;
        for (const WString& name : pictures) {
            Bitmap picture;
            if (picture.Create({.depth = 32, .fileName = name})) {
                const double w = picture.GetWidth(), h = picture.GetHeight();
                bank.Blit(picture, {0, 0, w, h}, {1, y + 1, w, h});
            }
            DrawMarkers(bank, y, height);
            y += height;
        }
    }
    WString name = AskForBankName();
    if (name.IsEmpty()) return false;
    if (bank.Save(name)) return true;
    PostNotification(
        {"The animation could not be saved as\n" + MarkupOfPlainText(ShownPath(name)), "Ok", "Error"});
    return false;
}

} // namespace ambrel
