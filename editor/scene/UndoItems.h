#pragma once

#include "editor/scene/UndoHistory.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/Geometry.h"
#include "engine/path/StepPath.h"

#include <optional>
#include <vector>

namespace ambrel {

class Actor;
class TextActor;
class VisionChapter;

// --- Actors come and go ---

/// Some actors of one scene, which are either there or in the item.
class ActorsUndoItem : public UndoItem {
public:
    void RenameReferences(const Renaming& renaming) override;
    size_t MemoryUsage() const override;

protected:
    ActorsUndoItem(WString description, Editor& editor, VisionChapter& scene,
                   const std::vector<Actor*>& actors);
    ~ActorsUndoItem() override;

    /// The actors are selected again.
    bool PutBack();
    /// Another actor of the scene is selected then.
    bool TakeOut();

private:
    struct Member {
        uint64_t serial;
        int index = -1;               ///< its place among the scene's actors
        std::unique_ptr<Actor> actor; ///< while it is out of the scene
    };

    Editor& editor_;
    uint64_t scene_;
    std::vector<Member> members_; ///< in the order in which they stand in the scene
    int current_;                 ///< among those that PutBack selects
    uint64_t otherActor_ = 0;     ///< was the current one while the item was made
};

/// The deletion itself, too: `undo->Perform(...)`.
class DeleteActorUndoItem : public ActorsUndoItem {
public:
    DeleteActorUndoItem(Editor& editor, VisionChapter& scene, const std::vector<Actor*>& actors)
        : ActorsUndoItem("Undo Delete Actor", editor, scene, actors) {}
    bool PerformUndo() override { return PutBack(); }
    bool PerformRedo() override { return TakeOut(); }
};

/// For actors that were added, in whatever way.
class AddActorUndoItem : public ActorsUndoItem {
public:
    AddActorUndoItem(Editor& editor, VisionChapter& scene, const std::vector<Actor*>& actors,
                     WString description = "Undo Add Actor")
        : ActorsUndoItem(std::move(description), editor, scene, actors) {}
    bool PerformUndo() override { return TakeOut(); }
    bool PerformRedo() override { return PutBack(); }
};

// --- Actors change ---

/// Made before the paths, the locks or the snapshot points of the selected actors change.
class ChangePathUndoItem : public UndoItem {
public:
    explicit ChangePathUndoItem(Editor& editor);
    bool PerformUndo() override { return Swap(); }
    bool PerformRedo() override { return Swap(); }
    void RenameReferences(const Renaming& renaming) override;
    size_t MemoryUsage() const override;
    bool IsEmpty() const { return paths_.empty(); }
    bool HoldsSelectedActors() const;

private:
    struct KeptPath {
        uint64_t actor;
        StepPath path;
        bool positionLocked, sizeLocked;
        int snapshotPoint;
        int textWidth; ///< where it wraps a text
    };
    bool Swap();

    Editor& editor_;
    std::vector<KeptPath> paths_;
};

/// Made before the selection changes.
class SelectionUndoItem : public UndoItem {
public:
    explicit SelectionUndoItem(Editor& editor);
    bool PerformUndo() override { return Swap(); }
    bool PerformRedo() override { return Swap(); }
    size_t MemoryUsage() const override;

private:
    struct Selected {
        uint64_t actor;
        int point;
        bool operator==(const Selected&) const = default;
    };
    void Remember();
    bool Swap();

    Editor& editor_;
    std::vector<Selected> selected_;
    int current_ = 0;
};

/// A text that is edited in place. Its size, and with it the actor's path, follow the letters.
class TextUndoItem : public UndoItem {
public:
    /// Made before the text changes.
    TextUndoItem(Editor& editor, const TextActor& actor);
    bool PerformUndo() override { return Swap(); }
    bool PerformRedo() override { return Swap(); }
    void RenameReferences(const Renaming& renaming) override;
    size_t MemoryUsage() const override;
    bool HasSameText(const TextUndoItem& other) const;

private:
    bool Swap();

    Editor& editor_;
    uint64_t actor_;
    TextObject::EditedText text_;
    Rect place_;
    std::optional<StepPath> path_;
    WString defaultMarkup_; ///< the look of new texts follows what was chosen last
    bool sizeLocked_;
};

/// A name or a file that has changed.
class PropertyUndoItem : public UndoItem {
public:
    enum Property { ActorName, ActorFile, SceneName };

    PropertyUndoItem(Editor& editor, const Actor& actor, Property property, WString oldValue,
                     WString newValue);
    PropertyUndoItem(Editor& editor, const VisionChapter& scene, WString oldName, WString newName);
    bool PerformUndo() override { return Change(newValue_, oldValue_); }
    bool PerformRedo() override { return Change(oldValue_, newValue_); }
    void RenameReferences(const Renaming& renaming) override;

private:
    /// Does nothing when the present value is another one.
    bool Change(const WString& from, const WString& to);

    Editor& editor_;
    Property property_;
    uint64_t subject_;
    WString oldValue_;
    WString newValue_;
    /// What was played of the film whose name is not the present value.
    int64_t otherStart_ = 0, otherEnd_ = 0;
};

} // namespace ambrel
