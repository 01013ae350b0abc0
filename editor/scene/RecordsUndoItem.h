#pragma once

#include "editor/scene/UndoHistory.h"
#include "engine/actors/Actor.h"
#include "engine/presentation/PresentationProperties.h"
#include "engine/presentation/VisionChapter.h"

#include <map>
#include <optional>

namespace ambrel {

/// Undo step for changes that are not visible on the canvas: names of scenes and actors, their properties,
/// variables, scripts, and the programs and properties of the presentation.
///
/// The constructor stores the state of all this data. After the change, call RemoveUnchangedRecords() to free
/// the data that has not changed. UndoHistory::Change() does both.
class RecordsUndoItem : public SwapUndoItem {
public:
    /// Stores the data before a change. If only a name changes, pass `renaming`. Then, only objects with this
    /// name, and objects that refer to it, are stored.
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
    /// The text that the next undo or redo restores. Empty if the script did not exist at that time.
    std::optional<WString> text_;
};

/// Adds, renames or deletes a variable or a script. `from` is empty to add one, `to` is empty to delete it.
void ChangeVariable(Editor& editor, WString from, WString to, const WString& firstValue = {});
void ChangeScript(Editor& editor, WString from, WString to);
/// Deletes the scripts of a deleted actor or scene. Otherwise, a new actor with the same name would get these
/// scripts. `owner` is e.g. "Lake" for a scene or "Lake"."Balloon" for an actor, including the quotes.
void DeleteScriptsOf(Editor& editor, const WString& owner);

} // namespace ambrel
