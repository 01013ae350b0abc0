#pragma once

#include "editor/scene/UndoHistory.h"
#include "engine/actors/Actor.h"

#include <functional>
#include <map>
#include <vector>

namespace ambrel {

class Editor;
class VisionChapter;

/// Adds actors to the edited scene, changes and deletes them.
class SceneActors {
public:
    explicit SceneActors(Editor& editor) : editor_(editor) {}

    /// Makes the new actor the current one. Null when it cannot be made; the user knows why.
    Actor* AddActor(ActorTypeCode kind, const WString& content);
    /// Of the kind that the file asks for. Null when none does; the user knows why.
    Actor* AddActorByFileName(const WString& fileName);
    /// A file was dropped on the window, with the mouse there. All files of a drop go to one place.
    void Drop(const Vector3& place, const WString& fileName);
    /// Brings an actor that was just added to the edited scene to the author's notice, and into the history.
    void Introduce(Actor& actor);
    /// Deletes the selected actors, after a question when texts are filled with their pictures.
    void EditActorDelete();
    /// In front of all others.
    void EditActorToNextZ(Actor& actor);
    /// What the author has typed for an actor of the edited scene. An empty name changes nothing, nor does
    /// that of another actor: he is told.
    void Rename(Actor& actor, const WString& name);
    /// Null stands for the current actor and the edited scene.
    void ChangeActorName(const WString& name, Actor* actor = nullptr, VisionChapter* scene = nullptr,
                         UndoHistory::Step step = UndoHistory::Step::OfItsOwn);
    /// Asks for another file for the current actor.
    void ChangeActor();
    void ChangeActorFile(Actor& actor, const WString& fileName, bool storeUndo = false);
    /// The actor has got another file. `fit` adapts its path, if that has to follow.
    void ShowNewFile(Actor& actor, const std::function<void()>& fit = {});
    /// The current actor shows a placeholder, until it is given a file again.
    void TemplateActor();

    /// Takes the actor off the stage and out of the selection. Null for an actor of another scene.
    std::unique_ptr<Actor> DetachActorFromScene(Actor& actor, VisionChapter& scene);
    /// Under a name that is free there. The index is the place that it had among the others, -1 the last.
    Actor& AttachActorToScene(std::unique_ptr<Actor> actor, VisionChapter& scene, int index = -1);

    // File requesters. False when the user gives up or the file does not suit.

    bool SelectImageFile(WString& fileName);
    bool SelectSoundFile(WString& fileName);
    bool SelectMediaFile(WString& fileName);
    bool Select3DFile(WString& fileName);
    bool SelectButtonImageFile(WString& fileName);
    bool SelectBackgroundFile(WString& fileName);

    static void TellLoadFailure();

private:
    void AddDropped(Vector3 place, const std::vector<WString>& files);
    /// The actor's new object becomes as large as the old one leaves room for.
    void FitIntoFrame(Actor& actor);

    /// What pictures are fitted into one after the other, and how large they became in it.
    struct Frame {
        Vector3 size;
        std::vector<Vector3> fitted;
    };

    Editor& editor_;
    std::map<uint64_t, Frame> frames_; ///< by the actor's serial number
    std::vector<WString> dropped_;     ///< files of a drop that is still being told
};

} // namespace ambrel
