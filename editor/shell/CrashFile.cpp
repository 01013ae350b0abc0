#include "editor/shell/CrashFile.h"

#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/shell/Playing.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/presentation/Vision.h"

#include <ctime>
#include <sys/stat.h>
#include <utility>

namespace ambrel {

namespace {

/// If more editors than this run at the same time, some of them share a crash file.
constexpr int MostEditors = 16;

WString Numbered(const char* name, int number) {
    return number == 1 ? WString(name) : name + WString(number);
}

WString FileOf(int number) {
    return "c:\\" + Numbered("TempABFile", number) + ".vzn";
}

/// If the author does not want to open a crash file, it gets this name, so that it is not overwritten. If
/// there is already such a file, a number is added.
constexpr char AsideName[] = "c:\\Rescued.vzn";

/// Each running editor has a number and holds a lock with this name. While the lock exists, no other editor
/// uses the crash file with the same number.
std::string LockOf(int number) {
    return Numbered(EditorProfile.name, number).ToUtf8();
}

} // namespace

CrashFile::CrashFile(Editor& editor) : editor_(editor) {
    int number = 0;
    do lock_.emplace(LockOf(++number));
    while (lock_->WasNameAlreadyTaken() && number < MostEditors);
    name_ = FileOf(number);
}

bool CrashFile::Find() {
    for (int number = 1; number <= MostEditors && IsNameFree(name_); ++number) {
        const WString file = FileOf(number);
        if (!IsNameFree(file) && !platform::NamedLock(LockOf(number)).WasNameAlreadyTaken())
            RenameFile(file, name_);
    }
    return !IsNameFree(name_);
}

WString CrashFile::Description() const {
    WString text = "A new presentation";
    try {
        DiskFile file(name_, VeltroFile::Reading);
        file.context.longChunkHeaders = false;
        ChunkHeader header;
        file.ReadChunkHeader(header, true);
        if (const WString original = file.ReadString(); IsAbsolutePath(original))
            text = PathForDisplay(original);
    } catch (const veltroFileException&) {
        // The file cannot be read. The author learns this when he opens it.
        return {};
    }
    struct stat file;
    if (stat(NativePath(name_).c_str(), &file) != 0) return text;
    std::tm time;
    localtime_r(&file.st_mtime, &time);
    char date[64] = "";
    std::strftime(date, sizeof(date), "%d %B %Y, %H:%M", &time);
    return text + "\n" + date;
}

bool CrashFile::Save() {
    const CallTrace trace("CrashFile::Save()", this);
    if (!editor_.IsModified() || editor_.presentationLocked) return true;
    // While a scene plays, commands change its actors. Do not save these changes. The crash file was already
    // saved before the scene began to play.
    if (editor_.playing->IsPlaying()) return true;
    // A presentation without scenes could not be loaded again.
    if (editor_.presentation->GetChapterCount() == 0) return true;
    try {
        cutText_ = editor_.presentation->SaveRescueCopy(name_);
        return true;
    } catch (const veltroFileException& error) {
        LogPrintfLn("the work could not be saved for a crash - %hs", error.what());
        return false;
    }
}

void CrashFile::Delete() const {
    DeleteFileForced(name_);
}

void CrashFile::PreserveCrashFile() {
    const WString kept = MakeFreeNumberedName(AsideName);
    if (!RenameFile(name_, kept)) return;
    LogPrintfLn("the work of the last run is kept as %s", PathForDisplay(kept));
    // Add the file to the list of recent files under its real file path on this computer, so that the author
    // can find it.
    editor_.files->AddRecentFile(StoredPath(NativePath(kept)));
    PostNotification(
        {.message = "The work of the last run was not opened.\nYou can find it in the File menu as " +
                    GetPathFileName(kept) + ".",
         .buttons = "Ok",
         .title = "Ambrel Media Temp File"});
}

bool CrashFile::IsCrashFileName(const WString& name) {
    for (int number = 1; number <= MostEditors; ++number)
        if (NativePath(name) == NativePath(FileOf(number))) return true;
    return false;
}

bool CrashFile::IsPreservedCrashFile(const WString& name) {
    const WString start = GetPathWithoutExtension(AsideName);
    // Compare the file names first, because NativePath() may take long if the disk does not respond.
    return GetPathFileName(name).StartsWith(GetPathFileName(start).View()) &&
           NativePath(name).starts_with(NativePath(start));
}

void AutoSave::DoPendingWork() {
    // Do not save while the editor is busy or a presentation plays.
    if (!editor_.prefs.autoSave || WaitCursorCount() > 0 || playback.playing > 0) return;
    if (lastTime_ == 0) lastTime_ = FrameStartTime;
    constexpr int64_t Minute = 60000;
    const int64_t overdue = FrameStartTime - lastTime_ - editor_.prefs.autoSaveTime * Minute;
    // Time in milliseconds. Only save if the author has not used mouse or keyboard for this time, because
    // saving would disturb him. If he makes no such pause for a minute, save anyway.
    constexpr int64_t Rest = 2000;
    const bool resting = FrameStartTime - LastInputTime() >= Rest || overdue >= Minute;
    if (overdue < 0 || !resting || mouse.buttons[0] || mouse.buttons[1]) return;
    lastTime_ = FrameStartTime;
    const bool failed = !editor_.crashFile->Save();
    const WString& cutText = editor_.crashFile->PlaceOfShortenedText();
    if (std::exchange(toldOfText_, cutText) != cutText && !cutText.IsEmpty())
        PostNotification({.message = "This text is longer than a presentation can hold:\n" +
                                     PlainTextToMarkup(cutText) +
                                     "\n\nIt cannot be saved until it is shorter. The copy of your "
                                     "unsaved work\nholds its first 18,000 characters.",
                          .buttons = "Ok",
                          .title = "Warning",
                          .width = 440,
                          .height = 190});
    if (std::exchange(failed_, failed) || !failed) return;
    PostNotification({.message = "Ambrel Media cannot keep a copy of your unsaved work\nin case of a crash. "
                                 "Is the disk full?\n\nPlease save the presentation.",
                      .buttons = "Ok",
                      .title = "Warning",
                      .width = 400,
                      .height = 170});
}

} // namespace ambrel
