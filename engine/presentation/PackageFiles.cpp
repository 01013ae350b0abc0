#include "engine/presentation/PackageFiles.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/BitmapCache.h"
#include "engine/host/FileSearch.h"
#include "engine/host/FileTypes.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "engine/host/VeltroFile.h"

#include <algorithm>
#include <array>

namespace ambrel {

namespace {

bool HaveSameContents(const WString& a, const WString& b) {
    if (GetFileSize64(a) != GetFileSize64(b)) {
        return false;
    }
    const auto first = OpenFileByName(a, VeltroFile::Reading);
    const auto second = OpenFileByName(b, VeltroFile::Reading);
    if (!first || !second) {
        return false;
    }
    std::array<uint8_t, 1 << 16> left;
    std::array<uint8_t, 1 << 16> right;
    for (;;) {
        const size_t count = first->ReadBytes(left.data(), left.size());
        if (second->ReadBytes(right.data(), right.size()) != count ||
            !std::equal(left.begin(), left.begin() + count, right.begin())) {
            return false;
        }
        if (count == 0) {
            return true;
        }
    }
}

/// Put before a name that is taken: 0 to 9, a to u, 10 and so on.
WString Counter(int number) {
    constexpr int Base = 31;
    const char16_t digit = u"0123456789abcdefghijklmnopqrstu"[number % Base];
    return number < Base ? WString(digit) : Counter(number / Base) + WString(digit);
}

bool IsReadByAllPlayers(const WString& name) {
    return name.HasExtension("jpg") || name.HasExtension("png");
}

} // namespace

void PackageFiles::Add(const WString& source, const WString& subFolder, const WString& key) {
    if (source.IsEmpty() || source == "@Template" || names_.contains(key)) {
        return;
    }
    Content content;
    if (!Prepare(source, key != source, content)) {
        return;
    }
    const WString folder = subFolder.IsEmpty() ? WString() : subFolder + "\\";
    WString name = folder + content.name;
    for (int number = 0; !Place(content, folder_ + name); ++number) {
        name = folder + Counter(number) + content.name;
    }
    if (content.isTemporary) {
        DeleteFileForced(content.path);
    }
    names_[key] = name;
}

void PackageFiles::AddCompanion(const WString& source, const WString& of) {
    const auto companion = names_.find(of);
    if (companion == names_.end() || names_.contains(source)) {
        return;
    }
    WString path = source;
    if (!SearchForFile(path, true)) {
        missing_.push_back(source);
        return;
    }
    // The other file names this one, so it cannot have another name.
    const WString name = GetPathFolder(companion->second) + GetPathFileName(path);
    if (!Place({path, {}, false}, folder_ + name)) {
        LogPrintfLn("error copying %s to %s", source, folder_ + name);
        failed_.push_back(source);
        return;
    }
    names_[source] = name;
}

bool PackageFiles::Prepare(const WString& source, bool isFilm, Content& content) {
    content.path = source;
    if (!SearchForFile(content.path, true)) {
        missing_.push_back(source);
        return false;
    }
    content.name = GetPathFileName(content.path);
    if (!convertPictures_ || isFilm || !IsImageExtension(content.name) || IsReadByAllPlayers(content.name)) {
        return true;
    }
    const std::shared_ptr<Bitmap> picture = VeltroGUI::loadBitmap(content.path);
    // The frames of a GIF animation are a bank of pictures, and its name says so.
    const bool isBank = picture && picture->GetFileName().EndsWith(u".bnk.gif");
    content.name.RemoveExtension();
    content.name += isBank ? ".bnk.png" : ".png";
    const WString reserved = MakeTempFileName();
    WString converted = reserved + ".png";
    const bool saved = picture && picture->Save(converted);
    DeleteFileForced(reserved);
    if (!saved) {
        LogPrintfLn("error converting %s", source);
        failed_.push_back(source);
        return false;
    }
    content.path = converted;
    content.isTemporary = true;
    return true;
}

// False when another file stands there. What cannot be copied is noted and counts as placed.
bool PackageFiles::Place(const Content& content, const WString& target) {
    if (FileExists(target)) {
        return HaveSameContents(content.path, target);
    }
    if (!CreateFolderPath(GetPathFolder(target)) || !CopyFileOverwrite(content.path, target)) {
        LogPrintfLn("error copying %s to %s", content.path, target);
        failed_.push_back(content.path);
    }
    return true;
}

} // namespace ambrel
