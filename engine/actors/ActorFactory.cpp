#include "engine/actors/ActorFactory.h"

#include "engine/actors/ActorKinds.h"
#include "engine/gui/base/GObject.h"
#include "engine/host/UniqueName.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/path/VisionStep.h"

namespace ambrel {

namespace {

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
    if (const ActorKind* kind = FindActorKind(static_cast<ActorTypeCode>(typeCode))) return kind->make(host);
    LogError("invalid actor");
    throw veltroFileException("failed to load AB file - invalid Actor Type");
}

ActorTypeCode ActorFactory::NewActor(const WString& fileName) {
    for (const ActorKind& kind : ActorKinds())
        if (kind.takesFile && kind.takesFile(fileName)) return kind.typeCode;
    return ActorTypeCode::None;
}

std::unique_ptr<Actor> ActorFactory::CreateActor(ActorTypeCode type, const WString& content, bool fitToCanvas,
                                                 bool keepAspect, SceneHost& host) {
    std::unique_ptr<Actor> actor = NewActor(static_cast<int32_t>(type), host);
    actor->fitToCanvas = fitToCanvas;
    actor->keepAspect = keepAspect;
    actor->Create(content);
    actor->FindMovedFiles();
    actor->SetName(MakeNameForScripts(actor->GetKindName()));
    VisionStep* step = actor->AddNewStep("Create");
    if (!step) return nullptr;

    constexpr int dimensions = 12;
    StepPath& path = step->GiveDefaultPath(dimensions);
    path.SetNumStates(actor->GetStateCount());
    const ActorKind& kind = *FindActorKind(type);
    if (const double time = kind.contentTime ? kind.contentTime(*actor) : 0; time > 0) {
        path.SetPathTime(time);
        path.SetKeepTotalTime(true);
    }
    if (kind.cutOut) SwitchTransparencyOn(*step);
    path.ResetScales();
    actor->ResetEntirePathActorState();
    return actor;
}

} // namespace ambrel
