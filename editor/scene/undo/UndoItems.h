#pragma once

#include "editor/scene/undo/UndoHistory.h"
#include "engine/actors/FileShape.h"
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

// --- Undo steps for adding and deleting actors ---

/// Undo step for added or deleted actors. Owns the actors while they are not in the scene.
class ActorsUndoItem : public UndoItem {
public:
    size_t MemoryUsage() const override;

protected:
    ActorsUndoItem(WString description, Editor& editor, VisionChapter& scene,
                   const std::vector<Actor*>& actors);
    ~ActorsUndoItem() override;

    /// Adds the stored actors to the scene and selects them.
    bool AddActorsToScene();
    /// Removes the actors from the scene and selects another actor.
    bool RemoveActorsFromScene();

private:
    bool IsEditedScene(const VisionChapter& scene) const;

    struct Member {
        uint64_t serial;
        /// Position in the list of actors.
        int index = -1;
        /// The actor, if it is not in the scene now. Otherwise null.
        std::unique_ptr<Actor> actor;
    };

    Editor& editor_;
    uint64_t scene_;
    /// The added or deleted actors, in the order of the scene's list.
    std::vector<Member> members_;
};

/// Undo step for deleting actors. UndoHistory::PerformAndRecord() deletes them.
class DeleteActorUndoItem : public ActorsUndoItem {
public:
    DeleteActorUndoItem(Editor& editor, VisionChapter& scene, const std::vector<Actor*>& actors)
        : ActorsUndoItem("Undo Delete Actor", editor, scene, actors) {}
    bool PerformUndo() override { return AddActorsToScene(); }
    bool PerformRedo() override { return RemoveActorsFromScene(); }
};

/// Undo step for added actors. Must be created after they were added to the scene.
class AddActorUndoItem : public ActorsUndoItem {
public:
    AddActorUndoItem(Editor& editor, VisionChapter& scene, const std::vector<Actor*>& actors,
                     WString description = "Undo Add Actor")
        : ActorsUndoItem(std::move(description), editor, scene, actors) {}
    bool PerformUndo() override { return RemoveActorsFromScene(); }
    bool PerformRedo() override { return AddActorsToScene(); }
};

// --- Undo steps for changing actors ---

/// Undo step for the paths of actors, and for the settings that lock their position and size. Must be created
/// before they are changed.
class ChangePathUndoItem : public SwapUndoItem {
public:
    explicit ChangePathUndoItem(Editor& editor);
    /// Stores the paths of the given actors. The other constructor stores those of the selected actors.
    ChangePathUndoItem(Editor& editor, const std::vector<Actor*>& actors);
    size_t MemoryUsage() const override;
    bool IsEmpty() const { return paths_.empty(); }
    bool IsForSelectedActors() const;

protected:
    bool SwapWithCurrentState() override;

    Editor& editor_;

private:
    struct KeptPath {
        uint64_t actor;
        StepPath path;
        FileShape fileShape;
        bool positionLocked, sizeLocked;
        /// Width of the actor's text in pixels, if it has word wrap.
        int textWidth;
    };

    std::vector<KeptPath> paths_;
};

/// Undo step for a change of the selection.
class SelectionUndoItem : public UndoItem {
public:
    explicit SelectionUndoItem(Editor& editor) : UndoItem("Undo Selection"), editor_(editor) {}
    bool PerformUndo() override;
    bool PerformRedo() override { return after_ && after_->OpenAndSelect(editor_); }

private:
    Editor& editor_;
    std::optional<EditPlace> after_;
};

/// Undo step for changing a text. Also stores the path of the actor, because it contains the size of the
/// text.
class TextUndoItem : public SwapUndoItem {
public:
    /// Must be created before the text changes. `typing` is true while the author types.
    TextUndoItem(Editor& editor, const TextActor& actor, bool typing = false);
    size_t MemoryUsage() const override;
    bool HasSameText(const TextUndoItem& other) const;
    /// Must be called when the author has finished typing. Returns the serial number of the text actor.
    /// Returns 0 if this step was not created by typing.
    uint64_t EndTyping();

private:
    bool SwapWithCurrentState() override;

    Editor& editor_;
    uint64_t actor_;
    TextObject::EditedText text_;
    Rect place_;
    std::optional<StepPath> path_;
    /// Formatting codes for new texts. They change when the author formats a text, so an undo must restore
    /// them.
    WString defaultMarkup_;
    bool sizeLocked_;
    bool typing_;
};

/// Undo step for the file of an actor, e.g. its picture. Must be created before another file is chosen.
class ActorFileUndoItem : public SwapUndoItem {
public:
    ActorFileUndoItem(Editor& editor, const Actor& actor);

private:
    bool SwapWithCurrentState() override;

    Editor& editor_;
    uint64_t actor_;
    WString file_;
    /// Restores settings that belong to the file, e.g. the start and end of a film, and stores the present
    /// ones instead.
    std::function<void(Actor&)> exchangeSettings_;
};

} // namespace ambrel
