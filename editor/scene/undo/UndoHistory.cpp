#include "editor/scene/undo/UndoHistory.h"

#include "editor/Editor.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/menus/FileCommands.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/undo/RecordsUndoItem.h"
#include "editor/scene/undo/UndoItems.h"
#include "editor/shell/Desk.h"
#include "engine/actors/SoundChannels.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/log/CallTrace.h"
#include "engine/presentation/Vision.h"
#include "platform/Clock.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace ambrel {

namespace {

/// Time in milliseconds. If the author changes the same value again within this time, both changes become one
/// undo step.
constexpr int64_t Pause = 1000;

} // namespace

void UndoHistory::AddUndoItem(std::unique_ptr<UndoItem> item, Step step) {
    if (!performing_) Remember(std::move(item), step, EditPlace(editor_));
}

bool UndoHistory::PerformAndRecord(std::unique_ptr<UndoItem> item) {
    if (performing_) return item->PerformRedo();
    EditPlace before(editor_);
    {
        const ScopedValue performing(performing_, true);
        if (!item->PerformRedo()) return false;
    }
    Remember(std::move(item), Step::OfItsOwn, std::move(before));
    return true;
}

bool UndoHistory::Change(const char* description, const std::function<void()>& change, Step step,
                         const Renaming* renaming) {
    if (performing_) {
        change();
        return true;
    }
    EditPlace before(editor_);
    auto item = std::make_unique<RecordsUndoItem>(description, editor_, renaming);
    {
        const ScopedValue performing(performing_, true);
        change();
    }
    if (!item->RemoveUnchangedRecords()) return false;
    item->ShowChanges();
    Remember(std::move(item), step, std::move(before));
    return true;
}

void UndoHistory::Remember(std::unique_ptr<UndoItem> item, Step step, EditPlace before) {
    if (trial_ && CanRedo()) trial_->redo = std::exchange(redo_, {});
    redo_.clear();
    const bool joins =
        CanUndo() && (step == Step::WithPrevious || (wholeStep_ && wholeStep_ == undo_.back()->group));
    if (!joins)
        RememberSavedUndoPosition();
    else if (!editor_.IsModified() && Position() == undo_.back()->group)
        // A part of this undo step was saved, and another part is added now. Therefore, no undo can return
        // exactly to the saved state.
        unmodified_ = -1;
    const bool changes = !dynamic_cast<const SelectionUndoItem*>(item.get());
    item->group = joins ? undo_.back()->group : ++newestGroup_;
    item->before = joins ? undo_.back()->before : wholeStepBegan_ ? wholeStepBegan_ : std::move(before);
    item->formerFolders = editor_.files->fileNames.FolderCount();
    if (wholeStepBegan_) wholeStep_ = item->group;
    undo_.push_back(std::move(item));
    ConstrainUndoLimit();
    if (changes) editor_.SetSceneModified();
    editor_.requests.updateView = true;
}

UndoHistory::OneStep::OneStep(UndoHistory& history)
    : history_(history), isOutermost_(!history.wholeStepBegan_) {
    if (isOutermost_) history_.wholeStepBegan_.emplace(history_.editor_);
}

UndoHistory::OneStep::~OneStep() {
    if (!isOutermost_) return;
    history_.wholeStepBegan_.reset();
    history_.wholeStep_ = 0;
}

bool UndoHistory::ContinuesNewestStep(std::pair<uint64_t, intptr_t> change, bool timed) {
    const int64_t now = platform::Clock::Current().CurrentMilliseconds();
    const int64_t since = now - std::exchange(running_.time, now);
    const bool follows = std::exchange(running_.change, change) == change && (!timed || since < Pause);
    // If the presentation was saved after the last change, begin a new undo step. The author can then return
    // to the saved state.
    return follows && running_.group && running_.group == NewestUndoStep() && editor_.IsModified();
}

