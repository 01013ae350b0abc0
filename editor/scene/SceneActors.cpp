#include "editor/scene/SceneActors.h"

#include "editor/Editor.h"
#include "editor/bars/ButtonBar.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/FontBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/StateBar.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/FileNotes.h"
#include "editor/scene/Selection.h"
#include "editor/scene/SongSequence.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/undo/RecordsUndoItem.h"
#include "editor/scene/undo/UndoItems.h"
#include "engine/actors/ButtonActor.h"
#include "engine/actors/Placeholder.h"
#include "engine/actors/TextActor.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/Format.h"
#include "engine/host/NameList.h"
#include "engine/host/UniqueName.h"
#include "engine/host/log/CallTrace.h"
#include "engine/path/DrawnDepth.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/playing/PlaySession.h"

#include <algorithm>
#include <set>

namespace ambrel {

namespace {

/// The control point at the end of a new actor's path.
constexpr int EndPoint = 2;

bool HasTextureOf(const TextActor& text, const std::set<WString>& actors) {
    const TextObject* object = text.GetTextObject();
    return object && std::ranges::any_of(object->GetDocument().lines, [&actors](const TextLine& line) {
               return std::ranges::any_of(line.glyphs, [&actors](const TextGlyph& glyph) {
                   return actors.contains(glyph.style->textureName);
               });
           });
}

/// Moves a new text or button a little if there is already another one at the same position. Otherwise, it
/// would hide the other one.
void MoveAside(const Actor& added, const VisionChapter& scene) {
    StepPath& path = *added.FirstPath();
    const auto liesOn = [&](const Actor* other) {
        const bool isAlike =
            other->TypeCode() == ActorTypeCode::Text || other->TypeCode() == ActorTypeCode::Button;
        const StepPath* its = other == &added ? nullptr : other->FirstPath();
        if (!its || !isAlike) return false;
        // Also compare the left edges. If the other text has become wider while the author was typing, its
        // centre has moved, but its left edge has not.
        const Vector3 middle = its->GetPosition(1) - path.GetPosition(1);
        const double growth = (its->GetSize(1).x - path.GetSize(1).x) / 2;
        const auto isAway = [](double distance) { return std::abs(distance) >= 1; };
        return !isAway(middle.y) && (!isAway(middle.x) || !isAway(middle.x - growth));
    };
    while (std::ranges::any_of(scene.Actors(), liesOn))
        path.MovePointRange(0, path.GetLastPointIndex(), {10, 10, 0});
}

/// Scales a picture down if it is larger than the canvas, e.g. a photograph, and centres it.
void FitOnCanvas(const Actor& actor) {
    StepPath* path = actor.FirstPath();
    const Vector3 canvas{double(actor.Host().CanvasWidth()), double(actor.Host().CanvasHeight()), 0};
    if (!path || (path->GetSize(1).x <= canvas.x && path->GetSize(1).y <= canvas.y)) return;
    path->ScalePathToSize(1, FitInside(path->GetSize(1), canvas));
    path->MovePathToPoint(1, {canvas.x / 2, canvas.y / 2, COORD_UNSET});
}

/// Enlarges a new 3D model. Changes its distance from the viewer, too, so that it still fills its frame.
void EnlargeModel(StepPath& path, double factor) {
    const Vector3 before = path.GetSize(1);
    Vector3 size = before;
    size *= factor;
    size.RoundToInt();
    path.SetSizeRange(0, path.GetLastPointIndex(), size);
    const double distance = path.GetLocalPosition(1).z * DistanceFactorForResize(before, size);
    path.SetLocalPositionRange(0, path.GetLastPointIndex(), {COORD_UNSET, COORD_UNSET, distance});
}

/// Removes the caption that all new buttons have, if it was not changed.
void RemoveDefaultCaption(ButtonActor& button) {
    for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state) {
        ButtonStateAppearance appearance = button.GetStateAppearance(state);
        if (appearance.text != ButtonAppearances::DefaultButtonAppearances()[state].text) continue;
        appearance.text.Clear();
        button.SetStateAppearance(state, appearance);
    }
}

} // namespace

double NewActorScale(const SceneHost& presentation) {
    return ScaleForCanvas(presentation.CanvasWidth(), presentation.CanvasHeight());
}

void SceneActors::ShowLoadFailure() {
    PostNotification({"Failed to load Actor", "Ok", "File Error", 350, 150});
}

