#pragma once

#include "editor/scene/undo/EditPlace.h"
#include "engine/host/WString.h"

#include <functional>
#include <list>
#include <memory>
#include <optional>
#include <utility>

namespace ambrel {

class Editor;
class TextUndoItem;
struct Renaming;

/// Flags for changes of an actor's whole path. The flags in the namespace `property` are for changes at a
/// single control point.
namespace pathproperty {
enum : uint32_t { Name = 1u << 28, TotalTime = 1u << 29, SegmentTime = 1u << 30, Elasticity = 1u << 31 };
}

/// A change that can be undone.
///
/// The item owns objects that the change has removed, e.g. a deleted actor. It has no pointers to other
/// objects, but finds them by their serial numbers.
class UndoItem {
public:
    explicit UndoItem(WString description) : description(std::move(description)) {}
    virtual ~UndoItem() = default;

    /// Undoes the change. Returns false if this has no effect, e.g. because the changed actor no longer
    /// exists.
    virtual bool PerformUndo() = 0;
    virtual bool PerformRedo() = 0;
    /// Returns the memory that this item uses, in bytes.
    virtual size_t MemoryUsage() const { return 0; }

    const WString description;
    /// Items with the same number belong to one undo step, and are undone together.
    int group = 0;
    /// The scene that was open and the actors that were selected before the change.
    std::optional<EditPlace> before;
    /// How often the presentation had been saved in another folder when the change was made. Files may have
    /// got new names since, so this number is needed to correct the file names after an undo.
    size_t formerFolders = 0;
};

/// An undo item that stores e.g. the old text. An undo restores it, and stores the present text instead. A
/// redo does the same again.
class SwapUndoItem : public UndoItem {
public:
    using UndoItem::UndoItem;
    bool PerformUndo() final { return SwapWithCurrentState(); }
    bool PerformRedo() final { return SwapWithCurrentState(); }

private:
    virtual bool SwapWithCurrentState() = 0;
};

/// All changes that can be undone or redone. If they need more memory than the author allows, the oldest ones
/// are deleted.
///
/// An item must be added for every change of the presentation. An undo first opens the scene in which the
/// change was made, so that the author sees what happens.
class UndoHistory {
public:
    explicit UndoHistory(Editor& editor) : editor_(editor) {}

    enum class Step { OfItsOwn, WithPrevious };
    /// Adds an item for a change that the caller makes itself, before or after this call. Redo is impossible
    /// afterwards.
    void AddUndoItem(std::unique_ptr<UndoItem> item, Step step = Step::OfItsOwn);
    /// Makes the change that the item describes. If this succeeds, adds the item.
    bool PerformAndRecord(std::unique_ptr<UndoItem> item);
    /// Calls `change`, and adds an undo item for what it has changed. `change` may only change names,
    /// scripts, variables, actions and properties. Returns false if nothing has changed. `renaming` makes
    /// this faster if only a name changes.
    bool Change(const char* description, const std::function<void()>& change, Step step = Step::OfItsOwn,
                const Renaming* renaming = nullptr);
    /// While an object of this class exists, all changes become one undo step. It must be created before the
    /// selection or the edited scene changes.
    class OneStep {
    public:
        explicit OneStep(UndoHistory& history);
        ~OneStep();
        OneStep(const OneStep&) = delete;
        OneStep& operator=(const OneStep&) = delete;

    private:
        UndoHistory& history_;
        bool isOutermost_;
    };
    /// Adds an undo item for a change of `actor`. `gadget` is a number for the kind of change, e.g. for the
    /// button that the author has pressed. If the last change had the same numbers and was made less than a
    /// second ago, both become one undo step. If `timed` is false, the time does not matter.
    void AddCombinedUndoItem(std::unique_ptr<UndoItem> item, uint64_t actor, intptr_t gadget,
                             bool timed = true);
    /// While the author types a text, each word is a separate undo step. Combines these steps into one. Must
    /// be called when he has finished.
    void CombineTypingSteps();
    /// Adds an undo item for a text, unless the newest item already contains the same text.
    void AddTextUndoItem(std::unique_ptr<TextUndoItem> item);
    /// Adds an undo item for the paths of the selected actors. Must be called before they are changed.
    /// Returns false if none of the actors has a path.
    bool StorePathBeforeChange();
    /// Adds an undo item for the paths of the selected actors, but only once while the author drags the
    /// mouse. EndCombinedUndoStep() must be called when he presses and when he releases the mouse button.
    void AddPathUndoForGesture();
    /// Adds an undo item for the paths of the selected actors. If the same property was changed a moment ago,
    /// both changes become one undo step, e.g. while a key is held. `property` is a flag of the namespace
    /// `property` or `pathproperty`.
    void AddPathUndoForProperty(uint32_t property);
    /// Makes sure that the next change begins a new undo step.
    void EndCombinedUndoStep() { running_ = {}; }
    /// If the selection changes while an object of this class exists, adds an undo step for this. Exception:
    /// If Redo is possible, adds none, because Redo would then become impossible.
    class SelectionStep {
    public:
        explicit SelectionStep(UndoHistory& history) : history_(history), before_(history.editor_) {}
        ~SelectionStep();
        SelectionStep(const SelectionStep&) = delete;
        SelectionStep& operator=(const SelectionStep&) = delete;

