#pragma once

#include "engine/gui/base/GObject.h"

#include <vector>

namespace ambrel {

/// An edge or the centre line of an object. Near is left or top, Far is right or bottom.
enum class Edge { Near, Centre, Far };

/// Constants that describe how an object is aligned with another object, its anchor. Each constant affects
/// one of x, y, z, width, height and depth. Combine the constants with |.
///
/// The requested position or size is added to the result. For example, align::Width with a requested width of
/// -4 makes the object 4 pixels narrower than its anchor.
namespace align {

constexpr uint64_t ScaleBit = 0x1;
constexpr uint64_t AxisX = 0x20;
constexpr uint64_t AxisY = 0x40;
constexpr uint64_t AxisZ = 0x60;

/// Returns the code that aligns the edge `own` of an object with the edge `anchor` of its anchor.
constexpr uint64_t EdgeAlignmentCode(Edge anchor, Edge own) {
    return static_cast<uint64_t>(2 + 6 * static_cast<int>(anchor) + 2 * static_cast<int>(own));
}
constexpr uint64_t X(Edge anchor, Edge own) {
    return AxisX | EdgeAlignmentCode(anchor, own);
}
constexpr uint64_t Y(Edge anchor, Edge own) {
    return (AxisY | EdgeAlignmentCode(anchor, own)) << 10;
}

/// The object gets the same width (or height) as its anchor.
constexpr uint64_t Width = (AxisX | 0xE) << 30;
constexpr uint64_t Height = (AxisY | 0xE) << 40;
/// Returns the code for a width that extends from the object's own left edge to the given edge of its anchor.
constexpr uint64_t StretchToEdgeCode(Edge anchor) {
    return (AxisX | (2 + 2 * static_cast<uint64_t>(anchor))) << 30;
}

} // namespace align

/// The alignment rules of one object, and a list of the objects that are aligned with it.
class Alignment {
public:
    explicit Alignment(GObject& owner) : owner_(owner) {}
    ~Alignment();
    Alignment(const Alignment&) = delete;
    Alignment& operator=(const Alignment&) = delete;

    void Attach(uint64_t edges, GObject* anchor);
    bool IsEmpty() const { return links_.empty() && anchors_.empty(); }
    /// Applies all alignment rules. Called when the owner is created and when it gets new rules.
    void Apply();
    /// Resizes the owner, then updates all objects that are aligned with it.
    void Update(const Rect& placement);
    void Refresh() { Update(owner_.GetPlacement()); }
    /// Moves the alignment rules of the object `from` to the object `to`.
    static void MoveTo(GObject& from, GObject& to);

private:
    friend class GObject;

    /// An object (`subject`) that must be aligned again when the owner of these rules moves or changes its
    /// size. `mask` contains the changes that matter, as bits of PlacementPart.
    ///
    /// An object can also depend on its own size, e.g. if its right edge is aligned. `subject` is then the
    /// owner itself, and `anchor` is the object with which it is aligned.
    struct Link {
        uint32_t mask;
        GuiRef<> subject;
        GuiRef<> anchor;
    };
    struct Anchor {
        /// Position and size of the anchor when the alignment rule was created.
        Rect snapshot;
        uint64_t edges;
        GuiRef<> object;
    };

    /// Returns the new value of one component of the owner's position and size, according to an alignment
    /// rule. `index` selects the component: 0 to 5 for x, y, z, width, height and depth. Returns COORD_UNSET
    /// if the rule does not affect this component.
    double Compute(int index, const Anchor& rule, double value, double extent) const;
    /// Applies all alignment rules that refer to this anchor.
    void AlignToAnchor(const GObject& anchor);
    void RemoveAlignmentRules();

    GObject& owner_;
    // `links_` contains the objects that are aligned with the owner. `anchors_` contains the alignment rules
    // of the owner itself.
    std::vector<Link> links_;
    std::vector<Anchor> anchors_;
    // Number of nested calls of Update for this object. The number is limited. Otherwise, two objects that
    // are aligned with each other would update each other endlessly.
    int rounds_ = 0;
};

} // namespace ambrel
