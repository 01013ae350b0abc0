#include "editor/Editor.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/FileFilters.h"
#include "editor/scene/FileNotes.h"
#include "editor/scene/PathChange.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/UndoItems.h"
#include "engine/actors/ActorKinds.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/Placeholder.h"
#include "engine/actors/SFXActor.h"
#include "engine/display/Bank.h"
#include "engine/gui/base/BitmapCache.h"
#include "engine/gui/controls/RequesterClass.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/FileTypes.h"
#include "engine/host/Files.h"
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
    return SelectFile(fileName, title, requester, ImageFileFilters(), IsImageExtension, whoRefuses);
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
                      "3D");
}

// --- Changing the file of an actor ---

void SceneActors::ChangeActor() {
    Actor* actor = editor_.selection->CurrentActor();
    const auto selectFile = ToolsFor(actor).selectFile;
    WString fileName;
    if (selectFile && (this->*selectFile)(fileName)) ChangeActorFile(*actor, fileName, true);
}

namespace {

/// Returns the original size of the actor's picture or film. Parts that the author has cut off do not count.
/// Returns 0 if there is no picture or film.
Vector3 OwnSize(const Actor& actor) {
    const GObject* object = actor.FirstObject();
    Rect whole(0, 0, 0, 0);
    PictureCrop crop;
    if (object && actor.TypeCode() == ActorTypeCode::Media) {
        const auto* film = static_cast<const MediaObject*>(object);
        const Bitmap* frame = film->HasPicture() ? film->GetFrame() : nullptr;
        if (frame) whole = Rect(0, 0, frame->GetWidth(), frame->GetHeight());
        crop = static_cast<const MediaActor&>(actor).settings.crop;
    } else if (object && actor.TypeCode() == ActorTypeCode::Image) {
        const Bank* animation = static_cast<const ImageObject*>(object)->GetBank();
        const WString& file = actor.GetFileName();
        int width = 0, height = 0;
        if (animation)
            animation->GetDimensions(0, 0, width, height);
        else if (FileExists(file))
            Bitmap::GetBitmapSize(file, width, height);
        whole = Rect(0, 0, width, height);
        crop = static_cast<const ImageActor&>(actor).settings.crop;
    }
    if (!crop.on) return {whole.width, whole.height, 0};
    return {whole.width * (crop.edges.width - crop.edges.x),
            whole.height * (crop.edges.height - crop.edges.y), 0};
}

bool IsNear(const Vector3& a, const Vector3& b) {
    return std::abs(a.x - b.x) < 1 && std::abs(a.y - b.y) < 1;
}

/// True if an object of this size has the same proportions as `frame`. Small rounding errors are ignored.
bool Fills(const Vector3& size, const Vector3& frame) {
    return IsNear(FitInside(size, frame), frame);
}

/// True if the object has the width or height of `frame` and is not larger.
bool JustFits(const Vector3& size, const Vector3& frame) {
    return IsNear(FitInside(size, frame), size);
}

/// If the actor is a background, returns by which factor it is larger than the canvas, e.g. 1 if it has the
/// same size. For other actors, returns 0.
double TimesCovered(const Actor& actor, const Vector3& size, const Vector3& canvas) {
    const double times = std::min(size.x / canvas.x, size.y / canvas.y);
    return actor.positionLocked && !actor.keepAspect && times > 0.999 ? times : 0;
}

/// True if the actor's picture has its original proportions. False if the author has stretched it. A new
/// picture is then stretched in the same way.
bool HasShapeOfFile(const Actor& actor) {
    if (actor.TypeCode() == ActorTypeCode::Media || actor.TypeCode() == ActorTypeCode::Threed) return true;
    if (actor.TypeCode() != ActorTypeCode::Image) return false;
    if (actor.GetFileName() == TemplateName) return true;
    const Vector3 size = OwnSize(actor);
    const StepPath* path = actor.FirstPath();
    if (size.x <= 0) return true; // the old file is missing
    return path && Fills(size, path->GetSize(actor.GetEditedPathPoint()));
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

void SceneActors::ScaleToOldSize(Actor& actor) {
    StepPath* path = actor.FirstPath();
    if (const auto* model = dynamic_cast<const ThreeDeeObject*>(actor.FirstObject()); model && path)
        return FitModelIntoFrame(*model, *path);
    const Vector3 size = OwnSize(actor);
    if (!path || size.x <= 0 || size.y <= 0) return;
    const Vector3 canvas{double(actor.Host().CanvasWidth()), double(actor.Host().CanvasHeight()), 0};
    const int point = actor.GetEditedPathPoint();
    const Vector3 present = path->GetSize(point), away = path->GetPosition(point) - canvas / 2;
    Vector3& frame = actor.fileFrame;
    // New pictures are fitted into the area `frame`. If the old picture does not fit exactly into it, the
    // author has resized the picture, and its present size becomes the new `frame`. If such a picture is
    // centred and fits exactly into the canvas, use the whole canvas instead.
    if (!JustFits(present, frame)) {
        const bool isCentred = std::abs(away.x) <= 1 && std::abs(away.y) <= 1;
        frame = isCentred && JustFits(present, canvas) ? canvas : present;
    }
    const double times = TimesCovered(actor, present, canvas);
    const Vector3 fitted = times > 0            ? SizeToCover(size, {canvas.x * times, canvas.y * times, 0})
                           : Fills(size, frame) ? frame
                                                : FitInside(size, frame);
    if (fitted != present) path->ScalePathToSize(point, fitted);
}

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
    const bool keepsShape = storeUndo && fileName != TemplateName && HasShapeOfFile(actor);
    const Pace pace = PaceOfFile(actor);
    if (storeUndo) {
        const bool withPath = editor_.undo->StorePathBeforeChange();
        editor_.undo->AddUndoItem(std::make_unique<ActorFileUndoItem>(editor_, actor),
                                  withPath ? Step::WithPrevious : Step::OfItsOwn);
    }
    actor.Create(fileName);
    ReloadActorFile(actor, [&] {
        if (!storeUndo || !actor.FirstPath()) return;
        const PathChange change(editor_, actor);
        if (keepsShape) ScaleToOldSize(actor);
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
    editor_.SetSceneModified(true);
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
