#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/undo/UndoHistory.h"
#include "engine/path/StepPath.h"

namespace ambrel {

namespace {

/// Must be called before the author's new transparent colour is stored at the control point `point`. If he
/// has set such a colour at only one other control point, it is discarded there. The new colour then applies
/// to the whole path.
void GatherKeyColour(StepPath& path, PointEvent& point) {
    const int key = path.FindKeyedPoint(0, property::KeyColour);
    if (key < 0 || path.FindKeyedPoint(key + 1, property::KeyColour) >= 0) return;
    path.GetPointEvent(key)->keyed &= ~property::KeyColour;
    point.keyed |= property::KeyColour;
}

/// Must be called before the opacity at the control point `point` is changed. If `point` is the start of the
/// path, the opacity at the end of the path stays the same. The actor then fades in or out along the path.
void KeepEnd(StepPath& path, const PointEvent& point, uint32_t properties) {
    constexpr int first = 1;
    PointEvent* end = path.GetPointEvent(path.GetLastPointIndex() - 1);
    if (end && end != &point && path.GetPointEvent(first) == &point)
        end->keyed |= properties & ~point.keyed & (property::Alpha | property::ShadowAlpha);
}

} // namespace

void ActorValues::ChangeAppearance(uint32_t properties, const std::function<void(ActorState&)>& change) {
    editor_.undo->AddPathUndoForProperty(properties);
    for (const EditActorInfo& record : editor_.selection->editActors) {
        PointEvent* point = record.EditedPointEvent();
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
    ChangeAppearance(shadow ? property::ShadowAlpha : property::Alpha,
                     [&](ActorState& look) { (shadow ? look.shadowAlpha : look.alpha) = alpha; });
}

void ActorValues::EditActorSetCrop(const Rect& crop) {
    ChangeAppearance(property::Crop, [&](ActorState& look) { look.crop = crop; });
}

void ActorValues::EditActorSetSpeed(int speed) {
    ChangeAppearance(property::Speed, [&](ActorState& look) { look.speed = speed; });
}

void ActorValues::EditActorSetVolume(double volume) {
    ChangeAppearance(property::Volume, [&](ActorState& look) { look.volume = volume; });
}

void ActorValues::EditActorSetRate(double rate) {
    ChangeAppearance(property::Rate, [&](ActorState& look) { look.rate = rate; });
}

} // namespace ambrel
