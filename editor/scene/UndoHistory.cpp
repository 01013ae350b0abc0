/*
 * Keeps one pair of undo and redo lists for the storyboard and one for the edited scene, and works
 * on the pair that `present_` points to. New items pass through `Remember`, which empties the redo
 * list, numbers the item's group and drops old items. `Move` carries whole groups from one list to
 * the other. While items work, `performing_` is set, so that changes they cause are not recorded
 * again. A trial notes the newest group and saves the redo list, so that later groups can be taken
 * back.
 */
#include "editor/scene/UndoHistory.h"

#include "editor/Editor.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/scene/Selection.h"
#include "editor/scene/UndoItems.h"
#include "editor/shell/Desk.h"
#include "engine/actors/SoundChannels.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/host/CallTrace.h"
#include "platform/Clock.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace ambrel {

namespace {

/// Ends a step of changes that follow each other, in milliseconds.
constexpr int64_t Pause = 1000;

/// Sets a switch for as long as it lives.
class Raised {
public:
    explicit Raised(bool& flag) : flag_(flag) { flag_ = true; }
    ~Raised() { flag_ = false; }
    Raised(const Raised&) = delete;
    Raised& operator=(const Raised&) = delete;

private:
    bool& flag_;
};

} // namespace

void UndoHistory::AddUndoItem(std::unique_ptr<UndoItem> item, Step step) {
    if (!performing_) Remember(std::move(item), step);
}

bool UndoHistory::Perform(std::unique_ptr<UndoItem> item, Step step) {
    // Inside another item's work, the change is made but not recorded, because it belongs to that
    // item.
    if (performing_) return item->PerformRedo();
    {
        const Raised performing(performing_);
        if (!item->PerformRedo()) return false;
    }
    editor_.SetSceneModified(true);
    Remember(std::move(item), step);
    return true;
}

void UndoHistory::Remember(std::unique_ptr<UndoItem> item, Step step) {
    // The next line would destroy what can be redone, so a trial saves it for `EndTrial`. While
    // the list is empty, further items leave the saved one alone.
    if (trial_ && CanRedo()) trial_->redo = std::exchange(present_->redo, {});
    present_->redo.clear();
    // If `newestGroup_` is 7 and the last item has group 7, `WithPrevious` gives 7 again, and both
    // are undone together. Otherwise the item starts group 8.
    item->group = step == Step::WithPrevious && CanUndo() ? present_->undo.back()->group : ++newestGroup_;
    present_->undo.push_back(std::move(item));
    ConstrainUndoLimit();
}

bool UndoHistory::GoesOn(std::pair<uint64_t, intptr_t> change, bool timed) {
    const int64_t now = platform::Clock::Current().Milliseconds();
    // Time and change are noted on every call, so the pause counts from the last change, not the
    // first. Timed changes at 0, 900 and 1800 ms stay together, but one at 2800 ms starts a new
    // step.
    const int64_t since = now - std::exchange(running_.time, now);
    const bool follows = std::exchange(running_.change, change) == change && (!timed || since < Pause);
    // Fails once the running group is no longer the newest step. Zero means that no step is
    // running.
    return follows && running_.group && running_.group == NewestStep();
}

void UndoHistory::AddRunningItem(std::unique_ptr<UndoItem> item, uint64_t actor, intptr_t gadget) {
    // A continued step drops the new item, because the one stored first holds the earlier state,
    // to which undo must return.
    if (performing_ || GoesOn({actor, gadget})) return;
    AddUndoItem(std::move(item));
    running_.group = NewestStep();
}

void UndoHistory::AddTextUndoItem(std::unique_ptr<TextUndoItem> item) {
    const auto* newest = CanUndo() ? dynamic_cast<const TextUndoItem*>(present_->undo.back().get()) : nullptr;
    if (!newest || !newest->HasSameText(*item)) AddUndoItem(std::move(item));
}

bool UndoHistory::StorePathBeforeChange() {
    auto item = std::make_unique<ChangePathUndoItem>(editor_);
    if (item->IsEmpty()) return false;
    AddUndoItem(std::move(item));
    return true;
}

void UndoHistory::StorePathAs(uint32_t property, bool timed) {
    constexpr intptr_t ofPaths = -1;
    if (performing_) return;
    if (GoesOn({property, ofPaths}, timed)) {
        const auto* newest = dynamic_cast<const ChangePathUndoItem*>(present_->undo.back().get());
        if (newest && newest->HoldsSelectedActors()) return;
    }
    // Zero if no path was stored, so that the next call tries again.
    running_.group = StorePathBeforeChange() ? NewestStep() : 0;
}

void UndoHistory::StorePathOnce() {
    StorePathAs(0, false);
}

void UndoHistory::StorePathFor(uint32_t property) {
    StorePathAs(property, true);
}

void UndoHistory::AddSelectionUndo() {
    // Adding an item would clear the redo list, which a mere selection must not cost the author.
    if (!CanRedo()) AddUndoItem(std::make_unique<SelectionUndoItem>(editor_));
}

