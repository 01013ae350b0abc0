#include "engine/gui/graphic/ArrowObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleTable.h"

namespace ambrel {

bool ArrowObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::Plain, ObjectType::Arrow);
    ChangeFXFlags(true, LOOK_SRCKEY);
    return FinishCreation();
}

void ArrowObject::ParseTag(const TagItem& item) {
    if (item.id == PointsTo.id) direction_ = PointsTo.Of(item);
}

void ArrowObject::OnMess(GObject*, int message, MessParam p1, MessParam p2, MessParam) {
    if (message == MSG_MBUTTON1DOWN) SendGUIMessage(GetParent(), this, MSG_PRESSED, p1, p2);
}

void ArrowObject::Draw() {
    if (TestFlags(FLAGS_INVISIBLE)) return;
    SetNeedsRedraw(false);
    Bitmap* target = GetTargetBitmap();
    if (!target) return;
    const bool vertical = direction_ == Up || direction_ == Down;
    if (!vertical && direction_ != Left && direction_ != Right) return;

    const double width = GetWidth(), height = GetHeight();
    const int margin = width < 10 || height < 10 ? 2 : width < 20 || height < 20 ? 3 : 5;
    const double x = GetScreenPosition().x, y = GetScreenPosition().y;
    // True if the tip of the arrow is at the top or on the left.
    const bool forward = direction_ == Up || direction_ == Left;
    const int lines = static_cast<int>((vertical ? height : width) - margin) - 1;
    const double origin = vertical ? y : x, extent = vertical ? height : width;
    int along =
        forward ? static_cast<int>(origin + margin) + 1 : static_cast<int>(origin + extent - margin) - 1;
    int across = static_cast<int>(vertical ? x + width / 2 : y + height / 2);
    const Colour& colour = FindFX(STATE_NORMAL)->GetForeColour();
    const bool faded = GetState() == STATE_DISABLED;
    // Draw the arrow line by line, starting at the tip. Each line is one pixel longer than the previous one.
    for (int length = 1; length <= lines; ++length) {
        const Rect line = vertical ? Rect(across, along, length, 1) : Rect(along, across, 1, length);
        target->FillRect(line, colour, faded ? BLIT_ALPHA : BLIT_COPY, {.alpha = 128});
        if (along % 2 != 0) --across;
        along += forward ? 1 : -1;
    }
}

} // namespace ambrel
