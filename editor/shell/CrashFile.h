#pragma once

#include "engine/host/WString.h"
#include "platform/Processes.h"

#include <cstdint>
#include <optional>

namespace ambrel {

class Editor;

/// The copy of unsaved work that is left when the editor dies. Editors that run side by side have one each;
/// the next one that starts takes over what a dead one has left.
class CrashFile {
public:
    explicit CrashFile(Editor& editor);

    const WString& Name() const { return name_; }
    /// Whether a dead editor has left one. From now on it is this editor's own.
    bool Find();
    /// Which presentation it holds, and when the author worked on it.
    WString Description() const;
    /// False when it cannot be written; without unsaved work there is nothing to write. While something
    /// plays, the last copy stays.
    bool Save();
    /// Where the last copy lacks the end of a text that is too long; empty for nowhere.
    const WString& CutText() const { return cutText_; }
    /// The work has been saved elsewhere, or given up.
    void Delete() const;
    /// Gives it a name under which nothing replaces or deletes it, and tells the author.
    void SetAside();

    /// Whether an editor may keep its unsaved work under that name.
    static bool IsOne(const WString& name);
    /// Whether it has the name of such a copy that nobody opened.
    static bool WasSetAside(const WString& name);

private:
    Editor& editor_;
    std::optional<platform::NamedLock> lock_;
    WString name_;
    WString cutText_;
};

/// Keeps that copy up to date while the author works.
class AutoSave {
public:
    explicit AutoSave(Editor& editor) : editor_(editor) {}
    /// In each pass.
    void Serve();

private:
    Editor& editor_;
    int64_t lastTime_ = 0; ///< 0: not started
    bool failed_ = false;
    WString toldOfText_;
};

} // namespace ambrel
