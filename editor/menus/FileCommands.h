#pragma once

#include "editor/menus/SavedCopy.h"
#include "engine/host/FileState.h"

#include <deque>
#include <functional>
#include <unordered_map>
#include <vector>

namespace ambrel {

class Editor;

/// New, Open, Save and what belongs to them: the file that is open, and the ones that were.
///
/// Work counts as saved only when its file is complete. After a failure the author knows why, the old file is
/// as it was, and the presentation still counts as changed.
class FileCommands {
public:
    explicit FileCommands(Editor& editor) : editor_(editor) {}

    /// "Untitled" for a presentation without a file.
    WString currentFileName = "Untitled";
    bool HasFileName() const;
    FileNameTranslator fileNames;
    DocumentCopier documentCopier;

    // --- FileCommands.cpp ---

    /// Tells the author when it fails, with the reason that an exception gives.
    static bool Write(const WString& name, const std::function<void()>& write);
    /// Asks about unsaved changes. True when the presentation may be replaced.
    bool CheckLoseChanges();
    void NewButtonHit();
    /// Whether a published file is open, which cannot be saved; the author is told.
    bool RefuseLocked() const;
    /// Requests the opening; an empty name asks.
    void LoadButtonHit(const WString& name = {});
    void ImportPPT();
    void SaveButtonHit();
    void SaveAsHit();
    /// As SaveAs, but keeps the copy out of the recent files.
    void CopyAs();
    /// The name of the open file, for the title and the next start.
    void SetFilename(const WString& name);

    // --- SceneFiles.cpp: scenes as files of their own ---

    void SaveChapterHit();
    void LoadChapterHit();

    // --- FileLoading.cpp ---

    enum class LoadResult { Loaded, Failed, Cancelled };
    /// Replaces the presentation. After a failure there is an empty one, unless there was no such file;
    /// loadError says why.
    LoadResult Load(const WString& name);
    WString loadError;
    /// Adds the scenes of another file behind the edited one; the index of the first. Throws
    /// veltroFileException.
    int Merge(const WString& name, bool isTemplate = false);

    // --- RecentFiles.cpp ---

    void AddRecentFile(const WString& name);
    void ReadRecentFileList();
    /// Shows the recent files that exist in the File menu, as many as the preferences allow. Rescued work is
    /// always shown.
    void ShowRecentFiles();
    const std::vector<WString>& ShownRecentFiles() const { return shownFiles_; }
    const std::deque<WString>& RecentFiles() const { return recentFiles_; }

private:
    void EmptyPresentation();
    void BeginUntitled();
    /// Unsaved work that was found, of which this file holds an older state.
    void BeginRecovered(const WString& original);
    void SetOrigin(const WString& name);
    void ImportSlideShow(const WString& name);
    enum class Overwriting { Yes, SaveAs, No };
    Overwriting AskToOverwrite() const;
    /// The file calls what the presentation reads by the new names.
    bool SavePresentation(const WString& name, const std::unordered_map<WString, WString>& renamed = {});
    /// Asks for another name, under which the author goes on.
    bool SaveElsewhere(const WString& title, const WString& requester);

    void RemoveRecentFile(const WString& name);
    /// Changes the list here and in the settings.
    void ChangeRecentFiles(const std::function<void(std::deque<WString>&)>& change);

    Editor& editor_;
    WString rescuedFile_;             ///< the open file if it is rescued work that was not saved elsewhere
    WString origin_;                  ///< the open file, or that whose unsaved work was found
    FileState savedFile_;             ///< the open one, as this editor left it
    std::deque<WString> recentFiles_; ///< the newest first
    std::vector<WString> shownFiles_;
};

} // namespace ambrel
