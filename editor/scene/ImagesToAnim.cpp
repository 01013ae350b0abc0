#include "editor/scene/ImagesToAnim.h"

#include "editor/menus/FileCommands.h"
#include "editor/scene/FileFilters.h"
#include "editor/scene/FileNotes.h"
#include "engine/display/Bitmap.h"
#include "engine/display/files/PngWriter.h"
#include "engine/gui/controls/requesters/FileToWrite.h"
#include "engine/gui/controls/requesters/LongWork.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/Format.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/CallTrace.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

std::vector<WString> AskForPictures() {
    std::vector<WString> pictures = AskForImageFiles("Select Image files", "ConvertToAnimImages");
    std::erase_if(pictures, [](const WString& name) { return !IsImageExtension(name); });
    return pictures;
}

/// Asks the author for a name for the new animation file. It has two extensions, e.g. walk.bnk.png.
WString AskForBankName() {
    FileRequest request{.title = "Select Bank file",
                        .kind = FileRequest::Save,
                        .filters = PictureSaveFilters(),
                        .requester = "SaveBank"};
    std::erase_if(request.filters, [](const auto& kind) { return !StoresExactColours(kind.pattern); });
    const WString chosen = FileRequester(request);
    if (chosen.IsEmpty()) return {};
    WString name = GetPathWithoutExtension(chosen);
    if (!name.HasExtension("bnk")) name += ".bnk";
    const WString extension = GetPathExtension(chosen);
    name += extension.Length() > 1 && StoresExactColours(chosen) ? extension : WString(".png");
    return AskToReplaceFile(name) ? name : WString();
}

/// In the file, each frame is surrounded by lines that mark its edges. This is the number of additional lines
/// of pixels for each frame.
constexpr int Markers = 2;

/// All pictures of an animation are stored in one bitmap, one below the other. If it would be too high, asks
/// the author whether to make the pictures smaller or to leave some out. `width` and `height` are the size of
/// the largest picture. Returns false if he cancels.
bool FitIntoBank(std::vector<WString>& pictures, int& width, int& height) {
    const int count = static_cast<int>(pictures.size()), most = Surface::MaxSize / (height + Markers);
    const int fittingHeight = Surface::MaxSize / count - Markers;
    if (count <= most) return true;
    enum Answer { Smaller, Fewer };
    const int fittingWidth = std::max(1, width * fittingHeight / height);
    const int step = most > 0 ? (count + most - 1) / most : count;
    WString text = Format("All %d pictures together are too large for one file.", count);
    if (fittingHeight > 0 && most > 0)
        text += Format("\n\nReduced to %d x %d pixels, all of them fit.\nIn full size, only %d of them fit.",
                       fittingWidth, fittingHeight, (count + step - 1) / step);
    const int answer = RequesterClass().Requester(
        text, Smaller, "&Smaller Pictures||&Fewer Pictures||&Cancel", "Convert to Animation", {.width = 375});
    if (answer == Smaller && fittingHeight > 0) {
        width = fittingWidth;
        height = fittingHeight;
        return true;
    }
    if (answer != Fewer || most < 1) return false;
    int index = 0;
    std::erase_if(pictures, [&index, step](const WString&) { return index++ % step != 0; });
    return true;
}

/// Draws the lines that separate the frames of an animation.
void DrawMarkers(Bitmap& bank, double y, double height) {
    const Colour start(255, 0, 0), end(0, 255, 0);
    const double width = bank.GetWidth();
    bank.FillRect({0, y, 1, height}, start);
    bank.FillRect({0, y, width, 1}, start);
    bank.FillRect({0, y + height - 1, width, 1}, end);
    bank.FillRect({width - 1, y, 1, height}, end);
}

