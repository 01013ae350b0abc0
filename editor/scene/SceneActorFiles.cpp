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

/// Asks for a file. `suits` checks the type of the chosen file and returns false if it cannot be used. If
/// `suits` is null, all files are accepted.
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

/// Returns the size of the picture or film in its file, without cropped margins. Returns 0 if the actor
/// displays neither a picture nor a film.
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

/// True if an object of this size, scaled to fit into the frame, fills it completely. Ignores rounding
/// errors.
bool Fills(const Vector3& size, const Vector3& frame) {
    return IsNear(FitInside(size, frame), frame);
}

/// True if an object of this size is in the frame and as wide or as high as the frame.
bool JustFits(const Vector3& size, const Vector3& frame) {
    return IsNear(FitInside(size, frame), size);
}

/// If the actor is a background, returns its size relative to the canvas, e.g. 1 if it just covers the
/// canvas. For other actors, returns 0.
double TimesCovered(const Actor& actor, const Vector3& size, const Vector3& canvas) {
    const double times = std::min(size.x / canvas.x, size.y / canvas.y);
    return actor.positionLocked && !actor.keepAspect && times > 0.999 ? times : 0;
}

/// True if the actor has the same proportions as the picture in its file. False if the author has stretched
/// the picture. A new picture is then stretched, too. Always true for films, models, placeholders and
/// pictures whose file was not found.
bool HasShapeOfFile(const Actor& actor) {
    if (actor.TypeCode() == ActorTypeCode::Media || actor.TypeCode() == ActorTypeCode::Threed) return true;
    if (actor.TypeCode() != ActorTypeCode::Image) return false;
    if (actor.GetFileName() == TemplateName) return true;
    const Vector3 size = OwnSize(actor);
    const StepPath* path = actor.FirstPath();
    if (size.x <= 0) return true; // the old file is missing
    return path && Fills(size, path->GetSize(actor.GetEditedPathPoint()));
}

/// Changes the distances along the path of a 3D actor that got another model. At the control point where the
/// old model was nearest, the new one fills its frame. The distances at other control points change by the
/// same factor.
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

/// Duration of an actor's path and speed of its animation, as determined by its file.
struct Pace {
    double time;
    /// True if the file has a length, e.g. a film. False for a photograph.
    bool isTimed;
    /// Frames per second, if the file contains them.
    std::optional<int> speed;
};
Pace PaceOfFile(const Actor& actor) {
    const auto contentTime = FindActorKind(actor.TypeCode())->contentTime;
    const double time = contentTime ? contentTime(actor) : 0;
    const auto* image = dynamic_cast<const ImageActor*>(&actor);
    return {time > 0 ? time : UsualPathTime, time > 0,
            image ? image->GetAnimationSpeedFromFile() : ActorState().speed};
}

/// Gives the actor's path and animation the duration and speed of its new file, unless the author has set
/// these values himself. Exception: if the new file is a photograph, the speed is always replaced, because it
/// has no effect.
void TakePaceOfFile(Actor& actor, const Pace& before) {
    StepPath& path = *actor.FirstPath();
    const auto* image = dynamic_cast<const ImageActor*>(&actor);
    const bool isPhotograph = image && image->GetLastFrame() == 0;
    const std::optional<int> speed = PaceOfFile(actor).speed;
    for (int point = 0; speed && point < path.PointCount(); ++point)
        for (ActorState& look : path.GetPointEvent(point)->states)
            if (isPhotograph || look.speed == before.speed || look.speed == ActorState().speed)
                look.speed = *speed;
    // `ShowAtPathPoint` also applies the new speed. The duration, which is calculated below, depends on it.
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
    // `frame` is the area into which pictures of this actor are fitted. If the old picture does not fit
    // exactly into it, the author has resized the picture. From now on, the frame is then the new size, or
    // the canvas if the picture fits exactly into the canvas.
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

void SceneActors::ChangeActorFile(Actor& actor, const WString& fileName, bool storeUndo) {
    if (!actor.FirstStep()) return;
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
    // The new file may need other pages of properties. For example, an animation has pages that a photograph
    // does not have.
    editor_.bars->RefreshPropertiesBar(editor_.selection->CurrentActor());
}

void SceneActors::TemplateActor() {
    if (Actor* actor = editor_.selection->CurrentActor()) ChangeActorFile(*actor, TemplateName, true);
}

} // namespace ambrel
