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

/// Flags for changes that affect an actor's whole path. They can be combined with the flags of the namespace
/// `property`, which stand for changes at a single control point.
namespace pathproperty {
enum : uint32_t { Name = 1u << 28, TotalTime = 1u << 29, SegmentTime = 1u << 30, Elasticity = 1u << 31 };
}

/// One change that can be undone.
///
/// If the change has removed objects from the presentation, they belong to the item. The item stores no
/// pointers to other objects, but finds them by their serial numbers.
///
/// PerformUndo() is only called while the presentation is in the state after the change, and PerformRedo()
/// only while it is in the state before the change.
class UndoItem {
public:
    explicit UndoItem(WString description) : description(std::move(description)) {}
    virtual ~UndoItem() = default;

    /// Undoes the change. Returns false if there was nothing to do, e.g. because the changed object no longer
    /// exists.
    virtual bool PerformUndo() = 0;
    virtual bool PerformRedo() = 0;
    /// Returns the memory that this item uses, in bytes.
    virtual size_t MemoryUsage() const { return 0; }

    const WString description;
    /// Items with the same group number form one undo step. They are undone together.
    int group = 0;
    /// Scene and selection before the author made the change.
    std::optional<EditPlace> before;
    size_t formerFolders = 0; ///< FileNameTranslator::FolderCount() when the change was made
};

/// An undo item that stores an earlier state, e.g. of a text. Undo exchanges the stored state with the
/// present one. Redo exchanges them again.
class SwapUndoItem : public UndoItem {
public:
    using UndoItem::UndoItem;
    bool PerformUndo() final { return SwapWithCurrentState(); }
    bool PerformRedo() final { return SwapWithCurrentState(); }

private:
    virtual bool SwapWithCurrentState() = 0;
};

/// All changes that can be undone or redone, in all scenes. If they need more memory than the preferences
/// allow, the oldest ones are removed. All are removed when another presentation is opened.
///
/// All code that changes the presentation must add an item here. Before a change is undone, the scene in
/// which it was made is opened, so that the author sees what happens.
class UndoHistory {
public:
    explicit UndoHistory(Editor& editor) : editor_(editor) {}

    enum class Step { OfItsOwn, WithPrevious };
    /// Adds an item for a change that was already made. Afterwards, changes that were undone earlier can no
    /// longer be redone.
    void AddUndoItem(std::unique_ptr<UndoItem> item, Step step = Step::OfItsOwn);
    /// Makes the change that the item describes. If this succeeds, adds the item to the history.
    bool PerformAndRecord(std::unique_ptr<UndoItem> item);
    /// Calls `change` and adds an undo item for its changes. It may only change data that RecordsUndoItem
    /// stores, e.g. names and variables. Returns false if nothing has changed. Slow in a large presentation,
    /// unless `renaming` tells that only a name changes.
    bool Change(const char* description, const std::function<void()>& change, Step step = Step::OfItsOwn,
                const Renaming* renaming = nullptr);
    /// All changes made while an object of this class exists become one undo step. Create it before the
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
    /// Adds an undo item, but combines quick successive changes into one undo step, e.g. while the author
    /// types or holds an arrow button. Only changes with the same `actor` and `gadget` are combined. If
    /// `timed` is false, slow changes are combined, too.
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
    /// Like StorePathBeforeChange, but adds only one undo item while the author drags the mouse. Call
    /// EndCombinedUndoStep when he presses the mouse button and when he releases it.
    void AddPathUndoForGesture();
    /// Like StorePathBeforeChange, but combines quick successive changes of the same property into one undo
    /// step, e.g. while a key is held down. `property` is a flag of the namespaces `property` or
    /// `pathproperty`.
    void AddPathUndoForProperty(uint32_t property);
    /// Makes the next change a new undo step, even if it follows quickly.
    void EndCombinedUndoStep() { running_ = {}; }
    /// Adds an undo step if the selection changes while an object of this class exists. Adds no step if there
    /// are changes that can be redone, because they would be lost.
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
    /// Ends the changes begun by BeginDiscardableChanges. If `keep` is false, undoes them and removes their
    /// undo steps. Changes that could be redone before can then be redone again.
    void EndDiscardableChanges(bool keep);

    void Undo();
    void Redo();
    /// Returns the number of the newest undo step. Returns 0 if there is none, or if steps can be redone.
    int NewestUndoStep() const { return CanUndo() && !CanRedo() ? undo_.back()->group : 0; }
    bool CanUndo() const { return !undo_.empty(); }
    bool CanRedo() const { return !redo_.empty(); }
    /// True if an automatic change, which the author did not request, may become part of the newest undo
    /// step.
    bool CanExtendNewestStep() const { return !performing_ && !CanRedo(); }
    /// Removes all changes that could be undone or redone.
    void FreeUndoList();
    /// Returns the memory used by the changes that can be undone, in kilobytes.
    int CalculateUndoMemoryUsage() const;
    void ConstrainUndoLimit();
    /// Must be called when memory has run out. From then on, only one undo step is kept.
    void LimitToOneUndoStep() { lowMemory_ = true; }

private:
    /// A linked list, because moving its items to another list allocates no memory. If memory runs out, old
    /// undo steps are deleted, and this must not happen in the middle of an undo.
    using Items = std::list<std::unique_ptr<UndoItem>>;
    struct Journey;
    /// The undo step to which quick successive changes are added.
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
    /// True if the change can become part of the newest undo step. It must affect the same object as the last
    /// change, and the presentation must not have been saved in between. If `timed` is set, the last change
    /// must be less than a second ago.
    bool ContinuesNewestStep(std::pair<uint64_t, intptr_t> change, bool timed = true);
    void AddCombinedPathUndo(uint32_t property, bool timed);
    /// Returns a number that identifies the present state of the presentation: the number of the newest undo
    /// step. Steps that only change the selection are ignored.
    int Position() const;
    /// Remembers which undo position corresponds to the saved file. When the author returns to this position
    /// with Undo or Redo, the presentation counts as saved again. Must be called before Position() changes.
    void RememberSavedUndoPosition();

    Editor& editor_;
    Items undo_; ///< newest item last, as in redo_
    Items redo_;
    int newestGroup_ = 0;
    int forgotten_ = 0;                       ///< number of the last undo step that was removed
    int unmodified_ = 0;                      ///< Position() at which the presentation is saved, or -1
    std::optional<EditPlace> wholeStepBegan_; ///< scene and selection when the current OneStep was created
    int wholeStep_ = 0;                       ///< group number of the current OneStep, or 0
    RunningStep running_;
    std::optional<Trial> trial_;
    bool lowMemory_ = false;
    bool performing_ = false; ///< true during an undo or redo, which adds no new items
};

} // namespace ambrel
