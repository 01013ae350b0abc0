#pragma once

#include "engine/host/WString.h"

#include <list>
#include <memory>

namespace ambrel {

class Editor;
class TextUndoItem;

/// What changes about a path as a whole, beside the bits of `property` that its points have.
namespace pathproperty {
enum : uint32_t { Name = 1u << 28, TotalTime = 1u << 29, SegmentTime = 1u << 30, Elasticity = 1u << 31 };
}

/// One change that can be taken back.
///
/// An item owns whatever its change has taken out of the presentation. Everything else it finds anew each
/// time, by serial number or name, so items may be destroyed in any order and at any moment.
class UndoItem {
public:
    explicit UndoItem(WString description) : description(std::move(description)) {}
    virtual ~UndoItem() = default;

    /// False when nothing has changed: what it changes is not there any more, or is so already.
    virtual bool PerformUndo() = 0;
    virtual bool PerformRedo() = 0;
    /// In bytes.
    virtual size_t MemoryUsage() const { return 0; }

    const WString description;
    /// Neighbours with the same number are undone together.
    int group = 0;
};

/// What the author did, and what he took back. Bounded by the memory that the preferences allow.
class UndoHistory {
public:
    explicit UndoHistory(Editor& editor) : editor_(editor) {}

    enum class Step { OfItsOwn, WithPrevious };
    /// For a change that has been made already. What was taken back before is gone then.
    void AddUndoItem(std::unique_ptr<UndoItem> item, Step step = Step::OfItsOwn);
    /// Makes the change, and remembers it when it succeeds.
    bool Perform(std::unique_ptr<UndoItem> item, Step step = Step::OfItsOwn);
    /// As AddUndoItem for numbers that count up, colours that are tried, and letters that are typed: where
    /// such changes follow each other closely, they are one step. `gadget` tells them apart.
    void AddRunningItem(std::unique_ptr<UndoItem> item, uint64_t actor, intptr_t gadget);
    /// As AddUndoItem, but the text that is the newest step already is no other one.
    void AddTextUndoItem(std::unique_ptr<TextUndoItem> item);
    /// The paths and locks of the selected actors, before something changes them.
    void StorePathBeforeChange();
    /// The same once for each gesture; see Selection::pathUndoTaken.
    void StorePathOnce();
    /// The same for keys that repeat and numbers that count up: changes of one `property` or `pathproperty`
    /// that follow each other closely are one step.
    void StorePathFor(uint32_t property);
    /// The present selection, before it changes.
    void AddSelectionUndo();

    void Undo();
    void Redo();
    /// Differs whenever something else has happened; 0 while steps are taken back.
    int NewestStep() const { return CanUndo() && !CanRedo() ? undoList_.back()->group : 0; }
    bool CanUndo() const { return !undoList_.empty(); }
    bool CanRedo() const { return !redoList_.empty(); }
    /// Forgets everything, also what could be done again.
    void FreeUndoList();
    /// In kilobytes.
    int CalculateUndoMemoryUsage() const;
    void ConstrainUndoLimit();
    /// Memory has run out once: from now on one step is kept.
    void SetLowMemory() { lowMemory_ = true; }

private:
    /// Linked, so that items move from list to list without an allocation: when one fails, the history is
    /// emptied in the middle of it.
    using Items = std::list<std::unique_ptr<UndoItem>>;
    struct Arrival;

    /// Takes the newest group from one list to the other.
    void Move(Items& from, Items& to, bool (UndoItem::*perform)());
    void Remember(std::unique_ptr<UndoItem> item, Step step);
    /// The newest step began with the paths of the same actors; nothing else has happened since.
    bool IsInPathStep() const;

    Editor& editor_;
    Items undoList_; ///< both: the newest last
    Items redoList_;
    int newestGroup_ = 0;
    int pathGroup_ = 0; ///< the newest step that StorePathBeforeChange has made
    uint32_t pathProperty_ = 0;
    std::pair<uint64_t, intptr_t> running_; ///< what AddRunningItem has heard of last
    int runningStep_ = 0;
    int64_t runningTime_ = 0;
    int64_t pathTime_ = 0;
    bool lowMemory_ = false;
    bool performing_ = false; ///< what changes meanwhile belongs to the step that is performed
};

} // namespace ambrel
