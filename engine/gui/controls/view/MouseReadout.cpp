#include "engine/gui/controls/view/MouseReadout.h"

#include "engine/gui/base/Depths.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/controls/ToolTips.h"

namespace ambrel {

void MouseReadout::Hide() {
    shown_ = false;
    text_.reset();
}

void MouseReadout::SetText(const WString& text, double below) {
    if (!shown_) return;
    if (!text_) {
        const FX look = GetToolTipLook();
        text_ = NewObject<TextObject>(nullptr, {tag::Z(depth::ToolTips), tag::Boxed(false),
                                                tag::OfNormal.Look(&look), tag::Dead(true)});
    }
    if (!text_) return;
    text_->SetTextString(text);
    double x = mouse.x + 20, y = mouse.y + below + 5;
    VeltroGUI::ClampWindowPosition(&x, &y, text_->GetWidth(), text_->GetHeight());
    text_->SetPosition(x, y);
}

} // namespace ambrel
