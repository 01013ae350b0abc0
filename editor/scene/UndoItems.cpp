#include "editor/scene/UndoItems.h"

#include "editor/Editor.h"
#include "editor/bars/FontBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/PathViewObject.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Scenes.h"
#include "editor/scene/Selection.h"
#include "editor/scene/SerialLookup.h"
#include "editor/scene/WrappedText.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/GObject.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

VisionChapter* SceneOf(const Vision& presentation, const Actor& actor) {
    for (const auto& scene : presentation.Scenes()) {
        if (scene->IndexOfActor(&actor) >= 0) return scene.get();
    }
    return nullptr;
}

} // namespace

// --- ActorsUndoItem ---

ActorsUndoItem::ActorsUndoItem(WString description, Editor& editor, VisionChapter& scene,
                               const std::vector<Actor*>& actors)
    : UndoItem(std::move(description)), editor_(editor), scene_(scene.serial) {
    for (const Actor* actor : actors) members_.push_back({actor->serial, scene.IndexOfActor(actor), nullptr});
    std::sort(members_.begin(), members_.end(),
              [](const Member& a, const Member& b) { return a.index < b.index; });
    const Actor* current = editor.selection->CurrentActor();
    const auto found = std::find_if(members_.begin(), members_.end(), [current](const Member& member) {
        return current && member.serial == current->serial;
    });
    current_ = found == members_.end() ? 0 : static_cast<int>(found - members_.begin());
    if (current && found == members_.end()) otherActor_ = current->serial;
}

ActorsUndoItem::~ActorsUndoItem() = default;

bool ActorsUndoItem::TakeOut() {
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
    }
    if (leaving.empty() || scene != editor_.currentChapter) return !leaving.empty();

    Actor* next = editor_.selection->CurrentActor();
    if (!next) next = FindActorBySerial(*editor_.presentation, otherActor_);
    if (scene->IndexOfActor(next) < 0) next = scene->GetFirstActor();
    editor_.selection->EditActor(next);
    return true;
}

bool ActorsUndoItem::PutBack() {
    VisionChapter* scene = FindSceneBySerial(*editor_.presentation, scene_);
    if (!scene) return false;
    const bool edited = scene == editor_.currentChapter && editor_.viewMode == ViewMode::Actors;
    std::vector<EditActorInfo> records;
    for (Member& member : members_) {
        if (!member.actor) continue;
        Actor& actor = editor_.actors->AttachActorToScene(std::move(member.actor), *scene, member.index);
        actor.SetPurgeState(scene->IsPurged());
        actor.ShowStepObjects(edited);
        records.emplace_back().actor = &actor;
        records.back().controlPoint = actor.GetPathEndPoint();
    }
    if (records.empty() || !edited) return !records.empty();
    editor_.selection->Restore(std::move(records), current_);
    return true;
}

void ActorsUndoItem::RenameReferences(const Renaming& renaming) {
    for (const Member& member : members_)
        if (member.actor) member.actor->RenameReferences(renaming);
}

size_t ActorsUndoItem::MemoryUsage() const {
    size_t bytes = 0;
    for (const Member& member : members_) bytes += member.actor ? member.actor->CalcMemUsage(false) : 0;
    return bytes;
}

// --- ChangePathUndoItem ---

ChangePathUndoItem::ChangePathUndoItem(Editor& editor) : UndoItem("Undo Change Path"), editor_(editor) {
    for (const EditActorInfo& record : editor.selection->editActors) {
        const StepPath* path = record.GetStepPath();
        if (!path) continue;
        const Actor& actor = *record.actor;
        const TextObject* text = WrappedText(*record.actor);
        paths_.push_back({actor.serial, *path, actor.positionLocked, actor.sizeLocked, actor.pathEndPoint,
                          text ? text->GetBoxWidth() : 0});
    }
}

bool ChangePathUndoItem::HoldsSelectedActors() const {
    const auto& selected = editor_.selection->editActors;
    return std::equal(paths_.begin(), paths_.end(), selected.begin(), selected.end(),
                      [](const KeptPath& kept, const EditActorInfo& record) {
                          return record.actor && kept.actor == record.actor->serial;
                      });
}

bool ChangePathUndoItem::Swap() {
    bool found = false;
    Selection& selection = *editor_.selection;
    for (KeptPath& kept : paths_) {
        Actor* actor = FindActorBySerial(*editor_.presentation, kept.actor);
        StepPath* path = actor ? actor->FirstPath() : nullptr;
        if (!path) continue;
        found = true;
        std::swap(*path, kept.path);
        std::swap(actor->positionLocked, kept.positionLocked);
        std::swap(actor->sizeLocked, kept.sizeLocked);
        std::swap(actor->pathEndPoint, kept.snapshotPoint);
        if (TextObject* text = WrappedText(*actor); text && kept.textWidth) {
            const int present = text->GetBoxWidth();
            text->SetBoxWidth(std::exchange(kept.textWidth, present));
        }
        const int record = selection.IndexOf(actor);
        if (record >= 0) selection.SetEditPathEvent(actor->GetPathEndPoint(), record);
        selection.ShowChanged(*actor);
    }
    editor_.pathView->Invalidate();
    return found;
}

void ChangePathUndoItem::RenameReferences(const Renaming& renaming) {
    for (KeptPath& kept : paths_) kept.path.Rename(renaming);
}

size_t ChangePathUndoItem::MemoryUsage() const {
    size_t bytes = 0;
    for (const KeptPath& kept : paths_) bytes += kept.path.CalcMemUsage();
    return bytes;
}

