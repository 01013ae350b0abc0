#include "engine/presentation/VisionChapter.h"

#include "engine/actors/ActorFactory.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/TextActor.h"
#include "engine/commands/data/PlayState.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/TagList.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/UniqueName.h"
#include "engine/host/log/Log.h"
#include "engine/path/DrawnDepth.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/ActorPictures.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/playing/PlaySession.h"

#include <algorithm>

namespace ambrel {

namespace {

TextObject* TextOf(const Actor& actor) {
    return actor.TypeCode() == ActorTypeCode::Text ? static_cast<const TextActor&>(actor).GetTextObject()
                                                   : nullptr;
}

void LogMissingPictures(const TextObject& text, const VisionChapter& scene) {
    std::set<WString> missing;
    for (const TextLine& line : text.GetDocument().lines) {
        for (const TextGlyph& glyph : line.glyphs) {
            const WString& name = glyph.style->textureName;
            if (!name.IsEmpty() && !scene.FindActorByName(name)) missing.insert(name);
        }
    }
    for (const WString& name : missing) LogPrintfLn("texture from actor could not find actor (%s)", name);
}

template <class Map, class Visit>
void VisitAll(Map& programs, const Visit& visit) {
    for (auto& [code, program] : programs) visit(program);
}

template <class Actor, class Visit>
void VisitProgramsOf(Actor& actor, const Visit& visit) {
    VisitAll(actor.Programs(), visit);
    auto* path = actor.FirstPath();
    for (int point = 0; path && point < path->PointCount(); ++point)
        visit(path->GetPointEvent(point)->program);
}

} // namespace

VisionChapter::VisionChapter(Vision& presentation) : SceneContents(presentation) {}

VisionChapter::VisionChapter(const VisionChapter& other)
    : ScriptReceiver(other), SceneContents(other), purged_(true) {
    if (other.thumbnail) {
        thumbnail = other.thumbnail->CopyThumbnailFor(*this);
    }
    for (const auto& actor : other.owned_.All()) {
        if (auto copy = actor->Clone()) {
            AttachActor(std::move(copy));
        }
    }
}

VisionChapter::~VisionChapter() {
    UnregisterActorPictures(*this);
}

void VisionChapter::SetPresentation(Vision& presentation) {
    presentation_ = &presentation;
    for (const auto& actor : owned_.All()) {
        actor->SetHost(presentation);
    }
}

void VisionChapter::SetName(const WString& name) {
    Named::SetName(name);
    if (thumbnail) {
        thumbnail->SetTitle("|CFFFFFF" + name);
    }
}

int VisionChapter::IndexOfActor(const Actor* actor) const {
    const auto found = std::find(actors_.begin(), actors_.end(), actor);
    return found == actors_.end() ? -1 : static_cast<int>(found - actors_.begin());
}

Actor* VisionChapter::FindActorByName(const WString& name) const {
    if (Actor* own = owned_.Find(name)) return own;
    const auto found = std::find_if(actors_.begin() + owned_.Count(), actors_.end(),
                                    [&name](const Actor* guest) { return guest->Name() == name; });
    return found == actors_.end() ? nullptr : *found;
}

Actor* VisionChapter::FindActorFromGObject(const GObject* object) const {
    const auto found = std::find_if(actors_.begin(), actors_.end(), [object](const Actor* actor) {
        return actor->FindStepByObject(object) != nullptr;
    });
    return found == actors_.end() ? nullptr : *found;
}

Actor& VisionChapter::AttachActor(std::unique_ptr<Actor> actor, int index) {
    actor->SetHost(*presentation_);
    actor->homeScene = this;
    if (index < 0 || index > owned_.Count()) index = owned_.Count();
    actors_.insert(actors_.begin() + index, actor.get());
    return owned_.Insert(index, std::move(actor));
}

std::unique_ptr<Actor> VisionChapter::DetachActor(Actor* actor) {
    const int index = owned_.IndexOf(actor);
    if (index < 0) return nullptr;
    actors_.erase(actors_.begin() + index);
    if (currentActor == actor) currentActor = nullptr;
    return owned_.Take(index);
}

Actor* VisionChapter::AddActor(ActorTypeCode type, const WString& content, bool fitToCanvas,
                               bool keepAspect) {
    auto created = ActorFactory::CreateActor(type, content, fitToCanvas, keepAspect, *presentation_);
    if (!created) {
        return nullptr;
    }
    // Choose a name that no other actor has. An actor made from a file may get the name of a deleted actor.
    // If the author deletes a picture and adds the same file again, existing actions then find the new actor.
    MakeActorNameUnique(*created, created->GetFileName().IsEmpty());
    Actor& actor = AttachActor(std::move(created));
    if (StepPath* path = actor.FirstPath()) {
        Vector3 position = path->GetPosition(0);
        position.z = FindHighestZ() + 1.0;
        path->MovePathToPoint(0, position);
    }
    return &actor;
}

WString VisionChapter::UnusedActorName(const WString& name, bool isNew) const {
    for (WString free = name;; MakeUniqueName(free)) {
        free = owned_.UnusedName(free);
        if (FindActorByName(free)) continue; // an actor that continues from another scene has this name
        if ((free == name && !isNew) || !presentation_->IsMissingReference(free, this)) return free;
    }
}

void VisionChapter::MakeActorNameUnique(Actor& actor, bool isNew) {
    const WString name = UnusedActorName(actor.Name(), isNew);
    if (name == actor.Name()) return;
    // The actor's actions may contain its old name. Replace it there.
    actor.VisitReferencedNames(Renaming{Names::Actor, actor.Name(), name});
    actor.SetName(name);
}

double VisionChapter::FindHighestZ() const {
    double highest = actors_.empty() ? 0.0 : -10000000.0;
    for (const Actor* actor : actors_) {
        if (const StepPath* path = actor->FirstPath()) {
            highest = std::max(highest, DrawnDepth(*path, 1));
        }
    }
    return highest;
}

double VisionChapter::FindLowestZ() const {
    double lowest = actors_.empty() ? 0.0 : 10000000.0;
    for (const Actor* actor : actors_) {
        if (const StepPath* path = actor->FirstPath()) {
            lowest = std::min(lowest, DrawnDepth(*path, 1));
        }
    }
    return lowest;
}

void VisionChapter::ShowOrHideActorObjects(bool show) {
    for (Actor* actor : actors_) {
        if (!actor->ContinuesAcrossScenes()) {
            actor->ShowStepObjects(show);
        }
    }
}

void VisionChapter::ResetActorLooks() {
    for (Actor* actor : actors_) {
        if (actor->FirstPath()) {
            actor->ShowAtPathPoint(actor->GetEditedPathPoint());
        }
        if (actor->TypeCode() != ActorTypeCode::Media) continue;
        if (MediaObject* media = static_cast<MediaActor*>(actor)->GetMediaObject()) media->ShowFirstPicture();
    }
}

void VisionChapter::ResetAllActorObjectPositions() {
    for (Actor* actor : actors_) {
        actor->ShowAtPathPoint(actor->GetSnapshotPathPoint());
    }
}

void VisionChapter::ResetActorDepths(bool clearFlag) {
    for (Actor* actor : actors_) {
        if (!actor->ContinuesAcrossScenes()) {
            actor->SetStepObjectsFlag(clearFlag);
        }
        // Actors that stay on get the depth of their centre, so that the pictures of later scenes do not
        // cover titles and logos. But they must not be farther away than in their own scene. Otherwise, a bar
        // could cover the button in front of it.
        GObject* object = actor->FirstObject();
        const StepPath* path = actor->FirstPath();
        if (object && path && !actor->positionLocked)
            object->SetDepth(std::max<double>(RoundCoordinate(DrawnDepth(*path, 0)), path->GetPosition(0).z));
    }
}

void VisionChapter::SetPurgeState(bool purge) {
    const CallTrace trace("VisionChapter::SetPurgeState()", this);
    ShowOrHideActorObjects(false);
    if (!purge) VeltroGUI::reloadChangedImages();
    for (Actor* actor : actors_) {
        const bool continues = actor->ContinuesAcrossScenes();
        if (!purge && !continues) actor->ReplacePlaceholder();
        if (!purge || !continues) actor->SetPurgeState(purge);
    }
    purged_ = purge;
    if (!purge) {
        VeltroGUI::dropUnusedBitmaps();
        UpdateActorTextures();
    } else {
        UnregisterActorPictures(*this);
        ClearScriptDrawing();
    }
}

void VisionChapter::UpdateActorTextures() {
    const CallTrace trace("VisionChapter::UpdateActorTextures()", this);
    for (Actor* actor : actors_)
        // Do not change sizes while the scene plays, because commands may have set them.
        if (TextOf(*actor) && actor->FirstPath() && !actor->IsInPlayingScene())
            static_cast<TextActor*>(actor)->FitPathToLetters();
    UpdateTextsWithActorPictures();
}

void VisionChapter::UpdateTextsWithActorPictures() {
    ProvideActorPicturesForTexts();
    for (const Actor* actor : actors_) {
        TextObject* text = TextOf(*actor);
        if (!text) continue;
        LogMissingPictures(*text, *this);
        text->Refresh();
    }
}

void VisionChapter::ProvideActorPicturesForTexts() {
    RegisterActorPictures(*this);
}

Bitmap* VisionChapter::ScriptDrawingCanvas() {
    GObject* view = presentation_->View();
    if (!drawing_ && view) {
        const Colour open(1, 0, 1); // this colour is transparent
        const int width = vscreen.canvasWidth, height = vscreen.canvasHeight;
        auto bitmap = std::make_shared<Bitmap>();
        if (!bitmap->Create({.width = width, .height = height, .flags = BITMAP_PERSISTENT})) return nullptr;
        bitmap->FillRect({0, 0, double(width), double(height)}, open);
        drawing_ = NewObject<GObject>(view, {tag::X(0), tag::Y(0), tag::Width(width), tag::Height(height),
                                             tag::Z(depth::Drawing), tag::SourceKey(open),
                                             tag::UseSourceKey(true), tag::Dead(true)});
        drawing_->SetBitmap(std::move(bitmap));
    }
    if (!drawing_) return nullptr;
    drawing_->Invalidate();
    return drawing_->GetBitmap();
}

void ForEachProgramOf(const Actor& actor, const std::function<void(const Program&)>& visit) {
    VisitProgramsOf(actor, visit);
}

void VisionChapter::ForEachProgram(const std::function<void(const Program&)>& visit) const {
    for (const Actor* actor : actors_) VisitProgramsOf(*actor, visit);
    VisitAll(programs, visit);
}

void VisionChapter::ChangePrograms(const std::function<void(Program&)>& change) {
    for (Actor* actor : actors_) VisitProgramsOf(*actor, change);
    VisitAll(programs, change);
}

void VisionChapter::ResetPrograms() {
    for (auto& [code, program] : programs) {
        program.Rewind();
    }
}

void VisionChapter::VisitReferencedNames(const NameVisitor& visit) {
    for (Actor* actor : actors_) actor->VisitReferencedNames(visit);
    programs.VisitReferencedNames(visit);
}

void VisionChapter::GetVariableList(std::set<WString>& names) const {
    programs.CollectVariableNames(names);
    for (const Actor* actor : actors_) actor->GetVariableList(names);
}

size_t VisionChapter::CalcMemUsage(bool withObjects) const {
    size_t size = actors_.empty() ? 0 : sizeof(*this);
    for (const Actor* actor : actors_) size += actor->CalcMemUsage(withObjects);
    return size;
}

double VisionChapter::CalcLength() const {
    double longest = 0.0;
    for (const Actor* actor : actors_)
        if (actor->persistence == Actor::Persistence::None) longest = std::max(longest, actor->PathTime());
    return longest;
}

void VisionChapter::AppendReport(int detail, WString& out, const std::function<bool()>& step) const {
    const auto describe = [this](const Command& command) { return presentation_->Describe(command, this); };
    out << "\tScene:" << PlainTextToMarkup(GetName()) << "\n\t[\n";
    if (detail > 0 && !comment.IsEmpty()) {
        WString text = PlainTextToMarkup(comment);
        text.ReplaceAll(u"\n", u"\n\t\t\t\t\t\t");
        out << "\t\tComment: " << text << "\n";
    }
    if (programs.IsEmpty()) {
        out << "\n";
    } else {
        out << "\n\t\tScene Scripts\n\n";
        programs.AppendReportText(out, 2, describe);
    }
    for (const Actor* actor : actors_) {
        actor->AppendReportText(detail, out, describe);
        if (!step()) {
            break;
        }
    }
    out << "\t]\n";
}

bool VisionChapter::Talk(ABFunction& call, WString&) {
    PlayState& state = presentation_->State();
    const WString& method = call.Method();
    WString target = GetName(); // used if the script does not name a scene
    if ((method == "jumpTo" || method == "goSub") && !call.ParseArgument(target) && call.HasArgumentError())
        return false;
    if (method == "restart") {
        state.events |= play::RestartScene;
    } else if (method == "next") {
        state.events |= play::NextScene;
    } else if (method == "prev") {
        state.events |= play::PreviousScene;
    } else if (method == "jumpTo") {
        state.JumpTo(target);
    } else if (method == "goSub") {
        const PlaySession* session = presentation_->Session();
        const VisionChapter* caller = session ? session->CurrentScene() : nullptr;
        state.JumpToSceneWithReturn(target, caller ? caller->GetName() : WString());
    } else if (method == "return") {
        state.ReturnFromScene();
    } else {
        return false;
    }
    return true;
}

} // namespace ambrel
