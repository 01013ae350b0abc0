#include "editor/scene/WrappedText.h"

#include "engine/actors/TextActor.h"
#include "engine/path/StepPath.h"

namespace ambrel {

TextObject* WrappedText(const Actor& actor) {
    if (actor.TypeCode() != ActorTypeCode::Text) return nullptr;
    TextObject* text = static_cast<const TextActor&>(actor).GetTextObject();
    return text && text->GetFit() == TextObject::Fit::WordWrap ? text : nullptr;
}

void WrapToWidth(TextObject& text, StepPath& path, int point, double width) {
    const double textWidth = text.GetWidth(), textHeight = text.GetHeight();
    Vector3 size = path.GetSize(point);
    if (IsUnset(width) || size.x <= 0 || textWidth <= 0 || textHeight <= 0) return;
    text.SetBoxWidth(RoundCoordinate(textWidth * width / size.x));
    size *= {text.GetWidth() / textWidth, text.GetHeight() / textHeight, 1};
    path.ScalePathToSize(point, size);
    path.EvaluateAll();
}

} // namespace ambrel
