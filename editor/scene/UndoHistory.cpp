#include "editor/scene/UndoHistory.h"

#include "editor/scene/CommandUndoItem.h"
#include "editor/scene/SceneUndoItems.h"
#include "editor/scene/UndoItems.h"

#include <cstdlib>

namespace ambrel {

void UndoHistory::AddUndoItem(std::unique_ptr<UndoItem>, Step) {}
bool UndoHistory::Perform(std::unique_ptr<UndoItem> item, Step) {
    return item->PerformRedo();
}
void UndoHistory::AddTextUndoItem(std::unique_ptr<TextUndoItem>) {}
void UndoHistory::StorePathBeforeChange() {}
void UndoHistory::StorePathOnce() {}
void UndoHistory::AddSelectionUndo() {}
void UndoHistory::Undo() {}
void UndoHistory::Redo() {}
void UndoHistory::FreeUndoList() {}
int UndoHistory::CalculateUndoMemoryUsage() const {
    return {};
}
void UndoHistory::ConstrainUndoLimit() {}

} // namespace ambrel