Actor* SceneActors::AddActor(ActorTypeCode kind, const WString& content) {
    const CallTrace trace("SceneActors::AddActor()", this);
    if (!editor_.currentChapter || editor_.presentationLocked) return nullptr;
    editor_.scenes->EnterEditActorView();
    Actor* actor = CreateActor(kind, content);
    if (!actor) return nullptr;
    actor->ShowAtPathPoint(EndPoint);
    RegisterNewActor(*actor);
    editor_.bars->commands->ForgetEvent();
    editor_.selection->Restore({{.actor = actor, .controlPoint = EndPoint}}, 0);
    return actor;
}

Actor* SceneActors::CreateActor(ActorTypeCode kind, const WString& content) {
    VisionChapter* scene = editor_.currentChapter;
    if (kind == ActorTypeCode::Button) editor_.bars->button->UpdateNewButtonDefaults();
    ReloadChangedPictures();
    const bool fitToCanvas = kind == ActorTypeCode::LastScene;
    Actor* actor = scene->AddActor(kind, content, fitToCanvas);
    if (!actor) {
        ShowLoadFailure();
        return nullptr;
    }
    EditActorToNextZ(*actor);
    if (kind == ActorTypeCode::Image || kind == ActorTypeCode::Media) FitOnCanvas(*actor);
    if (kind == ActorTypeCode::Threed) EnlargeModel(*actor->FirstPath(), NewActorScale(actor->Host()));
    if (kind == ActorTypeCode::Button) {
        auto& button = static_cast<ButtonActor&>(*actor);
        editor_.bars->button->ResizeNewButton(button);
        if (button.GetPictureSize().width > 0) RemoveDefaultCaption(button);
    }
    if (kind == ActorTypeCode::Text || kind == ActorTypeCode::Button) MoveAside(*actor, *scene);
    if (StepPath* path = actor->FirstPath()) {
        path->GetPointEvent(EndPoint)->keyed |= property::KeyColour;
        for (int point = 0; point < path->PointCount(); ++point) {
            ActorState& look = path->GetPointEvent(point)->states.front();
            // If the actor is already transparent, keep its transparent colour. Otherwise, set the default
            // colour, which is used if the author makes the actor transparent later.
            if (!(look.flags & ActorState::Transparent))
                look.keyColour = editor_.bars->state->DefaultTransparentColour();
        }
    }
    ShowFileProblems(*actor);
    return actor;
}

void SceneActors::FitNewButtonToPicture(ButtonActor& button) {
    const platform::Size picture = button.GetPictureSize();
    StepPath* path = button.FirstPath();
    if (picture.width == 0 || !path) return;
    const Vector3 size = path->GetSize(1);
    if (size.x == button.insertedSize.x && size.y == button.insertedSize.y) {
        path->ScalePathToSize(1, {double(picture.width), double(picture.height), COORD_UNSET});
        FitOnCanvas(button);
    }
    RemoveDefaultCaption(button);
}

void SceneActors::RegisterNewActor(Actor& actor) {
    VisionChapter& scene = *editor_.currentChapter;
    // Photographs are only loaded now, because it was not known before how large they will be displayed.
    if (actor.FirstObject() && actor.FirstObject()->Purged()) actor.SetPurgeState(false);
    editor_.selection->SetupEditHooks(actor);
    // Send key presses to the scene, so that they apply to the new actor.
    SetActivePanel(editor_.view.get());
    scene.UpdateActorTextures();
    editor_.undo->AddUndoItem(
        std::make_unique<AddActorUndoItem>(editor_, scene, std::vector<Actor*>{&actor}));
    editor_.SetSceneModified();
}

void SceneActors::EditActorToNextZ(Actor& actor) {
    StepPath* path = actor.FirstPath();
    if (!path || !editor_.currentChapter) return;
    const double halfDepth = path->GetPosition(1).z - DrawnDepth(*path, 1);
    const double front = editor_.currentChapter->FindHighestZ() + 1 + halfDepth;
    for (int point = 0; point < path->PointCount(); ++point) {
        Vector3 position = path->GetPosition(point);
        position.z = front;
        path->SetPosition(point, position);
    }
    Rect depth;
    depth.z = front - halfDepth;
    actor.ResizeCurrent(depth);
}

