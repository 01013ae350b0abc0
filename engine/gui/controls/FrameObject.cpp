#include "engine/gui/controls/FrameObject.h"

#include "engine/display/Bitmap.h"
#include "engine/display/text/TextLayout.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/WindowBaseObject.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/GuiSettings.h"

namespace ambrel {

bool FrameObject::Create(GObject* parent, const TagList& tags) {
    FX look(style::Button);
    look.SetFrameType(FRM_EMBOSSED | FRM_FILLED | FRM_OUTLINED);
    Prepare(parent, TagList{tag::Look(&look), tag::UseSourceKey(true)}.Add(tags), style::Button,
            ObjectType::Frame);
    return FinishCreation();
}

void FrameObject::ParseTag(const TagItem& item) {
    FX& look = *FindFX(STATE_NORMAL);
    if (item.id == tag::Font.id) {
        look.SetFontName(tag::Font.Of(item).name);
        look.SetFontSize(tag::Font.Of(item).size);
    }
    if (item.id == FrameType.id) look.SetFrameType(static_cast<uint32_t>(FrameType.Of(item)));
}

void FrameObject::OnMess(GObject*, int message, MessParam p1, MessParam p2, MessParam) {
    if (message == MSG_MBUTTON1DOWN) SendGUIMessage(GetParent(), this, MSG_PRESSED, p1, p2);
}

void FrameObject::Draw() {
    if (TestFlags(FLAGS_INVISIBLE)) return;
    if (Bitmap* target = GetTargetBitmap()) DrawFrame(*target);
    SetNeedsRedraw(false);
    DrawChildren();
}

void FrameObject::DrawFrame(Bitmap& target) const {
    const Rect area = AreaInTargetBitmap();
    const FrameStyle style = FindFX(STATE_NORMAL)->GetFrameStyle();
    if (GetText().IsEmpty() || GetText() == u" ") {
        target.DrawFrame(area, style);
        return;
    }
    int width = 0, height = 0;
    MeasureFormattedText(GetText(), width, height, guiSettings.fontName, guiSettings.fontSize);
    const int gapStart = static_cast<int>((area.width - width) * 0.5 - 3);
    target.DrawFrame(area, style, gapStart, gapStart + width + 9);
    // Draw the caption so that the line of the frame is at half its height.
    target.Text(static_cast<int>(area.x + gapStart + 6), static_cast<int>(area.y) - height / 2, GetText(),
                guiSettings.fontName, guiSettings.fontSize);
}

} // namespace ambrel
