#include "editor/scene/WrappedText.h"

#include "editor/scene/paths/PathValues.h"
#include "engine/actors/TextActor.h"
#include "engine/path/StepPath.h"

#include <algorithm>

namespace ambrel {

TextObject* FindWrappedText(const Actor& actor) {
    if (actor.TypeCode() != ActorTypeCode::Text) return nullptr;
    TextObject* text = static_cast<const TextActor&>(actor).GetTextObject();
    return text && text->GetTextFitMode() == TextObject::Fit::WordWrap ? text : nullptr;
}

void StartWordWrap(TextObject& text, StepPath& path, int point, const Vector3& canvas) {
    constexpr double Narrowest = 50;
    const Vector3 box = path.GetSize(point), middle = path.GetPosition(point);
    if (box.x <= 0) return;
    double left = middle.x - box.x / 2;
    // If the text is wider than the canvas, its left edge may be outside of the canvas. Move it to the edge
    // of the canvas.
    if (box.x > canvas.x) left = std::max(left, 0.0);
    const double room = canvas.x - left;
    text.SetBoxWidth(RoundCoordinate(room >= Narrowest ? std::min(box.x, room) : box.x));
    const Vector3 wrapped{text.GetWidth(), text.GetHeight(), box.z};
    double top = middle.y - box.y / 2;
    if (wrapped.y > canvas.y && IsMotionless(path)) top = std::max(top, 0.0);
    path.ScalePathToSize(point, wrapped);
    // Move the whole path, and not only this control point. Otherwise, the text would move sideways while the
    // scene plays.
    path.MovePathToPoint(point, {left + wrapped.x / 2, top + wrapped.y / 2, COORD_UNSET});
    path.Key(point, PathTriple::Position);
}

void FitBoxToText(const TextObject& text, StepPath& path, int point) {
    const Vector3 box = path.GetSize(point);
    if (box.x <= 0 || box.y <= 0) return;
    path.ScaleSizes({text.GetWidth() / box.x, text.GetHeight() / box.y, 1}, text.TextAnchorPosition());
}

void WrapToWidth(TextObject& text, StepPath& path, int point, double width) {
    const double textWidth = text.GetWidth(), textHeight = text.GetHeight();
    const double present = path.GetSize(point).x;
    if (IsUnset(width) || present <= 0 || textWidth <= 0 || textHeight <= 0) return;
    text.SetBoxWidth(RoundCoordinate(textWidth * width / present));
    path.ScaleSizes({text.GetWidth() / textWidth, text.GetHeight() / textHeight, 1}, {0.5, 0, 0});
}

} // namespace ambrel
