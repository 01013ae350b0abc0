#include "engine/gui/base/GObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/log/CallTrace.h"

#include <algorithm>

namespace ambrel {

namespace {

std::vector<GObject*>& AllObjects() {
    // This list is never destroyed, because objects in global variables may use it until the program ends.
    static auto& objects = *new std::vector<GObject*>;
    return objects;
}

uint64_t lastNumber = 0;

/// Converts a depth to a number for sorting. Depths that are almost equal give the same number. Rounding
/// makes the order consistent, unlike a comparison with a tolerance.
double DepthKey(double z) {
    return std::nearbyint(z / Tolerance);
}

} // namespace

GObject::GObject() : number_(++lastNumber), drawingOrder_(number_) {}

GObject::~GObject() {
    Uninitialise();
    RemoveFromDeletionQueue(this);
}

const std::vector<GObject*>& GObject::All() {
    return AllObjects();
}

bool GObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::Plain, ObjectType::Default);
    return FinishCreation();
}

void GObject::Prepare(GObject* parent, const TagList& tags, int styleNumber, ObjectType type) {
    SetFX(STATE_NORMAL, FX(styleNumber));
    parent_ = parent;
    UpdateSurfacePosition();
    ApplyTags(tags);
    if (alignment_) alignment_->Apply();
    type_ = type;
}

bool GObject::FinishCreation() {
    if (!parent_ && !TestFlags(FLAG_DETACHED)) parent_ = vscreen.GetScreen();
    if (!created_) {
        auto& all = AllObjects();
        all.insert(std::upper_bound(all.begin(), all.end(), this, WasCreatedBefore), this);
    }
    created_ = true;

    GObject* parent = parent_.Get();
    if (IsUnset(placement_.z) || NearlyEqual(placement_.z, 0)) {
        if (GObject* owner = surfaceOwner_.Get()) {
            placement_.z = requested_.z = owner->nextChildDepth_ += 2;
        } else {
            placement_.z = parent ? parent->nextChildDepth_ += 2 : 0;
        }
    }
    if (RoundCoordinate(placement_.width) > 0 && RoundCoordinate(placement_.height) > 0) {
        const Rect whole = placement_;
        placement_.x = placement_.y = placement_.width = placement_.height = 0;
        Resize(whole);
    }
    UpdateSurfacePosition();
    if (parent && !TestFlags(FLAG_DETACHED)) {
        parent->RemoveChild(this);
        parent->InsertChild(this);
    }
    ClearFlags(FLAG_DISABLED | FLAG_HIDDEN | FLAG_PURGED);
    changed_ = PART_ALL;
    if (TestFlags(FLAG_CREATEHIDDEN))
        Hide();
    else
        Invalidate();
    return true;
}

bool GObject::WasCreatedBefore(const GObject* a, const GObject* b) {
    return a->number_ < b->number_;
}

void GObject::Uninitialise() {
    CallTrace trace("GObject::Uninitialise()", this);
    GObject* parent = parent_.Get();
    // Call the function of this class directly. An overridden function must not be called, because the
    // parent's destructor may already be running.
    if (created_ && parent && IsVisible()) parent->GObject::Invalidate();
    SetFlags(FLAG_HIDDEN);
    timer_.reset();
    hooks_.clear();
    RemoveObjectFromMessaging(this);
    RemoveKeyHandler(this);
    RemoveKeyboardFocus(this);
    if (GOver == this) GOver = nullptr;
    alignment_.reset();

    if (parent) parent->RemoveChild(this);
    parent_ = nullptr;
    for (GObject* child : children_) {
        child->parent_ = nullptr;
        if (child->surfaceOwner_ == this) child->surfaceOwner_ = nullptr;
    }
    children_.clear();
    surfaceOwner_ = nullptr;
    effectBitmap_.reset();
    sizedMap_.reset();
    sizedFrom_.reset();
    minLimit_.reset();
    maxLimit_.reset();

    if (created_) {
        auto& all = AllObjects();
        all.erase(std::lower_bound(all.begin(), all.end(), this, WasCreatedBefore));
        created_ = false;
    }
    InvalidateReferencesToObject();
}

bool GObject::RestoreSurfaces() {
    if (bitmap_ && !bitmap_->RestoreSurfaces()) return false;
    Invalidate();
    return true;
}