void UndoHistory::AddCombinedUndoItem(std::unique_ptr<UndoItem> item, uint64_t actor, intptr_t gadget,
                                      bool timed) {
    if (performing_ || ContinuesNewestStep({actor, gadget}, timed)) return;
    AddUndoItem(std::move(item));
    running_.group = NewestUndoStep();
}

void UndoHistory::AddTextUndoItem(std::unique_ptr<TextUndoItem> item) {
    const auto* newest = CanUndo() ? dynamic_cast<const TextUndoItem*>(undo_.back().get()) : nullptr;
    if (!newest || !newest->HasSameText(*item)) AddUndoItem(std::move(item));
}

void UndoHistory::CombineTypingSteps() {
    if (performing_) return;
    uint64_t typed = 0;
    std::erase_if(undo_, [&typed](const std::unique_ptr<UndoItem>& item) {
        auto* text = dynamic_cast<TextUndoItem*>(item.get());
        const uint64_t before = std::exchange(typed, text ? text->EndTyping() : 0);
        // If several items in a row were created by typing in the same text, keep only the first one. It
        // contains the text as it was before the author began to type.
        return typed && typed == before;
    });
}

bool UndoHistory::StorePathBeforeChange() {
    auto item = std::make_unique<ChangePathUndoItem>(editor_);
    if (item->IsEmpty()) return false;
    AddUndoItem(std::move(item));
    return true;
}

void UndoHistory::AddCombinedPathUndo(uint32_t property, bool timed) {
    constexpr intptr_t ofPaths = -1;
    if (performing_) return;
    if (ContinuesNewestStep({property, ofPaths}, timed)) {
        for (auto item = undo_.rbegin(); item != undo_.rend() && (*item)->group == running_.group; ++item) {
            const auto* paths = dynamic_cast<const ChangePathUndoItem*>(item->get());
            if (paths && paths->IsForSelectedActors()) return;
        }
    }
    running_.group = StorePathBeforeChange() ? NewestUndoStep() : 0;
}

void UndoHistory::AddPathUndoForGesture() {
    AddCombinedPathUndo(0, false);
}

void UndoHistory::AddPathUndoForProperty(uint32_t property) {
    AddCombinedPathUndo(property, true);
}

UndoHistory::SelectionStep::~SelectionStep() {
    Editor& editor = history_.editor_;
    if (history_.performing_ || history_.CanRedo() || EditPlace(editor) == before_) return;
    history_.Remember(std::make_unique<SelectionUndoItem>(editor), Step::OfItsOwn, std::move(before_));
}

void UndoHistory::Undo() {
    const CallTrace trace("UndoHistory::Undo()", this);
    Move(undo_, redo_, &UndoItem::PerformUndo);
}

void UndoHistory::Redo() {
    const CallTrace trace("UndoHistory::Redo()", this);
    Move(redo_, undo_, &UndoItem::PerformRedo);
}

/// The undo step that is being undone or redone. Its items are taken out of `undo_` and `redo_` meanwhile,
/// because these lists may be emptied if memory runs out.
struct UndoHistory::Journey {
    Journey(Items& from, Items& to) : from(from), to(to) {
        const int group = from.back()->group;
        while (!from.empty() && from.back()->group == group)
            waiting.splice(waiting.begin(), from, std::prev(from.end()));
    }
    ~Journey() {
        from.splice(from.end(), waiting);
        to.splice(to.end(), done);
    }
    Journey(const Journey&) = delete;
    Journey& operator=(const Journey&) = delete;

    Items& from;
    Items& to;
    Items waiting;
    Items done;
};