// --- SelectionUndoItem ---

SelectionUndoItem::SelectionUndoItem(Editor& editor) : UndoItem("Undo Selection"), editor_(editor) {
    Remember();
}

void SelectionUndoItem::Remember() {
    selected_.clear();
    for (const EditActorInfo& record : editor_.selection->editActors) {
        if (record.actor) selected_.push_back({record.actor->serial, record.controlPoint});
    }
    current_ = editor_.selection->currentIndex;
}

bool SelectionUndoItem::Swap() {
    const VisionChapter* scene = editor_.currentChapter;
    if (!scene || editor_.viewMode != ViewMode::Actors) return false;
    std::vector<EditActorInfo> records;
    for (const Selected& selected : selected_) {
        Actor* actor = FindActorBySerial(*editor_.presentation, selected.actor);
        if (scene->IndexOfActor(actor) < 0) continue;
        records.emplace_back().actor = actor;
        records.back().controlPoint = selected.point;
    }
    const int current = current_;
    const std::vector<Selected> wanted = std::exchange(selected_, {});
    Remember();
    if (selected_ == wanted && current_ == current) return false;
    editor_.selection->Restore(std::move(records), current);
    return true;
}

size_t SelectionUndoItem::MemoryUsage() const {
    return selected_.size();
}

// --- TextUndoItem ---

TextUndoItem::TextUndoItem(Editor& editor, const TextActor& actor)
    : UndoItem("Text Undo"), editor_(editor), actor_(actor.serial),
      text_(actor.GetTextObject()->GetEditedText()), place_(actor.FirstObject()->GetPlacement()),
      defaultMarkup_(TextActor::DefaultTextMarkup), sizeLocked_(actor.sizeLocked) {
    if (const StepPath* path = actor.FirstPath()) path_ = *path;
}

bool TextUndoItem::Swap() {
    Actor* actor = FindActorBySerial(*editor_.presentation, actor_);
    const GObject* object = actor ? actor->FirstObject() : nullptr;
    TextObject* text = object ? static_cast<TextActor*>(actor)->GetTextObject() : nullptr;
    StepPath* path = actor ? actor->FirstPath() : nullptr;
    const VisionChapter* scene = editor_.currentChapter;
    if (!text || !path || !path_ || !scene || scene->IndexOfActor(actor) < 0) return false;
    TextObject::EditedText present = text->GetEditedText();
    if (present == text_) return false; // a key pressed where it had nothing to delete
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
    editor_.bars->font->Fill();
    return true;
}

void TextUndoItem::RenameReferences(const Renaming& renaming) {
    if (path_) path_->Rename(renaming);
}

size_t TextUndoItem::MemoryUsage() const {
    return text_.markup.Length() + (path_ ? path_->CalcMemUsage() : 0);
}

bool TextUndoItem::HasSameText(const TextUndoItem& other) const {
    return actor_ == other.actor_ && text_ == other.text_;
}

// --- PropertyUndoItem ---

PropertyUndoItem::PropertyUndoItem(Editor& editor, const Actor& actor, Property property, WString oldValue,
                                   WString newValue)
    : UndoItem(property == ActorName ? "Undo Change Actor Name" : "Undo Change Actor File"), editor_(editor),
      property_(property), subject_(actor.serial), oldValue_(std::move(oldValue)),
      newValue_(std::move(newValue)) {
    if (actor.TypeCode() != ActorTypeCode::Media) return;
    const auto& film = static_cast<const MediaActor&>(actor);
    otherStart_ = film.settings.rangeStart;
    otherEnd_ = film.settings.rangeEnd;
}

PropertyUndoItem::PropertyUndoItem(Editor& editor, const VisionChapter& scene, WString oldName,
                                   WString newName)
    : UndoItem("Undo Change Chapter Name"), editor_(editor), property_(SceneName), subject_(scene.serial),
      oldValue_(std::move(oldName)), newValue_(std::move(newName)) {}

void PropertyUndoItem::RenameReferences(const Renaming& renaming) {
    if (property_ != SceneName || renaming.what != Names::Scene) return;
    for (WString* name : {&oldValue_, &newValue_})
        if (*name == renaming.from) *name = renaming.to;
}

bool PropertyUndoItem::Change(const WString& from, const WString& to) {
    if (property_ == SceneName) {
        VisionChapter* scene = FindSceneBySerial(*editor_.presentation, subject_);
        return scene && scene->GetName() == from && editor_.scenes->ChangeChapterName(to, scene);
    }
    Actor* actor = FindActorBySerial(*editor_.presentation, subject_);
    if (!actor) return false;
    if (property_ == ActorName) {
        if (actor->Name() != from) return false;
        editor_.actors->ChangeActorName(to, actor, SceneOf(*editor_.presentation, *actor));
        return true;
    }
    auto* film = actor->TypeCode() == ActorTypeCode::Media ? static_cast<MediaActor*>(actor) : nullptr;
    const int64_t start = film ? film->settings.rangeStart : 0, end = film ? film->settings.rangeEnd : 0;
    editor_.actors->ChangeActorFile(*actor, to);
    if (film) {
        film->settings.rangeStart = std::exchange(otherStart_, start);
        film->settings.rangeEnd = std::exchange(otherEnd_, end);
        film->ApplySettings();
    }
    actor->ShowAtPoint(actor->GetPathEndPoint());
    return true;
}

} // namespace ambrel
