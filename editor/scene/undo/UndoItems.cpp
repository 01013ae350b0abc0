#include "editor/scene/undo/UndoItems.h"

#include "editor/Editor.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/FontBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/WrappedText.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/SerialLookup.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <utility>

namespace ambrel {

// --- Undo steps for adding and deleting actors ---

ActorsUndoItem::ActorsUndoItem(WString description, Editor& editor, VisionChapter& scene,
                               const std::vector<Actor*>& actors)
    : UndoItem(std::move(description)), editor_(editor), scene_(scene.serial) {
    for (const Actor* actor : actors) members_.push_back({actor->serial, scene.IndexOfActor(actor), nullptr});
    std::sort(members_.begin(), members_.end(),
              [](const Member& a, const Member& b) { return a.index < b.index; });
}

ActorsUndoItem::~ActorsUndoItem() = default;

bool ActorsUndoItem::IsEditedScene(const VisionChapter& scene) const {
    return &scene == editor_.currentChapter && editor_.viewMode == ViewMode::Actors;
}

bool ActorsUndoItem::RemoveActorsFromScene() {
    VisionChapter* scene = FindSceneBySerial(*editor_.presentation, scene_);
    if (!scene) return false;
    std::vector<std::pair<Member*, Actor*>> leaving;
    for (Member& member : members_) {
        Actor* actor = FindActorBySerial(*editor_.presentation, member.serial);
        member.index = scene->IndexOfActor(actor);
        if (member.index >= 0) leaving.emplace_back(&member, actor);
    }
    for (const auto& [member, actor] : leaving) {
        member->actor = editor_.actors->DetachActorFromScene(*actor, *scene);
        // The actor is not in a scene now, so free the memory of its pictures and films. They are loaded
        // again if necessary.
        member->actor->SetPurgeState(true);
    }
    VeltroGUI::dropUnusedBitmaps();
    if (leaving.empty()) return false;
    if (!IsEditedScene(*scene)) {
        editor_.storyboard->RepaintThumbnail(*scene);
        return true;
    }
    Actor* next = editor_.selection->CurrentActor();
    editor_.selection->EditActor(next ? next : scene->GetFirstActor());
    return true;
}

bool ActorsUndoItem::AddActorsToScene() {
    VisionChapter* scene = FindSceneBySerial(*editor_.presentation, scene_);
    if (!scene) return false;
    const bool edited = IsEditedScene(*scene);
    std::vector<EditActorInfo> records;
    for (Member& member : members_) {
        if (!member.actor) continue;
        Actor& actor = editor_.actors->AttachActorToScene(std::move(member.actor), *scene, member.index);
        actor.SetPurgeState(scene->IsPurged());
        actor.ShowStepObjects(edited);
        records.emplace_back().actor = &actor;
        records.back().controlPoint = actor.GetEditedPathPoint();
    }
    if (records.empty()) return false;
    edited ? editor_.selection->Restore(std::move(records), 0) : editor_.storyboard->RepaintThumbnail(*scene);
    return true;
}

size_t ActorsUndoItem::MemoryUsage() const {
    size_t bytes = 0;
    for (const Member& member : members_) bytes += member.actor ? member.actor->CalcMemUsage(false) : 0;
    return bytes;
}

// --- Undo step for changing paths ---

namespace {

std::vector<Actor*> SelectedActors(const Selection& selection) {
    std::vector<Actor*> actors;
    for (const EditActorInfo& record : selection.editActors)
        if (record.GetStepPath()) actors.push_back(record.actor);
    return actors;
}

} // namespace

ChangePathUndoItem::ChangePathUndoItem(Editor& editor)
    : ChangePathUndoItem(editor, SelectedActors(*editor.selection)) {}

ChangePathUndoItem::ChangePathUndoItem(Editor& editor, const std::vector<Actor*>& actors)
    : SwapUndoItem("Undo Change Path"), editor_(editor) {
    for (const Actor* actor : actors) {
        const TextObject* text = FindWrappedText(*actor);
        paths_.push_back({actor->serial, *actor->FirstPath(), actor->fileShape, actor->positionLocked,
                          actor->sizeLocked, text ? text->GetBoxWidth() : 0});
    }
}

bool ChangePathUndoItem::IsForSelectedActors() const {
    const auto& selected = editor_.selection->editActors;
    return std::equal(paths_.begin(), paths_.end(), selected.begin(), selected.end(),
                      [](const KeptPath& kept, const EditActorInfo& record) {
                          return record.actor && kept.actor == record.actor->serial;
                      });
}

bool ChangePathUndoItem::SwapWithCurrentState() {
    bool found = false;
    Selection& selection = *editor_.selection;
    for (KeptPath& kept : paths_) {
        Actor* actor = FindActorBySerial(*editor_.presentation, kept.actor);
        StepPath* path = actor ? actor->FirstPath() : nullptr;
        if (!path) continue;
        found = true;
        std::swap(*path, kept.path);
        std::swap(actor->fileShape, kept.fileShape);
        std::swap(actor->positionLocked, kept.positionLocked);
        std::swap(actor->sizeLocked, kept.sizeLocked);
        if (TextObject* text = FindWrappedText(*actor); text && kept.textWidth) {
            const int present = text->GetBoxWidth();
            text->SetBoxWidth(std::exchange(kept.textWidth, present));
        }
        const int record = selection.IndexOf(actor);
        if (record >= 0) selection.SetEditPathEvent(actor->GetEditedPathPoint(), record);
        selection.UpdateActorDisplay(*actor);
    }
    editor_.pathView->Invalidate();
    editor_.bars->commands->FillCommandList();
    return found;
}

size_t ChangePathUndoItem::MemoryUsage() const {
    size_t bytes = 0;
    for (const KeptPath& kept : paths_) bytes += kept.path.CalcMemUsage();
    return bytes;
}

// --- Undo step for a change of the selection ---

bool SelectionUndoItem::PerformUndo() {
    after_.emplace(editor_);
    return after_ != before;
}

// --- Undo step for editing a text ---

TextUndoItem::TextUndoItem(Editor& editor, const TextActor& actor, bool typing)
    : SwapUndoItem("Text Undo"), editor_(editor), actor_(actor.serial),
      text_(actor.GetTextObject()->GetEditedText()), place_(actor.FirstObject()->GetPlacement()),
      defaultMarkup_(TextActor::DefaultTextMarkup), sizeLocked_(actor.sizeLocked), typing_(typing) {
    if (const StepPath* path = actor.FirstPath()) path_ = *path;
}

bool TextUndoItem::SwapWithCurrentState() {
    Actor* actor = FindActorBySerial(*editor_.presentation, actor_);
    const GObject* object = actor ? actor->FirstObject() : nullptr;
    TextObject* text = object ? static_cast<TextActor*>(actor)->GetTextObject() : nullptr;
    StepPath* path = actor ? actor->FirstPath() : nullptr;
    const VisionChapter* scene = editor_.currentChapter;
    if (!text || !path || !path_ || !scene || scene->IndexOfActor(actor) < 0) return false;
    TextObject::EditedText present = text->GetEditedText();
    // The text is still the same, e.g. because the author has only pressed an arrow key. There is nothing to
    // undo.
    if (present == text_) return false;
    editor_.selection->EditActor(actor);
    const Rect place = object->GetPlacement();
    StepPath presentPath = *path;
    text->Undo(text_, place_.x, place_.y, place_.width, place_.height);
    *path = *std::exchange(path_, std::move(presentPath));
    text_ = std::move(present);
    place_ = place;
    std::swap(defaultMarkup_, TextActor::DefaultTextMarkup);
    std::swap(sizeLocked_, actor->sizeLocked);
    editor_.selection->EditActorUpdateLook(editor_.selection->currentIndex);
    editor_.bars->font->ShowValues();
    return true;
}

size_t TextUndoItem::MemoryUsage() const {
    return text_.markup.Length() + (path_ ? path_->CalcMemUsage() : 0);
}

bool TextUndoItem::HasSameText(const TextUndoItem& other) const {
    return actor_ == other.actor_ && text_ == other.text_;
}

uint64_t TextUndoItem::EndTyping() {
    return std::exchange(typing_, false) ? actor_ : 0;
}

// --- Undo step for the file of an actor ---

ActorFileUndoItem::ActorFileUndoItem(Editor& editor, const Actor& actor)
    : SwapUndoItem("Undo Change Actor File"), editor_(editor), actor_(actor.serial),
      file_(actor.GetFileName()), exchangeSettings_(KeepSettings(actor)) {}

bool ActorFileUndoItem::SwapWithCurrentState() {
    Actor* actor = FindActorBySerial(*editor_.presentation, actor_);
    if (!actor) return false;
    std::function<void(Actor&)> present = KeepSettings(*actor);
    const WString file = std::exchange(file_, actor->GetFileName());
    editor_.actors->ChangeActorFile(*actor, file);
    std::exchange(exchangeSettings_, std::move(present))(*actor);
    actor->ShowAtPathPoint(actor->GetEditedPathPoint());
    return true;
}

} // namespace ambrel