/// Copies the pictures into the bitmap of the animation. Returns false if the author cancels. If some
/// pictures cannot be read, `unreadable` receives their names, and the bitmap must not be saved.
bool PaintBank(Bitmap& bank, const std::vector<WString>& pictures, double scale,
               std::vector<WString>& unreadable) {
    LongWork progress("Joining Pictures...", pictures.size());
    const double height = bank.GetHeight() / static_cast<double>(pictures.size());
    bank.FillRect({0, 0, double(bank.GetWidth()), double(bank.GetHeight())}, Colour(0, 0, 0));
    bank.SetPixelOpacityEnabled(true);
    bool isCutOut = false;
    double y = 0;
    for (const WString& name : pictures) {
        Bitmap picture;
        if (picture.Create({.depth = 32, .fileName = name})) {
            isCutOut |= picture.HasPixelOpacity();
            const double w = picture.GetWidth(), h = picture.GetHeight();
            const Rect place(1, y + 1, std::max(1.0, std::floor(w * scale)),
                             std::max(1.0, std::floor(h * scale)));
            constexpr bool smooth = true;
            if (scale < 1)
                bank.CopyConverted(picture, {}, place, smooth);
            else
                bank.Blit(picture, {0, 0, w, h}, place);
        } else {
            unreadable.push_back(name);
        }
        DrawMarkers(bank, y, height);
        y += height;
        if (!progress.Step()) return false;
    }
    bank.SetPixelOpacityEnabled(isCutOut);
    return true;
}

/// Saves the bitmap with all pictures of an animation. If this fails, shows a message and returns false. Also
/// returns false if the author cancels.
bool WriteBank(const Bitmap& bank, const WString& name) {
    bool goesOn = true;
    const auto write = [&] {
        if (!name.HasExtension("png")) return bank.Write(name);
        LongWork progress("Saving Pictures...", bank.GetHeight());
        DiskFile file(name, VeltroFile::Writing);
        try {
            WritePng(file, bank, [&](int rows) {
                if (!progress.Step(rows)) throw veltroCancelException();
            });
            file.Close();
        } catch (const veltroCancelException&) {
            goesOn = false;
        }
    };
    return FileCommands::Write(name, write) && goesOn;
}

/// Creates the animation without the unreadable pictures, and shows a message with their names.
bool ConvertWithout(const std::vector<WString>& unreadable, std::vector<WString> pictures) {
    std::erase_if(pictures, [&unreadable](const WString& picture) {
        return std::ranges::find(unreadable, picture) != unreadable.end();
    });
    const bool isDone = !pictures.empty() && ConvertToAnimImages(std::move(pictures));
    PostNotification({.message = UnusedPicturesMessage(unreadable), .title = "File Error", .width = 500});
    return isDone;
}

} // namespace

bool StoresExactColours(const WString& name) {
    return !name.HasExtension("jpg") && !name.HasExtension("jpeg") && !name.HasExtension("wbmp");
}

bool ConvertToAnimImages(std::vector<WString> pictures) {
    const CallTrace trace("ConvertToAnimImages()");
    if (pictures.empty()) pictures = AskForPictures();
    if (pictures.empty()) return false;

    int largestWidth = 0, largestHeight = 0;
    std::vector<WString> unreadable;
    for (const WString& name : pictures) {
        int width = 0, height = 0;
        // If the file does not exist, only report this. Do not search for it in other folders, because the
        // author has just chosen it here.
        if (!FileExists(name) || !Bitmap::GetBitmapSize(name, width, height)) unreadable.push_back(name);
        largestWidth = std::max(largestWidth, width);
        largestHeight = std::max(largestHeight, height);
    }
    if (!unreadable.empty()) return ConvertWithout(unreadable, std::move(pictures));
    int width = largestWidth, height = largestHeight;
    if (!FitIntoBank(pictures, width, height)) return false;
    const double scale = largestHeight > 0 ? static_cast<double>(height) / largestHeight : 1;

    Bitmap bank;
    if (!bank.Create({.width = width + Markers,
                      .height = (height + Markers) * static_cast<int>(pictures.size()),
                      .depth = 32})) {
        PostNotification({"All pictures together are too large for one file.", "Ok", "Error"});
        return false;
    }
    if (!PaintBank(bank, pictures, scale, unreadable)) return false;
    if (!unreadable.empty()) return ConvertWithout(unreadable, std::move(pictures));
    const WString name = AskForBankName();
    return !name.IsEmpty() && WriteBank(bank, name);
}

} // namespace ambrel
