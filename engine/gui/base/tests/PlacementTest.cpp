/*
 * Creates objects below a root object and checks where they end up after resizing, through a
 * zoomed view and when aligned with an anchor. Tags give an object its first placement, and Resize
 * changes only the values that are not COORD_UNSET. An alignment is a lasting rule: when the
 * anchor or the object itself changes, the position is calculated again, and objects aligned with
 * that object follow in turn.
 */
#include "engine/gui/base/tests/GuiFixture.h"

#include "engine/gui/base/Alignment.h"

namespace ambrel {

class PlacementTest : public GuiFixture {
protected:
    static Rect Place(const GObject& o) { return {o.GetX(), o.GetY(), o.GetWidth(), o.GetHeight()}; }
};

TEST_F(PlacementTest, ResizeRoundsLimitsAndTellsWhatChanged) {
    const auto object = NewObject<GObject>(&root, {tag::X(0), tag::Y(0), tag::Width(100), tag::Height(50)});
    // 10.4 is rounded to 10 and 20.6 to 21. The size is given but remains the same, so only the
    // position is reported as changed.
    object->Resize({10.4, 20.6, COORD_UNSET, 100, 50, COORD_UNSET});
    EXPECT_EQ(Place(*object), Rect(10, 21, 100, 50));
    EXPECT_EQ(object->CollectChanged(), uint32_t{PART_X | PART_Y});
    // Drawing settles the redraw that is still due, so that NeedsRedraw below speaks only of the
    // second Resize.
    root.Draw();
    object->Resize(object->GetPlacement());
    EXPECT_EQ(object->CollectChanged(), 0u);
    EXPECT_FALSE(root.NeedsRedraw());

    // The limits contradict each other here: the minimum height of 9 is above the maximum of 8,
    // and the minimum wins.
    const auto limited = NewObject<GObject>(
        &root, {tag::Width(500), tag::Height(5), tag::MaxWidth(300), tag::MinHeight(9), tag::MaxHeight(8)});
    EXPECT_EQ(limited->GetWidth(), 300);
    EXPECT_EQ(limited->GetHeight(), 9);
}

TEST_F(PlacementTest, ResizeStaysWithinWholePixels) {
    const auto object = NewObject<GObject>(&root, {tag::X(7), tag::Width(100), tag::Height(50)});
    // NaN leaves the old x of 7 in place, and huge values are limited to 1e9 in both directions,
    // so that they still fit into whole pixels.
    object->Resize({std::nan(""), -1e178, COORD_UNSET, 1e178, COORD_UNSET, COORD_UNSET});
    EXPECT_EQ(Place(*object), Rect(7, -1e9, 1e9, 50));
}

/// A view with a zoom of 2 and a scroll position.
struct ZoomedView : GObject {
    void MapPoint(double& x, double& y, Mapping mapping) const override {
        // The value of `mapping` switches the scroll offset: with 1, x becomes x * 2 - 10, and
        // with 0 it is only zoomed.
        x = x * 2 - 10 * static_cast<int>(mapping);
        y = y * 2 - 10 * static_cast<int>(mapping);
    }
};

TEST_F(PlacementTest, MapsPointsThroughAView) {
    const auto view =
        NewObject<ZoomedView>(&root, {tag::X(100), tag::Y(0), tag::Width(300), tag::Height(300)});
    const auto child =
        NewObject<GObject>(view.get(), {tag::X(20), tag::Y(20), tag::Width(10), tag::Height(10)});
    // The child reaches from 20 * 2 - 10 = 30 up to 30 * 2 - 10 = 50 in the view, and the end no
    // longer belongs to it.
    EXPECT_TRUE(child->ContainsPoint(30, 30));
    EXPECT_TRUE(child->ContainsPoint(49, 49));
    EXPECT_FALSE(child->ContainsPoint(50, 49));
    // 135 - 100 for the view, minus 30 for the mapped corner, is 5. The distance within the child
    // is not divided by the zoom.
    EXPECT_EQ(child->GlobalToLocal(135, 35), (Vector3{5, 5, 0}));
    // With this flag the view's mapping is ignored for position and size, so the child covers 20
    // to 29.
    child->SetFlags(FLAG_UNMAPPEDPOSITION);
    EXPECT_TRUE(child->ContainsPoint(20, 29));
    EXPECT_FALSE(child->ContainsPoint(30, 30));
}

struct AlignCase {
    const char* name;
    uint64_t edges;
    // With an alignment, these values are distances from the anchor's edge or additions to its
    // size, so they may be negative.
    Rect requested;
    /// Expected placement while the anchor is at (100, 50) and has 300 x 200 pixels.
    Rect before;
    /// Expected placement after the anchor was resized to 400 x 200 pixels.
    Rect after;
};

class AlignTest : public PlacementTest, public ::testing::WithParamInterface<AlignCase> {};

TEST_P(AlignTest, FollowsItsAnchor) {
    const AlignCase& c = GetParam();
    GObject anchor, object;
    anchor.Create(&root, {tag::X(100), tag::Y(50), tag::Width(300), tag::Height(200)});
    object.Create(&root, {tag::X(c.requested.x), tag::Y(c.requested.y), tag::Width(c.requested.width),
                          tag::Height(c.requested.height), tag::Align(c.edges, &anchor)});
    EXPECT_EQ(Place(object), c.before);
    // Only the width grows, by 100, so the rules have to move or stretch the object without a call
    // on the object itself.
    anchor.Resize({COORD_UNSET, COORD_UNSET, COORD_UNSET, 400, COORD_UNSET, COORD_UNSET});
    EXPECT_EQ(Place(object), c.after);
}

// RightOf gives 100 + 300 + 5 = 405, and RightInside also subtracts its own width: 400 - 5 - 20 =
// 375. Centred puts the middle at 250, so x is 240. AsWide takes 300 - 8 = 292. UpToLeft keeps x
// at 40 and ends at the anchor's left edge, which does not move. Scaled grows in proportion: 30 *
// 400 / 300 = 40.
INSTANTIATE_TEST_SUITE_P(
    Rules, AlignTest,
    ::testing::Values(
        AlignCase{
            "RightOf", align::X(Edge::Far, Edge::Near), {5, 0, 20, 10}, {405, 0, 20, 10}, {505, 0, 20, 10}},
        AlignCase{"RightInside",
                  align::X(Edge::Far, Edge::Far),
                  {-5, 0, 20, 10},
                  {375, 0, 20, 10},
                  {475, 0, 20, 10}},
        AlignCase{"Centred",
                  align::X(Edge::Centre, Edge::Centre),
                  {0, 0, 20, 10},
                  {240, 0, 20, 10},
                  {290, 0, 20, 10}},
        AlignCase{"AsWide", align::Width, {0, 0, -8, 10}, {0, 0, 292, 10}, {0, 0, 392, 10}},
        AlignCase{"UpToLeft",
                  align::StretchToEdgeCode(Edge::Near),
                  {40, 0, 0, 10},
                  {40, 0, 60, 10},
                  {40, 0, 60, 10}},
        AlignCase{"Scaled", 0x121, {30, 0, 20, 10}, {30, 0, 20, 10}, {40, 0, 20, 10}}),
    [](const auto& info) { return info.param.name; });

TEST_F(PlacementTest, KeepsItsEdgeWhenItGrowsItself) {
    GObject object;
    object.Create(&root, {tag::X(-5), tag::Width(20), tag::Height(10),
                          tag::Align(align::X(Edge::Far, Edge::Far), &root)});
    EXPECT_EQ(object.GetX(), 75);
    // The right edge stays 5 pixels inside the root, so ten more pixels of width move x from 75 to
    // 65.
    object.Resize({COORD_UNSET, COORD_UNSET, COORD_UNSET, 30, COORD_UNSET, COORD_UNSET});
    EXPECT_EQ(object.GetX(), 65);
}

TEST_F(PlacementTest, AllRulesOnAnAnchorHoldWhenItChanges) {
    GObject anchor, object;
    anchor.Create(&root, {tag::Width(300), tag::Height(200)});
    object.Create(&anchor, {tag::X(-4), tag::Y(-4), tag::Width(20), tag::Height(10),
                            tag::Align(align::X(Edge::Far, Edge::Far), &anchor),
                            tag::Align(align::Y(Edge::Far, Edge::Far), &anchor)});
    EXPECT_EQ(object.GetX(), 276);
    // With four values, the third and fourth are width and height. Both rules must be applied: 340
    // - 4 - 20 = 316 and 250 - 4 - 10 = 236.
    anchor.Resize({COORD_UNSET, COORD_UNSET, 340, 250});
    EXPECT_EQ(object.GetX(), 316);
    EXPECT_EQ(object.GetY(), 236);
}

TEST_F(PlacementTest, AlignmentSurvivesCirclesAndLostAnchors) {
    GObject a;
    a.Create(&root, {tag::X(0), tag::Y(0), tag::Width(10), tag::Height(10)});
    {
        GObject b;
        b.Create(&root, {tag::X(1), tag::Width(10), tag::Height(10),
                         tag::Align(align::X(Edge::Far, Edge::Near), &a)});
        a.GetOrCreateAlignment().Attach(align::X(Edge::Far, Edge::Near), &b);
        // Each object is aligned with the other one. Moving one of them must not cause an endless loop.
        a.SetPosition(50, 0);
        b.SetPosition(60, 0);
    }
    // `b` was destroyed at the end of the block, so `a` has lost its anchor and must stay where it
    // is put.
    a.SetPosition(70, 0);
    EXPECT_EQ(a.GetX(), 70);
}

TEST_F(PlacementTest, ANewAlignmentReplacesTheOldOne) {
    GObject anchor, object, follower;
    anchor.Create(&root, {tag::X(100), tag::Width(300), tag::Height(20)});
    object.Create(&root, {tag::X(5), tag::Width(20), tag::Height(10)});
    follower.Create(&root, {tag::X(0), tag::Width(9), tag::Height(9),
                            tag::Align(align::X(Edge::Far, Edge::Near), &object)});
    object.SetAlignment(5, 0, 20, 10, {{align::X(Edge::Far, Edge::Near), &anchor}});
    // Replaces the rule from the line above. If that one were still in force, the object would end
    // at 110 + 500 + 5 = 615 after the resize and not at 115.
    object.SetAlignment(5, 0, 20, 10, {{align::X(Edge::Near, Edge::Near), &anchor}});
    EXPECT_EQ(object.GetX(), 105);
    anchor.Resize({110, COORD_UNSET, COORD_UNSET, 500, COORD_UNSET, COORD_UNSET});
    EXPECT_EQ(object.GetX(), 115);
    // The follower's own rule survives the replacement and passes the movement on: 115 + 20 = 135.
    EXPECT_EQ(follower.GetX(), 135);
}

} // namespace ambrel
