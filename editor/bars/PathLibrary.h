#pragma once

#include "engine/gui/controls/ListRequester.h"
#include "engine/path/StepPath.h"

#include <optional>

namespace ambrel {

class Editor;

/// Paths that the author has saved, to use them for other actors: one file for each, in a folder of its own.
/// None of the commands waits for the author.
class PathLibrary {
public:
    explicit PathLibrary(Editor& editor) : editor_(editor) {}

    /// Offers the saved paths; the chosen one takes the place of the current actor's.
    void Load();
    /// Under the path's name. An older file of that name stays.
    void Save();
    void SaveAs();
    void Delete();

private:
    enum class Question { WhatToLoad, HowToLoad, NewName, WhatToDelete };

    void Ask(Question question);
    void FillList();
    void Answered(Question question);
    void LoadFile(const WString& name);
    void Apply();
    bool SaveUnder(const WString& name);
    void DeleteFile(const WString& name);

    Editor& editor_;
    GuiPtr<ListRequester> requester_;
    std::vector<WString> files_; ///< as listed
    std::optional<StepPath> loaded_;
};

} // namespace ambrel
