#pragma once

#include "engine/gui/base/GObject.h"

#include <vector>

namespace ambrel {

/// An edge of an object along an axis: left, middle or right; top, middle or bottom.
enum class Edge { Near, Centre, Far };

/// Edge specifications: six codes of 10 bits, for x, y, z, width, height and depth, which may be combined
/// with |.
///
/// The object's requested value is added to what the rule gives, so a width of -4 on a rule that follows the
/// anchor's width leaves 4 pixels free.
namespace align {

constexpr uint64_t ScaleBit = 0x1;
constexpr uint64_t AxisX = 0x20;
constexpr uint64_t AxisY = 0x40;
constexpr uint64_t AxisZ = 0x60;

/// `own` edge of the object lies on the `anchor` edge of the anchor.
constexpr uint64_t PositionCode(Edge anchor, Edge own) {
    return static_cast<uint64_t>(2 + 6 * static_cast<int>(anchor) + 2 * static_cast<int>(own));
}
constexpr uint64_t X(Edge anchor, Edge own) {
    return AxisX | PositionCode(anchor, own);
}
constexpr uint64_t Y(Edge anchor, Edge own) {
    return (AxisY | PositionCode(anchor, own)) << 10;
}

/// As wide, high, as the anchor.
constexpr uint64_t Width = (AxisX | 0xE) << 30;
constexpr uint64_t Height = (AxisY | 0xE) << 40;
/// Reaching from the object's own position to an edge of the anchor.
constexpr uint64_t WidthTo(Edge anchor) {
    return (AxisX | (2 + 2 * static_cast<uint64_t>(anchor))) << 30;
}

} // namespace align

/// How an object is laid out relative to others, and who is laid out relative to it.
class Alignment {
public:
    explicit Alignment(GObject& owner) : owner_(owner) {}
    ~Alignment();
    Alignment(const Alignment&) = delete;
    Alignment& operator=(const Alignment&) = delete;

    void Attach(uint64_t edges, GObject* anchor);
    bool IsEmpty() const { return links_.empty() && anchors_.empty(); }
    /// Lays the owner out when it is created.
    void Apply();
    /// Applies a Resize of the owner and passes it on to everybody who follows.
    void Update(const Rect& placement);
    void Refresh() { Update(owner_.GetPlacement()); }
    /// Hands the rules that place `from` over to `to`.
    static void MoveTo(GObject& from, GObject& to);

private:
    friend class GObject;

    /// Recompute `subject` when one of the placement parts in `mask` changes here. `anchor` is set on rules
    /// that depend on the object's own size or position.
    struct Link {
        uint32_t mask;
        GuiRef<> subject;
        GuiRef<> anchor;
    };
    struct Anchor {
        Rect snapshot; ///< the anchor's placement when the rule was made
        uint64_t edges;
        GuiRef<> object;
    };

    /// One part of the owner's placement: 0 to 5 for x, y, z, width, height and depth. Unset where the rule
    /// leaves it alone.
    double Compute(int index, const Anchor& rule, double value, double extent) const;
    /// Lays the owner out as all of its rules on the anchor want it.
    void Follow(const GObject& anchor);
    void DropAnchors();

    GObject& owner_;
    std::vector<Link> links_;     // newest last, used first
    std::vector<Anchor> anchors_; // newest last, used first
    int rounds_ = 0;              // running updates of this object, nested
};

} // namespace ambrel
