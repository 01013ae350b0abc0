#pragma once

#include "editor/scene/UndoHistory.h"
#include "engine/actors/Actor.h"
#include "engine/presentation/PresentationProperties.h"
#include "engine/presentation/VisionChapter.h"

#include <map>
#include <optional>

namespace ambrel {

/// Undo step for all changes that are not visible on the canvas: names of scenes and actors and references to
/// them, their properties, variables, scripts, and the programs and properties of the presentation.
///
/// Create the object before a change, and call RemoveUnchangedRecords() afterwards. Then, only changed data
/// remain in memory. See UndoHistory::Change().
class RecordsUndoItem : public SwapUndoItem {
public:
    /// Saves the data before a change. If `renaming` is given, nothing else may change. Then, only objects
    /// with this name and references to it are saved.
    RecordsUndoItem(WString description, Editor& editor, const Renaming* renaming = nullptr);
    /// Removes unchanged data. Returns false if nothing has changed.
    bool RemoveUnchangedRecords();
    /// Updates everything that displays the changed data.
    void ShowChanges();

    size_t MemoryUsage() const override;

private:
    template <class Properties>
    struct Record {
        WString name;
        /// Names of other objects to which this object refers.
        std::vector<WString> calls;
        Properties properties;
        bool operator==(const Record&) const = default;
    };
    template <class Properties>
    using Records = std::map<uint64_t, Record<Properties>>;

    struct Contents {
        Records<ActorProperties> actors{};
        Records<SceneProperties> scenes{};
        /// Texts of scripts by name. If the text is missing, there was no script with this name.
        std::map<WString, std::optional<WString>> scripts{};
        /// Names and initial values of variables.
        std::vector<std::pair<WString, WString>> variables;
        ProgramMap programs;
        PresentationProperties properties;
    };
    /// Reads the current data. Scenes and actors are only included if `wanted` returns true for them.
    template <class Wanted>
    Contents Read(Wanted wanted) const;
    bool SwapWithCurrentState() override;

    Editor& editor_;
    Contents other_;
};

/// Undo step for the text of a script. Must be created before the text is changed.
class ScriptTextUndoItem : public SwapUndoItem {
public:
    ScriptTextUndoItem(Editor& editor, WString name);
    size_t MemoryUsage() const override { return text_ ? text_->Length() * sizeof(char16_t) : 0; }

private:
    bool SwapWithCurrentState() override;

    Editor& editor_;
    WString name_;
    /// The text to restore: before an undo the old one, afterwards the changed one. Empty if there was no
    /// script.
    std::optional<WString> text_;
};

/// Adds, renames or deletes a variable or a script. `from` is empty to add one, `to` is empty to delete it.
void ChangeVariable(Editor& editor, WString from, WString to, const WString& firstValue = {});
void ChangeScript(Editor& editor, WString from, WString to);
/// Deletes the scripts of a deleted actor or scene. Otherwise, a new actor with the same name would get these
/// scripts. `owner` is e.g. "Scene"."Actor" or "Scene", including the quotes.
void DeleteScriptsOf(Editor& editor, const WString& owner);

} // namespace ambrel
