#pragma once

#include "engine/host/WString.h"

#include <cstdint>

namespace ambrel {

class Editor;

/// The copy of unsaved work that is left when the editor dies.
WString CrashFile();
bool IsCrashFile(const WString& name);
/// Writes it, or a file beside it when it belongs to another editor. False when there is no unsaved work, or
/// no way to save it.
bool SaveForCrash(const Editor& editor);
/// The work has been saved elsewhere, or given up.
void DeleteCrashFile(const Editor& editor);
/// Gives a copy that does not open a name under which nothing replaces or deletes it, and tells the author.
void SetCrashFileAside();

/// Keeps that copy up to date while the author works.
class AutoSave {
public:
    explicit AutoSave(const Editor& editor) : editor_(editor) {}
    /// In each pass.
    void Serve();

private:
    const Editor& editor_;
    int64_t lastTime_ = 0; ///< 0: not started
};

} // namespace ambrel
