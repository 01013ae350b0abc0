#include "engine/actors/Placeholder.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"
#include "engine/host/settings/Permission.h"
#include "engine/presentation/MediaFolder.h"
#include "players/full/Film.h"
#include "players/full/FullPlayer.h"
#include "players/full/PlayFiles.h"
#include "players/full/Show.h"

#include <algorithm>
#include <set>
#include <utility>

namespace ambrel {

void FullPlayer::SetPausedForQuestion(bool resting) {
    const bool wasResting = resting_ > 0;
    resting_ += resting ? 1 : -1;
    if (item_ && wasResting != (resting_ > 0)) item_->PauseForQuestion(resting);
}

void FullPlayer::AskForFile() {
    if (!std::exchange(requests_.openFile, false)) return;
    const PauseForQuestion rest(*this);
    const WString file = FileRequester(
        {.title = "Select Media file", .filters = PlayFileFilters(), .requester = "Player FileName"});
    if (!file.IsEmpty()) Open(file);
}

void FullPlayer::AskForFolder() {
    if (!std::exchange(requests_.openFolder, false)) return;
    const PauseForQuestion rest(*this);
    const WString folder =
        FileRequester({.title = "Select Folder", .kind = FileRequest::Folder, .requester = "Player Folder"});
    if (!folder.IsEmpty()) OpenFilesAndFolders({folder});
}

void FullPlayer::OpenFilesAndFolders(const std::vector<WString>& names) {
    const auto scanned = [](const WString& folder) { return RemoveTrailingSeparators(folder) + "\\"; };
    const auto isSeenFolder = [](const FolderEntry& entry) {
        return entry.isFolder && !entry.name.StartsWith(u".");
    };
    const auto hasSubfolders = [&](const WString& name) {
        return DirExists(name) &&
               std::ranges::any_of(ListFolderEntries(scanned(name) + "*.*", TreatAsEmpty), isSeenFolder);
    };
    if (guiSettings.attended && std::ranges::any_of(names, hasSubfolders)) {
        // The first answer is chosen with Enter. Use the one that the user has chosen last time.
        const std::vector<WString> answers = options_.recurseFolders ? std::vector<WString>{"&Yes", "&No"}
                                                                     : std::vector<WString>{"&No", "&Yes"};
        const int answer =
            Notifier::Current().Ask("Select Folder", "Play the files of subfolders too?", answers);
        if (answer == Notifier::Cancelled) return;
        if (answer != 0) options_.recurseFolders = !options_.recurseFolders;
    }
    Playlist list;
    for (const WString& name : names) {
        if (DirExists(name))
            list.ScanFolder(scanned(name), options_.recurseFolders);
        else if (GetPlayFileKind(name) != PlayFileKind::Playlist || !list.ReadFile(name))
            list.Add(name);
    }
    OpenList(std::move(list), names.front());
}

void FullPlayer::OpenFiles() {
    const std::vector<WString> names = std::exchange(requests_.files, {});
    if (names.empty()) return;
    const PauseForQuestion rest(*this);
    names.size() > 1 ? OpenFilesAndFolders(names) : Open(names.front());
    playRequested_ = playRequested_ || opened_;
}

void FullPlayer::Open(const WString& file) {
    const CallTrace trace("FullPlayer::Open()", this);
    const PauseForQuestion rest(*this);
    if (DirExists(file)) return OpenFilesAndFolders({file});
    if (Playlist list; GetPlayFileKind(file) == PlayFileKind::Playlist && list.ReadFile(file))
        return OpenList(std::move(list), file);
    WString reason;
    auto item = LoadItem(file, reason);
    unopenedFile_ = item ? WString() : file;
    if (!item) return ShowFailure(file, reason);
    opened_ = std::move(item);
    playlistMode_ = playRequested_ = false;
    UpdateMenuTicks();
}

void FullPlayer::OpenList(Playlist list, const WString& name) {
    PlaylistStack lists = playlists_;
    lists.Push(std::move(list));
    if (options_.random) lists.Top()->random = true;
    if (options_.repeat) lists.Top()->repeat = true;
    auto item = LoadEntry(*lists.Top(), true);
    if (!item) {
        if (!guiSettings.attended) exitCode_ = 1;
        Notifier::Current().Tell("Load Error", "No files that can be played were found in\n\"" +
                                                   PathForDisplay(name, 40) + "\"");
        return;
    }
    opened_ = std::move(item);
    playlists_ = std::move(lists);
    playlistMode_ = true;
    playRequested_ = false;
    UpdateMenuTicks();
}

std::unique_ptr<PlayItem> FullPlayer::LoadItem(const WString& file, WString& reason) {
    std::unique_ptr<PlayItem> item;
    const PlayFileKind kind = GetPlayFileKind(file);
    if (kind == PlayFileKind::Media) {
        item = Film::Open(file, [this] { RequestNextOrRepeat(); });
    } else if (kind == PlayFileKind::Presentation) {
        // Loading a presentation changes the folder for media files. The destructor of this object restores
        // it, because the present file may still need it.
        const MediaFolder folder;
        const WString title = TitleOfFile(file);
        const auto play = [this, whole = AbsolutePath(file)](Vision& presentation) {
            const ActingPresentation acting(whole, presentation.files.OpenedFolder(),
                                            presentation.files.DataFolder());
            cutShort_ = false;
            PlayPresentation(presentation);
            RequestNextOrRepeat();
        };
        if (auto presentation = Load(file, reason))
            item = std::make_unique<Show>(std::move(presentation), title, play);
    }
    return item;
}

void FullPlayer::ShowFailure(const WString& file, const WString& reason) {
    if (!guiSettings.attended) exitCode_ = 1;
    const WString name = "\n\"" + PathForDisplay(file, 40) + "\"";
    if (!FileExists(file))
        return Notifier::Current().Tell(
            "Load Error",
            (IsNameFree(file) ? "This file does not exist." : "This file cannot be read.") + name);
    switch (GetPlayFileKind(file)) {
    case PlayFileKind::Media: Notifier::Current().Tell("Load Error", "Invalid Media Type" + name); break;
    case PlayFileKind::Playlist:
        Notifier::Current().Tell("Load Error", "The playlist cannot be read." + name);
        break;
    case PlayFileKind::Presentation:
        if (!reason.IsEmpty()) ShowLoadFailure(file, reason);
        break;
    default:
        Notifier::Current().Tell("File Error",
                                 "This file type is not compatible with the\nAmbrel Player.  Please select a "
                                 "media file or\nAmbrel Media File");
    }
}

template <class List>
std::unique_ptr<PlayItem> FullPlayer::LoadEntry(List& list, bool forward) {
    std::set<WString> unplayable;
    WString last;
    for (;;) {
        const std::optional<WString> entry = forward ? list.Next() : list.Previous();
        // Stop if there is no other file. At the start of the list, Previous() returns the first file again
        // and again.
        if (!entry || (!forward && *entry == last)) return nullptr;
        WString reason;
        if (auto item = LoadItem(*entry, reason)) return item;
        LogPrintfLn("%s cannot be played and is skipped", PathOrNameForDisplay(*entry));
        if (!guiSettings.attended) exitCode_ = 1;
        last = *entry;
        unplayable.insert(last);
        if (!list.HasEntriesBesides(unplayable)) return nullptr;
    }
}

/// Plays the next or previous file of the playlist. If there is no playlist, "Previous" returns to the start
/// of the file.
void FullPlayer::ChangeTrack(bool forward) {
    if (!playlistMode_) {
        if (!forward && item_) item_->Seek(0);
        return;
    }
    const PauseForQuestion rest(*this);
    PlaylistStack lists = playlists_;
    if (auto item = LoadEntry(lists, forward)) {
        opened_ = std::move(item);
        playlists_ = std::move(lists);
        playRequested_ = true;
    } else if (forward) {
        requests_.stop = true; // The playlist has ended.
    } else if (item_) {
        item_->Seek(0);
    }
}

void FullPlayer::UpdateMenuTicks() {
    const Playlist* list = playlistMode_ ? playlists_.Top() : nullptr;
    menu_->Tick(PlayCommand::ToggleDetailed, options_.detailed);
    menu_->Tick(PlayCommand::ToggleRepeat, list ? list->repeat : options_.repeat);
    menu_->Tick(PlayCommand::ToggleRandom, list ? list->random : options_.random);
    if (PlayItem* item = opened_ ? opened_.get() : item_.get()) item->SetLoop(options_.repeat && !list);
}

} // namespace ambrel
