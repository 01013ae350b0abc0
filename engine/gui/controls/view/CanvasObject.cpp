#include "engine/gui/controls/view/CanvasObject.h"

#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"

namespace ambrel {

bool CanvasObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::Plain, ObjectType::Canvas);
    return MakeControlSurface(*this) && FinishCreation();
}

} // namespace ambrel
