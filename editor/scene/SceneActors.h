#pragma once

#include "editor/scene/undo/UndoHistory.h"
#include "engine/actors/Actor.h"

#include <functional>
#include <vector>

namespace ambrel {

class ButtonActor;
class Editor;
class SceneHost;
class VisionChapter;

/// Returns how much larger new actors are on the canvas of this presentation than on the usual one.
double NewActorScale(const SceneHost& presentation);

/// Adds, changes and deletes actors of the edited scene.
class SceneActors {
public:
    explicit SceneActors(Editor& editor) : editor_(editor) {}

    /// Adds an actor to the edited scene and selects it. `content` is its file name or text. If this fails,
    /// shows a message and returns null.
    Actor* AddActor(ActorTypeCode kind, const WString& content);
    /// Called for each file that the user has dropped on the window. All files that were dropped together are
    /// added together later. `place` is the position of the mouse.
    void Drop(const Vector3& place, const WString& fileName);
    /// True while dropped files are added, which can take several seconds. More files may then be dropped.
    bool IsAddingDroppedFiles() const { return isAddingDropped_; }
    /// Must be called after an actor was added to the edited scene. Makes it react to the mouse, and adds an
    /// undo step.
    void RegisterNewActor(Actor& actor);
    /// Deletes the selected actors. If the letters of a text are filled with one of them, asks the author
    /// first.
    void EditActorDelete();
    /// Moves the actor in front of all others.
    void EditActorToNextZ(Actor& actor);
    /// Renames an actor of the edited scene. If another actor already has this name, only shows a message.
    void Rename(Actor& actor, const WString& name);
    /// Renames an actor. If `actor` or `scene` is null, the current actor or scene is meant.
    void ChangeActorName(const WString& name, Actor* actor = nullptr, VisionChapter* scene = nullptr,
                         UndoHistory::Step step = UndoHistory::Step::OfItsOwn);
    /// Must be called when a button has got a picture. If it still has the size with which it was inserted,
    /// it gets the size of the picture. If it still has the caption of a new button, the caption is removed.
    static void FitNewButtonToPicture(ButtonActor& button);
    /// Asks the author for another file for the current actor, e.g. another picture.
    void ChangeActor();
    void ChangeActorFile(Actor& actor, const WString& fileName, bool storeUndo = false);
    /// Reloads pictures whose files were changed by other programs, and adapts the actors to them.
    void ReloadChangedPictures();
    /// Must be called after pictures were reloaded. Adapts the actors of the edited scene to the proportions
    /// of their files.
    void AdaptActorsToFiles();
    /// Must be called when the actor has got another file. Loads the file, calls `fit`, and updates the
    /// display. `fit` can adapt the actor's path to the file, e.g. to its size.
    void ReloadActorFile(Actor& actor, const std::function<void()>& fit = {});
    /// Replaces the current actor's file, e.g. its picture, with a placeholder.
    void TemplateActor();

    /// Removes an actor from a scene and from the selection, and returns it. Returns null if the actor
    /// belongs to another scene.
    std::unique_ptr<Actor> DetachActorFromScene(Actor& actor, VisionChapter& scene);
    /// Adds an actor to a scene. If its name is already in use, it gets another one. `index` is its position
    /// in the list of actors, or -1 for the end.
    Actor& AttachActorToScene(std::unique_ptr<Actor> actor, VisionChapter& scene, int index = -1);

    // Functions that ask the author for a file. They return false if he cancels or chooses a file of the
    // wrong type.

    bool SelectImageFile(WString& fileName);
    bool SelectSoundFile(WString& fileName);
    bool SelectMediaFile(WString& fileName);
    bool Select3DFile(WString& fileName);
    bool SelectButtonImageFile(WString& fileName);
    bool SelectBackgroundFile(WString& fileName);

    static void ShowLoadFailure();

private:
    /// Adds an actor to the current scene, which need not be open. The caller must add the undo step.
    Actor* CreateActor(ActorTypeCode kind, const WString& content);
    void AddDroppedFiles(Vector3 place, const std::vector<WString>& files);
    /// Adds a scene for each picture or film until the author cancels. The scenes are not opened, because
    /// loading hundreds of photographs would take minutes.
    void AddScenesForFiles(const std::vector<WString>& files);
    /// Adds dropped files to the edited scene. Several songs play one after another. If `isForAllScenes` is
    /// true, they continue in all later scenes. Returns true if there is a song among the files.
    bool AddToEditedScene(const Vector3& place, const std::vector<WString>& files, bool isForAllScenes);

    Editor& editor_;
    /// Names of the files that the user has dropped on the window, and that are not being added yet.
    std::vector<WString> dropped_;
    bool isAddingDropped_ = false;
};

} // namespace ambrel