void SceneActors::EditActorDelete() {
    const CallTrace trace("SceneActors::EditActorDelete()", this);
    VisionChapter* scene = editor_.currentChapter;
    if (!scene || !editor_.selection->CurrentActor()) return;
    std::vector<Actor*> actors;
    std::set<WString> names;
    for (const EditActorInfo& record : editor_.selection->editActors) {
        actors.push_back(record.actor);
        names.insert(record.actor->Name());
    }
    std::vector<TextActor*> texts;
    for (Actor* actor : scene->Actors()) {
        if (actor->TypeCode() != ActorTypeCode::Text) continue;
        auto* text = static_cast<TextActor*>(actor);
        if (HasTextureOf(*text, names)) texts.push_back(text);
    }
    if (!texts.empty()) {
        const RequesterOptions options{.dontShowKey = "TextureReference"};
        if (RequesterClass().Requester("This actor is being referenced for a Texture.\n"
                                       "Are you sure you wish to remove it?",
                                       0, "Yes||Cancel", "Actor Referenced", options) != 0)
            return;
        editor_.bars->font->ClearTextureFilename();
    }

    const UndoHistory::OneStep whole(*editor_.undo);
    for (TextActor* text : texts) {
        editor_.undo->AddUndoItem(std::make_unique<TextUndoItem>(editor_, *text));
        TextObject::EditedText edited = text->GetTextObject()->GetEditedText();
        edited.markup = RenameTextureActors(
            edited.markup, [&names](const WString& name) { return names.contains(name) ? WString() : name; });
        text->GetTextObject()->SetEditedText(edited);
    }
    // In older files, several actors may have the same name, and therefore the same scripts. Keep the scripts
    // if another actor still needs them.
    for (const Actor* actor : scene->Actors())
        if (std::ranges::find(actors, actor) == actors.end()) names.erase(actor->Name());
    for (const WString& name : names) DeleteScriptsOf(editor_, ScriptName({scene->GetName(), name}));
    for (const Actor* actor : actors) RemoveFromSequence(editor_, *scene, *actor);
    editor_.undo->PerformAndRecord(std::make_unique<DeleteActorUndoItem>(editor_, *scene, actors));
    editor_.SetSceneModified();
}

void SceneActors::Rename(Actor& actor, const WString& typed) {
    const WString name = MakeNameForScripts(typed);
    if (name.IsEmpty() || name == actor.Name() || !editor_.currentChapter) return;
    if (editor_.currentChapter->FindActorByName(name))
        PostNotification({"An actor already exists with this name", "Ok", "Duplicate Actor Name"});
    else
        ChangeActorName(name, &actor);
}

void SceneActors::ChangeActorName(const WString& name, Actor* actor, VisionChapter* scene,
                                  UndoHistory::Step step) {
    if (!actor) actor = editor_.selection->CurrentActor();
    if (!scene) scene = editor_.currentChapter;
    if (!actor || !scene) return;
    const WString before = actor->Name();
    const Renaming renaming{Names::Actor, before, name};
    std::vector<WString> unclear;
    const auto rename = [&] {
        unclear = editor_.presentation->RenameActor(*scene, before, name);
        actor->SetName(name);
    };
    editor_.undo->Change("Undo Change Actor Name", rename, step, &renaming);
    if (unclear.empty()) return;
    const WString heading = Format("These scripts contain \"%s\", which may be the name of an actor\nin "
                                   "another scene. They were not changed:\n",
                                   before);
    PostNotification(
        {.message = PlainTextToMarkup(ListNames(heading, unclear, UnchangedName)), .title = "Scripts"});
}

std::unique_ptr<Actor> SceneActors::DetachActorFromScene(Actor& actor, VisionChapter& scene) {
    // The removed actor may be the button that was changed last. New buttons still look like it.
    editor_.bars->button->UpdateNewButtonDefaults();
    actor.ShowStepObjects(false);
    if (ToolsFor(&actor).loop) actor.AnimStop(); // Stop the actor's sound or film, which may be playing.
    editor_.selection->RemoveEditHooks(actor);
    editor_.selection->RemoveFromSelection(actor);
    return scene.DetachActor(&actor);
}

Actor& SceneActors::AttachActorToScene(std::unique_ptr<Actor> actor, VisionChapter& scene, int index) {
    scene.MakeActorNameUnique(*actor);
    Actor& attached = scene.AttachActor(std::move(actor), index);
    if (&scene == editor_.currentChapter) editor_.selection->SetupEditHooks(attached);
    return attached;
}

} // namespace ambrel
