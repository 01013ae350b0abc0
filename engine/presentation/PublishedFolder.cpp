#include "engine/presentation/PublishedFolder.h"

#include "engine/gui/base/ScreenEffects.h"
#include "engine/host/FileTypes.h"
#include "engine/host/RecordContext.h"
#include "engine/presentation/PackageFiles.h"
#include "platform/FolderIndex.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <iterator>
#include <sys/stat.h>
#include <vector>

namespace ambrel {

namespace {

namespace fs = std::filesystem;

/// Folders that hold published media and nothing else, as far as publishing knows.
constexpr const char16_t* MediaFolders[] = {u"images\\", u"media\\", u"controls\\", u"other\\",
                                            u"font\\",   u"sfx\\",   u"effects\\",  u"threed\\"};
constexpr const char16_t* PictureFolder = MediaFolders[0];
constexpr const char16_t* ModelFolder = MediaFolders[7];

/// One spelling for names that mean the same file.
WString Key(const WString& name) {
    return WithBackslashes(name).Lowered();
}

/// Whether a key is the name that publishing gives to a file.
bool IsPublished(const WString& name) {
    return name.Find(u"..\\") == WString::npos &&
           std::ranges::any_of(MediaFolders, [&](const char16_t* folder) { return name.StartsWith(folder); });
}

/// Everything that may be the name of a file in a presentation, as keys.
struct FileNames {
    std::set<WString> all;
    std::set<WString> watermarks; ///< a switch stands before their names

