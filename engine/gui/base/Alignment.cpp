#include "engine/gui/base/Alignment.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr int KindMask = 0x1E;
constexpr int AxisMask = 0x60;
constexpr int EdgeHasPosition = 0x80;
constexpr int EdgeHasExtent = 0x100;

/// Largest number of nested updates of one object. Without this limit, two objects that are aligned with each
/// other could move each other endlessly.
constexpr int MaxRounds = 4;

int CodeAt(uint64_t edges, int index) {
    return static_cast<int>(edges >> 10 * index & 0x3FF);
}

/// Returns PART_X, PART_Y or PART_Z, according to the axis of an alignment code. Returns 0 if it has no axis.
uint32_t PositionBit(int code) {
    return code & AxisMask ? PART_X << ((code & AxisMask) / 0x20 - 1) : 0;
}
uint32_t ExtentBit(int code) {
    return PositionBit(code) << 3;
}

double AxisPosition(const Rect& placement, int code) {
    switch (code & AxisMask) {
    case align::AxisX: return placement.x;
    case align::AxisY: return placement.y;
    case align::AxisZ: return placement.z;
    default: return 0;
    }
}
double AxisExtent(const Rect& placement, int code) {
    switch (code & AxisMask) {
    case align::AxisX: return placement.width;
    case align::AxisY: return placement.height;
    case align::AxisZ: return placement.depth;
    default: return 0;
    }
}

double EdgeOffset(const Rect& placement, int code) {
    return (code & EdgeHasPosition ? AxisPosition(placement, code) : 0) +
           (code & EdgeHasExtent ? AxisExtent(placement, code) : 0);
}

/// Returns `value`. If the alignment code contains align::ScaleBit, `value` is scaled by the factor by which
/// the anchor has grown. `snapshot` is the anchor's area when the alignment rule was created.
double Scaled(double value, int code, const Rect& snapshot, const Rect& now) {
    if (!(code & (EdgeHasPosition | EdgeHasExtent)) || !(code & align::ScaleBit)) return value;
    const double after = RoundCoordinate(EdgeOffset(now, code));
    double before = EdgeOffset(snapshot, code);
    if (NearlyEqual(before, 0)) before = after;
    return after > 0 ? RoundCoordinate(after / before * value) : value;
}

void Store(double& part, double value) {
    if (!IsUnset(value)) part = value;
}

/// Returns half of a width or height. Half pixels are rounded down.
double Half(double extent) {
    return RoundCoordinate(extent * 0.5 - 2 * Tolerance);
}

} // namespace

Alignment::~Alignment() {
    for (const Link& link : links_) {
        GObject* subject = link.subject.Get();
        if (!subject || subject == &owner_ || !subject->alignment_) continue;
        std::erase_if(subject->alignment_->anchors_,
                      [&](const Anchor& rule) { return rule.object == &owner_; });
    }
    RemoveAlignmentRules();
}

void Alignment::RemoveAlignmentRules() {
    for (const Anchor& rule : anchors_) {
        GObject* anchor = rule.object.Get();
        if (!anchor || anchor == &owner_ || !anchor->alignment_) continue;
        std::erase_if(anchor->alignment_->links_, [&](const Link& link) { return link.subject == &owner_; });
    }
    anchors_.clear();
    std::erase_if(links_, [&](const Link& link) { return link.subject == &owner_; });
}

void Alignment::Attach(uint64_t edges, GObject* anchor) {
    uint32_t mask = 0;
    uint32_t position = 0, extent = 0;
    for (int i = 0; i < 6; ++i) {
        const int code = CodeAt(edges, i);
        const int kind = code & KindMask;
        if (code & AxisMask) {
            position = PositionBit(code);
            extent = ExtentBit(code);
        }
        if (code & align::ScaleBit) mask |= position | extent;
        if (kind >= 2) mask |= kind <= 6 ? position : position | extent;
        // If the centre or far edge of an object is aligned, the object must also move when its own size
        // changes. If it extends to an edge of the anchor, its size must change when it moves. So link the
        // object with itself.
        if (i < 3 && kind >= 2 && kind % 6 != 2) links_.push_back({extent, &owner_, anchor});
        if (i >= 3 && kind >= 2 && kind <= 6) links_.push_back({position, &owner_, anchor});
    }
    if (!mask) return;
    anchor->GetOrCreateAlignment().links_.push_back({mask, &owner_, nullptr});
    anchors_.push_back({anchor->placement_, edges, anchor});
}

double Alignment::Compute(int index, const Anchor& rule, double value, double extent) const {
    const GObject& anchor = *rule.object.Get();
    const Rect& there = anchor.placement_;
    const int code = CodeAt(rule.edges, index);
    const int kind = code & KindMask;
    value = Scaled(value, code, rule.snapshot, there);
    if (kind < 2 || kind > 0x12) return code & (EdgeHasPosition | EdgeHasExtent) ? value : COORD_UNSET;

    const bool isSize = index >= 3;
    const auto anchorEdge = static_cast<Edge>((kind - 2) / 6);
    const auto ownEdge = static_cast<Edge>((kind - 2) / 2 % 3);
    const bool inside = owner_.parent_ == &anchor;
    const double start = inside ? 0 : RoundCoordinate(AxisPosition(there, code));
    const double size = AxisExtent(there, code);

    if (isSize) {
        if (anchorEdge == Edge::Centre) return Half(size) + value;
        if (anchorEdge == Edge::Far) return RoundCoordinate(size) + value;
        // Here, `ownEdge` is not an edge of the object, but the edge or centre line of the anchor to which
        // the object extends. `reach` is its distance from the anchor's left or top edge.
        const double reach = ownEdge == Edge::Near     ? 0
                             : ownEdge == Edge::Centre ? Half(size)
                                                       : RoundCoordinate(size);
        return start + reach - RoundCoordinate(AxisPosition(owner_.placement_, code)) + value;
    }
    const double reach = anchorEdge == Edge::Near     ? 0
                         : anchorEdge == Edge::Centre ? Half(size)
                                                      : RoundCoordinate(size);
    const double back = ownEdge == Edge::Near ? 0 : ownEdge == Edge::Centre ? extent * 0.5 : extent;
    return RoundCoordinate(start + reach - back) + value;
}

