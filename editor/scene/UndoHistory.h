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

/// What changes about a path as a whole, beside the bits of `property` that its points have.
namespace pathproperty {
enum : uint32_t { Name = 1u << 28, TotalTime = 1u << 29, SegmentTime = 1u << 30, Elasticity = 1u << 31 };
}

/// One change that can be taken back.
///
/// An item owns whatever its change has taken out of the presentation. Everything else it finds anew each
/// time, by serial number, so items may be destroyed in any order and at any moment. It is taken back just as
/// the change has left everything, and made again just as it found everything.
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
    /// Where the author was before his step.
    std::optional<EditPlace> before;
    size_t formerFolders = 0; ///< FolderCount() of the FileNameTranslator at that time
};

/// Keeps how something was, or will be again: both ways it changes places with what is there.
class SwapUndoItem : public UndoItem {
public:
    using UndoItem::UndoItem;
    bool PerformUndo() final { return Swap(); }
    bool PerformRedo() final { return Swap(); }

private:
    virtual bool Swap() = 0;
};

/// What the author did, wherever it was, and what he took back. Bounded by the memory that the preferences
/// allow; otherwise only another presentation ends it.
///
/// Whoever changes the presentation tells it here. What an undo brings back is shown: the scene is opened,
/// and what was selected there before the step is selected again.
class UndoHistory {
public:
    explicit UndoHistory(Editor& editor) : editor_(editor) {}

    enum class Step { OfItsOwn, WithPrevious };
    /// For a change that has been made already. What was taken back before is gone then.
    void AddUndoItem(std::unique_ptr<UndoItem> item, Step step = Step::OfItsOwn);
    /// Makes the change, and remembers it when it succeeds.
    bool Perform(std::unique_ptr<UndoItem> item);
    /// Makes a change of what RecordsUndoItem keeps, and remembers it. False when nothing has changed. In a
    /// large work it takes its time, unless it is a mere `renaming`.
    bool Change(const char* description, const std::function<void()>& change, Step step = Step::OfItsOwn,
                const Renaming* renaming = nullptr);
    /// What is remembered while it lives is one step. Made before the author's place changes.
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
    /// As AddUndoItem for numbers that count up, colours that are tried, and letters that are typed: where
    /// such changes follow each other closely, or are not `timed`, they are one step. `gadget` tells them
    /// apart.
    void AddRunningItem(std::unique_ptr<UndoItem> item, uint64_t actor, intptr_t gadget, bool timed = true);
    /// The author has left the text. Its letters were taken back word by word; now they are one step.
    void JoinTypedText();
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
    /// Remembers another selection that is made while it lives. Looking around does not end what can be done
    /// again.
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

    /// What happens from here on may only be tried.
    void BeginTrial();
    /// Takes it back unless it is kept. Then nothing is left of it, and what could be done again before still
    /// can.
    void EndTrial(bool keep);

    void Undo();
    void Redo();
    /// Differs whenever something else has happened; 0 while steps are taken back.
    int NewestStep() const { return CanUndo() && !CanRedo() ? undo_.back()->group : 0; }
    bool CanUndo() const { return !undo_.empty(); }
    bool CanRedo() const { return !redo_.empty(); }
    /// Whether a change that nobody asked for may join the newest step.
    bool TakesFollowers() const { return !performing_ && !CanRedo(); }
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
    struct Journey;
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

    /// Takes the newest group from one list to the other.
    void Move(Items& from, Items& to, bool (UndoItem::*perform)());
    void Remember(std::unique_ptr<UndoItem> item, Step step, EditPlace before);
    size_t MemoryUsage() const;
    /// Whether the change belongs to the newest step: nothing else has happened since, and, if it is `timed`,
    /// it was a moment ago.
    bool GoesOn(std::pair<uint64_t, intptr_t> change, bool timed = true);
    void StorePathAs(uint32_t property, bool timed);
    /// Tells what has been done by now from everything else. Who only selects does nothing.
    int Position() const;
    /// Before it changes. Steps that lead back to where nothing had to be saved find it so again, unless
    /// something has changed there that none of them keeps.
    void NotePosition();

    Editor& editor_;
    Items undo_; ///< both: the newest last
    Items redo_;
    int newestGroup_ = 0;
    int forgotten_ = 0;                       ///< the last step that is in neither of them any more
    int unmodified_ = 0;                      ///< the position at which nothing has to be saved; -1 for none
    std::optional<EditPlace> wholeStepBegan_; ///< there, while a OneStep lives
    int wholeStep_ = 0;                       ///< its group, once it has one
    RunningStep running_;
    std::optional<Trial> trial_;
    bool lowMemory_ = false;
    bool performing_ = false; ///< what changes meanwhile belongs to the step that is performed
};

} // namespace ambrel
