#pragma once

#include "editor/scene/UndoHistory.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/Geometry.h"
#include "engine/path/StepPath.h"

#include <functional>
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
    size_t MemoryUsage() const override;

protected:
    ActorsUndoItem(WString description, Editor& editor, VisionChapter& scene,
                   const std::vector<Actor*>& actors);
    ~ActorsUndoItem() override;

    /// The actors are the selected ones then.
    bool PutBack();
    /// Another actor of the scene is selected then.
    bool TakeOut();

private:
    bool IsEdited(const VisionChapter& scene) const;

    struct Member {
        uint64_t serial;
        int index = -1;               ///< its place among the scene's actors
        std::unique_ptr<Actor> actor; ///< while it is out of the scene
    };

    Editor& editor_;
    uint64_t scene_;
    std::vector<Member> members_; ///< in the order in which they stand in the scene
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
class ChangePathUndoItem : public SwapUndoItem {
public:
    explicit ChangePathUndoItem(Editor& editor);
    /// The same for other actors.
    ChangePathUndoItem(Editor& editor, const std::vector<Actor*>& actors);
    size_t MemoryUsage() const override;
    bool IsEmpty() const { return paths_.empty(); }
    bool HoldsSelectedActors() const;

private:
    struct KeptPath {
        uint64_t actor;
        StepPath path;
        bool positionLocked, sizeLocked;
        int textWidth; ///< where it wraps a text
    };
    bool Swap() override;

    Editor& editor_;
    std::vector<KeptPath> paths_;
};

/// The author has selected something else.
class SelectionUndoItem : public UndoItem {
public:
    explicit SelectionUndoItem(Editor& editor) : UndoItem("Undo Selection"), editor_(editor) {}
    bool PerformUndo() override;
    bool PerformRedo() override { return after_ && after_->Return(editor_); }

private:
    Editor& editor_;
    std::optional<EditPlace> after_;
};

/// A text that is edited in place. Its size, and with it the actor's path, follow the letters.
class TextUndoItem : public SwapUndoItem {
public:
    /// Made before the text changes.
    TextUndoItem(Editor& editor, const TextActor& actor, bool typing = false);
    size_t MemoryUsage() const override;
    bool HasSameText(const TextUndoItem& other) const;
    /// The actor whose letters were being typed until now; 0 for none.
    uint64_t EndTyping();

private:
    bool Swap() override;

    Editor& editor_;
    uint64_t actor_;
    TextObject::EditedText text_;
    Rect place_;
    std::optional<StepPath> path_;
    WString defaultMarkup_; ///< the look of new texts follows what was chosen last
    bool sizeLocked_;
    bool typing_;
};

/// Made before an actor gets another file.
class ActorFileUndoItem : public SwapUndoItem {
public:
    ActorFileUndoItem(Editor& editor, const Actor& actor);

private:
    bool Swap() override;

    Editor& editor_;
    uint64_t actor_;
    WString file_;
    /// The frames or the time that are played belong to the file.
    std::function<void(Actor&)> exchangeSettings_;
};

} // namespace ambrel
