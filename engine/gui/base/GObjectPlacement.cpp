#include "engine/gui/base/GObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/host/log/CallTrace.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

constexpr double Rect::*Parts[] = {&Rect::x, &Rect::y, &Rect::z, &Rect::width, &Rect::height, &Rect::depth};

/// Largest coordinate of an object. Presentations can calculate larger numbers, but these are reduced to this
/// limit. Otherwise, the sum of a position and a size would be inexact.
constexpr double Farthest = 1e9;

/// Limits a number to the range between minimum and maximum. If the minimum is greater than the maximum,
/// returns the minimum.
double Limited(double value, const std::optional<Rect>& minimum, const std::optional<Rect>& maximum,
               double Rect::*part) {
    if (maximum && !IsUnset((*maximum).*part)) value = std::min(value, (*maximum).*part);
    if (minimum && !IsUnset((*minimum).*part)) value = std::max(value, (*minimum).*part);
    return value;
}

} // namespace

void GObject::SetPlacementLimits(const Rect& minimum, const Rect& maximum) {
    minLimit_ = minimum;
    maxLimit_ = maximum;
}

void GObject::SetPosition(double x, double y, double z) {
    Resize({x, y, z, COORD_UNSET, COORD_UNSET, COORD_UNSET});
}

void GObject::Resize(const Rect& placement) {
    const CallTrace trace("GObject::Resize()", this);
    Rect wanted;
    changed_ = 0;
    for (int i = 0; i < 6; ++i) {
        const auto part = Parts[i];
        if (std::isnan(placement.*part) || IsUnset(placement.*part)) continue;
        const double whole = RoundCoordinate(std::clamp(placement.*part, -Farthest, Farthest));
        wanted.*part = Limited(whole, minLimit_, maxLimit_, part);
        if (!NearlyEqual(placement_.*part, wanted.*part)) changed_ |= 1u << i;
    }
    if (!changed_) return;

    Invalidate();
    if (alignment_ && !alignment_->IsEmpty()) {
        alignment_->Update(wanted);
    } else {
        StoreChangedPlacement(wanted);
        if (changed_ & (PART_WIDTH | PART_HEIGHT)) SizeBitmap();
    }
    UpdateSurfacePosition();
}

void GObject::StoreChangedPlacement(const Rect& placement) {
    for (int i = 0; i < 6; ++i) {
        if (!(changed_ & 1u << i)) continue;
        if (Parts[i] == &Rect::z)
            SetDepth(placement.z);
        else
            placement_.*Parts[i] = placement.*Parts[i];
    }
}

void GObject::SetDepth(double z) {
    GObject* parent = parent_.Get();
    const bool listed = parent && parent->RemoveChild(this);
    placement_.z = z;
    if (listed) parent->InsertChild(this);
}

void GObject::SizeBitmap() {
    const int width = RoundCoordinate(placement_.width);
    const int height = RoundCoordinate(placement_.height);
    if (!bitmap_ || width <= 0 || height <= 0) return;
    if (width != bitmap_->GetWidth() || height != bitmap_->GetHeight()) bitmap_->SetSize(width, height);
}

uint32_t GObject::CollectChanged(uint32_t mask) const {
    uint32_t changed = changed_ & mask;
    for (const GObject* child : children_) {
        if (changed == mask) break;
        if (child->IsVisible()) changed |= child->CollectChanged(mask);
    }
    return changed;
}

Bitmap* GObject::GetTargetBitmap() const {
    const GObject* owner = surfaceOwner_.Get();
    return owner ? owner->bitmap_.get() : nullptr;
}

void GObject::UpdateSurfacePosition() {
    screenPosition_ = {placement_.x, placement_.y, placement_.z};
    surfaceOwner_ = nullptr;
    for (GObject* above = parent_.Get(); above; above = above->parent_.Get()) {
        if (above->bitmap_) {
            surfaceOwner_ = above;
            if (above->type_ == ObjectType::Screen) {
                screenPosition_.x = RoundCoordinate(screenPosition_.x);
                screenPosition_.y = RoundCoordinate(screenPosition_.y);
            }
            break;
        }
        // Ignore the position of the root itself, because the result is relative to the root.
        if (!above->parent_) break;
        screenPosition_.x += above->placement_.x;
        screenPosition_.y += above->placement_.y;
        screenPosition_.z += above->placement_.z;
    }
    // If this object has its own bitmap, the positions of its children do not change, because they are
    // relative to this bitmap.
    if (bitmap_) return;
    for (GObject* child : children_) {
        if (!child->TestFlags(FLAGS_INVISIBLE)) child->UpdateSurfacePosition();
    }
}

