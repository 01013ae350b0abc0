#pragma once

#include "editor/scene/undo/UndoHistory.h"
#include "engine/actors/Actor.h"
#include "engine/presentation/PresentationProperties.h"
#include "engine/presentation/VisionChapter.h"

#include <map>
#include <optional>

namespace ambrel {

/// Undo step for changes that are not visible on the canvas, e.g. of names, scripts, variables, actions and
/// properties.
///
/// The constructor must be called before the change. It stores all data that may change.
/// RemoveUnchangedRecords() must be called afterwards, and frees the data that have not changed.
/// UndoHistory::Change() does both.
class RecordsUndoItem : public SwapUndoItem {
public:
    /// Stores the data before a change. `renaming` is null, or says which name will change. In this case,
    /// only scenes and actors that contain this name are stored.
    RecordsUndoItem(WString description, Editor& editor, const Renaming* renaming = nullptr);
    /// Frees stored data that have not changed. Returns false if nothing has changed.
    bool RemoveUnchangedRecords();
    /// Updates everything in the editor that shows the changed data.
    void ShowChanges();

    size_t MemoryUsage() const override;

private:
    template <class Properties>
    struct Record {
        WString name;
        /// All names in the actions of this scene or actor, e.g. those of other actors.
        std::vector<WString> calls;
        Properties properties;
        bool operator==(const Record&) const = default;
    };
    template <class Properties>
    using Records = std::map<uint64_t, Record<Properties>>;

    struct Contents {
        Records<ActorProperties> actors{};
        Records<SceneProperties> scenes{};
        /// Texts of scripts. The key is the name of the script. A text without value means that there was no
        /// such script.
        std::map<WString, std::optional<WString>> scripts{};
        /// Names and initial values of variables.
        std::vector<std::pair<WString, WString>> variables;
        ProgramMap programs;
        PresentationProperties properties;
    };
    /// Reads the present data. `wanted` is called for each scene and actor. If it returns false, the scene or
    /// actor is left out.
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
    /// The text that the next undo or redo restores. Has no value if the script did not exist.
    std::optional<WString> text_;
};

/// Adds, renames or deletes a variable or a script. When one is added, `from` is empty. When one is deleted,
/// `to` is empty.
void ChangeVariable(Editor& editor, WString from, WString to, const WString& firstValue = {});
void ChangeScript(Editor& editor, WString from, WString to);
/// Deletes all scripts of a deleted scene or actor. Otherwise, a new actor with the same name would run them.
/// `owner` is the name with the quotes, e.g. "Lake" or "Lake"."Balloon".
void DeleteScriptsOf(Editor& editor, const WString& owner);

} // namespace ambrel