void UndoHistory::Move(Items& from, Items& to, bool (UndoItem::*perform)()) {
    if (performing_) return;
    if (from.empty()) return Beep();
    EndCombinedUndoStep();
    RememberSavedUndoPosition();
    FileNameTranslator& fileNames = editor_.files->fileNames;
    size_t formerFolders = fileNames.FolderCount();
    {
        const ScopedValue performing(performing_, true);
        bool changed = false;
        // Continue until something has really changed, so that the author sees an effect. A step changes
        // nothing e.g. if its actor no longer exists.
        while (!changed && !from.empty()) {
            Journey step(from, to);
            const EditPlace before = *step.waiting.back()->before;
            &from == &redo_ ? void(before.OpenAndSelect(editor_)) : before.Open(editor_);
            while (!step.waiting.empty()) {
                step.done.splice(step.done.end(), step.waiting, std::prev(step.waiting.end()));
                formerFolders = std::min(formerFolders, step.done.back()->formerFolders);
                changed |= (step.done.back().get()->*perform)();
            }
            if (changed && &from == &undo_) before.OpenAndSelect(editor_);
        }
        // The restored paths may have the proportions of older pictures, if the files were changed since.
        editor_.actors->ReloadChangedPictures();
    }
    if (formerFolders < fileNames.FolderCount()) {
        DocumentCopier& copier = editor_.files->documentCopier;
        fileNames.TranslateFileNames(*editor_.presentation, formerFolders, *editor_.presentation, copier);
        copier.ShowCopyProblems();
        editor_.bars->commands->FillCommandList();
    }
    if (Position() == unmodified_)
        editor_.SetPresentationModified(false);
    else
        editor_.SetSceneModified();
    editor_.requests.updateView = true;
    editor_.bars->UpdateVisibleBars();
    SendGUIMessage(editor_.bars->timeLine.get(), nullptr, MSG_UNDO);
}

int UndoHistory::Position() const {
    const auto newest = std::find_if(undo_.rbegin(), undo_.rend(), [](const auto& item) {
        return !dynamic_cast<const SelectionUndoItem*>(item.get());
    });
    return newest == undo_.rend() ? forgotten_ : (*newest)->group;
}

void UndoHistory::RememberSavedUndoPosition() {
    if (!editor_.IsModified())
        unmodified_ = Position();
    else if (unmodified_ == Position())
        unmodified_ = -1;
}

void UndoHistory::BeginDiscardableChanges() {
    EndCombinedUndoStep();
    trial_ = Trial{.group = newestGroup_, .redo = {}, .modified = editor_.IsModified()};
}

void UndoHistory::EndDiscardableChanges(bool keep) {
    EndCombinedUndoStep();
    std::optional<Trial> trial = std::exchange(trial_, {});
    if (!trial || keep || performing_) return;
    // Undoing the changes also changes the selection. Remember it now, so that it can be restored.
    const EditPlace place(editor_);
    {
        const ScopedValue performing(performing_, true);
        while (CanUndo() && undo_.back()->group > trial->group) {
            const std::unique_ptr<UndoItem> item = std::move(undo_.back());
            undo_.pop_back();
            item->PerformUndo();
        }
    }
    place.OpenAndSelect(editor_);
    if (!CanRedo()) redo_ = std::move(trial->redo);
    editor_.SetPresentationModified(trial->modified);
    editor_.requests.updateView = true;
    editor_.bars->UpdateVisibleBars();
}

void UndoHistory::FreeUndoList() {
    trial_.reset();
    forgotten_ = Position();
    undo_.clear();
    redo_.clear();
}

size_t UndoHistory::MemoryUsage() const {
    size_t bytes = 0;
    for (const auto& item : undo_) bytes += item->MemoryUsage();
    return bytes;
}

int UndoHistory::CalculateUndoMemoryUsage() const {
    return static_cast<int>(MemoryUsage() / 1024);
}

void UndoHistory::ConstrainUndoLimit() {
    const auto limit = static_cast<size_t>(std::max(editor_.prefs.undoLimit, 0));
    // Remove the oldest undo steps. A step may consist of several items, which are removed together.
    for (int oldest; (oldest = undo_.front()->group) != undo_.back()->group &&
                     (lowMemory_ || MemoryUsage() / 1024 > limit);) {
        std::erase_if(undo_, [oldest](const auto& item) { return item->group == oldest; });
        forgotten_ = oldest;
    }
}

} // namespace ambrel
