#pragma once

#include "editor/scene/UndoHistory.h"
#include "engine/actors/Actor.h"

#include <functional>
#include <vector>

namespace ambrel {

class Editor;
class VisionChapter;

/// Adds, changes and deletes actors of the edited scene.
class SceneActors {
public:
    explicit SceneActors(Editor& editor) : editor_(editor) {}

    /// Adds an actor and selects it. If that fails, shows a message and returns null.
    Actor* AddActor(ActorTypeCode kind, const WString& content);
    /// Adds an actor that shows the file. Its kind depends on the type of the file. If no actor can show the
    /// file, shows a message and returns null.
    Actor* AddActorByFileName(const WString& fileName);
    /// Handles a file that the user has dropped on the window at `place`. Must be called for each file. Files
    /// that are dropped together are then added together.
    void Drop(const Vector3& place, const WString& fileName);
    /// Must be called after an actor was added to the edited scene. Prepares the actor for editing with the
    /// mouse, and creates an undo step.
    void RegisterNewActor(Actor& actor);
    /// Deletes the selected actors. If the picture of one of them fills the letters of a text, asks the user
    /// first.
    void EditActorDelete();
    /// Moves the actor in front of all others.
    void EditActorToNextZ(Actor& actor);
    /// Renames an actor of the edited scene. If another actor already has the name, shows a message and does
    /// not rename it. An empty name is ignored.
    void Rename(Actor& actor, const WString& name);
    /// Renames an actor. If `actor` or `scene` is null, uses the current one.
    void ChangeActorName(const WString& name, Actor* actor = nullptr, VisionChapter* scene = nullptr,
                         UndoHistory::Step step = UndoHistory::Step::OfItsOwn);
    /// Asks for another file for the current actor, e.g. another picture.
    void ChangeActor();
    void ChangeActorFile(Actor& actor, const WString& fileName, bool storeUndo = false);
    /// Updates the display after the file of an actor was changed. The function `fit` adjusts the actor's
    /// path to the new file, e.g. its size.
    void ReloadActorFile(Actor& actor, const std::function<void()>& fit = {});
    /// Replaces the current actor's file with a placeholder.
    void TemplateActor();

    /// Removes an actor from a scene and from the selection. Returns null if it belongs to another scene.
    std::unique_ptr<Actor> DetachActorFromScene(Actor& actor, VisionChapter& scene);
    /// Adds an actor to a scene. If its name is in use, the actor gets another one. `index` is its position
    /// among the scene's actors; -1 means the end.
    Actor& AttachActorToScene(std::unique_ptr<Actor> actor, VisionChapter& scene, int index = -1);

    // File dialogs for the kinds of files that actors use. The functions return false if the user cancels or
    // the file has the wrong type.

    bool SelectImageFile(WString& fileName);
    bool SelectSoundFile(WString& fileName);
    bool SelectMediaFile(WString& fileName);
    bool Select3DFile(WString& fileName);
    bool SelectButtonImageFile(WString& fileName);
    bool SelectBackgroundFile(WString& fileName);

    static void ShowLoadFailure();

private:
    void AddDroppedFiles(Vector3 place, const std::vector<WString>& files);
    /// Adds dropped files to the edited scene. If there are several songs, they play one after the other. If
    /// `isForAllScenes` is true, they continue in all later scenes. Returns true if there is a song.
    bool AddToEditedScene(const Vector3& place, const std::vector<WString>& files, bool isForAllScenes);
    /// Scales the actor's new picture or film to the size of the old one.
    void ScaleToOldSize(Actor& actor);

    Editor& editor_;
    /// Names of the files that the user is dropping on the window.
    std::vector<WString> dropped_;
};

} // namespace ambrel
