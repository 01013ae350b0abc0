#pragma once

#include "editor/scene/EditPlace.h"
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

/// Flags for changes of an actor's whole path. The lower bits are the flags of `property`, for changes of
/// single control points.
namespace pathproperty {
enum : uint32_t { Name = 1u << 28, TotalTime = 1u << 29, SegmentTime = 1u << 30, Elasticity = 1u << 31 };
}

/// One change that can be undone.
///
/// An item owns everything that its change has removed from the presentation. It finds all other objects by
/// their serial numbers each time, so items may be destroyed in any order and at any time. PerformUndo() is
/// only called while the presentation is exactly as it was after the change, PerformRedo() only while it is
/// exactly as it was before.
class UndoItem {
public:
    explicit UndoItem(WString description) : description(std::move(description)) {}
    virtual ~UndoItem() = default;

    /// Returns false if nothing has changed, because the object no longer exists or already has the old
    /// state.
    virtual bool PerformUndo() = 0;
    virtual bool PerformRedo() = 0;
    /// Returns the memory that this item uses, in bytes.
    virtual size_t MemoryUsage() const { return 0; }

    const WString description;
    /// Adjacent items with the same group number are undone together.
    int group = 0;
    /// Scene and selection before the author made the change.
    std::optional<EditPlace> before;
    size_t formerFolders = 0; ///< FileNameTranslator::FolderCount() when the change was made
};

/// An undo item that stores one state of something. Undo and redo both exchange it with the present state.
class SwapUndoItem : public UndoItem {
public:
    using UndoItem::UndoItem;
    bool PerformUndo() final { return SwapWithCurrentState(); }
    bool PerformRedo() final { return SwapWithCurrentState(); }

private:
    virtual bool SwapWithCurrentState() = 0;
};

/// All changes that can be undone or redone, in all scenes. The preferences limit their memory. The history
/// is emptied when another presentation is opened.
///
/// All code that changes the presentation must add an item here. Undo and redo show what they change: they
/// open the scene and restore the selection from before the change.
class UndoHistory {
public:
    explicit UndoHistory(Editor& editor) : editor_(editor) {}

    enum class Step { OfItsOwn, WithPrevious };
    /// Adds an item for a change that has already been made. Changes that were undone before can then no
    /// longer be redone.
    void AddUndoItem(std::unique_ptr<UndoItem> item, Step step = Step::OfItsOwn);
    /// Makes the change of the item. If it succeeds, adds the item to the history.
    bool PerformAndRecord(std::unique_ptr<UndoItem> item);
    /// Calls `change`, which may change everything that RecordsUndoItem stores, and adds an undo item for it.
    /// Returns false if nothing has changed. Slow in a large presentation, unless only a `renaming` is made.
    bool Change(const char* description, const std::function<void()>& change, Step step = Step::OfItsOwn,
                const Renaming* renaming = nullptr);
    /// Combines all changes made during its lifetime into one undo step. Must be created before the selection
    /// or the edited scene changes.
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
    /// Like AddUndoItem, but combines changes that follow each other quickly, e.g. of a number that counts
    /// up, or typed letters. They become one undo step if `actor` and `gadget` are the same. If `timed` is
    /// false, pauses between them do not matter.
    void AddCombinedUndoItem(std::unique_ptr<UndoItem> item, uint64_t actor, intptr_t gadget,
                             bool timed = true);
    /// Must be called when the author finishes editing a text. While he types, each word is one undo step.
    /// Combines these steps into one.
    void CombineTypingSteps();
    /// Like AddUndoItem, but does nothing if the newest item already contains the same text.
    void AddTextUndoItem(std::unique_ptr<TextUndoItem> item);
    /// Adds an undo item with the paths and locks of the selected actors. Must be called before they change.
    /// Returns false if none of the actors has a path.
    bool StorePathBeforeChange();
    /// Like StorePathBeforeChange, but adds only one undo item for a whole mouse gesture. Call
    /// EndCombinedUndoStep when a gesture begins and when it ends.
    void AddPathUndoForGesture();
    /// Like StorePathBeforeChange, but combines changes that follow each other quickly, e.g. by a key that
    /// repeats. They become one undo step if `property` is the same: a flag of the namespaces `property` or
    /// `pathproperty`.
    void AddPathUndoForProperty(uint32_t property);
    /// Makes the next change a new undo step, even if it follows quickly.
    void EndCombinedUndoStep() { running_ = {}; }
    /// Adds an undo step if the selection changes during the lifetime of this object. Adds none while changes
    /// can be redone, because a new step would make that impossible.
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