void GObject::DestroySurfaces() {
    if (bitmap_) bitmap_->DestroySurfaces();
}

void GObject::SetPurgeState(bool purge) {
    if (bitmap_) bitmap_->SetPurgeState(purge);
    ChangeFlags(purge, FLAG_PURGED);
    if (!purge) Invalidate();
}

bool GObject::Purged() const {
    return bitmap_ && bitmap_->IsPurged();
}

int GObject::CalcMemUsage() const {
    return sizeof(GObject);
}

bool GObject::IsDrawnBefore(const GObject* a, const GObject* b) {
    const double depthA = DepthKey(a->placement_.z);
    const double depthB = DepthKey(b->placement_.z);
    return depthA < depthB || (depthA == depthB && a->drawingOrder_ < b->drawingOrder_);
}

void GObject::TakeDrawingOrderOf(const GObject& previous) {
    GObject* parent = parent_.Get();
    const bool isChild = parent && parent->RemoveChild(this);
    drawingOrder_ = previous.drawingOrder_;
    if (isChild) parent->InsertChild(this);
}

void GObject::InsertChild(GObject* child) {
    children_.insert(std::upper_bound(children_.begin(), children_.end(), child, IsDrawnBefore), child);
}

bool GObject::RemoveChild(GObject* child) {
    auto at = std::lower_bound(children_.begin(), children_.end(), child, IsDrawnBefore);
    // This search relies on the children being sorted by depth. If the child's depth has just changed, it may
    // not be found. In this case, search the whole list.
    if (at == children_.end() || *at != child) at = std::find(children_.begin(), children_.end(), child);
    if (at == children_.end()) return false;
    children_.erase(at);
    return true;
}

void GObject::SetParent(GObject* parent) {
    if (GObject* old = parent_.Get()) old->RemoveChild(this);
    parent_ = parent;
    UpdateSurfacePosition();
    if (parent && !TestFlags(FLAG_DETACHED)) parent->InsertChild(this);
}

bool GObject::IsDescendantOf(const GObject* other) const {
    if (!other || other == this) return false;
    // Limit the number of steps, because objects can be displayed on each other in a cycle.
    size_t steps = AllObjects().size() + 1;
    for (const GObject* object = this; object && steps; --steps) {
        const GObject* host = object->host_.Get();
        if (object == other || object->delegate_ == other || host == other) return true;
        object = host ? host : object->parent_.Get();
    }
    return false;
}

void GObject::SetState(int state) {
    if (state_ != state) Invalidate();
    state_ = state;
}

void GObject::Enable() {
    ClearFlags(FLAG_DISABLED);
    SetState(STATE_NORMAL);
}

void GObject::Disable() {
    SetFlags(FLAG_DISABLED);
    SetState(STATE_DISABLED);
}

void GObject::SetEnabled(bool enabled) {
    if (enabled != TestFlags(FLAG_DISABLED)) return;
    enabled ? Enable() : Disable();
}

void GObject::SetFX(int state, const FX& look) {
    if (state < 0 || state >= static_cast<int>(looks_.size())) return;
    if (looks_[state])
        *looks_[state] = look;
    else
        looks_[state] = std::make_unique<FX>(look);
}

FX* GObject::FindFX(int state) const {
    return state >= 0 && state < static_cast<int>(looks_.size()) ? looks_[state].get() : nullptr;
}

FX* GObject::GetFX(int state) const {
    if (state == STATE_CURRENT) state = state_;
    FX* look = FindFX(state);
    if (!look && state == STATE_SELECTED) look = FindFX(STATE_HIGHLIGHTED);
    if (!look && state >= STATE_NORMAL && state <= STATE_DISABLED) look = FindFX(STATE_NORMAL);
    return look;
}

FX& GObject::GetOrCreateLook(int state, int styleNumber) {
    auto& look = looks_.at(state);
    if (!look) look = std::make_unique<FX>(styleNumber);
    return *look;
}

void GObject::ChangeFXFlags(bool set, uint16_t mask) {
    for (const auto& look : looks_) {
        if (look && set)
            look->SetFXFlag(mask);
        else if (look)
            look->ClearFXFlag(mask);
    }
}

} // namespace ambrel
