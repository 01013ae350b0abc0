#pragma once

#include "editor/scene/UndoHistory.h"
#include "engine/actors/Actor.h"
#include "engine/presentation/PresentationProperties.h"
#include "engine/presentation/VisionChapter.h"

#include <map>
#include <optional>

namespace ambrel {

/// All that stands on no stage: the names of scenes and actors, and by which ones they call each other; their
/// properties; variables, scripts, the programs and the properties of the presentation.
///
/// Made before a change of any of it, and told after it: only what has changed is kept, so that each
/// reference returns to just what it was. See UndoHistory::Change.
class RecordsUndoItem : public SwapUndoItem {
public:
    /// With a `renaming`, that is all that changes: only who has the name, or calls somebody by it, is looked
    /// at.
    RecordsUndoItem(WString description, Editor& editor, const Renaming* renaming = nullptr);
    /// False when nothing has changed.
    bool KeepChanges();
    /// Has everything that shows them follow.
    void ShowChanges();

    size_t MemoryUsage() const override;

private:
    template <class Properties>
    struct Record {
        WString name;
        std::vector<WString> calls; ///< the names by which it calls others
        Properties properties;
        bool operator==(const Record&) const = default;
    };
    template <class Properties>
    using Records = std::map<uint64_t, Record<Properties>>;

    struct Contents {
        Records<ActorProperties> actors{};
        Records<SceneProperties> scenes{};
        /// A name without a text stands for no script.
        std::map<WString, std::optional<WString>> scripts{};
        std::vector<std::pair<WString, WString>> variables; ///< with their first values
        ProgramMap programs;
        PresentationProperties properties;
    };
    /// Of scenes and actors, those that are `wanted`.
    template <class Wanted>
    Contents Read(Wanted wanted) const;
    bool Swap() override;

    Editor& editor_;
    Contents other_;
};

/// Made before the text of a script changes.
class ScriptTextUndoItem : public SwapUndoItem {
public:
    ScriptTextUndoItem(Editor& editor, WString name);
    size_t MemoryUsage() const override { return text_ ? text_->Length() * sizeof(char16_t) : 0; }

private:
    bool Swap() override;

    Editor& editor_;
    WString name_;
    std::optional<WString> text_; ///< none where there was no script
};

/// A variable or a script comes, goes or gets another name. Without an old name it is new, without a new one
/// it is deleted.
void ChangeVariable(Editor& editor, WString from, WString to, const WString& firstValue = {});
void ChangeScript(Editor& editor, WString from, WString to);
/// Those of an actor or a scene that goes, which is named as in "Scene"."Actor" or "Scene": another one of that
/// name would obey them.
void DeleteScriptsOf(Editor& editor, const WString& owner);

} // namespace ambrel
