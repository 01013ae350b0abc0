#include "engine/gui/controls/view/ViewObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/TagList.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/gui/controls/view/ZoomRange.h"

namespace ambrel {

ViewHooks viewHooks;

namespace {

double Sign(Mapping mapping) {
    return mapping == Mapping::Position ? 1 : mapping == Mapping::InversePosition ? -1 : 0;
}

void TakeSet(double& own, double other) {
    if (!IsUnset(other)) own = other;
}

} // namespace

ViewObject::ViewObject() = default;

ViewObject::~ViewObject() {
    Uninitialise();
}

bool ViewObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::Plain, ObjectType::View);
    return FinishCreation();
}

void ViewObject::Resize(const Rect& placement) {
    GObject::Resize(placement);
    PlaceScrollers();
}

void ViewObject::MapPoint(double& x, double& y, Mapping mapping) const {
    x = x * zoom_.x - Sign(mapping) * offset_.x;
    y = y * zoom_.y - Sign(mapping) * offset_.y;
}

void ViewObject::UnmapPoint(double& x, double& y, Mapping mapping) const {
    x = (x + Sign(mapping) * offset_.x) / zoom_.x;
    y = (y + Sign(mapping) * offset_.y) / zoom_.y;
}

void ViewObject::MapRect(Rect& rect, Mapping mapping) const {
    MapPoint(rect.x, rect.y, mapping);
    MapPoint(rect.width, rect.height, Mapping::Size);
}

void ViewObject::UnmapRect(Rect& rect, Mapping mapping) const {
    UnmapPoint(rect.x, rect.y, mapping);
    UnmapPoint(rect.width, rect.height, Mapping::Size);
}

void ViewObject::SetScale(const Vector3& scale) {
    const Vector3 before = zoom_;
    TakeSet(zoom_.x, scale.x);
    TakeSet(zoom_.y, scale.y);
    TakeSet(zoom_.z, scale.z);
    if (zoom_ == before) return;
    SyncScrollers();
    ApplyScrollAndZoom();
    NotifyZoomed();
}

void ViewObject::SetOffset(const Vector3& offset) {
    TakeSet(offset_.x, offset.x);
    TakeSet(offset_.y, offset.y);
    TakeSet(offset_.z, offset.z);
    offset_.RoundToInt(); // round, so that clicks hit exactly the pixel that is shown
    SyncScrollers();
    ApplyScrollAndZoom();
}

void ViewObject::ApplyScrollAndZoom() {
    vscreen.viewX = -static_cast<int>(offset_.x);
    vscreen.viewY = -static_cast<int>(offset_.y);
    vscreen.scaleX = zoom_.x;
    vscreen.scaleY = zoom_.y;
    Invalidate();
}

void ViewObject::NotifyZoomed() {
    SendGUIMessage(GetParent(), this, MSG_ZOOMED);
}

void ViewObject::ZoomAndCentreAt(double zoomX, double zoomY, double x, double y) {
    UnmapPoint(x, y, Mapping::Position);
    zoomX = std::min(zoomX, GreatestZoom);
    zoomY = std::min(zoomY, GreatestZoom);
    zoom_.x = zoomX;
    zoom_.y = zoomY;
    const Rect open = GetUncoveredArea();
    SetOffset({x * zoomX - open.width / 2, y * zoomY - open.y - open.height / 2, 0});
    NotifyZoomed();
}

void ViewObject::RoundZoomToOne() {
    const auto isNearOne = [](double zoom) { return zoom > 0.91f && zoom < 1.1f; };
    if (isNearOne(zoom_.x) && isNearOne(zoom_.y)) SetScale({1, 1, 0});
}

void ViewObject::ShowUnzoomedCanvas(CanvasSize size) {
    // The canvas is empty until a presentation has been loaded.
    const bool isEmpty = vscreen.canvasWidth <= 0 || vscreen.canvasHeight <= 0;
    const double fit =
        isEmpty ? 1 : std::min(GetWidth() / vscreen.canvasWidth, GetHeight() / vscreen.canvasHeight);
    // Smallest factor by which the canvas is enlarged. Smaller factors would blur the picture, but hardly
    // make it larger, e.g. if the screen is one pixel larger than the canvas.
    constexpr double LeastGain = 1.01;
    const bool isScaled =
        size != CanvasSize::Own && (fit < 1 || (size == CanvasSize::ScaleToDisplaySize && fit >= LeastGain));
    canvas_ = isScaled ? std::make_unique<Bitmap>() : nullptr;
    zoom_.x = zoom_.y = isScaled ? fit : 1;
    CenterView();
}

void ViewObject::CenterView() {
    if (!GetParent() || GetParent()->GetType() == ObjectType::Screen) {
        SetOffset({(vscreen.canvasWidth * zoom_.x - GetWidth()) / 2,
                   (vscreen.canvasHeight * zoom_.y - GetHeight()) / 2, 0});
    } else {
        offset_ = {};
        zoom_ = {1, 1, 1};
    }
    ApplyScrollAndZoom();
}

void ViewObject::PushView() {
    pushed_.push_back({zoom_, offset_});
    offset_ = {};
    zoom_ = {1, 1, 1};
    ApplyScrollAndZoom();
}

void ViewObject::PopView() {
    if (pushed_.empty()) return;
    zoom_ = pushed_.back().zoom;
    offset_ = pushed_.back().offset;
    pushed_.pop_back();
    SyncScrollers();
    ApplyScrollAndZoom();
}

} // namespace ambrel