void Alignment::Apply() {
    Rect& placement = owner_.placement_;
    const Rect requested = owner_.requested_ = placement;
    for (auto rule = anchors_.rbegin(); rule != anchors_.rend(); ++rule) {
        if (!rule->object) continue;
        Store(placement.width, Compute(3, *rule, requested.width, 0));
        Store(placement.height, Compute(4, *rule, requested.height, 0));
        Store(placement.depth, Compute(5, *rule, requested.depth, 0));
    }
    for (auto rule = anchors_.rbegin(); rule != anchors_.rend(); ++rule) {
        if (!rule->object) continue;
        Store(placement.x, Compute(0, *rule, requested.x, placement.width));
        Store(placement.y, Compute(1, *rule, requested.y, placement.height));
    }
    owner_.SizeBitmap();
    owner_.UpdateSurfacePosition();
}

void Alignment::AlignToAnchor(const GObject& anchor) {
    const Rect& requested = owner_.requested_;
    const Rect& placement = owner_.placement_;
    Rect wanted;
    for (auto rule = anchors_.rbegin(); rule != anchors_.rend(); ++rule) {
        if (!(rule->object == &anchor)) continue;
        Store(wanted.x, Compute(0, *rule, requested.x, placement.width));
        Store(wanted.width, Compute(3, *rule, requested.width, 0));
        Store(wanted.y, Compute(1, *rule, requested.y, placement.height));
        Store(wanted.height, Compute(4, *rule, requested.height, 0));
        Store(wanted.z, Compute(2, *rule, requested.z, placement.depth));
        Store(wanted.depth, Compute(5, *rule, requested.depth, 0));
    }
    owner_.Resize(wanted);
}

void Alignment::Update(const Rect& placement) {
    // Number of nested calls of this function, and the objects that they have resized. Only the outermost
    // call changes the bitmaps of these objects.
    static int depth = 0;
    static std::vector<GuiRef<>> resized;

    const GuiRef<> self = &owner_;
    uint32_t changed = owner_.changed_;
    owner_.StoreChangedPlacement(placement);
    if (changed & (PART_WIDTH | PART_HEIGHT)) resized.push_back(self);

    if (rounds_ < MaxRounds) {
        ++depth;
        ++rounds_;
        const std::vector<Link> links = links_;
        for (auto link = links.rbegin(); link != links.rend() && self; ++link) {
            // The previous pass of this loop may have moved or resized the owner, because an object can be
            // linked with itself.
            changed |= owner_.changed_;
            GObject* subject = link->subject.Get();
            if (!((changed | owner_.CollectChanged(link->mask)) & link->mask)) continue;
            if (!subject || !subject->alignment_) continue;
            const GObject* anchor = subject == &owner_ && link->anchor ? link->anchor.Get() : &owner_;
            if (anchor) subject->alignment_->AlignToAnchor(*anchor);
        }
        --depth;
        if (self) {
            --rounds_;
            owner_.changed_ |= changed;
        }
    }
    if (depth) return;
    const auto objects = std::move(resized);
    resized.clear();
    for (const GuiRef<>& object : objects) {
        if (object) object->SizeBitmap();
    }
}

void Alignment::MoveTo(GObject& from, GObject& to) {
    if (!from.alignment_ || !to.alignment_ || &from == &to) return;
    to.alignment_->RemoveAlignmentRules();
    std::swap(to.alignment_->anchors_, from.alignment_->anchors_);
    const auto rename = [&](std::vector<Link>& links) {
        for (Link& link : links) {
            if (link.subject == &from) link.subject = &to;
        }
    };
    for (const Anchor& rule : to.alignment_->anchors_) {
        if (GObject* anchor = rule.object.Get(); anchor && anchor->alignment_)
            rename(anchor->alignment_->links_);
    }
    // Also move the links that connect `from` with itself.
    for (const Link& link : from.alignment_->links_) {
        if (link.subject == &from) to.alignment_->links_.push_back({link.mask, &to, link.anchor});
    }
    std::erase_if(from.alignment_->links_, [&](const Link& link) { return link.subject == &from; });
}

Alignment& GObject::GetOrCreateAlignment() {
    if (!alignment_) alignment_ = std::make_unique<Alignment>(*this);
    return *alignment_;
}

void GObject::SetAlignment(double x, double y, double width, double height,
                           std::initializer_list<AlignTo> anchors) {
    Invalidate();
    placement_.x = x;
    placement_.y = y;
    placement_.width = width;
    placement_.height = height;
    Alignment& alignment = GetOrCreateAlignment();
    alignment.RemoveAlignmentRules();
    for (const AlignTo& rule : anchors) {
        if (rule.anchor) alignment.Attach(rule.edges, rule.anchor);
    }
    alignment.Apply();
}

} // namespace ambrel
