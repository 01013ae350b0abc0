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

// --- Undo steps for adding and deleting actors ---

/// Undo step that stores added or deleted actors. While the actors are not part of the scene, this object
/// owns them.
class ActorsUndoItem : public UndoItem {
public:
    size_t MemoryUsage() const override;

protected:
    ActorsUndoItem(WString description, Editor& editor, VisionChapter& scene,
                   const std::vector<Actor*>& actors);
    ~ActorsUndoItem() override;

    /// Adds the actors to the scene and selects them.
    bool AddActorsToScene();
    /// Removes the actors from the scene and selects another actor.
    bool RemoveActorsFromScene();

private:
    bool IsEditedScene(const VisionChapter& scene) const;

    struct Member {
        uint64_t serial;
        /// Position in the scene's list of actors.
        int index = -1;
        /// The removed actor. Null while the actor is in the scene.
        std::unique_ptr<Actor> actor;
    };

    Editor& editor_;
    uint64_t scene_;
    /// The added or deleted actors, in the order in which the scene contains them.
    std::vector<Member> members_;
};

/// Undo step for deleting actors. If it is passed to `undo->PerformAndRecord(...)`, that function deletes the
/// actors.
class DeleteActorUndoItem : public ActorsUndoItem {
public:
    DeleteActorUndoItem(Editor& editor, VisionChapter& scene, const std::vector<Actor*>& actors)
        : ActorsUndoItem("Undo Delete Actor", editor, scene, actors) {}
    bool PerformUndo() override { return AddActorsToScene(); }
    bool PerformRedo() override { return RemoveActorsFromScene(); }
};

/// Undo step for adding actors. Must be created after they were added.
class AddActorUndoItem : public ActorsUndoItem {
public:
    AddActorUndoItem(Editor& editor, VisionChapter& scene, const std::vector<Actor*>& actors,
                     WString description = "Undo Add Actor")
        : ActorsUndoItem(std::move(description), editor, scene, actors) {}
    bool PerformUndo() override { return RemoveActorsFromScene(); }
    bool PerformRedo() override { return AddActorsToScene(); }
};

// --- Undo steps for changing actors ---

/// Undo step for the paths and locks of the selected actors, and for the control points that are shown in
/// thumbnails. Must be created before the change.
class ChangePathUndoItem : public SwapUndoItem {
public:
    explicit ChangePathUndoItem(Editor& editor);
    /// Creates an undo step for the given actors instead of the selected ones.
    ChangePathUndoItem(Editor& editor, const std::vector<Actor*>& actors);
    size_t MemoryUsage() const override;
    bool IsEmpty() const { return paths_.empty(); }
    bool IsForSelectedActors() const;

private:
    struct KeptPath {
        uint64_t actor;
        StepPath path;
        bool positionLocked, sizeLocked;
        /// Width in pixels at which the actor's text is wrapped.
        int textWidth;
    };
    bool SwapWithCurrentState() override;

    Editor& editor_;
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

/// Undo step for editing a text. Also stores the size and path of the text actor, because they change with
/// the text.
class TextUndoItem : public SwapUndoItem {
public:
    /// Must be created before the text changes.
    TextUndoItem(Editor& editor, const TextActor& actor, bool typing = false);
    size_t MemoryUsage() const override;
    bool HasSameText(const TextUndoItem& other) const;
    /// Must be called when the author stops typing. Returns the serial number of the actor whose text was
    /// being typed, or 0.
    uint64_t EndTyping();

private:
    bool SwapWithCurrentState() override;

    Editor& editor_;
    uint64_t actor_;
    TextObject::EditedText text_;
    Rect place_;
    std::optional<StepPath> path_;
    /// Format of new texts. When the author formats a text, new texts get the same format, so an undo must
    /// restore this value, too.
    WString defaultMarkup_;
    bool sizeLocked_;
    bool typing_;
};

/// Undo step for the file of an actor, e.g. its picture. Must be created before the file is changed.
class ActorFileUndoItem : public SwapUndoItem {
public:
    ActorFileUndoItem(Editor& editor, const Actor& actor);

private:
    bool SwapWithCurrentState() override;

    Editor& editor_;
    uint64_t actor_;
    WString file_;
    /// Exchanges the settings that belong to the file with the stored ones, e.g. the start and end of a film.
    std::function<void(Actor&)> exchangeSettings_;
};

} // namespace ambrel
