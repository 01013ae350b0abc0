#pragma once

#include "editor/menus/SavedCopy.h"
#include "engine/host/files/FileState.h"

#include <deque>
#include <functional>
#include <unordered_map>
#include <vector>

namespace ambrel {

class Editor;

/// The commands New, Open and Save, the name of the open file, and the list of recent files.
///
/// A presentation counts as saved only when its file is complete. If saving fails, the author sees the
/// reason, the old file stays unchanged, and the presentation still counts as changed.
class FileCommands {
public:
    explicit FileCommands(Editor& editor) : editor_(editor) {}

    /// Name of the open file, or "Untitled" if the presentation has none.
    WString currentFileName = "Untitled";
    bool HasFileName() const;
    FileNameTranslator fileNames;
    DocumentCopier documentCopier;
    TemporaryMedia temporaryMedia;

    // --- Functions in FileCommands.cpp ---

    /// Calls `write`, which writes the file `name`. If it throws, tells the author the reason and returns
    /// false.
    static bool Write(const WString& name, const std::function<void()>& write);
    /// Asks the author before unsaved changes are lost. Returns true if the presentation may be replaced.
    bool CheckLoseChanges();
    void NewButtonHit();
    /// If the open presentation was published as a single file or a program, tells the author that it cannot
    /// be saved, and returns true.
    bool RefuseSavingPublished() const;
    /// Opens a presentation in the next pass of the main loop. If `name` is empty, the author chooses the
    /// file.
    void LoadButtonHit(const WString& name = {});
    void ImportPPT();
    void SaveButtonHit();
    void SaveAsHit();
    /// Saves the presentation under a new name that the author chooses. Unlike SaveAsHit(), does not add the
    /// new file to the recent files.
    void CopyAs();
    /// Sets the name of the open file. Shows it in the title bar and stores it in the settings.
    void SetFilename(const WString& name);

    // --- Functions in SceneFiles.cpp: save and load single scenes ---

    void SaveChapterHit();
    void LoadChapterHit();

    // --- Functions in FileLoading.cpp ---

    enum class LoadResult { Loaded, Failed, Cancelled };
    /// Replaces the open presentation by the file `name`. If loading fails, the reason is in `loadError`, and
    /// the presentation is empty. If the file does not exist, the presentation stays unchanged. A slide show
    /// is converted to a presentation, which is loaded in the next pass of the main loop.
    LoadResult Load(const WString& name);
    WString loadError;
    /// Inserts the scenes of another file after the edited scene. Returns the index of the first inserted
    /// scene. Throws veltroFileException.
    int Merge(const WString& name, bool isTemplate = false);

    // --- Functions in RecentFiles.cpp ---

    void AddRecentFile(const WString& name);
    void ReadRecentFileList();
    /// Updates the list of recent files in the File menu. Files that no longer exist are not listed. Files
    /// with unsaved work from a crash are always listed, even if the preferences allow fewer entries.
    void ShowRecentFiles();
    const std::vector<WString>& RecentFilesInMenu() const { return shownFiles_; }
    const std::deque<WString>& RecentFiles() const { return recentFiles_; }

private:
    void ClearPresentation();
    void StartUntitledPresentation();
    /// Shows unsaved work that was restored after a crash as an untitled presentation. `original` is the file
    /// of this presentation. It does not contain the unsaved changes.
    void StartRecoveredPresentation(const WString& original);
    void SetPresentationFile(const WString& name);
    void ImportSlideShow(const WString& name);
    enum class Overwriting { Yes, SaveAs, No };
    Overwriting AskToOverwrite() const;
    /// Saves the presentation. If files that it uses were renamed, `renamed` contains their old and new
    /// names.
    bool SavePresentation(const WString& name, const std::unordered_map<WString, WString>& renamed = {});
    /// Asks the author for a new file name and saves the presentation there. Afterwards, the new file is the
    /// open one.
    bool AskForNameAndSave(const WString& title, const WString& requester);

    void RemoveRecentFile(const WString& name);
    /// Changes the list of recent files in memory and in the settings.
    void ChangeRecentFiles(const std::function<void(std::deque<WString>&)>& change);

    Editor& editor_;
    WString rescuedFile_;              ///< the open file if it contains changes restored after a crash
    WString origin_ = currentFileName; ///< the open file, or the file whose unsaved work was restored
    FileState savedFile_; ///< size, time and contents of the open file when this editor last read or saved it
    std::deque<WString> recentFiles_; ///< newest first
    std::vector<WString> shownFiles_;
};

} // namespace ambrel
