#include "engine/presentation/PackageFiles.h"

#include "engine/display/Bitmap.h"
#include "engine/display/metafile/Metafile.h"
#include "engine/gui/base/BitmapCache.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/FileSearch.h"
#include "engine/host/FileTypes.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "engine/host/VeltroFile.h"
#include "platform/MediaDecoder.h"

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

/// Whether the file is of the kind that its sub-folder is for.
bool Opens(const WString& path, const WString& subFolder) {
    if (subFolder.StartsWith(u"Threed\\")) {
        // A program without the plug-in shows no model, but may publish what others made.
        if (!veltro3D) return Is3DModelExtension(path);
        Mesh* model = veltro3D->LoadMesh(path);
        const bool hasFaces = model && !model->triangles.empty();
        if (model) veltro3D->ReleaseMesh(model);
        return hasFaces;
    }
    if (IsDrawingExtension(path)) return subFolder != u"Sfx" && LoadMetafile(path);
    int width = 0, height = 0;
    if (subFolder != u"Sfx" && Bitmap::GetBitmapSize(path, width, height)) return true;
    std::string error;
    const auto media = platform::MediaDecoder::Open(NativePath(path), error);
    if (!media) return false;
    return subFolder == u"Media" || (subFolder == u"Sfx" ? media->Info().hasSound : media->Info().hasPicture);
}

bool IsReadByAllPlayers(const WString& name) {
    return name.HasExtension("jpg") || name.HasExtension("png");
}

} // namespace

void PackageFiles::Add(const WString& source, const WString& subFolder, const WString& key) {
    if (source.IsEmpty() || source == TemplateName || names_.contains(key)) {
        return;
    }
    Content content;
    if (!Prepare(source, subFolder, key != source, content)) {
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

void PackageFiles::AddPlayed(const WString& name) {
    const WString file = GetPathFileName(name);
    if (!file.IsEmpty() && std::ranges::find(played_, file) == played_.end()) played_.push_back(file);
}

void PackageFiles::AddWithOwnFolder(const WString& source, const std::vector<WString>& companions,
                                    const WString& subFolder) {
    if (source == TemplateName || names_.contains(source)) return;
    std::vector<Content> contents(1 + companions.size());
    bool found = Find(source, subFolder, contents[0]);
    for (size_t index = 0; index < companions.size(); ++index) {
        found = Find(companions[index], {}, contents[index + 1]) && found;
    }
    if (!found) return;

    const auto fits = [this](const WString& folder) {
        return [this, folder](const Content& content) {
            const WString target = folder_ + folder + content.name;
            return !FileExists(target) || HaveSameContents(content.path, target);
        };
    };
    WString folder = subFolder + "\\";
    for (int number = 0;
         !ownFolders_.insert(folder.Lowered()).second || !std::ranges::all_of(contents, fits(folder));
         ++number) {
        folder = GetPathFolder(subFolder) + Counter(number) + GetPathFileName(subFolder) + "\\";
    }
    for (const Content& content : contents) {
        // Two companions of one name, which their owner cannot tell apart.
        if (!Place(content, folder_ + folder + content.name)) failed_.push_back(content.path);
    }
    names_[source] = folder + contents[0].name;
}

bool PackageFiles::Find(const WString& source, const WString& subFolder, Content& content) {
    content.path = source;
    std::vector<WString>* problem = nullptr;
    if (!SearchForFile(content.path, true)) {
        problem = &missing_;
    } else if (GetFileSize64(content.path) == 0) {
        problem = &empty_;
    } else if (!Opens(content.path, subFolder)) {
        problem = &failed_;
    }
    if (problem) problem->push_back(source);
    content.name = GetPathFileName(content.path);
    return !problem;
}

bool PackageFiles::Prepare(const WString& source, const WString& subFolder, bool isFilm, Content& content) {
    if (!Find(source, subFolder, content)) return false;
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
