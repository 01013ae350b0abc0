#pragma once

#include "engine/host/WString.h"

#include <memory>
#include <vector>

namespace ambrel {

class Editor;

/// One change that can be taken back. The history owns it.
class UndoItem {
public:
    explicit UndoItem(WString description) : description(std::move(description)) {}
    virtual ~UndoItem() = default;

    /// False when what it names is not there any more; nothing has changed then.
    virtual bool PerformUndo() = 0;
    virtual bool PerformRedo() = 0;
    /// In bytes.
    virtual size_t MemoryUsage() const { return 0; }

    const WString description;
    /// Items with the same number are undone together.
    int group = 0;
};

/// What the author did, and what he took back. Bounded by the memory that the preferences allow.
class UndoHistory {
public:
    explicit UndoHistory(Editor& editor) : editor_(editor) {}

    void AddUndoItem(std::unique_ptr<UndoItem> item);
    /// As above, but a text equal to the one before is no step of its own.
    void AddTextUndoItem(std::unique_ptr<UndoItem> item, const WString& text);
    /// The paths of the selected actors, before something changes them.
    void StorePathBeforeChange();
    /// The same once for each gesture; see Selection::pathUndoTaken.
    void StorePathOnce();
    /// The present selection.
    void AddSelectionUndo();

    void Undo();
    void Redo();
    bool CanUndo() const { return !undoList_.empty(); }
    void FreeUndoList();
    /// In kilobytes.
    int CalculateUndoMemoryUsage() const;
    void ConstrainUndoLimit();
    /// Memory has run out once: from now on one step is kept.
    void SetLowMemory() { lowMemory_ = true; }

private:
    Editor& editor_;
    std::vector<std::unique_ptr<UndoItem>> undoList_;
    std::vector<std::unique_ptr<UndoItem>> redoList_;
    WString newestText_;
    int nextGroup_ = 0;
    bool lowMemory_ = false;
};

} // namespace ambrel
