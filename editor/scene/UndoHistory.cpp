#include "editor/scene/UndoHistory.h"

#include <cstdlib>

namespace ambrel {

void UndoHistory::AddUndoItem(std::unique_ptr<UndoItem>) {}
void UndoHistory::AddTextUndoItem(std::unique_ptr<UndoItem>, const WString&) {}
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
