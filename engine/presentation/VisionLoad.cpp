#include "engine/gui/base/MainLoop.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/files/BackgroundUnpacking.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/PackedFolder.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"
#include "engine/presentation/MediaFolder.h"
#include "engine/presentation/playing/PlaySession.h"
#include "engine/presentation/publishing/MentionedFiles.h"
#include "engine/presentation/publishing/PublishedProgram.h"
#include "platform/files/MountedFolder.h"
#include "platform/files/Paths.h"

#include <optional>
#include <utility>

namespace ambrel {

namespace {

/// Opens a presentation file. The file path is made absolute, because a relative one would become invalid
/// when loading changes the current folder.
std::unique_ptr<VeltroFile> OpenPresentation(const WString& name) {
    constexpr char Failure[] = "failed to open AB file";
    try {
        if (!name.StartsWith(u"::"))
            return std::make_unique<DiskFile>(AbsolutePath(name), VeltroFile::Reading);
    } catch (const veltroFileException& error) {
        throw veltroFileException(std::string(Failure) + ": " + error.what());
    }
    auto file = OpenFileByName(name, VeltroFile::Reading);
    if (!file) throw veltroFileException(Failure);
    return file;
}

/// True if a file in a package is only used by sound actors and commands. They can play a long sound while it
/// is still being unpacked.
bool IsPlayedSound(const WString& entryName) {
    WString folder = RemoveTrailingSeparators(GetPathFolder(entryName));
    folder.ToLower();
    return folder == u"sfx" && entryName.HasExtension("wav");
}

/// Returns the presentation file in the folder of an unpacked package, e.g. show.vzn for show.vzp. A file
/// with the name of the package comes first, if there is one.
WString FindUnpacked(const WString& folder, const WString& packedName) {
    const WString expected = folder + GetPathFileName(packedName);
    if (FileExists(expected)) {
        return expected;
    }
    for (const char* pattern : {"*.vzp", "*.vzn"}) {
        const auto found = ListFolderEntries(folder + pattern, TreatAsEmpty);
        if (!found.empty()) {
            return folder + found.front().name;
        }
    }
    throw veltroFileException("failed to find a presentation file in published AB file");
}

/// Unpacks a package into a temporary folder. Long sounds are only added to the result, and unpacked in the
/// background later.
std::unique_ptr<BackgroundUnpacking> Unpack(const WString& package, uint64_t start,
                                            const TemporaryFolder& folder) {
    auto arriving = std::make_unique<BackgroundUnpacking>();
    // If a file in the package is damaged, only write this to the log. The rest of the presentation can still
    // play.
    if (!ExtractPackedFolder(
            package, folder.Path(),
            {.start = start,
             .following = arriving.get(),
             .mayFollow = IsPlayedSound,
             .isWanted = PlaybackHost::Installed().NeedsMediaFiles() ? nullptr : IsPresentationExtension})) {
        LogPrintfLn("some files of %s are damaged", PathForDisplay(package));
    }
    return arriving;
}

} // namespace

void Vision::Load(const WString& name, bool showProgress) {
    try {
        uint64_t start = 0;
        if (IsProgramFile(name)) {
            start = FindPackageOffset(name);
            LogPrintfLn("loading and playing (%s)", PathForDisplay(name));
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
    const WString wholeName = AbsolutePath(name);
    std::unique_ptr<TemporaryFolder> unpacked;
    std::unique_ptr<BackgroundUnpacking> arriving;
    auto file = OpenPresentation(name);
    file->Seek(static_cast<int64_t>(start), VeltroFile::FromStart);
    if (IsPackedFolder(*file)) {
        file.reset();
        try {
            unpacked = std::make_unique<TemporaryFolder>();
            arriving = Unpack(name, start, *unpacked);
        } catch (const veltroNoRoomException&) {
            // The usual folder is too small, e.g. because it is in memory.
            unpacked = std::make_unique<TemporaryFolder>(platform::LargeTemporaryFolder());
            arriving = Unpack(name, start, *unpacked);
        }
        arriving->Start();
        file = OpenPresentation(FindUnpacked(unpacked->Path() + "\\", name));
    }
    const WString folder = GetMediaFolder(file->name);
    MediaFolder mediaFolder(folder);
    InitDefaultSearchFolders();
    Vision loaded;
    loaded.files.SetOpenedFile(wholeName, folder, unpacked != nullptr);
    {
        // If the presentation comes from a package, do not ask the user where missing files are, because a
        // package contains all its files.
        const ScopedValue noQuestions(searchAnswers.noToAll, searchAnswers.noToAll || unpacked);
        loaded.ReadFromFile(*file, showProgress);
    }
    loaded.ChangeTextsWithFileNames(WithoutOutputFileMarks);
    if (PlaybackHost::Installed().MakesSceneNamesUnique())
        ShowRenamedScenes(loaded.RenameDuplicateScenes(nullptr));
    if (unpacked) {
        loaded.unpacked_ = std::move(unpacked);
        loaded.arriving_ = std::move(arriving);
    }
    MoveContentsFrom(loaded);
    mediaFolder.Keep();
    platform::RememberMountedDisk(NativePath(files.OpenedFolder()));
    if (isLocked_) {
        QueueDeferredCall([this, alive = std::weak_ptr<int>(alive_)] {
            if (!alive.expired()) CheckPassword();
        });
    }
}

int Vision::Merge(const WString& name, const VisionChapter* insertAfter, Origin origin) {
    const auto file = OpenPresentation(name);
    if (IsPackedFolder(*file))
        throw veltroFileException("This is a Single File. Open it, publish it as a Multi File,\n"
                                  "and load the scenes from there.");
    std::optional<MediaFolder> folder(GetMediaFolder(file->name));
    Vision merged;
    merged.properties = properties;
    merged.files.SetPresentationFolder(GetMediaFolder(file->name));
    merged.ReadFromFile(*file, true);
    if (merged.isLocked_ && !AskForPassword(merged.password)) {
        throw veltroCancelException();
    }

    const auto renamed = merged.RenameDuplicateScenes(this);
    // The names in a template were not chosen by the author, so he need not know that they have changed.
    if (origin != Origin::Template) ShowRenamedScenes(renamed);
    const int first = JoinPresentation(merged, insertAfter, origin);
    folder.reset();
    RegisterFilesForSearch();
    return first;
}

// Asks the user for the password, at most three times. Returns true if he knows it.
bool Vision::AskForPassword(const PresentationPassword& password) {
    if (PlaySession::WasPasswordEntered(password)) return true;
    constexpr int Tries = 3;
    for (int attempt = 0; attempt < Tries; ++attempt) {
        const WString text = PlaybackHost::Installed().AskPassword();
        if (text.IsEmpty()) {
            return false;
        }
        if (password.IsPasswordCorrect(text)) {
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
    // If another presentation has opened this one, the other one continues. Otherwise, tell the program that
    // the password is unknown, so that e.g. a player can end.
    if (!PlaySession::Current()) {
        PlaybackHost::Installed().OnPasswordRefused(*this);
    }
    return false;
}

} // namespace ambrel
