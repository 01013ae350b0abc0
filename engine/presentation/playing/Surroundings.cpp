#include "engine/presentation/playing/Surroundings.h"

#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/controls/OnScreenKBObject.h"

namespace ambrel {

void HideOnScreenKeyboard() {
    if (GObject* keyboard = OnScreenKBObject::Find()) keyboard->Hide();
}

Surroundings::Surroundings() : pointer_(PresentationPointer) {
    if (PresentationPointer >= 0) PresentationPointer = pointer::Arrow;
    VeltroGUI::SetCursor(pointer::Arrow);
    GObject* keyboard = OnScreenKBObject::Find();
    if (!keyboard || !keyboard->IsVisible()) return;
    keyboard_ = keyboard;
    keyboardPlace_ = keyboard->GetPlacement();
    keyboard->Hide();
}

Surroundings::~Surroundings() {
    PresentationPointer = pointer_;
    VeltroGUI::SetCursor(pointer_ < 0 ? int{pointer::Arrow} : pointer_);
    HideOnScreenKeyboard();
    if (!keyboard_) return;
    keyboard_->Resize(keyboardPlace_);
    keyboard_->Show();
}

} // namespace ambrel
