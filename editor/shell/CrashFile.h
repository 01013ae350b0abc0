#pragma once

#include "engine/host/WString.h"
#include "platform/Processes.h"

#include <cstdint>
#include <optional>

namespace ambrel {

class Editor;

/// Manages the crash file, a copy of unsaved work that is restored after a crash. If several editors are
/// running, each has its own crash file. After a crash, the next editor that starts takes over the file of
/// the crashed one.
class CrashFile {
public:
    explicit CrashFile(Editor& editor);

    const WString& Name() const { return name_; }
    /// Searches for the crash file of an editor that has crashed. If there is one, this editor uses it from
    /// now on. Returns false if there is none.
    bool Find();
    /// Returns the name of the presentation in the crash file, and the time when it was saved.
    WString Description() const;
    /// Saves the edited presentation in the crash file. Returns false if that fails. Does nothing if there is
    /// no unsaved work or a presentation is playing.
    bool Save();
    /// Returns where the presentation contains a very long text that was shortened in the crash file. Returns
    /// an empty text if none was shortened.
    const WString& PlaceOfShortenedText() const { return cutText_; }
    /// Deletes the crash file. Must be called after the work was saved or discarded.
    void Delete() const;
    /// Renames the crash file, so that the next save does not overwrite it. Tells the author the new name.
    void PreserveCrashFile();

    /// True if `name` is the name of a file in which an editor saves unsaved work in case it crashes.
    static bool IsCrashFileName(const WString& name);
    /// True if this is the name of a crash file that was renamed by PreserveCrashFile().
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
    /// Saves the crash file if it is time to do so. Called in each pass of the main loop.
    void DoPendingWork();

private:
    Editor& editor_;
    /// Time at which the interval until the next save began. 0 before the first interval.
    int64_t lastTime_ = 0;
    bool failed_ = false;
    WString toldOfText_;
};

} // namespace ambrel
