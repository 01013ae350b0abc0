#include "editor/Editor.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/FileFilters.h"
#include "editor/scene/FileNotes.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/undo/UndoItems.h"
#include "engine/actors/ActorKinds.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/Placeholder.h"
#include "engine/actors/SFXActor.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/files/FileTypes.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/CanvasFit.h"
#include "engine/presentation/VisionChapter.h"

#include <algorithm>

namespace ambrel {

// --- Asking for files ---

namespace {

/// Asks the author for a file. `suits` is called with the chosen file, and returns false if the file has the
/// wrong type. If `suits` is null, all files are allowed.
bool SelectFile(WString& fileName, const char* title, const char* requester,
                std::vector<FileRequest::Filter> filters, bool (*suits)(const WString&) = nullptr,
                const char* whoRefuses = "", const char* advice = "") {
    const WString chosen =
        FileRequester({.title = title, .filters = std::move(filters), .requester = requester});
    if (chosen.IsEmpty()) return false;
    if (suits && !suits(chosen)) {
        DoRequester("File Error",
                    WString("This file is not compatible with the ") + whoRefuses + " Actor" + advice);
        return false;
    }
    fileName = chosen;
    return true;
}

bool SelectPicture(WString& fileName, const char* title, const char* requester, const char* whoRefuses) {
    return SelectFile(fileName, title, requester, ImageFileFilters(), IsImageExtension, whoRefuses,
                      "\nIf it is a picture, save it as JPEG.");
}

} // namespace

bool SceneActors::SelectImageFile(WString& fileName) {
    return SelectPicture(fileName, "Select image file", "EditorImageFile", "Image");
}
bool SceneActors::SelectButtonImageFile(WString& fileName) {
    return SelectPicture(fileName, "Select button image file", "EditorButtonImageFile", "Button");
}
bool SceneActors::SelectBackgroundFile(WString& fileName) {
    return SelectPicture(fileName, "Select background file", "EditorBackgroundFile", "Background");
}
bool SceneActors::SelectSoundFile(WString& fileName) {
    return SelectFile(fileName, "Select Sound file", "EditorSoundFile", SoundFileFilters(),
                      SFXActor::IsSoundFile, "Sound",
                      "\nSounds are wav files. Insert other music with Media.");
}
bool SceneActors::SelectMediaFile(WString& fileName) {
    return SelectFile(fileName, "Select media file", "EditorMediaFile", MediaFileFilters());
}
bool SceneActors::Select3DFile(WString& fileName) {
    return SelectFile(fileName, "Select 3D file", "Editor3DFile", ModelFileFilters(), Is3DModelExtension,
                      "3D", "\nSave the model as 3ds, lwo, dxf or cob.");
}

// --- Changing the file of an actor ---

void SceneActors::ChangeActor() {
    Actor* actor = editor_.selection->CurrentActor();
    const auto selectFile = ToolsFor(actor).selectFile;
    WString fileName;
    if (selectFile && (this->*selectFile)(fileName)) ChangeActorFile(*actor, fileName, true);
}

namespace {

/// Called when the actor has got another picture. If the actor is locked and filled the canvas with its size
/// `before`, resizes it so that the new picture fills the canvas, too. A background covers the whole canvas.
/// A photograph of an album is centred and has the width or height of the canvas.
void FillCanvasAgain(Actor& actor, const Vector3& before) {
    if (!actor.positionLocked) return;
    StepPath& path = *actor.FirstPath();
    const int point = actor.GetEditedPathPoint();
    const Vector3 now = path.GetSize(point);
    const Vector3 canvas{actor.Host().CanvasWidth(), actor.Host().CanvasHeight(), now.z};
    const auto [least, most] = std::minmax({before.x / canvas.x, before.y / canvas.y});
    if (least > 0.999 && !actor.keepAspect) {
        path.ScalePathToSize(point, SizeToCover(now, {canvas.x * least, canvas.y * least, 0}));
        actor.fileShape.ForgetFrame();
        return;
    }
    const Vector3 away = path.GetPosition(point) - canvas / 2;
    const bool isAlbum = std::abs(most - 1) < 0.001 && std::abs(away.x) <= 1 && std::abs(away.y) <= 1;
    if (isAlbum) path.ScalePathToSize(point, FitInside(now, canvas));
}

/// Called when a 3D actor has got another model. Changes the model's distance from the viewer on the whole
/// path, so that the model just fits into the actor where it is nearest.
void FitModelIntoFrame(const ThreeDeeObject& model, StepPath& path) {
    if (!model.GetMesh() || !path.Has(PathTriple::LocalPosition)) return;
    const auto fits = [&](int point) {
        const Vector3 size = path.GetSize(point);
        return model.DistanceToFitModel(size.x, size.y);
    };
    double nearest = path.GetLocalPosition(1).z / fits(1);
    for (int point = 2; point < path.GetLastPointIndex(); ++point)
        nearest = std::min(nearest, path.GetLocalPosition(point).z / fits(point));
    for (int point = 0; point < path.PointCount(); ++point) {
        const Vector3 offset = path.GetLocalPosition(point);
        path.SetLocalPosition(point, {offset.x, offset.y, nearest > 0 ? offset.z / nearest : fits(point)});
    }
}

/// The duration of an actor's path and the speed of its animation that result from its file.
struct Pace {
    double time;
    /// True if the file has a duration, e.g. a film. False e.g. for a photograph.
    bool isTimed;
    /// Speed of the animation in frames per second. Has no value if the file does not contain it.
    std::optional<int> speed;
};
Pace PaceOfFile(const Actor& actor) {
    const auto contentTime = FindActorKind(actor.TypeCode())->contentTime;
    const double time = contentTime ? contentTime(actor) : 0;
    const auto* image = dynamic_cast<const ImageActor*>(&actor);
    return {time > 0 ? time : UsualPathTime, time > 0,
            image ? image->GetAnimationSpeedFromFile() : ActorState().speed};
}

/// Called when the actor has got another file. `before` contains the values of the old file. If the actor
/// still has these values, it gets those of the new file. Values that the author has set himself are kept.
void TakePaceOfFile(Actor& actor, const Pace& before) {
    StepPath& path = *actor.FirstPath();
    const auto* image = dynamic_cast<const ImageActor*>(&actor);
    const bool isPhotograph = image && image->GetLastFrame() == 0;
    const std::optional<int> speed = PaceOfFile(actor).speed;
    for (int point = 0; speed && point < path.PointCount(); ++point)
        for (ActorState& look : path.GetPointEvent(point)->states)
            if (isPhotograph || look.speed == before.speed || look.speed == ActorState().speed)
                look.speed = *speed;
    // Apply the new speed now, because the duration that is read below depends on it.
    actor.ShowAtPathPoint(actor.GetEditedPathPoint());
    const Pace now = PaceOfFile(actor);
    path.ReplaceTotalTime(before.time, now.time);
    if (path.KeepsTotalTime() == before.isTimed) path.SetKeepTotalTime(now.isTimed);
}

} // namespace

void SceneActors::ReloadChangedPictures() {
    VeltroGUI::reloadChangedImages();
    AdaptActorsToFiles();
}

void SceneActors::AdaptActorsToFiles() {
    if (!editor_.currentChapter || editor_.viewMode != ViewMode::Actors) return;
    for (Actor* actor : editor_.currentChapter->Actors()) {
        if (actor->AdaptPathToFile()) editor_.selection->UpdateActorDisplay(*actor);
    }
}

void SceneActors::ChangeActorFile(Actor& actor, const WString& fileName, bool storeUndo) {
    if (!actor.FirstStep()) return;
    ReloadChangedPictures();
    using Step = UndoHistory::Step;
    const Pace pace = PaceOfFile(actor);
    if (storeUndo) {
        const bool withPath = editor_.undo->StorePathBeforeChange();
        editor_.undo->AddUndoItem(std::make_unique<ActorFileUndoItem>(editor_, actor),
                                  withPath ? Step::WithPrevious : Step::OfItsOwn);
        // The undo item contains a copy of `fileShape`, so change it only now.
        actor.fileShape.PrepareForNewFile(actor.TypeCode() == ActorTypeCode::Media ||
                                          actor.GetFileName() == TemplateName);
    }
    StepPath* path = actor.FirstPath();
    const Vector3 size = path ? path->GetSize(actor.GetEditedPathPoint()) : Vector3{};
    actor.Create(fileName);
    ReloadActorFile(actor, [&] {
        if (!storeUndo || !path) return;
        const PathChange change(editor_, actor);
        FillCanvasAgain(actor, size);
        if (const auto* model = dynamic_cast<const ThreeDeeObject*>(actor.FirstObject()))
            FitModelIntoFrame(*model, *path);
        TakePaceOfFile(actor, pace);
    });
    if (storeUndo) ShowFileProblems(actor);
}

void SceneActors::ReloadActorFile(Actor& actor, const std::function<void()>& fit) {
    VisionStep* step = actor.FirstStep();
    if (!step) return;
    const bool isEdited = editor_.currentChapter && editor_.currentChapter->IndexOfActor(&actor) >= 0 &&
                          editor_.viewMode == ViewMode::Actors;
    if (isEdited) editor_.selection->RemoveEditHooks(actor);
    VeltroGUI::reloadChangedImages();
    // Create a new object for the new file. The old object is deleted later, because it may still receive
    // messages.
    if (actor.MakeActorStepGObject(*step)) {
        if (fit) fit();
        step->SetObjectToPoint(actor.GetEditedPathPoint(), 0);
    }
    editor_.SetSceneModified();
    if (!isEdited) return;
    editor_.selection->SetupEditHooks(actor);
    editor_.selection->Restore(editor_.selection->editActors, editor_.selection->currentIndex);
    // The property pages depend on the file. For example, an animation has more pages than a photograph.
    editor_.bars->RefreshPropertiesBar(editor_.selection->CurrentActor());
}

void SceneActors::TemplateActor() {
    if (Actor* actor = editor_.selection->CurrentActor()) ChangeActorFile(*actor, TemplateName, true);
}

} // namespace ambrel
