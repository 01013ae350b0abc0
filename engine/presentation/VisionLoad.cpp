#include "engine/gui/base/MainLoop.h"
#include "engine/host/ArrivingFiles.h"
#include "engine/host/Crc32.h"
#include "engine/host/FileSearch.h"
#include "engine/host/Files.h"
#include "engine/host/Format.h"
#include "engine/host/HostProfile.h"
#include "engine/host/Log.h"
#include "engine/host/Notifier.h"
#include "engine/host/PackedFolder.h"
#include "engine/host/TemporaryFolder.h"
#include "engine/host/VeltroFile.h"
#include "engine/presentation/MediaFolder.h"
#include "engine/presentation/MentionedFiles.h"
#include "engine/presentation/PlaySession.h"
#include "engine/presentation/Publish.h"
#include "engine/presentation/PublishedProgram.h"
#include "platform/Paths.h"

#include <algorithm>
#include <filesystem>
#include <random>
#include <unistd.h>
#include <utility>

namespace ambrel {

namespace {

/// Under its full name: its folder becomes the current one, and the names in it still have to lead there.
std::unique_ptr<VeltroFile> OpenPresentation(const WString& name) {
    constexpr char Failure[] = "failed to open AB file";
    try {
        if (!name.StartsWith(u"::")) return std::make_unique<DiskFile>(WholePath(name), VeltroFile::Reading);
    } catch (const veltroFileException& error) {
        throw veltroFileException(std::string(Failure) + ": " + error.what());
    }
    auto file = OpenFileByName(name, VeltroFile::Reading);
    if (!file) throw veltroFileException(Failure);
    return file;
}

/// What only sound actors and commands play, which read long sounds bit by bit.
bool IsPlayedSound(const WString& entryName) {
    WString folder = RemoveTrailingSeparators(GetPathFolder(entryName));
    folder.ToLower();
    return folder == u"sfx" && entryName.HasExtension("wav");
}

/// The presentation file in a folder that came out of a packed one. Publishing gives it the package's name;
/// a renamed package leaves only its extension to go by.
WString FindPresentation(const WString& folder, const WString& packedName) {
    const WString expected = folder + GetPathFileName(packedName);
    if (FileExists(expected)) {
        return expected;
    }
    for (const char* pattern : {"*.vzp", "*.vzn"}) {
        const auto found = FolderScan(folder + pattern);
        if (!found.empty()) {
            return folder + found.front().name;
        }
    }
    throw veltroFileException("failed to find a presentation file in published AB file");
}

/// Where a file is not there yet, its folder decides.
bool TakesChanges(const std::string& path) {
    std::filesystem::path nearest = path;
    while (access(nearest.c_str(), F_OK) != 0 && nearest.has_relative_path()) nearest = nearest.parent_path();
    return access(nearest.c_str(), W_OK) == 0;
}

/// Nobody is asked for missing files meanwhile.
class NoSearchQuestions {
public:
    explicit NoSearchQuestions(bool wanted) { searchAnswers.noToAll |= wanted; }
    ~NoSearchQuestions() { searchAnswers.noToAll = before_; }
    NoSearchQuestions(const NoSearchQuestions&) = delete;
    NoSearchQuestions& operator=(const NoSearchQuestions&) = delete;

private:
    const bool before_ = searchAnswers.noToAll;
};

} // namespace

void Vision::Load(const WString& name, bool showProgress) {
    InitDefaultSearchFolders();
    try {
        uint64_t start = 0;
        if (IsProgramFile(name)) {
            start = FindPackage(name);
            LogPrintfLn("loading and playing (%s)", ShownPath(name));
        }
        LoadFile(name, start, showProgress);
    } catch (const veltroFileException& error) {
        LogPrintfLn("failed to load vision - %hs", error.what());
        throw;
    } catch (const std::exception& error) {
        LogPrintfLn("failed to load vision - %hs", error.what());
        throw veltroFileException(error.what());
    }
}

void Vision::LoadFile(const WString& name, uint64_t start, bool showProgress) {
    const CallTrace trace("Vision::LoadFile()", this);
    const WString wholeName = WholePath(name);
    std::unique_ptr<TemporaryFolder> unpacked;
    std::unique_ptr<ArrivingFiles> arriving;
    auto file = OpenPresentation(name);
    file->Seek(static_cast<int64_t>(start), VeltroFile::FromStart);
    if (IsPackedFolder(*file)) {
        file.reset();
        unpacked = std::make_unique<TemporaryFolder>();
        arriving = std::make_unique<ArrivingFiles>();
        // A package with a damaged picture still plays.
        if (!ExtractPackedFolder(name, unpacked->Path(),
                                 {.start = start, .following = arriving.get(), .mayFollow = IsPlayedSound})) {
            LogPrintfLn("some files of %s are damaged", ShownPath(name));
        }
        arriving->Start();
        file = OpenPresentation(FindPresentation(unpacked->Path() + "\\", name));
    }
    const WString folder = GetMediaFolder(file->name);
    MediaFolder mediaFolder(folder);
    Vision loaded;
    {
        // A package has all that there is to it.
        const NoSearchQuestions noQuestions(unpacked != nullptr);
        loaded.ReadFromFile(*file, showProgress);
    }
    loaded.ChangeTexts(WithoutResultMarks);
    loaded.folder_ = folder;
    if (PlaybackHost::Installed().MakesSceneNamesUnique())
        TellRenamedScenes(loaded.RenameEqualScenes(nullptr));
    if (unpacked) {
        loaded.packedFile_ = wholeName;
        loaded.unpacked_ = std::move(unpacked);
        loaded.arriving_ = std::move(arriving);
    }
    Adopt(loaded);
    mediaFolder.Keep();
    if (isLocked_) {
        QueueDeferredCall([this, alive = std::weak_ptr<int>(alive_)] {
            if (!alive.expired()) CheckPassword();
        });
    }
}

WString Vision::HomeFolder() const {
    return IsFromPackage() ? GetPathFolder(packedFile_) : folder_;
}

WString Vision::OwnFile(const WString& name) const {
    const WString home = HomeFolder();
    if (home.IsEmpty() || IsAbsolutePath(name)) return name;
    const WString beside = platform::JoinPath(home.View(), name.View());
    // In a folder that users share, the file may be another one's.
    if (access(NativePath(home).c_str(), W_OK) == 0 && TakesChanges(NativePath(beside))) return beside;
    return platform::JoinPath(OwnPlace().View(), name.View());
}

WString Vision::OwnPlace() const {
    const WString home = HomeFolder();
    const WString data = "c:\\", start = data + AsFileName(fileName);
    const WString former = start + Format(" %08x", CRC32Wide(0, home.Text(), home.Length()));
    const WString identity = Identity();
    if (identity.IsEmpty()) return former + "\\";
    // An edition of another name goes on where the last one stopped.
    const auto places = FolderScan(data + "* " + identity);
    if (!places.empty()) return data + places.front().name + "\\";
    const WString place = start + " " + identity;
    std::error_code ignored;
    if (DirExists(former)) std::filesystem::rename(NativePath(former), NativePath(place), ignored);
    return place + "\\";
}

constexpr size_t IdentityLength = 16;

WString Vision::MakeIdentity() {
    std::random_device random;
    return Format("%08x%08x", random(), random());
}

WString Vision::Identity() const {
    const bool isOne =
        carried_.text.Length() == IdentityLength &&
        carried_.text.View().find_first_not_of(u"0123456789abcdef") == std::u16string_view::npos;
    return isOne ? carried_.text : WString();
}

void Vision::SetIdentity(const WString& identity) {
    // Whatever else stands there came with the file, and stays.
    if (carried_.text.IsEmpty() || !Identity().IsEmpty()) carried_.text = identity;
}

WString Vision::FindFile(const WString& name) const {
    const auto isThere = [](const WString& path) { return FileExists(path) || DirExists(path); };
    if (IsAbsolutePath(name) && isThere(name)) return name;
    // One that has come along with the presentation lies beside it.
    const WString own = IsAbsolutePath(name) ? GetPathFileName(name) : name;
    const auto in = [&own](const WString& folder) -> WString {
        return platform::JoinPath(folder.View(), own.View());
    };
    if (own.IsEmpty()) return name;
    for (const WString& found : {OwnFile(own), in(HomeFolder()), in(folder_)}) {
        if (isThere(found)) return found;
    }
    // A copy of a disc goes on with what visitors saved while they played from that.
    const WString saved = Host().IsEditor() || Identity().IsEmpty() ? WString() : in(OwnPlace());
    return FileExists(saved) ? saved : name;
}

int Vision::Merge(const WString& name, const VisionChapter* insertAfter, bool fillCanvas) {
    const auto file = OpenPresentation(name);
    const MediaFolder folder(GetMediaFolder(file->name));
    InitDefaultSearchFolders();
    Vision merged;
    merged.properties = properties;
    merged.folder_ = GetMediaFolder(file->name);
    merged.ReadFromFile(*file, true);
    if (merged.isLocked_ && !AskForPassword(merged.password)) {
        throw veltroCancelException();
    }

    TellRenamedScenes(merged.RenameEqualScenes(this));
    return Join(merged, insertAfter, fillCanvas);
}

void Vision::Save(const WString& name, bool withThumbnails) const {
    Save(name, SaveChoices{.withThumbnails = withThumbnails, .password = password});
}

WString Vision::SaveRescueCopy(const WString& name) const {
    const WString original = folder_.IsEmpty() ? fileName : folder_ + fileName + ".vzn";
    return Save(name, SaveChoices{.title = original, .isRescueCopy = true, .password = password});
}

void Vision::SaveScene(const WString& name, int index) const {
    SaveChoices choices{.onlyScene = Scenes().at(index).get(), .isAnother = true, .password = password};
    if (GetPathFolder(WholePath(name)) != folder_) choices.publishedNames = FindNamesBeside(*this);
    choices.publishedNames.merge(MarkedResults(*this));
    Save(name, choices);
}

void Vision::SaveForPublish(const WString& name, const PublishSettings& settings,
                            const std::unordered_map<WString, WString>& publishedNames) const {
    SaveChoices choices;
    // On discs, the files of all works are called "menu".
    choices.title =
        settings.type == PublishType::CdMenu ? fileName : GetPathWithoutExtension(GetPathFileName(name));
    const PublishOutput& output = OutputOf(settings.type);
    choices.withThumbnails = output.hasThumbnails;
    choices.isAnother = settings.type == PublishType::Template;
    choices.password.Set(settings.passworded && output.canBeProtected ? settings.password : WString(),
                         // Every player opens such a program, not only its own.
                         settings.lockPlay || settings.type == PublishType::ExeFile ? PasswordMode::ToPlay
                                                                                    : PasswordMode::ToEdit);
    if (settings.customWatermark) {
        const auto watermark = publishedNames.find(settings.watermarkName);
        if (watermark != publishedNames.end()) choices.watermark = watermark->second;
    }
    choices.publishedNames = publishedNames;
    Save(name, choices);
}

WString Vision::Save(const WString& name, const SaveChoices& choices) const {
    DiskFile file(name, VeltroFile::Writing);
    file.context.publishedNames = choices.publishedNames;
    file.context.cutsLongTexts = choices.isRescueCopy;
    if (!choices.isRescueCopy) file.context.folder = GetPathFolder(WholePath(name));
    WriteToFile(file, choices);
    file.Close();
    const RecordContext& context = file.context;
    return context.hasCutText && context.cutTextPlace.IsEmpty() ? WString("a script") : context.cutTextPlace;
}

// Asks until the password is right, three times at most.
bool Vision::AskForPassword(const PresentationPassword& password) {
    constexpr int Tries = 3;
    for (int attempt = 0; attempt < Tries; ++attempt) {
        const WString text = PlaybackHost::Installed().AskPassword();
        if (text.IsEmpty()) {
            return false; // the user has given up, and knows it
        }
        if (password.Accepts(text)) {
            return true;
        }
        Notifier::Current().Tell("Password Error", "The password you entered is incorrect");
    }
    Notifier::Current().Tell("Password Error",
                             "The passwords you entered were incorrect. Cancelling the Load");
    return false;
}

bool Vision::CheckPassword() {
    if (!std::exchange(isLocked_, false) || AskForPassword(password)) {
        return true;
    }
    // One that another presentation wanted to play is just left out.
    if (!PlaySession::Current()) {
        PlaybackHost::Installed().PasswordRefused(*this);
    }
    return false;
}

} // namespace ambrel