    /// Begins changes that may be discarded with EndDiscardableChanges.
    void BeginDiscardableChanges();
    /// Ends the changes begun by BeginDiscardableChanges. If `keep` is false, discards them without leaving
    /// an undo step, and changes that could be redone before can be redone again.
    void EndDiscardableChanges(bool keep);

    void Undo();
    void Redo();
    /// Returns the number of the newest undo step. Returns 0 if there is none, or if steps can be redone.
    int NewestUndoStep() const { return CanUndo() && !CanRedo() ? undo_.back()->group : 0; }
    bool CanUndo() const { return !undo_.empty(); }
    bool CanRedo() const { return !redo_.empty(); }
    /// True if an automatic change, which the author did not request, may be added to the newest undo step.
    bool CanExtendNewestStep() const { return !performing_ && !CanRedo(); }
    /// Removes all changes that could be undone or redone.
    void FreeUndoList();
    /// Returns the memory used by the changes that can be undone, in kilobytes.
    int CalculateUndoMemoryUsage() const;
    void ConstrainUndoLimit();
    /// Must be called when memory has run out. From then on, only one undo step is kept.
    void LimitToOneUndoStep() { lowMemory_ = true; }

private:
    /// A linked list, because moving items between lists then needs no memory. If an allocation fails while
    /// an item is undone, the history is emptied in the middle of the undo.
    using Items = std::list<std::unique_ptr<UndoItem>>;
    struct Journey;
    /// An undo step that combines changes that follow each other quickly.
    struct RunningStep {
        std::pair<uint64_t, intptr_t> change; ///< changed actor or property, and the gadget
        int group = 0;
        int64_t time = 0; ///< time of the last change, in milliseconds
    };

    struct Trial {
        int group = 0; ///< newest undo step before the discardable changes
        Items redo;
        bool modified = false;
    };

    /// Undoes or redoes the newest step of `from` by calling `perform`, and moves it to `to`.
    void Move(Items& from, Items& to, bool (UndoItem::*perform)());
    void Remember(std::unique_ptr<UndoItem> item, Step step, EditPlace before);
    size_t MemoryUsage() const;
    /// True if the change can be combined with the newest undo step: no other change was made, the
    /// presentation was not saved since, and, if `timed` is set, less than a second has passed.
    bool ContinuesNewestStep(std::pair<uint64_t, intptr_t> change, bool timed = true);
    void AddCombinedPathUndo(uint32_t property, bool timed);
    /// Returns a number for the present state of the presentation: the newest undo step, without steps that
    /// only change the selection.
    int Position() const;
    /// Must be called before Position() changes. Remembers the position at which the presentation was saved,
    /// so that undoing back to it marks the presentation as saved. Forgets it if something else was changed
    /// there without an undo item.
    void RememberSavedUndoPosition();

    Editor& editor_;
    Items undo_; ///< newest item last, as in redo_
    Items redo_;
    int newestGroup_ = 0;
    int forgotten_ = 0;                       ///< number of the last undo step that was removed
    int unmodified_ = 0;                      ///< Position() at which the presentation is saved, or -1
    std::optional<EditPlace> wholeStepBegan_; ///< place where the current OneStep began
    int wholeStep_ = 0;                       ///< group number of the current OneStep, or 0
    RunningStep running_;
    std::optional<Trial> trial_;
    bool lowMemory_ = false;
    bool performing_ = false; ///< true during an undo or redo, which adds no new items
};

} // namespace ambrel
