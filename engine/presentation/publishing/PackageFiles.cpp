#include "engine/presentation/publishing/PackageFiles.h"

#include "engine/display/Bank.h"
#include "engine/display/Bitmap.h"
#include "engine/display/files/ColourProfile.h"
#include "engine/display/files/PngWriter.h"
#include "engine/display/metafile/Metafile.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/Crc32.h"
#include "engine/host/Format.h"
#include "engine/host/files/FileContents.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/PlainName.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/presentation/publishing/MentionedFiles.h"
#include "platform/media/MediaDecoder.h"
#include "platform/media/MidiMusic.h"
#include "platform/media/SoundFile.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <utility>

namespace ambrel {

namespace {

constexpr size_t PieceSize = 1 << 20;

/// A file that calls the function `step` before each write, so that the caller can show the progress or
/// cancel.
class WatchedFile : public DiskFile {
public:
    WatchedFile(const WString& name, const std::function<void()>& step)
        : DiskFile(name, Writing), step_(step) {}
    size_t WriteBytes(const void* buffer, size_t count) override {
        if (step_) step_();
        return DiskFile::WriteBytes(buffer, count);
    }

private:
    const std::function<void()>& step_;
};

/// Converts a number to a short text with the digits 0 to 9 and a to u. It is put before a file name to make
/// the name unique.
WString Counter(int number) {
    constexpr int Base = 31;
    const char16_t digit = u"0123456789abcdefghijklmnopqrstu"[number % Base];
    return number < Base ? WString(digit) : Counter(number / Base) + WString(digit);
}

bool IsPicture(const WString& path) {
    // A vector drawing can only be checked by loading it. For other pictures, it is enough to read their
    // size, as is done below.
    if (IsDrawingExtension(path)) return LoadMetafile(path) != nullptr;
    // A file with another extension may still be a picture. To find out, the whole file must be read. This
    // would take too long for files with more bytes than this.
    constexpr int64_t Long = 64 << 20;
    const bool isCalledSo = IsImageExtension(path);
    if (!isCalledSo && (IsInFileGroup(path, filegroup::Media) || GetFileSize64(path) > Long)) return false;
    int width = 0, height = 0;
    if (Bitmap::GetBitmapSize(path, width, height)) return true;
    std::string error;
    const auto media = isCalledSo ? platform::MediaDecoder::Open(NativePath(path), error) : nullptr;
    return media && media->Info().hasPicture;
}

void AddOnce(std::vector<WString>& list, const WString& file) {
    if (std::ranges::find(list, file) == list.end()) list.push_back(file);
}

std::vector<uint8_t> ProfileOf(const WString& picture) {
    DiskFile file(picture, VeltroFile::Reading);
    return ReadProfile(file);
}

/// Loads a file that contains several pictures. If `ownColours` is true, the colours stay as they are stored
/// in the file, without a conversion by its colour profile.
std::shared_ptr<Bitmap> LoadWhole(const WString& bank, bool ownColours) {
    const UseFileColours keep(ownColours);
    auto bitmap = std::make_shared<Bitmap>();
    return bitmap->Create({.fileName = bank}) ? bitmap : nullptr;
}

/// True if the file has the type that belongs into the sub-folder, e.g. is a sound for "Sfx".
bool Opens(const WString& path, const WString& subFolder) {
    if (subFolder.StartsWith(u"Threed\\")) {
        // Without the 3D plug-in, models cannot be loaded for this test. Only check the extension then.
        if (!veltro3D) return Is3DModelExtension(path);
        Mesh* model = veltro3D->LoadMesh(path);
        const bool hasFaces = model && !model->triangles.empty();
        if (model) veltro3D->ReleaseMesh(model);
        return hasFaces;
    }
    if (subFolder == u"Sfx" || subFolder == u"Media") {
        std::string error;
        const auto media = platform::MediaDecoder::Open(NativePath(path), error);
        if (media) return subFolder == u"Media" || media->Info().hasSound;
        // Accept MIDI music even if this computer cannot play it. Other computers may have the instruments.
        if (platform::MidiMusic::IsMidi(NativePath(path)) && !platform::MidiMusic::Missing().empty())
            return true;
    }
    return subFolder != u"Sfx" && IsPicture(path);
}

/// True if a document may be published. The presentation may come from another author, so it must not copy
/// private files, e.g. passwords of other programs. System files, e.g. programs, are left out, too, because
/// they may not work on other computers.
bool IsPublic(const WString& path) {
    std::error_code error;
    const std::string file = std::filesystem::canonical(NativePath(path), error);
    const std::string own = std::filesystem::canonical(NativePath("c:\\"), error);
    const size_t start = file.starts_with(own + "/") ? own.size() : 0;
    constexpr std::string_view System[] = {"/bin/", "/etc/", "/lib/", "/proc/", "/sbin/", "/sys/", "/usr/"};
    return file.find("/.", start) == std::string::npos &&
           std::ranges::none_of(System, [&](std::string_view folder) { return file.starts_with(folder); });
}

} // namespace

void PackageFiles::Add(const WString& source, const WString& subFolder, const WString& key) {
    if (source.IsEmpty() || source == TemplateName || names_.contains(key)) return;
    Step();
    Content content;
    if (!Find(source, subFolder, content)) return;
    const WString atHome = content.path;
    const bool isPicture = key == source && subFolder != u"Sfx" && subFolder != u"Media";
    if (isPicture && !Bitmap::IsReadableWithoutPlugIn(content.path)) Convert(content);
    if (rules_.convertsMusic && platform::MidiMusic::IsMidi(NativePath(content.path))) ConvertMusic(content);
    if (content.path.IsEmpty()) return;
    names_[key] = CopyUnderFreeName(content, subFolder);
    placed_.push_back({atHome, names_[key], isPicture});
}

void PackageFiles::Add(const MentionedFile& file) {
    switch (file.use) {
    case MentionedFile::Use::OfCommand: return Add(file.name, file.folder);
    case MentionedFile::Use::Folder:
    case MentionedFile::Use::Result: return AddOnce(leftBehind_, AbsolutePath(file.path));
    case MentionedFile::Use::Played: return;
    case MentionedFile::Use::Cell: {
        const WString subFolder = IsImageExtension(file.path) ? u"Images" : u"Media";
        if (Opens(file.path, subFolder)) Add(file.path, subFolder);
        return;
    }
    case MentionedFile::Use::Text:
        if (!IsPicture(file.path)) break;
        Add(file.path, u"Images");
        // If a script contains the absolute file name of the picture, replace it, because it reveals folders
        // of the author's computer. Relative names are not replaced, because a script may use the same text
        // for another purpose.
        if (const auto published = names_.find(file.path);
            published != names_.end() && IsAbsolutePath(file.name))
            names_.emplace(file.name, published->second);
        return;
    case MentionedFile::Use::Document: break;
    }
    if (names_.contains(file.name) || GetFileSize64(file.path) == 0) return;
    Step();
    if (IsPublic(file.path))
        names_[file.name] = CopyUnderFreeName({file.path, GetPathFileName(file.path)}, file.folder);
    else
        AddOnce(leftBehind_, file.path);
}

void PackageFiles::AddFolder(const WString& source, const WString& published) {
    std::vector<WString> skipped;
    // List all files before copying any. Otherwise, copies would be listed, too, if the package is built
    // inside this folder.
    const std::vector<FolderEntry> files = FilesInFolderTree(source + "\\", TreatAsEmpty, true, &skipped);
    for (const FolderEntry& file : files) {
        Step();
        const WString& path = file.name;
        // Packages cannot contain empty files.
        if (!std::filesystem::is_regular_file(NativePath(path)) || GetFileSize64(path) == 0 ||
            !IsPublic(path) ||
            !CopyToPackage({path, GetPathFileName(path)}, published + path.Substring(source.Length())))
            AddOnce(leftBehind_, path);
    }
    for (const WString& folder : skipped) AddOnce(leftBehind_, RemoveTrailingSeparators(folder));
    if (files.empty()) AddOnce(leftBehind_, source);
}

void PackageFiles::AddPlayedPresentation(const WString& name, const WString& published) {
    AddPublishedName(name, published);
    AddOnce(played_, WithBackslashes(published));
}

void PackageFiles::AddFileWithCompanions(const WString& source, const std::vector<WString>& companions,
                                         const WString& subFolder) {
    if (source == TemplateName || names_.contains(source)) return;
    Step();
    Content own;
    if (!Find(source, subFolder, own)) return;
    std::vector<Content> contents = FindCompanionFiles(source, companions);
    contents.insert(contents.begin(), own);

    const auto fit = [&](const WString& folder) {
        return std::ranges::all_of(contents, [&](const Content& content) {
            return CanUsePackageName(content, folder + content.name);
        });
    };
    // The model refers to its textures by name, so only the model itself may be renamed.
    contents[0].name = NameInPackage(contents[0].name);
    const WString place = GetPathFolder(subFolder) + ChecksumFolder(own),
                  name = NameInPackage(GetPathFileName(subFolder));
    WString folder = place + name + "\\";
    for (int number = 0;
         !ownFolders_.insert(platform::NameForComparison(folder.ToUtf8())).second || !fit(folder); ++number) {
        folder = place + Counter(number) + name + "\\";
    }
    for (const Content& content : contents) {
        if (!CopyToPackage(content, folder + content.name)) AddOnce(failed_, content.path);
        placed_.push_back({content.path, folder + content.name, false});
    }
    names_[source] = folder + contents[0].name;
}

OriginalNames PackageFiles::FindOriginalFileNames(const WString& folder, const OriginalNames& former) const {
    std::vector<std::pair<WString, const Placed*>> named;
    std::multimap<std::u16string, const Placed*> sources;
    for (const Placed& file : placed_) {
        sources.emplace(OriginalNames::Key(file.source), &file);
        named.emplace_back(OriginalNames::ShortenedFilePath(folder, file.source), &file);
    }
    for (const OriginalNames::Entry& entry : former.Entries()) {
        const auto [first, last] = sources.equal_range(OriginalNames::Key(entry.file));
        for (auto source = first; source != last; ++source)
            named.emplace_back(entry.original, source->second);
    }
    // True if the file can be found by its name without the folder. Such files come first in the list, so
    // that a script that contains only this name still finds the same file after publishing.
    const auto isMeantByNameAlone = [](const auto& name) {
        WString found = GetPathFileName(name.first);
        return SearchForFile(found, false) && IsSameFile(found, name.second->source);
    };
    std::stable_partition(named.begin(), named.end(), isMeantByNameAlone);
    std::stable_partition(named.begin(), named.end(),
                          [](const auto& name) { return name.second->isPicture; });
    OriginalNames names;
    for (const auto& [original, file] : named) names.Add(original, file->name);
    return names;
}

std::vector<PackageFiles::Content> PackageFiles::FindCompanionFiles(const WString& source,
                                                                    const std::vector<WString>& companions) {
    const auto folded = [](const WString& name) { return platform::NameForComparison(name.ToUtf8()); };
    std::multiset<std::u16string> names;
    for (const WString& companion : companions) names.insert(folded(GetPathFileName(companion)));
    const WString home = GetPathFolder(source);
    std::vector<Content> contents;
    for (const WString& companion : companions) {
        Step();
        if (GetFileSize64(companion) <= 0 || !IsPicture(companion)) {
            AddOnce(missingCompanions_, companion);
            continue;
        }
        Content content{companion, GetPathFileName(companion)};
        if (names.count(folded(content.name)) > 1 && companion.StartsWith(home.View())) {
            const WString below = companion.Substring(home.Length());
            if ((u"\\" + below).Find(u"\\.") == WString::npos) content.name = below;
        }
        const auto sharing = std::ranges::find(contents, folded(content.name),
                                               [&](const Content& other) { return folded(other.name); });
        if (sharing == contents.end())
            contents.push_back(content);
        else if (!HaveSameContents(sharing->path, companion, rules_.step))
            AddOnce(replaced_, companion);
    }
    return contents;
}

bool PackageFiles::Find(const WString& source, const WString& subFolder, Content& content) {
    content.path = source;
    std::vector<WString>* problem = nullptr;
    if (!SearchForFile(content.path, true)) {
        problem = &missing_;
    } else if (GetFileSize64(content.path) == 0) {
        problem = &empty_;
    } else if (!Opens(content.path, subFolder)) {
        problem = &unfit_;
    }
    if (problem) AddOnce(*problem, source);
    content.name = GetPathFileName(content.path);
    return !problem;
}

/// Converts a picture to PNG if the package needs that. Clears `content.path` if the picture cannot be read,
/// e.g. because it was damaged after the author chose it.
void PackageFiles::Convert(Content& content) {
    // If the file has a colour profile, do not apply it to the picture, but copy the profile. Transparent
    // colours and effect maps depend on the exact colour values.
    const std::vector<uint8_t> profile = ProfileOf(content.path);
    const bool isBank = IsPictureBankFileName(content.path);
    const std::shared_ptr<Bitmap> strip =
        isBank ? nullptr : VeltroGUI::loadAnimation(content.path, false).bitmap;
    const std::shared_ptr<Bitmap> picture =
        isBank  ? LoadWhole(content.path, !profile.empty())
        : strip ? strip
                : VeltroGUI::loadBitmap(content.path, false, {}, !profile.empty());
    if (!picture) {
        LogPrintfLn("error converting %s", PathForDisplay(content.path));
        AddOnce(unfit_, std::exchange(content.path, {}));
        return;
    }
    if (!rules_.convertsPictures) return;
    Step();
    // Change the extension to ".png". If the picture has several frames, change it to ".bnk.png", by which
    // players recognise an animation.
    content.name.RemoveExtension();
    content.name += strip ? ".bnk.png" : ".png";
    content.path = folder_ + "converted.png";
    content.isTemporary = true;
    WatchedFile file(content.path, rules_.step);
    WritePng(file, *picture, {}, profile);
    file.Close();
}

void PackageFiles::ConvertMusic(Content& content) {
    const WString sound = folder_ + "converted.ogg";
    std::string error;
    const auto music = platform::MediaDecoder::Open(NativePath(content.path), error);
    if (!music) {
        LogPrintfLn("error converting %s %hs", PathForDisplay(content.path), error);
        if (const std::string missing = platform::MidiMusic::Missing(); !missing.empty())
            throw veltroFileException(
                "MIDI music is converted to a sound before it is published. To convert\n" +
                PathOrNameForDisplay(content.path).ToUtf8() + "\nthis computer needs " + missing +
                ".\n\nInstall FluidSynth and a sound font, on Debian and Ubuntu the "
                "packages libfluidsynth3 and timgm6mb-soundfont, and publish again.");
        AddOnce(unfit_, std::exchange(content.path, {}));
        return;
    }
    if (!platform::WriteOggFile(*music, NativePath(sound), rules_.step))
        throw veltroFileException(
            ("There is not enough space to convert this music:\n" + PathOrNameForDisplay(content.path))
                .ToUtf8());
    content.name.RemoveExtension();
    content.name += ".ogg";
    content.path = sound;
    content.isTemporary = true;
}

WString PackageFiles::NameInPackage(const WString& name) const {
    // Maximum length of file names in a package. Longer names are shortened. Otherwise, the file path could
    // become too long when the user unpacks the files.
    constexpr size_t Long = 150;
    return rules_.hasPlainNames || name.Length() > Long ? PortableFileName(name) : name;
}

WString PackageFiles::ChecksumFolder(const Content& content) const {
    if (!rules_.usesChecksumFolders) return {};
    DiskFile source(content.path, VeltroFile::Reading);
    std::vector<uint8_t> piece(PieceSize);
    uint32_t sum = 0;
    while (const size_t count = source.ReadBytes(piece.data(), piece.size())) {
        sum = CRC32(sum, piece.data(), static_cast<int32_t>(count));
        Step();
    }
    return Format("%08x\\", sum);
}

WString PackageFiles::CopyUnderFreeName(const Content& content, const WString& subFolder) {
    const WString folder = subFolder.IsEmpty() ? WString() : subFolder + "\\" + ChecksumFolder(content);
    WString given = NameInPackage(content.name);
    WString name = folder + given;
    // True if the name was simplified, e.g. because it contained special characters. Another file may then
    // have the same simplified name. In this case, first try a name with a hash of the original name.
    bool isShared = given != content.name;
    for (int number = 0; !CopyToPackage(content, name);) {
        if (std::exchange(isShared, false)) {
            given = PortableNameWithHash(content.name);
            name = folder + given;
        } else {
            name = folder + Counter(number++) + given;
        }
    }
    if (content.isTemporary) DeleteFileForced(content.path);
    return name;
}

bool PackageFiles::CanUsePackageName(const Content& content, const WString& name) const {
    if (FileExists(folder_ + name)) return HaveSameContents(content.path, folder_ + name, rules_.step);
    return !rules_.isTaken || !rules_.isTaken(name, content.path);
}

bool PackageFiles::CopyToPackage(const Content& content, const WString& name) {
    if (!CanUsePackageName(content, name)) return false;
    const WString target = folder_ + name;
    if (FileExists(target)) return true;
    CreateFolderPath(GetPathFolder(target));
    std::error_code error;
    if (content.isTemporary) {
        std::filesystem::rename(NativePath(content.path), NativePath(target), error);
    } else if (rules_.allowsLinks) {
        const auto source = std::filesystem::absolute(NativePath(content.path), error);
        if (!error) std::filesystem::create_symlink(source, NativePath(target), error);
    }
    platform::FolderSnapshot::Add(NativePath(target));
    if (error || !FileExists(target)) Copy(content.path, target);
    return true;
}

void PackageFiles::Copy(const WString& from, const WString& to) const {
    DiskFile source(from, VeltroFile::Reading);
    WatchedFile target(to, rules_.step);
    CopyContents(source, target);
    target.Close();
}

} // namespace ambrel
