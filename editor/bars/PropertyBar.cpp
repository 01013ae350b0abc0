#include "editor/bars/PropertyBar.h"

namespace ambrel {

void PropertyBar::Disable() {
    ToolBarObject::Disable();
    for (GObject* gadget : GetChildren()) gadget->Disable();
}

void PropertyBar::Enable() {
    ToolBarObject::Enable();
    for (GObject* gadget : GetChildren()) gadget->Enable();
}

} // namespace ambrel
