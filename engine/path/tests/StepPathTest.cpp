#include "engine/path/StepPath.h"

#include <gmock/gmock.h>

using namespace ambrel;
using testing::ElementsAre;

namespace {

/// Returns a path with six control points. The first and the last are never reached. Each of the three
/// segments between the others takes one second.
StepPath SixPoints(int dimensions = 6) {
    StepPath path(dimensions);
    path.AppendPoint();
    path.AppendPoint();
    path.SetEvenSpeed(false);
    for (int segment : {1, 2, 3}) path.SetSegmentTime(segment, 1);
    return path;
}

ActorState& Key(StepPath& path, int point, uint32_t property) {
    path.GetPointEvent(point)->keyed |= property;
    return path.GetPointEvent(point)->states[0];
}

template <class T>
std::vector<T> All(const StepPath& path, T ActorState::*field) {
    std::vector<T> values;
    for (int i = 0; i < path.PointCount(); ++i) values.push_back(path.GetPointEvent(i)->states[0].*field);
    return values;
}

} // namespace

TEST(StepPath, FillsAPropertyInBetweenItsKeys) {
    StepPath path = SixPoints();
    Key(path, 1, property::Alpha).alpha = 0; // 0 means opaque, like 256
    Key(path, 3, property::Alpha).alpha = 128;
    Key(path, 1, property::Volume).volume = 1;
    Key(path, 4, property::Volume).volume = 0;
    Key(path, 2, property::KeyColour).keyColour = 0x102030;
    Key(path, 1, property::Transparency).flags = ActorState::Transparent;
    Key(path, 4, property::Transparency);
    Key(path, 1, property::Crop);
    Key(path, 3, property::Crop).crop.x = 0.5;
    path.EvaluateAll();
    EXPECT_THAT(All(path, &ActorState::alpha), ElementsAre(0, 0, 192, 128, 128, 128));
    EXPECT_NEAR(path.GetPointEvent(2)->states[0].volume, 2.0 / 3, 1e-9) << "the volume changes evenly";
    EXPECT_THAT(All(path, &ActorState::keyColour), testing::Each(0x102030u));
    EXPECT_THAT(All(path, &ActorState::flags), ElementsAre(0x10, 0x10, 0x10, 0x10, 0, 0));
    EXPECT_EQ(path.GetPointEvent(2)->states[0].crop.x, 0.25);
    EXPECT_EQ(path.GetPointEvent(2)->states[0].speed, 15) << "no control point defines the speed";
}

TEST(StepPath, PlacesPointsOnTheCurveThroughTheKeyedOnes) {
    StepPath path = SixPoints();
    path.SetPosition(0, {0, 0, 0});
    path.SetPosition(1, {0, 0, 0});
    path.SetPosition(4, {90, 0, 0});
    path.SetPosition(5, {90, 7, 0});
    Key(path, 1, property::Position);
    Key(path, 4, property::Position);
    path.SetSize(2, {10, 10, 0});
    Key(path, 2, property::Size);
    path.EvaluateAll();
    // Expected value of a cubic curve from 0 to 90 after a third of its time. The tangents at both ends are
    // 0.5 * 90.
    const double t = 1.0 / 3;
    EXPECT_NEAR(path.GetPosition(2).x,
                (3 - 2 * t) * t * t * 90 + (t * t * t - 2 * t * t + t) * 45 + (t * t * t - t * t) * 45, 1e-9);
    EXPECT_EQ(path.GetPosition(5), (Vector3{90, 7, 0})) << "end points stay";
    EXPECT_EQ(path.GetSize(0), (Vector3{10, 10, 0}));
    EXPECT_EQ(path.GetSize(5), (Vector3{10, 10, 0}));
}

TEST(StepPath, PropertiesOfEndPointsApplyToTheirNeighbours) {
    StepPath path = SixPoints();
    Key(path, 5, property::Speed).speed = 40;
    Key(path, 0, property::Speed).speed = 10;
    path.EvaluateAll();
    EXPECT_THAT(All(path, &ActorState::speed), ElementsAre(10, 10, 20, 30, 40, 40));
    // A control point that defines its own speed keeps it.
    Key(path, 4, property::Speed).speed = 25;
    path.EvaluateAll();
    EXPECT_THAT(All(path, &ActorState::speed), ElementsAre(10, 10, 15, 20, 25, 40));
}

TEST(StepPath, EventsAndMarksTravelWithTheirPoints) {
    StepPath path = SixPoints();
    path.SetNumStates(3);
    for (int i = 0; i < 6; ++i) path.GetPointEvent(i)->editorFlags = i;
    path.SetSnapshotPathPoint(1);
    path.SetEditedPathPoint(3);
    path.ReversePoints(1, 4);
    path.InsertPoint(2, {}, false);
    path.RemovePoint(1);
    EXPECT_EQ(path.GetPointEvent(path.GetSnapshotPathPoint())->editorFlags, 1u);
    EXPECT_EQ(path.GetPointEvent(path.GetEditedPathPoint())->editorFlags, 3u);
    path.AppendPoint();
    std::vector<uint32_t> order;
    for (int i = 0; i < path.PointCount(); ++i) {
        order.push_back(path.GetPointEvent(i)->editorFlags);
        EXPECT_EQ(path.GetPointEvent(i)->states.size(), 3u);
    }
    EXPECT_THAT(order, ElementsAre(0, 0, 3, 2, 1, 5, 0));
    EXPECT_EQ(path.GetPointEvent(7), nullptr);
}
