#include "engine/actors/ActorFactory.h"

#include "engine/actors/ButtonActor.h"
#include "engine/actors/CheckActor.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/LastSceneActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/SFXActor.h"
#include "engine/actors/TextActor.h"
#include "engine/actors/ThreedActor.h"
#include "engine/actors/WindowActor.h"
#include "engine/gui/base/GObject.h"
#include "engine/host/Log.h"
#include "engine/host/UniqueName.h"
#include "engine/host/VeltroFile.h"
#include "engine/path/VisionStep.h"

namespace ambrel {

namespace {

template <class Kind>
std::unique_ptr<Actor> Make(SceneHost& host) {
    return std::make_unique<Kind>(host);
}

struct ActorKind {
    ActorTypeCode typeCode;
    std::unique_ptr<Actor> (*make)(SceneHost& host);
};
constexpr ActorKind kinds[] = {
    {ActorTypeCode::Image, Make<ImageActor>},         {ActorTypeCode::Text, Make<TextActor>},
    {ActorTypeCode::Sound, Make<SFXActor>},           {ActorTypeCode::Media, Make<MediaActor>},
    {ActorTypeCode::Threed, Make<ThreedActor>},       {ActorTypeCode::Button, Make<ButtonActor>},
    {ActorTypeCode::LastScene, Make<LastSceneActor>}, {ActorTypeCode::Window, Make<WindowActor>},
    {ActorTypeCode::Check, Make<CheckActor>},
};

/// How long a new actor has something to show by itself; 0 where the author decides.
double ContentTime(const Actor& actor) {
    switch (actor.TypeCode()) {
    case ActorTypeCode::Media: return static_cast<const MediaActor&>(actor).GetLength();
    case ActorTypeCode::Sound: {
        constexpr double rest = 0.1f;
        return actor.GetFileName().IsEmpty() ? 0
                                             : static_cast<const SFXActor&>(actor).GetSoundLength() + rest;
    }
    case ActorTypeCode::Image: {
        constexpr double framesPerSecond = 15;
        const int last = static_cast<const ImageActor&>(actor).GetLastFrame();
        return last > 1 ? last / framesPerSecond : 0;
    }
    default: return 0;
    }
}

/// Texts and models are cut out of their background.
void SwitchTransparencyOn(VisionStep& step) {
    PointEvent& point = *step.GetPointEvent(1);
    point.states.front().flags |= ActorState::Transparent;
    point.keyed |= property::Transparency;
    step.GetPath()->EvaluateAll();
    point.ApplyObjectFlags(0, step.GetObject());
    point.UpdateObjectLook(step.GetObject());
}

} // namespace

std::unique_ptr<Actor> ActorFactory::NewActor(int32_t typeCode, SceneHost& host) {
    for (const ActorKind& kind : kinds) {
        if (static_cast<int32_t>(kind.typeCode) == typeCode) return kind.make(host);
    }
    LogError("invalid actor");
    throw veltroFileException("failed to load AB file - invalid Actor Type");
}

ActorTypeCode ActorFactory::NewActor(const WString& fileName) {
    if (ImageActor::IsImageFile(fileName)) return ActorTypeCode::Image;
    if (MediaActor::IsMediaFile(fileName)) return ActorTypeCode::Media;
    if (SFXActor::IsSoundFile(fileName)) return ActorTypeCode::Sound;
    if (ThreedActor::IsThreedFile(fileName)) return ActorTypeCode::Threed;
    return ActorTypeCode::None;
}

std::unique_ptr<Actor> ActorFactory::CreateActor(ActorTypeCode type, const WString& content, bool fitToCanvas,
                                                 bool keepAspect, SceneHost& host) {
    std::unique_ptr<Actor> actor = NewActor(static_cast<int32_t>(type), host);
    actor->fitToCanvas = fitToCanvas;
    actor->keepAspect = keepAspect;
    actor->Create(content);
    actor->FindFiles();
    actor->SetName(MakeActorName(actor->GetKindName()));
    VisionStep* step = actor->AddNewStep("Create");
    if (!step) return nullptr;

    constexpr int dimensions = 12;
    StepPath& path = step->GiveDefaultPath(dimensions);
    path.SetNumStates(actor->GetStateCount());
    if (const double time = ContentTime(*actor); time > 0) {
        path.SetPathTime(time);
        path.SetKeepTotalTime(true);
    }
    if (actor->TypeCode() == ActorTypeCode::Text || actor->TypeCode() == ActorTypeCode::Threed) {
        SwitchTransparencyOn(*step);
    }
    path.ResetScales();
    actor->ResetEntirePathActorState();
    return actor;
}

} // namespace ambrel
