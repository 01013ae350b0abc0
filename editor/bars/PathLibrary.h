#pragma once

#include "engine/gui/controls/requesters/ListRequester.h"
#include "engine/path/StepPath.h"

#include <optional>

namespace ambrel {

class Editor;

/// Library of saved paths of movement. The author can save the path of one actor and use it for another. Each
/// path is stored in a file. All functions except Save() open a dialog and return immediately.
class PathLibrary {
public:
    explicit PathLibrary(Editor& editor) : editor_(editor) {}

    /// Lets the author choose a saved path. It replaces the path of the current actor.
    void Load();
    /// Saves the current actor's path in a file with the name of the path. Does not overwrite an existing
    /// file.
    void Save();
    void SaveAs();
    void Delete();

private:
    enum class Question { WhatToLoad, HowToLoad, NewName, WhatToDelete };

    void Ask(Question question);
    void FillPathList();
    void HandleAnswer(Question question);
    void LoadFile(const WString& name);
    void Apply();
    bool SavePathToLibrary(const WString& name);
    void DeleteFile(const WString& name);

    Editor& editor_;
    GuiPtr<ListRequester> requester_;
    /// Names of the files that contain the saved motion paths, in the order of the displayed list.
    std::vector<WString> files_;
    std::optional<StepPath> loaded_;
};

} // namespace ambrel
