#pragma once

#include "engine/host/WString.h"

#include <list>
#include <memory>
#include <optional>
#include <utility>

namespace ambrel {

class Editor;
class TextUndoItem;
struct CallRenaming;
struct Renaming;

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
    /// A scene, a variable or a script has got another name elsewhere: what the item keeps follows.
    virtual void RenameReferences(const Renaming&) {}
    /// The same for the calls in the texts of scripts.
    virtual void RenameCalls(const CallRenaming&) {}
    /// In bytes.
    virtual size_t MemoryUsage() const { return 0; }

    const WString description;
    /// Neighbours with the same number are undone together.
    int group = 0;
};

/// What the author did, and what he took back. Bounded by the memory that the preferences allow.
///
/// The storyboard has a history of its own, and so has the scene that was opened last. Each is there again
/// when the author comes back.
class UndoHistory {
public:
    explicit UndoHistory(Editor& editor) : editor_(editor) {}

    void EnterStoryboard() { Enter(storyboard_); }
    void EnterScene(uint64_t serial);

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
    /// False when none of them has a path.
    bool StorePathBeforeChange();
    /// The same once for each gesture, which begins and ends with EndRunningStep.
    void StorePathOnce();
    /// The same for keys that repeat and numbers that count up: changes of one `property` or `pathproperty`
    /// that follow each other closely are one step.
    void StorePathFor(uint32_t property);
    /// What follows is another step, however close.
    void EndRunningStep() { running_ = {}; }
    /// The present selection, before it changes. Looking around does not end what can be done again.
    void AddSelectionUndo();

    /// What happens from here on may only be tried.
    void BeginTrial();
    /// Takes it back unless it is kept. Then nothing is left of it, and what could be done again before still
    /// can.
    void EndTrial(bool keep);

    void Undo();
    void Redo();
    /// Differs whenever something else has happened; 0 while steps are taken back.
    int NewestStep() const { return CanUndo() && !CanRedo() ? present_->undo.back()->group : 0; }
    bool CanUndo() const { return !present_->undo.empty(); }
    bool CanRedo() const { return !present_->redo.empty(); }
    /// Forgets everything, also what could be done again, and elsewhere.
    void FreeUndoList();
    /// For the steps of the other view: those of the present one are taken back in their order, and find the
    /// names of their time.
    void RenameReferences(const Renaming& renaming);
    void RenameCalls(const CallRenaming& renaming);
    /// In kilobytes, of both views.
    int CalculateUndoMemoryUsage() const;
    void ConstrainUndoLimit();
    /// Memory has run out once: from now on one step is kept.
    void SetLowMemory() { lowMemory_ = true; }

private:
    /// Linked, so that items move from list to list without an allocation: when one fails, the history is
    /// emptied in the middle of it.
    using Items = std::list<std::unique_ptr<UndoItem>>;
    struct Arrival;
    struct Steps {
        Items undo; ///< both: the newest last
        Items redo;
        size_t MemoryUsage() const;
    };
    /// Changes that follow each other, and are one step.
    struct RunningStep {
        std::pair<uint64_t, intptr_t> change; ///< what tells them from others
        int group = 0;
        int64_t time = 0; ///< of the last one
    };

    struct Trial {
        int group = 0; ///< the newest step before it
        Items redo;
        bool modified = false;
    };

    void Enter(Steps& steps);
    template <class Do>
    void ForEachOfOtherView(Do action);

    /// Takes the newest group from one list to the other.
    void Move(Items& from, Items& to, bool (UndoItem::*perform)());
    void Remember(std::unique_ptr<UndoItem> item, Step step);
    /// Whether the change belongs to the newest step: nothing else has happened since, and, if it is `timed`,
    /// it was a moment ago.
    bool GoesOn(std::pair<uint64_t, intptr_t> change, bool timed = true);
    void StorePathAs(uint32_t property, bool timed);

    Editor& editor_;
    Steps storyboard_;
    Steps scene_;
    uint64_t sceneSerial_ = 0;
    Steps* present_ = &storyboard_;
    int newestGroup_ = 0;
    RunningStep running_;
    std::optional<Trial> trial_;
    bool lowMemory_ = false;
    bool performing_ = false; ///< what changes meanwhile belongs to the step that is performed
};

} // namespace ambrel
