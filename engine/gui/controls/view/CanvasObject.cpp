#include "engine/gui/controls/view/CanvasObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"

namespace ambrel {

bool CanvasObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::Plain, ObjectType::Canvas);
    // With the size -1, start with an empty bitmap. The code that creates this object sets the size later.
    // Not used at present.
    if (NearlyEqual(GetWidth(), -1) || NearlyEqual(GetHeight(), -1))
        SetBitmap(std::make_shared<Bitmap>());
    else if (!MakeControlSurface(*this))
        return false;
    return FinishCreation();
}

} // namespace ambrel
