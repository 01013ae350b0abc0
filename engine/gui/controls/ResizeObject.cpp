#include "engine/gui/controls/ResizeObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/WindowBaseObject.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>

namespace ambrel {

namespace {

using platform::IsHeld;

/// Width in pixels of the area in which edges can be dragged, and size of the handles.
constexpr int Band = 6;
constexpr int CornerGrip = 22;
constexpr int LeastExtent = 2 * Band + 1;
/// Number of pixels of a window that must stay on the screen while its size is changed.
constexpr int KeptInside = 8;

/// Mouse pointers over the frame (index 0) and over its eight handles.
constexpr int HandlePointers[] = {pointer::AllWays, pointer::DownRight, pointer::UpDown,
                                  pointer::UpRight, pointer::LeftRight, pointer::DownRight,
                                  pointer::UpDown,  pointer::UpRight,   pointer::LeftRight};
constexpr int RotatePointers[] = {
    pointer::AllWays,        pointer::RotateTopLeft,    pointer::UpDown,
    pointer::RotateTopRight, pointer::LeftRight,        pointer::RotateBottomRight,
    pointer::UpDown,         pointer::RotateBottomLeft, pointer::LeftRight};
/// Position of each handle: 0 is the left or top edge, 1 the centre, 2 the right or bottom edge.
constexpr int HandleColumns[] = {0, 1, 2, 2, 2, 1, 0, 0}, HandleRows[] = {0, 0, 0, 1, 2, 2, 2, 1};

bool IsSymmetric() {
    return IsHeld(platform::key::Control);
}

double TowardZero(double value) {
    return value > 0 ? std::max(0.0, value - 1) : std::min(0.0, value + 1);
}

bool IsWithin(double value, double least, double most) {
    return (IsUnset(least) || value >= least || NearlyEqual(value, least)) &&
           (IsUnset(most) || value <= most || NearlyEqual(value, most));
}

/// The new position and size of a window in one direction, horizontal or vertical, and their limits.
struct Extent {
    double start, length;
    /// Smallest and largest length.
    double least, most;
    double screen;
    /// True if an edge is being moved and must therefore stay on the screen. `nearKept` is for the left or
    /// top edge, `farKept` for the right or bottom edge.
    bool nearKept, farKept;
};

/// True if this position and size are allowed. An edge that is being moved must stay on the screen. If an
/// edge is not being moved, a small visible part of the window is enough.
bool IsPlacementAllowed(const Extent& axis) {
    const double end = axis.start + axis.length;
    const bool nearFits =
        IsWithin(axis.start, 0, COORD_UNSET) && RoundCoordinate(axis.start + KeptInside) <= axis.screen;
    const bool farFits = IsWithin(end - KeptInside, 0, COORD_UNSET) && RoundCoordinate(end) <= axis.screen;
    return (nearFits || !axis.nearKept) && (farFits || !axis.farKept) &&
           RoundCoordinate(axis.length) >= LeastExtent && IsWithin(axis.length, axis.least, axis.most);
}

} // namespace

GuiPtr<> MakeResizeHandle(WindowBaseObject& window, const TagList& tags) {
    TagList all{ResizeObject::KeepInsideX(window.TestFlags(FLAG_KEEPINSIDEX)),
                ResizeObject::KeepInsideY(window.TestFlags(FLAG_KEEPINSIDEY))};
    return NewObject<ResizeObject>(&window, all.Add(tags));
}

ResizeObject::ResizeObject() {
    constexpr double far = 32767;
    SetPlacementLimits(Rect(-far, -far, LeastExtent, LeastExtent), Rect(far, far, far, far));
}

bool ResizeObject::Create(GObject* parent, const TagList& tags) {
    FX highlighted(style::Button + STATE_HIGHLIGHTED);
    highlighted.SetForeColour(Colour(160, 120, 160));
    highlighted.SetFrameColour4(Colour(0, 220, 0));
    SetFX(STATE_HIGHLIGHTED, highlighted);
    TagList all{tag::ForeColour(140, 100, 140), tag::FrameColour4(220, 0, 0), tag::UseSourceKey(true)};
    Prepare(parent, all.Add(tags), style::Button, ObjectType::ResizeBar);
    return FinishCreation();
}

void ResizeObject::ParseTag(const TagItem& item) {
    switch (item.id) {
    case KeepInsideX.id: keepInsideX_ = KeepInsideX.Of(item); break;
    case KeepInsideY.id: keepInsideY_ = KeepInsideY.Of(item); break;
    case HandleMode.id: handleMode_ = HandleMode.Of(item); break;
    case Border.id: border_ = Border.Of(item); break;
    case HideHandles.id: hideHandles_ = HideHandles.Of(item); break;
    default: break;
    }
}

void ResizeObject::Resize(const Rect& placement) {
    const std::optional<Rect>& least = GetMinimumPlacement();
    if (least && (!IsUnset(placement.width) && !IsWithin(placement.width, least->width, COORD_UNSET))) return;
    if (least && (!IsUnset(placement.height) && !IsWithin(placement.height, least->height, COORD_UNSET)))
        return;
    FrameObject::Resize(placement);
}

// --- Finding the edge or handle under the mouse ---

int ResizeObject::ResizeEdgesAt(double x, double y) const {
    const double width = GetWidth(), height = GetHeight();
    int grip = 0;
    if (IsWithin(RoundCoordinate(x), 0, Band)) grip |= Left;
    if (IsWithin(x, width - Band - 1, width)) grip |= Right;
    if (IsWithin(RoundCoordinate(y), 0, Band)) grip |= Top;
    if (IsWithin(y, height - Band - 1, height)) grip |= Bottom;
    grip &= edges_;
    if (cornerGrip_ && x > width - CornerGrip && y > height - CornerGrip) grip |= Right | Bottom;
    return grip;
}

Vector3 ResizeObject::ResizeHandlePosition(int index) const {
    const auto place = [](double extent, int third) {
        return third == 0 ? 0.0 : third == 1 ? (extent - 1) * 0.5 - Band / 2 : extent - 1 - Band;
    };
    return {place(GetWidth(), HandleColumns[index]), place(GetHeight(), HandleRows[index]), 0};
}

int ResizeObject::HandleAt(double x, double y) const {
    if (hideHandles_) return 0;
    for (int i = 0; i < 8; ++i) {
        const Vector3 handle = ResizeHandlePosition(i);
        if (x >= handle.x && x < handle.x + Band + 1 && y >= handle.y && y < handle.y + Band + 1)
            return i + 1;
    }
    return 0;
}

bool ResizeObject::HitTest(int, double x, double y) {
    if (!IsVisible()) return false;
    if (IsDragging()) return true;
    if (cornerGrip_ && x > GetWidth() - CornerGrip && y > GetHeight() - CornerGrip) return true;
    const bool left = x < Band, right = x >= GetWidth() - 1 - Band;
    const bool top = y < Band, bottom = y >= GetHeight() - 1 - Band;
    return (left && (edges_ & Left)) || (right && (edges_ & Right)) || (top && (edges_ & Top)) ||
           (bottom && (edges_ & Bottom));
}

void ResizeObject::FindEdgesUnderMouse() {
    const Vector3 point = GlobalToLocal(mouse.x, mouse.y);
    grip_ = ResizeEdgesAt(point.x, point.y);
    anchor_ = {point.x - (Takes(Right) ? GetWidth() : 0), point.y - (Takes(Bottom) ? GetHeight() : 0), 0};
    if (!handleMode_ || !border_) return;
    handle_ = HandleAt(point.x, point.y);
    if (handle_ == 0) return;
    constexpr int columns[] = {Left, 0, Right}, rows[] = {Top, 0, Bottom};
    grip_ = columns[HandleColumns[handle_ - 1]] | rows[HandleRows[handle_ - 1]];
}

void ResizeObject::ShowPointer() const {
    int pointer = pointer::AllWays;
    if (handleMode_) {
        const int handle = std::max(handle_, 0);
        pointer = IsHeld(platform::key::Alt) ? RotatePointers[handle] : HandlePointers[handle];
    } else if ((Takes(Left) && Takes(Top)) || (Takes(Right) && Takes(Bottom))) {
        pointer = 6;
    } else if ((Takes(Left) && Takes(Bottom)) || (Takes(Right) && Takes(Top))) {
        pointer = 7;
    } else if (Takes(Left) || Takes(Right)) {
        pointer = 5;
    } else if (Takes(Top) || Takes(Bottom)) {
        pointer = 4;
    }
    VeltroGUI::SetCursor(pointer);
}

void ResizeObject::OnMess(GObject*, int message, MessParam, MessParam, MessParam) {
    switch (message) {
    case MSG_MOUSEENTER:
        if (!IsDragging()) pointerBefore_ = CurrentMousePointer();
        [[fallthrough]];
    case MSG_MOUSEMOVE:
        if (IsDragging()) {
            Drag();
        } else if (GOver == this) {
            FindEdgesUnderMouse();
            SetState(STATE_HIGHLIGHTED);
            ShowPointer();
        }
        break;
    case MSG_MOUSEEXIT:
        SetState(STATE_NORMAL);
        VeltroGUI::SetCursor(pointerBefore_);
        break;
    case MSG_MBUTTON1DOWN: BeginDrag(); break;
    default: break;
    }
}

// --- Dragging edges and handles ---

void ResizeObject::BeginDrag() {
    if (IsDragging()) return;
    FindEdgesUnderMouse();
    capture_.Begin(*this);
    ShowPointer();
    SendMess(this, MSG_PRECHANGE);
}

void ResizeObject::Drag() {
    if (handleMode_) {
        SendGUIMessage(this, this, MSG_DRAG);
        return;
    }
    const Vector3 point = GlobalToLocal(mouse.x, mouse.y);
    Pull pull{point.x - (Takes(Right) ? GetWidth() : 0) - anchor_.x,
              point.y - (Takes(Bottom) ? GetHeight() : 0) - anchor_.y};
    Rect proposal = PlacementAfterDrag(pull);
    // If the new size is not allowed, move the edges back pixel by pixel until it is.
    for (;; proposal = PlacementAfterDrag(pull)) {
        if (pull.dx != 0 && !IsPlacementAllowed(proposal, true))
            pull.dx = TowardZero(pull.dx);
        else if (pull.dy != 0 && !IsPlacementAllowed(proposal, false))
            pull.dy = TowardZero(pull.dy);
        else
            break;
    }
    ResizeParent(proposal);
}

Rect ResizeObject::PlacementAfterDrag(const Pull& pull) const {
    const double wider = (Takes(Right) - Takes(Left)) * pull.dx;
    const double higher = (Takes(Bottom) - Takes(Top)) * pull.dy;
    const int both = IsSymmetric();
    return {GetX() + Takes(Left) * pull.dx - both * Takes(Right) * wider,
            GetY() + Takes(Top) * pull.dy - both * Takes(Bottom) * higher, GetWidth() + (1 + both) * wider,
            GetHeight() + (1 + both) * higher};
}

bool ResizeObject::IsPlacementAllowed(const Rect& proposal, bool across) const {
    const Vector3 origin = LocalToGlobal(proposal.x - GetX(), proposal.y - GetY());
    const Rect least = GetParent()->GetMinimumPlacement().value_or(Rect());
    const Rect most = GetParent()->GetMaximumPlacement().value_or(Rect());
    const auto kept = [this](bool keepInside, Edge edge) {
        return keepInside && (Takes(edge) || IsSymmetric());
    };
    if (across)
        return ambrel::IsPlacementAllowed({origin.x, proposal.width, least.width, most.width,
                                           double(vscreen.GetScreenWidth()), kept(keepInsideX_, Left),
                                           kept(keepInsideX_, Right)});
    return ambrel::IsPlacementAllowed({origin.y, proposal.height, least.height, most.height,
                                       double(vscreen.GetScreenHeight()), kept(keepInsideY_, Top),
                                       kept(keepInsideY_, Bottom)});
}

void ResizeObject::ResizeParent(const Rect& proposal) {
    GObject& parent = *GetParent();
    parent.Resize({std::floor(parent.GetX() + proposal.x - GetX()),
                   std::floor(parent.GetY() + proposal.y - GetY()),
                   parent.GetWidth() + proposal.width - GetWidth(),
                   parent.GetHeight() + proposal.height - GetHeight()});
}

// --- Drawing the frame and its handles ---

void ResizeObject::Draw() {
    SetNeedsRedraw(false);
    Bitmap* target = GetTargetBitmap();
    if (!handleMode_ || !target || TestFlags(FLAGS_INVISIBLE)) return;
    constexpr int alpha = 180;
    const FX& look = *GetFX();
    const double x = GetScreenPosition().x, y = GetScreenPosition().y;
    const double width = GetWidth() - 1, height = GetHeight() - 1;
    // Set the clip rectangle to the whole frame, because the object may be partly outside of the canvas.
    target->PushClip({x, y, width, height});
    const auto fill = [&](const Rect& area, const Colour& colour) {
        target->FillRect(area, colour, BLIT_ALPHA, {.alpha = alpha});
    };
    if (border_) {
        fill({x, y, width, Band}, look.GetForeColour());
        fill({x, y + height - Band, width, Band}, look.GetForeColour());
        fill({x, y + Band, Band, height - 2 * Band}, look.GetForeColour());
        fill({x + width - Band, y + Band, Band, height - 2 * Band}, look.GetForeColour());
    }
    for (int i = 0; i < 8 && !hideHandles_; ++i) {
        const Vector3 handle = ResizeHandlePosition(i);
        fill({std::trunc(x + handle.x), std::trunc(y + handle.y), Band, Band}, look.GetFrameColour4());
    }
    target->PopClip();
}

} // namespace ambrel
