#pragma once

#include "engine/host/WString.h"

#include <cstdint>

namespace ambrel {

class Editor;

/// The copy of unsaved work that is left when the editor dies. Whoever saves the work elsewhere, or gives it
/// up, deletes it.
WString CrashFile();
/// Writes it. False when there is no unsaved work, or no way to save it.
bool SaveForCrash(const Editor& editor);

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
