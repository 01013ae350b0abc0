#pragma once

#include "engine/host/WString.h"
#include "platform/Processes.h"

#include <cstdint>
#include <optional>

namespace ambrel {

class Editor;

/// The crash file is a copy of the edited presentation. After a crash, the author can restore his unsaved
/// work from it. If several editors are running, each has its own crash file.
class CrashFile {
public:
    explicit CrashFile(Editor& editor);

    const WString& Name() const { return name_; }
    /// Searches for a crash file of an editor that has crashed. If there is one, this editor takes it over
    /// and returns true.
    bool Find();
    /// Returns the name of the presentation in the crash file, and the time when the file was saved.
    WString Description() const;
    /// Saves the edited presentation to the crash file. Returns false if this fails. Does nothing if there
    /// are no unsaved changes, or while a presentation plays.
    bool Save();
    /// Very long texts are shortened in the crash file. Returns the name of the part of the presentation that
    /// contains such a text. Returns an empty text if none was shortened.
    const WString& PlaceOfShortenedText() const { return cutText_; }
    /// Deletes the crash file. Must be called after the work was saved or discarded.
    void Delete() const;
    /// Gives the crash file another name, so that it is not overwritten. Shows this name to the author.
    void PreserveCrashFile();

    /// True if `name` is the name of any editor's crash file.
    static bool IsCrashFileName(const WString& name);
    /// True if `name` is a name that PreserveCrashFile() has given to a crash file.
    static bool IsPreservedCrashFile(const WString& name);

private:
    Editor& editor_;
    std::optional<platform::NamedLock> lock_;
    WString name_;
    WString cutText_;
};

/// Saves the crash file regularly while the author works.
class AutoSave {
public:
    explicit AutoSave(Editor& editor) : editor_(editor) {}
    /// Saves the crash file if enough time has passed. Must be called in each pass of the main loop.
    void DoPendingWork();

private:
    Editor& editor_;
    /// Time of the last save or, before the first save, the time when the editor was started.
    int64_t lastTime_ = 0;
    bool failed_ = false;
    WString toldOfText_;
};

} // namespace ambrel
