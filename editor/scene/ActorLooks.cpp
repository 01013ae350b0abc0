#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/PathChange.h"
#include "editor/scene/Selection.h"
#include "editor/scene/UndoHistory.h"
#include "engine/path/StepPath.h"

namespace ambrel {

namespace {

/// A new actor has the key of its transparent colour at the end. It follows the author to the point where he
/// chooses another, so that the whole path takes that; two keys are meant as a change on the way.
void GatherKeyColour(StepPath& path, PointEvent& point) {
    const int key = path.FindKeyedPoint(0, property::KeyColour);
    if (key < 0 || path.FindKeyedPoint(key + 1, property::KeyColour) >= 0) return;
    path.GetPointEvent(key)->keyed &= ~property::KeyColour;
    point.keyed |= property::KeyColour;
}

/// An actor that is made transparent where it begins fades in: it ends as it was. At any other point, the
/// first change means the whole actor.
void KeepEnd(StepPath& path, const PointEvent& point, uint32_t properties) {
    constexpr int first = 1;
    PointEvent* end = path.GetPointEvent(path.GetLastPointIndex() - 1);
    if (end && end != &point && path.GetPointEvent(first) == &point)
        end->keyed |= properties & ~point.keyed & (property::Alpha | property::ShadowAlpha);
}

} // namespace

void ActorValues::ChangeLooks(uint32_t properties, const std::function<void(ActorState&)>& change) {
    editor_.undo->StorePathFor(properties);
    for (const EditActorInfo& record : editor_.selection->editActors) {
        PointEvent* point = record.EditPointEvent();
        if (!point) continue;
        const PathChange whole(editor_, *record.actor);
        if (properties & property::KeyColour) GatherKeyColour(*record.GetStepPath(), *point);
        KeepEnd(*record.GetStepPath(), *point, properties);
        for (ActorState& look : point->states) change(look);
        point->keyed |= properties;
    }
}

void ActorValues::EditActorSetAlpha(int alpha, bool shadow) {
    if (alpha < 0 || alpha > 255) alpha = 0;
    ChangeLooks(shadow ? property::ShadowAlpha : property::Alpha,
                [&](ActorState& look) { (shadow ? look.shadowAlpha : look.alpha) = alpha; });
}

void ActorValues::EditActorSetCrop(const Rect& crop) {
    ChangeLooks(property::Crop, [&](ActorState& look) { look.crop = crop; });
}

void ActorValues::EditActorSetSpeed(int speed) {
    ChangeLooks(property::Speed, [&](ActorState& look) { look.speed = speed; });
}

void ActorValues::EditActorSetVolume(double volume) {
    ChangeLooks(property::Volume, [&](ActorState& look) { look.volume = volume; });
}

void ActorValues::EditActorSetRate(double rate) {
    ChangeLooks(property::Rate, [&](ActorState& look) { look.rate = rate; });
}

} // namespace ambrel