    explicit FileNames(const WString& presentation) {
        if (!FileExists(presentation)) return;
        const auto file = OpenFileByName(presentation, VeltroFile::Reading);
        if (!file) return;
        // Records hold each text behind its length. Nothing else of them needs to be known here.
        const std::vector<uint8_t> bytes = file->ReadBlock(file->GetSize());
        for (size_t at = 0; at + sizeof(uint32_t) < bytes.size(); ++at) {
            uint32_t length;
            std::memcpy(&length, &bytes[at], sizeof(length));
            const size_t start = at + sizeof(length);
            if (length > VeltroFile::LongestString || length > (bytes.size() - start) / sizeof(char16_t))
                continue;
            std::u16string text;
            for (uint32_t unit = 0; unit < length; ++unit) {
                const size_t place = start + unit * sizeof(char16_t);
                text += static_cast<char16_t>(bytes[place] | bytes[place + 1] << 8);
                if (text.back() < u'\t') break;
            }
            if (text.empty() || text.back() < u'\t') continue;
            Add(text);
            if (at > 0 && bytes[at - 1] == 1) watermarks.insert(Key(text));
        }
    }

private:
    void Add(const WString& text) {
        constexpr size_t LongestName = 259;
        RenameFilesIn(text, [this](const WString& name) {
            if (!name.IsEmpty() && name.Length() <= LongestName) all.insert(Key(name));
            return name;
        });
        if (const WString picture = GetEffectFile(text); !picture.IsEmpty()) all.insert(Key(picture));
    }
};

int64_t ChangeTime(const WString& name) {
    struct stat status {};
    stat(NativePath(name).c_str(), &status);
    return status.st_ctim.tv_sec * int64_t{1'000'000'000} + status.st_ctim.tv_nsec;
}

[[noreturn]] void Throw(const std::error_code& error) {
    throw veltroFileException(error.message());
}

/// Takes folders away that hold nothing, from the inner ones outwards, but not the last one.
void RemoveEmptyFolders(fs::path folder, const fs::path& last) {
    std::error_code error;
    while (folder != last && folder.has_relative_path() && fs::remove(folder, error))
        folder = folder.parent_path();
}

/// Moves files, and back again unless all of them have moved.
class Moves {
public:
    explicit Moves(const fs::path& folder) : folder_(folder) {}
    ~Moves() {
        std::error_code ignored;
        for (auto move = done_.rbegin(); move != done_.rend(); ++move) {
            fs::rename(move->second, move->first, ignored);
            RemoveEmptyFolders(move->second.parent_path(), folder_);
        }
    }
    void Add(const fs::path& from, const fs::path& to) {
        std::error_code error;
        fs::create_directories(to.parent_path(), error);
        if (!error) fs::rename(from, to, error);
        if (error) Throw(error);
        done_.emplace_back(from, to);
    }
    void Keep() { done_.clear(); }

private:
    const fs::path folder_;
    std::vector<std::pair<fs::path, fs::path>> done_;
};

} // namespace

PublishedFolder::PublishedFolder(const WString& presentation)
    : folder_(GetPathFolder(presentation)), presentation_(GetPathFileName(presentation)) {
    const fs::path folder = fs::path(NativePath(RemoveTrailingSeparators(folder_)));
    for (fs::path part = folder; part.has_relative_path() && !fs::exists(part); part = part.parent_path())
        made_ = StoredPath(part);
    std::error_code error;
    fs::create_directories(folder, error);
    if (error) Throw(error);
    DeleteAbandonedTempFolders(folder_);
    build_.emplace(folder_);
    FindLastEdition();
}

PublishedFolder::~PublishedFolder() {
    build_.reset();
    if (!made_.IsEmpty())
        RemoveEmptyFolders(NativePath(RemoveTrailingSeparators(folder_)),
                           fs::path(NativePath(made_)).parent_path());
}

void PublishedFolder::FindLastEdition() {
    const WString last = folder_ + presentation_;
    const FileNames names(last);
    const int64_t lastChange = ChangeTime(last);
    const auto take = [this](const WString& name) {
        if (FileExists(folder_ + name)) lastEdition_.insert(name);
    };
    for (const WString& name : names.watermarks)
        if (GetPathFolder(name).IsEmpty() && IsImageExtension(name)) take(name);
    for (const WString& name : names.all) {
        // Scripts call pictures by their bare names. Somebody may have put one there since.
        if (const WString picture = PictureFolder + name;
            GetPathFolder(name).IsEmpty() && ChangeTime(folder_ + picture) <= lastChange)
            take(picture);
        if (!IsPublished(name)) continue;
        take(name);
        if (!name.StartsWith(ModelFolder)) continue;
        // Its folder holds a model's textures, too, which only the model names.
        for (const FolderEntry& entry : FolderScan(folder_ + GetPathFolder(name) + "*.*"))
            if (!entry.isFolder) take(Key(GetPathFolder(name) + entry.name));
    }
    for (const FolderEntry& entry : FolderScan(folder_ + "*.vzn")) {
        if (Key(entry.name) == Key(presentation_)) continue;
        const std::set<WString> others = FileNames(folder_ + entry.name).all;
        std::ranges::copy_if(others, std::inserter(shared_, shared_.end()), IsPublished);
        std::erase_if(lastEdition_, [&](const WString& name) {
            return others.contains(name) || others.contains(Key(folder_ + name)) ||
                   others.contains(GetPathFileName(name));
        });
    }
}

bool PublishedFolder::IsTaken(const WString& name, const WString& source) const {
    const WString key = Key(name);
    return FileExists(folder_ + name) && !lastEdition_.contains(key) &&
           !(shared_.contains(key) && HaveSameContents(source, folder_ + name, {}));
}

void PublishedFolder::MoveIn() {
    std::vector<WString> names;
    const fs::path build = NativePath(build_->Path());
    for (const auto& entry : fs::recursive_directory_iterator(build)) {
        const WString name = StoredPath(fs::relative(entry.path(), build).string());
        if (entry.is_regular_file() && name != presentation_) names.push_back(name);
    }
    names.push_back(presentation_);
    const TemporaryFolder replaced(BuildFolder());
    const fs::path folder = NativePath(RemoveTrailingSeparators(folder_));
    Moves moves(folder);
    const platform::FolderSnapshot folders;
    for (const WString& name : names) {
        const WString target = folder_ + name;
        if (FileExists(target)) moves.Add(NativePath(target), NativePath(replaced.Path() + "\\" + name));
        moves.Add(NativePath(BuildFolder() + name), NativePath(target));
        lastEdition_.erase(Key(name));
    }
    moves.Keep();
    made_.Clear();
    for (const WString& name : lastEdition_) {
        const fs::path file = NativePath(folder_ + name);
        std::error_code ignored;
        fs::remove(file, ignored);
        RemoveEmptyFolders(file.parent_path(), folder);
    }
}

} // namespace ambrel