Rect GObject::AreaInTargetBitmap() const {
    Rect area(screenPosition_.x, screenPosition_.y, placement_.width, placement_.height);
    const GObject* parent = parent_.Get();
    if (parent && !TestFlags(FLAG_UNMAPPEDPOSITION)) {
        parent->MapPoint(area.x, area.y, Mapping::Position);
        if (!TestFlags(FLAG_UNMAPPEDSIZE)) parent->MapPoint(area.width, area.height, Mapping::Size);
    }
    return area;
}

double GObject::ScreenX() const {
    double sum = 0;
    for (const GObject* object = this; object; object = object->surfaceOwner_.Get()) {
        double x = object->screenPosition_.x, y = 1;
        if (const GObject* parent = object->parent_.Get()) parent->MapPoint(x, y, Mapping::Position);
        sum += x;
    }
    return sum;
}

double GObject::ScreenY() const {
    double sum = 0;
    for (const GObject* object = this; object; object = object->surfaceOwner_.Get()) {
        double x = 1, y = object->screenPosition_.y;
        if (const GObject* parent = object->parent_.Get()) parent->MapPoint(x, y, Mapping::Position);
        sum += y;
    }
    return sum;
}

double GObject::TopLevelDepth() const {
    const GObject* object = this;
    while (const GObject* parent = object->parent_.Get()) {
        if (parent->type_ == ObjectType::Screen) break;
        object = parent;
    }
    return object->placement_.z;
}

Vector3 GObject::PositionInParent(Mapping mapping) const {
    Vector3 position{placement_.x, placement_.y, 0};
    const GObject* parent = parent_.Get();
    if (parent && !TestFlags(FLAG_UNMAPPEDPOSITION)) parent->MapPoint(position.x, position.y, mapping);
    return position;
}

Vector3 GObject::GlobalToLocal(double x, double y, Mapping mapping) const {
    for (const GObject* object = this; object->parent_; object = object->parent_.Get()) {
        const Vector3 position = object->PositionInParent(mapping);
        x -= position.x;
        y -= position.y;
    }
    return {x, y, 0};
}

Vector3 GObject::LocalToGlobal(double x, double y) const {
    const GObject* parent = parent_.Get();
    x += placement_.x;
    y += placement_.y;
    if (parent && !TestFlags(FLAG_UNMAPPEDPOSITION)) parent->MapPoint(x, y, Mapping::Position);
    for (const GObject* object = parent; object; object = object->parent_.Get()) {
        const Vector3 position = object->PositionInParent(Mapping::Position);
        x += position.x;
        y += position.y;
    }
    return {x, y, 0};
}

Rect GObject::ZoomedAreaInParent() const {
    Rect area(placement_.x, placement_.y, placement_.width, placement_.height);
    const GObject* parent = parent_.Get();
    if (parent && !TestFlags(FLAG_UNMAPPEDPOSITION)) {
        parent->MapPoint(area.x, area.y, Mapping::Position);
        if (!TestFlags(FLAG_UNMAPPEDSIZE)) parent->MapPoint(area.width, area.height, Mapping::Size);
    }
    return area;
}

bool GObject::ContainsPoint(double x, double y) const {
    const Rect area = ZoomedAreaInParent();
    return area.x <= x && x < area.x + area.width && area.y <= y && y < area.y + area.height;
}

Bitmap* GObject::GetShownPicture(Rect& area) const {
    if (bitmap_) area = Rect(0, 0, bitmap_->GetWidth(), bitmap_->GetHeight());
    return bitmap_.get();
}

bool GObject::HitTest(int, double, double) {
    if (!TestFlags(FLAG_PIXELHIT)) return true;
    const FX* look = FindFX(STATE_NORMAL);
    const bool keyed = look && look->TestFXFlag(LOOK_SRCKEY);
    Rect part;
    Bitmap* picture = GetShownPicture(part);
    if (!picture || (!keyed && !picture->HasPixelOpacity())) return true;

    const Vector3 point = GlobalToLocal(mouse.x, mouse.y);
    // Size in which the picture is displayed.
    const Rect area = ZoomedAreaInParent();
    const BitmapLock lock(*picture);
    if (!lock || area.width <= 0 || area.height <= 0) return false;
    const int x = static_cast<int>(part.x + point.x * part.width / area.width);
    const int y = static_cast<int>(part.y + point.y * part.height / area.height);
    if (!picture->IsPixelOpaque(x, y)) return false;
    return !keyed || picture->GetPixel(x, y) != picture->ColourToPixel(look->GetSrcKey());
}

} // namespace ambrel
