#pragma once

#include "editor/scene/UndoHistory.h"

namespace ambrel {

class VisionChapter;

/// One scene, which is either in the presentation or in the item.
class SceneUndoItem : public UndoItem {
public:
    void RenameReferences(const Renaming& renaming) override;
    size_t MemoryUsage() const override;

protected:
    SceneUndoItem(WString description, Editor& editor, const VisionChapter& scene);
    ~SceneUndoItem() override;
    bool PutBack();
    bool TakeOut();

private:
    Editor& editor_;
    uint64_t serial_;
    int index_ = 0;
    std::unique_ptr<VisionChapter> scene_; ///< while it is out of the presentation
};

/// The deletion itself, too: `undo->Perform(...)`.
class DeleteChapterUndoItem : public SceneUndoItem {
public:
    DeleteChapterUndoItem(Editor& editor, const VisionChapter& scene)
        : SceneUndoItem("Undo Delete Chapter", editor, scene) {}
    bool PerformUndo() override { return PutBack(); }
    bool PerformRedo() override { return TakeOut(); }
};

class PasteChapterUndoItem : public SceneUndoItem {
public:
    PasteChapterUndoItem(Editor& editor, const VisionChapter& scene)
        : SceneUndoItem("Undo Paste Chapter", editor, scene) {}
    bool PerformUndo() override { return TakeOut(); }
    bool PerformRedo() override { return PutBack(); }
};

/// The move itself, too: `undo->Perform(...)`.
class MoveChapterUndoItem : public UndoItem {
public:
    /// `to` counts after the scene was taken out.
    MoveChapterUndoItem(Editor& editor, const VisionChapter& scene, int to);
    bool PerformUndo() override { return MoveTo(from_); }
    bool PerformRedo() override { return MoveTo(to_); }

private:
    bool MoveTo(int index);

    Editor& editor_;
    uint64_t scene_;
    int from_;
    int to_;
};

} // namespace ambrel
