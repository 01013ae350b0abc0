#pragma once

#include "engine/host/WString.h"

#include <deque>

namespace ambrel {

class Editor;

/// New, Open, Save and what belongs to them: the file that is open, and the ones that were.
class FileCommands {
public:
    explicit FileCommands(Editor& editor) : editor_(editor) {}

    /// "Untitled" for a presentation without a file.
    WString currentFileName = "Untitled";
    bool hasFileName = false;
    /// The last Save As ended at its file requester.
    bool saveAsCancelled = false;

    /// Asks about unsaved changes. True when the presentation may be replaced.
    bool CheckLoseChanges();
    void NewButtonHit();
    /// Queues the opening; an empty name asks.
    void LoadButtonHit(const WString& name = {});
    void ImportPPT(const WString& name = {});
    void SaveButtonHit();
    void SaveAsHit();
    void CopyAs();
    void SaveChapterHit();
    void LoadChapterHit();

    enum class LoadResult { Loaded, Failed, Cancelled };
    /// Replaces the presentation. After a failure there is an empty one; loadError says why.
    LoadResult Load(const WString& name);
    WString loadError;
    /// Adds the scenes of another file behind the edited one; the index of the first. Throws
    /// veltroFileException.
    int Merge(const WString& name);

    void SetFilename(const WString& name);
    void AddRecentFile(const WString& name, bool rebuildMenu = true);
    void ReadRecentFileList();
    void SaveRecentFileList() const;
    const std::deque<WString>& RecentFiles() const { return recentFiles_; }

private:
    Editor& editor_;
    std::deque<WString> recentFiles_; ///< the newest first
};

} // namespace ambrel