void UndoHistory::Undo() {
    const CallTrace trace("UndoHistory::Undo()", this);
    Move(present_->undo, present_->redo, &UndoItem::PerformUndo);
}

void UndoHistory::Redo() {
    const CallTrace trace("UndoHistory::Redo()", this);
    Move(present_->redo, present_->undo, &UndoItem::PerformRedo);
}

/// Takes items to the end of a list, whatever happens on the way.
struct UndoHistory::Arrival {
    Items& to;
    Items items;
    ~Arrival() { to.splice(to.end(), items); }
};

void UndoHistory::Move(Items& from, Items& to, bool (UndoItem::*perform)()) {
    if (performing_) return;
    if (from.empty()) return Beep();
    EndRunningStep(); // what comes next may look like its continuation, but ends what can be done again
    {
        const Raised performing(performing_);
        bool changed = false;
        while (!changed && !from.empty()) { // a step that changes nothing would look like a broken key
            const int group = from.back()->group;
            do {
                // In neither list while it works: the history may be emptied meanwhile.
                Arrival moving{to, {}};
                // Items leave from the end and arrive at the end, which reverses their order: a
                // group made as 1, 2, 3 is undone as 3, 2, 1 and redone as 1, 2, 3.
                moving.items.splice(moving.items.end(), from, std::prev(from.end()));
                // `|=` still calls this item when an earlier one of the group has already changed
                // something.
                changed |= (moving.items.back().get()->*perform)();
            } while (!from.empty() && from.back()->group == group);
        }
    }
    editor_.SetSceneModified(true);
    editor_.bars->SetupAllBars();
    SendGUIMessage(editor_.bars->timeLine.get(), nullptr, MSG_UNDO);
}

void UndoHistory::BeginTrial() {
    EndRunningStep();
    trial_ = Trial{.group = newestGroup_, .redo = {}, .modified = editor_.IsModified()};
}

void UndoHistory::EndTrial(bool keep) {
    EndRunningStep();
    std::optional<Trial> trial = std::exchange(trial_, {});
    if (!trial || keep || performing_) return;
    // The points that are edited are not for an item to choose here.
    Selection& selection = *editor_.selection;
    const std::vector<EditActorInfo> selected = selection.editActors;
    const int current = selection.currentIndex;
    {
        const Raised performing(performing_);
        // Group numbers only grow, so a higher one was given during the trial. With 12 noted, 14
        // and 13 are undone, and 12 stays.
        while (CanUndo() && present_->undo.back()->group > trial->group) {
            const std::unique_ptr<UndoItem> item = std::move(present_->undo.back());
            present_->undo.pop_back();
            item->PerformUndo();
        }
    }
    selection.Restore(selected, current);
    // If the trial added nothing, the redo list is still in place and must not be replaced by the
    // empty saved one.
    if (!CanRedo()) present_->redo = std::move(trial->redo);
    editor_.SetPresentationModified(trial->modified);
    editor_.requests.updateView = true;
    editor_.bars->SetupAllBars();
}

// --- Both views ---

void UndoHistory::Enter(Steps& steps) {
    if (std::exchange(present_, &steps) != &steps) EndRunningStep();
}

void UndoHistory::EnterScene(uint64_t serial) {
    // Opening another scene destroys the steps of the previous one, while returning from the
    // storyboard to the same scene keeps them.
    if (std::exchange(sceneSerial_, serial) != serial) scene_ = {};
    Enter(scene_);
}

template <class Do>
void UndoHistory::ForEachOfOtherView(Do action) {
    Steps& others = present_ == &scene_ ? storyboard_ : scene_;
    for (const Items* items : {&others.undo, &others.redo})
        for (const auto& item : *items) action(*item);
}

void UndoHistory::RenameReferences(const Renaming& renaming) {
    ForEachOfOtherView([&renaming](UndoItem& item) { item.RenameReferences(renaming); });
}

void UndoHistory::RenameCalls(const CallRenaming& renaming) {
    ForEachOfOtherView([&renaming](UndoItem& item) { item.RenameCalls(renaming); });
}

void UndoHistory::FreeUndoList() {
    trial_.reset();
    for (Steps* steps : {&storyboard_, &scene_}) {
        steps->undo.clear();
        steps->redo.clear();
    }
}

size_t UndoHistory::Steps::MemoryUsage() const {
    size_t bytes = 0;
    for (const auto& item : undo) bytes += item->MemoryUsage();
    return bytes;
}

int UndoHistory::CalculateUndoMemoryUsage() const {
    return static_cast<int>((storyboard_.MemoryUsage() + scene_.MemoryUsage()) / 1024);
}

void UndoHistory::ConstrainUndoLimit() {
    const auto limit = static_cast<size_t>(std::max(editor_.prefs.undoLimit, 0));
    // The newest item stays even if it alone exceeds the limit. Kilobytes are rounded down: with a
    // limit of 0, 1023 bytes still fit, but 1024 do not.
    while (present_->undo.size() > 1 && (lowMemory_ || present_->MemoryUsage() / 1024 > limit))
        present_->undo.pop_front();
}

} // namespace ambrel
