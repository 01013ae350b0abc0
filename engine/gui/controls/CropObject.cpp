#include "engine/gui/controls/CropObject.h"

#include "assets/Pictures.h"
#include "engine/display/Bank.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/host/Format.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr double SecondsPerUnit = 1.0 / MediaObject::UnitsPerSecond;
constexpr int Border = 4;
constexpr int HandleWidth = 6, PositionWidth = 10;
/// Minimum distance between the handles for start and end, in pixels.
constexpr double LeastGap = 12;

} // namespace

CropObject::~CropObject() {
    Uninitialise();
}

bool CropObject::Create(GObject* parent, const TagList& tags) {
    PreparePressableControl(parent, tags, style::Button, ObjectType::Crop);
    ChangeFXFlags(true, LOOK_SRCKEY);
    return MakeControlSurface(*this) && FinishCreation();
}

void CropObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    if (item.id == Minimum.id) minimum = Minimum.Of(item);
    if (item.id == Maximum.id) maximum = Maximum.Of(item);
}

void CropObject::Hide() {
    WindowBaseObject::Hide();
    readout_.Hide();
}

TimeRuler CropObject::Ruler() const {
    return {GetWidth(), GetHeight(), (maximum - minimum) * SecondsPerUnit};
}

double CropObject::PixelsPerUnit() const {
    return std::max(Ruler().PixelsPerSecond() * SecondsPerUnit, 1e-12);
}

int64_t& CropObject::TimeOfHandle(Handle handle) {
    return handle == Start ? start : handle == End ? end : position;
}

/// Returns the handle under the mouse. Where handles overlap, the handles for start and end take precedence
/// over the handle for the current position.
CropObject::Handle CropObject::HandleAtMouse() const {
    const Vector3 at = GlobalToLocal(mouse.x, mouse.y);
    if (RoundCoordinate(at.y) < Border || at.y > GetHeight() - Border) return None;
    const auto within = [&](int64_t value, double offset, double width) {
        const double left = PixelsPerUnit() * value + TimeRuler::Margin + offset;
        return at.x >= left && at.x <= left + width;
    };
    if (within(start, 0, HandleWidth - 1)) return Start;
    if (within(end, 1 - HandleWidth, HandleWidth - 1)) return End;
    if (within(position, 0, PositionWidth)) return Position;
    return None;
}

void CropObject::SetActiveHandle(Handle handle) {
    if (handle != handle_) Invalidate();
    handle_ = handle;
}

void CropObject::OnMess(GObject*, int message, MessParam, MessParam, MessParam) {
    switch (message) {
    case MSG_MOUSEENTER: readout_.Show(); break;
    case MSG_MOUSEEXIT:
        if (press_.IsActive()) break;
        SetActiveHandle(None);
        VeltroGUI::SetCursor(pointer::Arrow);
        readout_.Hide();
        break;
    case MSG_MOUSEMOVE:
        if (press_.IsActive())
            Drag();
        else
            SetActiveHandle(HandleAtMouse());
        DrawTimeText();
        break;
    case MSG_MBUTTON1DOWN:
        SetActiveHandle(HandleAtMouse());
        if (handle_ == None) break;
        grab_ = GlobalToLocal(mouse.x, mouse.y).x - PixelsPerUnit() * TimeOfHandle(handle_);
        press_.Begin(*this);
        Invalidate();
        break;
    case MSG_MBUTTON2UP:
        if (handle_ != None) SendGUIMessage(GetParent(), this, message, handle_);
        break;
    case MSG_UPDATEOBJECT: Invalidate(); break;
    default: break;
    }
}

void CropObject::Drag() {
    const double wanted = (GlobalToLocal(mouse.x, mouse.y).x - grab_) / PixelsPerUnit();
    const double gap = LeastGap / PixelsPerUnit();
    double least = minimum, most = maximum;
    if (handle_ == Start) most = end - gap;
    if (handle_ == End) least = start + gap;
    // Start and end keep a minimum distance, but the dragged handle never leaves the ruler.
    const double value =
        handle_ == End ? std::min(std::max(wanted, least), most) : std::max(std::min(wanted, most), least);
    TimeOfHandle(handle_) = static_cast<int64_t>(value);
    Invalidate();
    SendGUIMessage(GetParent(), this, MSG_SLIDERMOVING, handle_);
}

void CropObject::EndDrag(bool released) {
    if (!released || !IsMouseOver()) readout_.Hide();
    Invalidate();
    SendGUIMessage(GetParent(), this, MSG_SLIDERMOVED, handle_);
}

void CropObject::DrawTimeText() {
    const double value = press_.IsActive()
                             ? static_cast<double>(TimeOfHandle(handle_))
                             : (GlobalToLocal(mouse.x, mouse.y).x - TimeRuler::Margin) / PixelsPerUnit();
    const double shown = std::max(minimum, std::min(value, maximum));
    readout_.SetText(Format("|C000000%0.2f", shown * SecondsPerUnit), GetHeight());
}

// --- Drawing the ruler and its handles ---

void CropObject::UpdateLook() {
    Bitmap& bitmap = *GetBitmap();
    const BitmapLock lock(bitmap);
    Ruler().Draw(bitmap, *FindFX(STATE_NORMAL));
    const ClipGuard clip(bitmap, {TimeRuler::Margin, 0, GetWidth() - 1, GetHeight()});
    DrawPlaybackPosition(bitmap);
    DrawHandle(bitmap, Start, PixelsPerUnit() * start + TimeRuler::Margin);
    DrawHandle(bitmap, End, PixelsPerUnit() * end + TimeRuler::Margin + 1 - HandleWidth);
}

void CropObject::DrawHandle(Bitmap& bitmap, Handle handle, double x) {
    if (!guiSettings.cropBank) return;
    const int state = handle != handle_   ? STATE_NORMAL
                      : press_.IsActive() ? STATE_SELECTED
                                          : STATE_HIGHLIGHTED;
    const PictureCell cell =
        (handle == Start ? picture::CropBank::Start : picture::CropBank::End).State(state);
    guiSettings.cropBank->BlitItem(bitmap, cell.row, cell.column, std::trunc(x), 0, HandleWidth,
                                   std::trunc(GetHeight() - 2), BLIT_SRCKEY,
                                   {.srcKey = TransparentControlColour});
}

void CropObject::DrawPlaybackPosition(Bitmap& bitmap) {
    const double x = PixelsPerUnit() * position + TimeRuler::Margin;
    const double shown =
        std::clamp(x, double(TimeRuler::Margin), std::max(double(TimeRuler::Margin), GetWidth() - 16));
    // Only change the position if it is outside of the ruler, because converting pixels back to a time causes
    // rounding errors.
    if (!NearlyEqual(shown, x))
        position = static_cast<int64_t>((shown - TimeRuler::Margin) / PixelsPerUnit());
    FrameStyle style = FindFX(handle_ == Position ? STATE_HIGHLIGHTED : STATE_NORMAL)->GetFrameStyle();
    const bool held = handle_ == Position && press_.IsActive();
    style.type = held ? FRM_RECESSED | FRM_FILLED : FRM_EMBOSSED | FRM_FILLED;
    bitmap.DrawFrame({shown, 3, PositionWidth, GetHeight() - 6}, style);
}

} // namespace ambrel
