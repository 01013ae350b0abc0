#include "engine/presentation/publishing/PublishedFolder.h"

#include "engine/host/files/FileContents.h"
#include "engine/host/files/FolderChanges.h"
#include "engine/host/files/OriginalNames.h"
#include "engine/host/files/WholeFile.h"
#include "platform/Unicode.h"
#include "platform/files/FolderIndex.h"
#include "platform/files/NewFile.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <filesystem>
#include <sstream>
#include <vector>

namespace ambrel {

namespace {

namespace fs = std::filesystem;

/// Sub-folder for documents of the presentation, e.g. price lists.
constexpr std::u16string_view Documents = u"other\\";

/// Returns the contents of a presentation file as text, in lower case for comparison. Each character consists
/// of two bytes. Texts in the file may begin at even or odd positions, so the result contains the text read
/// from the first byte and from the second byte. Returns nothing if the file cannot be read.
std::optional<std::array<std::u16string, 2>> ReadTexts(const WString& presentation) {
    const auto bytes = ReadWholeFile(presentation);
    if (!bytes) return {};
    std::array<std::u16string, 2> texts;
    for (size_t start = 0; start < std::min(texts.size(), bytes->size()); ++start) {
        std::u16string& text = texts[start];
        text.resize((bytes->size() - start) / sizeof(char16_t));
        std::memcpy(text.data(), bytes->data() + start, text.size() * sizeof(char16_t));
        // Scripts may contain "/" or "\" in file names.
        for (char16_t& unit : text) unit = unit == '/' ? u'\\' : platform::FoldCase(unit);
    }
    return texts;
}

/// Used to find out whether a presentation uses the published file `key`. Returns the text to search for in
/// the presentation file. Normally, this is the file name. For files of a 3D model, it is the folder of the
/// model, because presentations do not name the textures of models.
WString MentionOf(const WString& key) {
    constexpr std::u16string_view models = u"threed\\";
    if (!key.StartsWith(models)) return key;
    const size_t model = key.Find(u'\\', key.Find(u'\\', models.size()) + 1);
    return key.Substring(0, model) + "\\";
}

/// True if `text` contains the file name, either as a relative name or after the path of `folder`. A file
/// with the same name in another folder does not count.
bool IsMentioned(const WString& name, const WString& folder, std::u16string_view text) {
    for (size_t at = text.find(name.View()); at != text.npos; at = text.find(name.View(), at + 1)) {
        const std::u16string_view before = text.substr(0, at);
        if (!before.ends_with(u'\\') || before.ends_with(folder.View())) return true;
    }
    return false;
}

} // namespace

WString PublishedFolder::Key(const WString& name) {
    return OriginalNames::Key(name);
}

bool PublishedFolder::File::IsFileUnchanged(const WString& file, const IfUnreadable& ifAway) const {
    return std::ranges::any_of(states,
                               [&](const FileState& state) { return state.IsFileUnchanged(file, ifAway); });
}

bool PublishedFolder::File::MatchesPublishedChecksum(uint32_t contents) const {
    return std::ranges::find(states, contents, &FileState::contents) != states.end();
}

// Each line of the list describes one state of a file: checksum, size and time of the last change, then the
// name.
PublishedFolder::Files PublishedFolder::ReadPublishedFileList(const WString& list,
                                                              const IfUnreadable& ifUnreadable) {
    Files files;
    std::istringstream lines(platform::ReadFile(NativePath(list), ifUnreadable).value_or(std::string()));
    for (std::string line; std::getline(lines, line);) {
        std::istringstream parts(line);
        FileState state;
        std::string native;
        parts >> std::hex >> state.contents >> std::dec >> state.size >> state.time;
        if (parts.get() != ' ' || !std::getline(parts, native)) continue;
        // The name of the file. Names that lead to other folders are ignored. Anybody may have edited the
        // list, and publishing must not delete files elsewhere.
        const WString name = WithBackslashes(WString::FromUtf8(native));
        if (IsAbsolutePath(name) || name.Find(u"..\\") != WString::npos) continue;
        File& file = files[Key(name)];
        file.name = name;
        file.states.push_back(state);
    }
    return files;
}

void PublishedFolder::WritePublishedFileList(const Files& files) const {
    std::ostringstream lines;
    for (const auto& [key, file] : files)
        for (const FileState& state : file.states)
            lines << std::hex << state.contents << std::dec << ' ' << state.size << ' ' << state.time << ' '
                  << WithSlashes(file.name).ToUtf8() << '\n';
    const std::string text = lines.str();
    DiskFile list(TemporaryBuildFolder() + FileListName(mainFile_), VeltroFile::Writing);
    list.WriteExact(text.data(), text.size());
    list.Close();
}

PublishedFolder::PublishedFolder(const WString& mainFile, bool isEdition)
    : folder_(GetPathFolder(mainFile)), mainFile_(GetPathFileName(mainFile)), isEdition_(isEdition) {
    const fs::path folder = fs::path(NativePath(RemoveTrailingSeparators(folder_)));
    // Passed to fs::exists(), so that it does not throw an exception if it fails.
    std::error_code error;
    for (fs::path part = folder; part.has_relative_path() && !fs::exists(part, error);
         part = part.parent_path())
        made_ = StoredPath(part);
    // Allow other users of the group to write to the folder, because one of them may publish the next
    // version.
    platform::MakeGroupFolder(folder);
    fs::create_directories(folder, error);
    if (error) throw veltroFileException(platform::WriteErrorText(error.value()));
    DeleteAbandonedTempFolders(folder_);
    build_.emplace(folder_);

    const WString ownList = FileListName(mainFile_);
    const auto read = [this](const WString& list) {
        return ReadPublishedFileList(folder_ + list, UnreadableFileThrower(folder_ + list));
    };
    hasList_ = !IsNameFree(folder_ + ownList);
    lastEdition_ = listed_ = read(ownList);
    for (const FolderEntry& entry :
         ListFolderEntries(folder_ + FileListName("*"), UnreadableFileThrower(folder_)))
        if (Key(entry.name) != Key(ownList)) shared_.merge(read(entry.name));
    std::erase_if(lastEdition_, [this](const auto& file) {
        const auto& [key, published] = file;
        const WString path = folder_ + published.name;
        const bool isChanged = !published.IsFileUnchanged(path, UnreadableFileThrower(path));
        if (isChanged && key.StartsWith(Documents) && !IsNameFree(path)) edited_.insert(file);
        return isChanged || shared_.contains(key);
    });
    if (!lastEdition_.empty()) ProtectFilesOfOtherPresentations();
}

void PublishedFolder::ProtectFilesOfOtherPresentations() {
    const WString here = Key(folder_);
    for (const FolderEntry& entry : ListFolderEntries(folder_ + "*.vzn", UnreadableFileThrower(folder_))) {
        if (entry.isFolder || Key(entry.name) == Key(mainFile_)) continue;
        const auto texts = ReadTexts(folder_ + entry.name);
        std::erase_if(lastEdition_, [&](const auto& file) {
            const WString mention = MentionOf(file.first);
            const auto isMentioned = [&](const auto& text) { return IsMentioned(mention, here, text); };
            // True if the other presentation uses this file. If that presentation cannot be read, assume that
            // it uses all files in sub-folders.
            const bool isShown =
                texts ? std::ranges::any_of(*texts, isMentioned) : mention.Find(u'\\') != WString::npos;
            if (isShown) shared_.insert(file);
            return isShown;
        });
    }
}

PublishedFolder::~PublishedFolder() {
    build_.reset();
    if (!made_.IsEmpty())
        RemoveEmptyFolders(NativePath(RemoveTrailingSeparators(folder_)),
                           fs::path(NativePath(made_)).parent_path());
}

bool PublishedFolder::WasPublishedFileChanged(const WString& mainFile) {
    const WString name = GetPathFileName(mainFile);
    const Files files = ReadPublishedFileList(GetPathFolder(mainFile) + FileListName(name), TreatAsEmpty);
    const auto published = files.find(Key(name));
    return published != files.end() && !IsNameFree(mainFile) && !published->second.IsFileUnchanged(mainFile);
}

bool PublishedFolder::IsEditedPublishedDocument(const WString& name, const WString& source) const {
    const WString key = Key(name);
    const auto shared = shared_.find(key);
    return edited_.contains(key) ||
           (key.StartsWith(Documents) && shared != shared_.end() && shared->second.IsFileUnchanged(source));
}

bool PublishedFolder::IsNameTaken(const WString& name, const WString& source) const {
    const WString file = folder_ + name;
    return !IsNameFree(file) && !MayReplaceFile(Key(name)) &&
           (source.IsEmpty() || !(HaveSameContents(source, file) || IsEditedPublishedDocument(name, source)));
}

std::vector<WString> PublishedFolder::UnusedChangedDocuments() const {
    std::vector<WString> names;
    for (const auto& [key, file] : edited_) names.push_back(file.name);
    return names;
}

std::vector<WString> PublishedFolder::ListNewFiles(Files& written, const std::function<void()>& step) {
    std::vector<WString> names;
    const fs::path build = NativePath(build_->Path());
    for (const auto& entry : fs::recursive_directory_iterator(build)) {
        if (!entry.is_regular_file()) continue;
        const WString name = StoredPath(fs::relative(entry.path(), build).string()), key = Key(name);
        const FileState state = FileState::Of(TemporaryBuildFolder() + name, step);
        if (IsNameFree(folder_ + name) || MayReplaceFile(key)) {
            names.push_back(name);
            written[key] = {name, {state}};
            continue;
        }
        if (IsNameTaken(name, TemporaryBuildFolder() + name))
            throw veltroFileException(
                ("Somebody has put another file there:\n" + PathForDisplay(name)).ToUtf8());
        if (const auto edited = edited_.find(key); edited != edited_.end()) {
            // True if the author has not changed his own document since it was published, or if it now equals
            // the document in the published folder. There is then no conflict.
            const bool isKnown = edited->second.MatchesPublishedChecksum(state.contents) ||
                                 HaveSameContents(TemporaryBuildFolder() + name, folder_ + name, step);
            written[key] = isKnown ? File{name, {state}} : edited->second;
            if (!isKnown) notReplaced_.push_back(name);
            continue;
        }
        // If another presentation in this folder uses the same file, add it to the list of this presentation,
        // too. The file is only deleted when no list contains it any more.
        const auto shared = shared_.find(key);
        if (shared != shared_.end() && shared->second.MatchesPublishedChecksum(state.contents))
            written.insert(*shared);
    }
    std::partition(names.begin(), names.end(), [this](const WString& name) { return name != mainFile_; });
    return names;
}

void PublishedFolder::MoveFilesIntoPlace(const std::function<void()>& step) {
    Files written;
    const std::vector<WString> names = ListNewFiles(written, step);
    for (const auto& file : lastEdition_)
        if (kept_.contains(file.first)) written.insert(file);
    const TemporaryFolder replaced(TemporaryBuildFolder());
    FolderChanges changes(NativePath(RemoveTrailingSeparators(folder_)), NativePath(replaced.Path()));
    const platform::FolderSnapshot folders;
    const auto place = [&](const WString& name) {
        const fs::path old = NativePath(folder_ + name), built = NativePath(TemporaryBuildFolder() + name);
        // The new file name can differ from the old one in upper and lower case. Use the new name, and remove
        // the old file.
        const fs::path file = fs::path(NativePath(folder_ + GetPathFolder(name))) / built.filename();
        changes.ReplaceFile(file, built);
        std::error_code error;
        if (old != file && !fs::equivalent(old, file, error)) changes.Remove(old);
    };
    const auto placeList = [&](const Files& files) {
        WritePublishedFileList(files);
        place(FileListName(mainFile_));
    };

    Files oldAndNew = listed_;
    for (const auto& [key, file] : written) {
        File& listed = oldAndNew[key];
        listed.name = file.name;
        listed.states.insert(listed.states.end(), file.states.begin(), file.states.end());
    }
    if (isEdition_) placeList(oldAndNew);
    std::ranges::for_each(names, place);
    for (const auto& [key, file] : lastEdition_)
        if (!written.contains(key)) changes.Remove(NativePath(folder_ + file.name));
    if (isEdition_)
        placeList(written);
    else
        changes.Remove(NativePath(folder_ + FileListName(mainFile_)));
    changes.Keep();
    made_.Clear();
    std::erase_if(edited_, [&](const auto& file) { return written.contains(file.first); });
}

} // namespace ambrel