    private:
        UndoHistory& history_;
        EditPlace before_;
    };

    /// Must be called before changes that the author may cancel, e.g. in a window with the buttons Ok and
    /// Cancel.
    void BeginDiscardableChanges();
    /// Ends the changes that were begun with BeginDiscardableChanges(). If `keep` is false, undoes them.
    void EndDiscardableChanges(bool keep);

    void Undo();
    void Redo();
    /// Returns the number of the newest undo step. Returns 0 if there is none, or if Redo is possible.
    int NewestUndoStep() const { return CanUndo() && !CanRedo() ? undo_.back()->group : 0; }
    bool CanUndo() const { return !undo_.empty(); }
    bool CanRedo() const { return !redo_.empty(); }
    /// True if a change that the editor makes automatically can be added to the newest undo step, e.g. a new
    /// name for an actor.
    bool CanExtendNewestStep() const { return !performing_ && !CanRedo(); }
    /// Deletes all undo and redo steps.
    void FreeUndoList();
    /// Returns the memory that the undo steps use, in kilobytes.
    int CalculateUndoMemoryUsage() const;
    void ConstrainUndoLimit();
    /// Must be called when there is not enough memory. From now on, only one undo step is kept.
    void LimitToOneUndoStep() { lowMemory_ = true; }

private:
    /// This is a linked list because its items can be moved to another list without allocating memory. Memory
    /// may run out at any time, and this must not interrupt an undo.
    using Items = std::list<std::unique_ptr<UndoItem>>;
    struct Journey;
    /// The undo step to which the next change is added if it is of the same kind.
    struct RunningStep {
        std::pair<uint64_t, intptr_t> change; ///< what was changed, and by which control
        int group = 0;
        int64_t time = 0; ///< time of the last change, in milliseconds
    };

    struct Trial {
        int group = 0; ///< newest undo step before the discardable changes
        Items redo;
        bool modified = false;
    };

    /// Undoes or redoes one step. `from` is the list that contains it, and `to` is the list to which it is
    /// moved. `perform` is the function to call for each item.
    void Move(Items& from, Items& to, bool (UndoItem::*perform)());
    void Remember(std::unique_ptr<UndoItem> item, Step step, EditPlace before);
    size_t MemoryUsage() const;
    /// True if a change can be added to the newest undo step. It must be the same kind of change as the last
    /// one. If `timed` is true, it must follow within a second.
    bool ContinuesNewestStep(std::pair<uint64_t, intptr_t> change, bool timed = true);
    void AddCombinedPathUndo(uint32_t property, bool timed);
    /// Returns a number that stands for the present state of the presentation. It changes with every undo
    /// step, except those for the selection.
    int Position() const;
    /// Remembers the state of the presentation that was saved. If Undo or Redo returns to this state, the
    /// presentation does not need to be saved again. Must be called before the state changes.
    void RememberSavedUndoPosition();

    Editor& editor_;
    Items undo_; ///< the newest item is at the end, also in `redo_`
    Items redo_;
    int newestGroup_ = 0;
    int forgotten_ = 0; ///< number of the last undo step that was deleted to free memory
    /// Value of Position() when the presentation was saved; -1 if no undo can return to this state.
    int unmodified_ = 0;
    /// Open scene and selected actors when the present OneStep was created.
    std::optional<EditPlace> wholeStepBegan_;
    int wholeStep_ = 0; ///< number of the undo step that the present OneStep creates; 0 if there is none
    RunningStep running_;
    std::optional<Trial> trial_;
    bool lowMemory_ = false;
    bool performing_ = false; ///< true during an undo or redo; no new items are added then
};

} // namespace ambrel
