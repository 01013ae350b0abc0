#include "editor/scene/UndoHistory.h"

#include "editor/Editor.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/scene/Selection.h"
#include "editor/scene/UndoItems.h"
#include "editor/shell/Desk.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/host/CallTrace.h"
#include "platform/Clock.h"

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
    redoList_.clear();
    item->group = step == Step::WithPrevious && CanUndo() ? undoList_.back()->group : ++newestGroup_;
    undoList_.push_back(std::move(item));
    ConstrainUndoLimit();
}

void UndoHistory::AddRunningItem(std::unique_ptr<UndoItem> item, uint64_t actor, intptr_t gadget) {
    const std::pair change(actor, gadget);
    const int64_t now = platform::Clock::Current().Milliseconds();
    const int64_t since = now - std::exchange(runningTime_, now);
    const bool follows = std::exchange(running_, change) == change && since < Pause;
    if (follows && runningStep_ && runningStep_ == NewestStep()) return;
    AddUndoItem(std::move(item));
    runningStep_ = NewestStep();
}

void UndoHistory::AddTextUndoItem(std::unique_ptr<TextUndoItem> item) {
    const auto* newest = CanUndo() ? dynamic_cast<const TextUndoItem*>(undoList_.back().get()) : nullptr;
    if (!newest || !newest->HasSameText(*item)) AddUndoItem(std::move(item));
}

void UndoHistory::StorePathBeforeChange() {
    auto item = std::make_unique<ChangePathUndoItem>(editor_);
    if (item->IsEmpty()) return;
    AddUndoItem(std::move(item));
    pathGroup_ = newestGroup_;
    pathProperty_ = 0;
}

bool UndoHistory::IsInPathStep() const {
    if (!CanUndo() || CanRedo() || undoList_.back()->group != pathGroup_) return false;
    const auto* newest = dynamic_cast<const ChangePathUndoItem*>(undoList_.back().get());
    return newest && newest->HoldsSelectedActors();
}

void UndoHistory::StorePathOnce() {
    if (!std::exchange(editor_.selection->pathUndoTaken, true) || !IsInPathStep()) StorePathBeforeChange();
}

void UndoHistory::StorePathFor(uint32_t property) {
    const int64_t now = platform::Clock::Current().Milliseconds();
    const int64_t since = now - std::exchange(pathTime_, now);
    if (property == pathProperty_ && since < Pause && IsInPathStep()) return;
    StorePathBeforeChange();
    pathProperty_ = property;
}

void UndoHistory::AddSelectionUndo() {
    AddUndoItem(std::make_unique<SelectionUndoItem>(editor_));
}

void UndoHistory::Undo() {
    const CallTrace trace("UndoHistory::Undo()", this);
    Move(undoList_, redoList_, &UndoItem::PerformUndo);
}

void UndoHistory::Redo() {
    const CallTrace trace("UndoHistory::Redo()", this);
    Move(redoList_, undoList_, &UndoItem::PerformRedo);
}

/// Takes items to the end of a list, whatever happens on the way.
struct UndoHistory::Arrival {
    Items& to;
    Items items;
    ~Arrival() { to.splice(to.end(), items); }
};

void UndoHistory::Move(Items& from, Items& to, bool (UndoItem::*perform)()) {
    if (from.empty() || performing_) return;
    {
        const Raised performing(performing_);
        bool changed = false;
        while (!changed && !from.empty()) { // a step that changes nothing would look like a broken key
            const int group = from.back()->group;
            do {
                // In neither list while it works: the history may be emptied meanwhile.
                Arrival moving{to, {}};
                moving.items.splice(moving.items.end(), from, std::prev(from.end()));
                changed |= (moving.items.back().get()->*perform)();
            } while (!from.empty() && from.back()->group == group);
        }
    }
    editor_.SetSceneModified(true);
    SendGUIMessage(editor_.bars->timeLine.get(), nullptr, MSG_UNDO);
    editor_.desk->UpdateView();
}

void UndoHistory::FreeUndoList() {
    undoList_.clear();
    redoList_.clear();
}

int UndoHistory::CalculateUndoMemoryUsage() const {
    size_t bytes = 0;
    for (const auto& item : undoList_) bytes += item->MemoryUsage();
    return static_cast<int>(bytes / 1024);
}

void UndoHistory::ConstrainUndoLimit() {
    while (undoList_.size() > 1 && (lowMemory_ || CalculateUndoMemoryUsage() > editor_.prefs.undoLimit)) {
        undoList_.pop_front();
    }
}

} // namespace ambrel
