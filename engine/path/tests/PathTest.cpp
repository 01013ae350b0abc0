#include "engine/path/Path.h"

#include <gmock/gmock.h>

using namespace ambrel;
using testing::DoubleNear;
using testing::ElementsAre;

namespace {

/// Returns a straight path through these x coordinates, with one additional control point at each end.
Path Along(std::vector<double> places) {
    Path path(6);
    while (path.PointCount() < static_cast<int>(places.size()) + 2) path.AppendPoint();
    path.SetPosition(0, {places.front(), 0, 0});
    path.SetPosition(path.GetLastPointIndex(), {places.back(), 0, 0});
    int point = 1;
    for (double place : places) path.SetPosition(point++, {place, 0, 0});
    return path;
}

std::vector<double> Times(const Path& path) {
    std::vector<double> times;
    for (int i = 1; i < path.PointCount() - 2; ++i) times.push_back(path.GetSegmentTime(i));
    return times;
}

} // namespace

TEST(Path, SharesItsTimeOutByLengthAroundLockedSegments) {
    Path path = Along({0, 100, 200, 300});
    EXPECT_DOUBLE_EQ(path.SetPathTime(6), 6);
    path.LockSegment(2);
    path.SetSegmentTime(2, 2);
    EXPECT_DOUBLE_EQ(path.SetPathTime(10), 10);
    const std::vector<double> times = Times(path);
    EXPECT_DOUBLE_EQ(times[0] + times[2], 8);
    EXPECT_EQ(times[1], 2);
    EXPECT_DOUBLE_EQ(path.GetRangeTime(1, 3), times[0] + 2);

    path.SetPathTime(1);
    EXPECT_THAT(Times(path), ElementsAre(1e-4f, 2, 1e-4f)) << "the time of a locked segment is kept";
    EXPECT_DOUBLE_EQ(path.GetTotalTime(), 2 + 2 * double{1e-4f});
}

TEST(Path, SettingATimeKeepsTheOtherTimes) {
    Path path = Along({0, 70, 160, 300});
    path.SetPathTime(3);
    const std::vector<double> before = Times(path);
    path.LockSegment(2);
    path.SetSegmentTime(2, 5);
    EXPECT_THAT(Times(path), ElementsAre(DoubleNear(before[0], 0.15), 5, DoubleNear(before[2], 0.15)));
    EXPECT_NEAR(path.GetTotalTime(), before[0] + 5 + before[2], 1e-9);
}

TEST(Path, SplittingASegmentKeepsTheTotalTime) {
    Path path = Along({0, 100, 200, 300});
    path.SetPathTime(9);
    path.InsertPoint(3, {150, 0, 0}, true);
    EXPECT_NEAR(path.GetTotalTime(), 9, 1e-9);
    for (int segment = 1; segment <= 4; ++segment) path.LockSegment(segment);
    path.SetPathTime(36);
    EXPECT_NEAR(path.GetTotalTime(), 36, 1e-9) << "if all segments are locked, all of them change";

    const double split = path.GetSegmentTime(4);
    path.InsertPoint(5, {250, 0, 0}, true);
    EXPECT_NEAR(path.GetTotalTime(), 36, 1e-9);
    EXPECT_DOUBLE_EQ(path.GetSegmentTime(4), split / 2);
    EXPECT_DOUBLE_EQ(path.GetSegmentTime(5), split / 2);
    EXPECT_TRUE(path.IsSegmentLocked(5));
}

TEST(Path, ASegmentAddedToLockedOnesBringsItsOwnTime) {
    Path path = Along({0, 100, 200});
    path.SetKeepTotalTime(true);
    path.SetPathTime(6);
    for (const int segment : {1, 2}) path.LockSegment(segment);
    path.InsertPoint(4, {300, 0, 0}, true);
    EXPECT_THAT(Times(path), ElementsAre(DoubleNear(3, 1e-9), DoubleNear(3, 1e-9), 1));
    path.InsertPoint(5, {400, 0, 0}, true);
    EXPECT_NEAR(path.GetTotalTime(), 7, 1e-9) << "the new segment takes its time from the unlocked one";
}

TEST(Path, RemovingAPointKeepsTheTotal) {
    Path path = Along({0, 100, 200, 300});
    path.SetPathTime(6);
    path.LockSegment(3);
    path.SetSegmentTime(3, 3);
    path.SetPathTime(6);
    ASSERT_TRUE(path.RemovePoint(2));
    EXPECT_THAT(Times(path), ElementsAre(DoubleNear(3, 1e-9), 3));
    ASSERT_TRUE(path.RemovePoint(3));
    EXPECT_NEAR(path.GetTotalTime(), 3, 1e-9) << "the path ends earlier";
}

TEST(Path, ASegmentWithoutMovementKeepsItsTime) {
    Path path = Along({0, 100, 100, 400});
    path.SetEvenSpeed(false);
    for (const int segment : {1, 2, 3}) path.SetSegmentTime(segment, 2);
    path.SetEvenSpeed(true);
    path.RecalculateTimes(false);
    EXPECT_THAT(Times(path), ElementsAre(DoubleNear(1, 0.2), DoubleNear(2, 1e-9), DoubleNear(3, 0.2)));
    path.SetPathTime(12);
    EXPECT_NEAR(path.GetSegmentTime(2), 4, 1e-9);
    for (double time = path.GetSegmentTime(1), end = time + 4; time <= end; time += 0.25) {
        double x = 0;
        path.GetValuesAt(time, {&x, 1});
        EXPECT_NEAR(x, 100, 1e-9);
    }
}

TEST(Path, EvenSpeedIsEvenFromPictureToPicture) {
    struct Case {
        std::vector<Vector3> points;
        float elasticity = 0.5f;
    };
    const std::vector<Vector3> curve{{-50, 20, 0}, {0, 0, 0},    {300, 10, 0},
                                     {320, 90, 0}, {10, 400, 5}, {0, 0, 0}};
    const Case cases[] = {
        {{{0, 0, 0}, {100, 0, 0}, {200, 0, 0}, {700, 0, 0}, {1200, 0, 0}}},
        {{{0, 0, 0}, {100, 0, 0}, {200, 0, 0}, {700, 0, 0}, {1200, 0, 0}}, 0},
        // On this path, the curve turns back between two control points.
        {{{0, 0, 0}, {100, 0, 0}, {110, 0, 0}, {1700, 0, 0}, {1800, 0, 0}}},
        {{{0, 0, 0}, {100, 0, 0}, {101, 0, 0}, {101, 900, 0}, {1800, 0, 0}}},
        {curve},
        {curve, 0},
        {curve, 2},
        {curve, -1},
    };
    for (const Case& each : cases) {
        Path path(12);
        while (path.PointCount() < static_cast<int>(each.points.size())) path.AppendPoint();
        for (int i = 0; i < path.PointCount(); ++i) path.SetPosition(i, each.points[i]);
        path.SetElasticity(each.elasticity);
        path.SetPathTime(6);
        constexpr int Pictures = 6 * 60, Steps = 200;
        const auto at = [&path](double time) {
            double place[3];
            path.GetValuesAt(time, place);
            return Vector3{place[0], place[1], place[2]};
        };
        double least = 1e9, most = 0;
        Vector3 from = at(0);
        for (int picture = 0; picture < Pictures; ++picture) {
            double way = 0;
            for (int step = 1; step <= Steps; ++step) {
                const Vector3 to = at((picture + double(step) / Steps) / 60);
                way += (to - from).Length();
                from = to;
            }
            least = std::min(least, way);
            most = std::max(most, way);
        }
        EXPECT_LT(most / least, 1.02) << "case " << &each - cases;
    }
}

TEST(Path, WithoutEvenSpeedPlacesFollowTheCurve) {
    Path path = Along({100, 200, 700});
    path.SetPathTime(6);
    path.SetEvenSpeed(false);
    for (double time = 0; time < 7; time += 0.3) {
        double place[6], onCurve[6];
        path.GetValuesAt(time, place);
        path.Curve().EvaluateAtDistance(time, onCurve);
        EXPECT_THAT(place, testing::ElementsAreArray(onCurve));
    }
}

TEST(Path, SizesStayBetweenTheirNeighbours) {
    Path path = Along({0, 100, 200, 300});
    const double widths[] = {300, 300, 6, 6, 80, 80};
    for (int point = 0; point < 6; ++point) path.SetSize(point, {widths[point], 10, 0});
    for (double time = 0; time < path.GetTotalTime(); time += 0.01) {
        double values[6];
        path.GetValuesAt(time, values);
        const int segment = path.Curve().FindSegment(time);
        const auto [least, most] = std::minmax(widths[segment], widths[segment + 1]);
        EXPECT_GE(values[3], least);
        EXPECT_LE(values[3], most);
    }
}

TEST(Path, AGrowingActorKeepsItsFixedEdge) {
    struct Box {
        double left, top, right, bottom;
    };
    const auto edgesAt = [](const Path& path, double time) {
        double values[6];
        path.GetValuesAt(time, values);
        return Box{values[0] - values[3] / 2, values[1] - values[4] / 2, values[0] + values[3] / 2,
                   values[1] + values[4] / 2};
    };
    const Box upperLeft{0, 0, 800, 600}, all{0, 0, 1600, 1200}, bar{100, 300, 140, 400},
        grownBar{100, 60.3, 140, 400}, elsewhere{500, 10, 520, 20};
    const struct {
        const char* name;
        std::vector<Box> boxes;
        double Box::*kept;
    } cases[] = {{"a photograph from its corner", {upperLeft, all}, &Box::top},
                 {"and its other edge", {upperLeft, all}, &Box::left},
                 {"a bar of a diagram on its foot", {bar, grownBar}, &Box::bottom},
                 {"on its way to elsewhere", {bar, grownBar, elsewhere}, &Box::bottom}};
    for (const bool evenSpeed : {true, false}) {
        for (const auto& [name, boxes, kept] : cases) {
            SCOPED_TRACE(testing::Message() << name << (evenSpeed ? ", even speed" : ""));
            const int last = static_cast<int>(boxes.size()) + 1;
            Path path(12);
            while (path.GetLastPointIndex() < last) path.AppendPoint();
            for (int point = 0; point <= last; ++point) {
                const Box& box = boxes[std::clamp(point, 1, last - 1) - 1];
                path.SetPosition(point, {(box.left + box.right) / 2, (box.top + box.bottom) / 2, 0});
                path.SetSize(point, {box.right - box.left, box.bottom - box.top, 0});
            }
            path.SetPosition(0, path.GetPosition(1) + (path.GetPosition(1) - path.GetPosition(2)));
            path.SetEvenSpeed(evenSpeed);
            for (double time = 0; time <= path.GetSegmentTime(1); time += 0.01)
                EXPECT_NEAR(edgesAt(path, time).*kept, boxes[0].*kept, 0.01) << time;
        }
    }
    // This actor hardly grows while it passes on a curve, so its width must stay near 50.
    Path path = Along({100, 100.2, 800});
    path.SetSize(1, {50, 50, 0});
    path.SetSize(2, {50.4, 50, 0});
    for (double time = 0; time <= path.GetSegmentTime(1); time += 0.01) {
        double values[6];
        path.GetValuesAt(time, values);
        EXPECT_NEAR(values[3], 50, 1);
    }
}

TEST(Path, MovingAPointKeepsTheSumOfTheTimes) {
    Path path = Along({0, 100, 200});
    path.SetPathTime(4);
    path.SetPosition(2, {50, 0, 0});
    path.RecalculateTimes(false);
    EXPECT_DOUBLE_EQ(path.GetTotalTime(), 4);
    EXPECT_LT(path.GetSegmentTime(1), path.GetSegmentTime(2));
}

TEST(Path, WithoutEvenSpeedTimesKeepTheirProportions) {
    Path path = Along({0, 100, 200});
    path.SetEvenSpeed(false);
    path.SetSegmentTime(1, 1);
    path.SetSegmentTime(2, 3);
    path.SetPathTime(8);
    EXPECT_THAT(Times(path), ElementsAre(2, 6));
}

TEST(Path, LocksFollowTheirPointsAndFourPointsAlwaysRemain) {
    Path path = Along({0, 10, 20, 30});
    path.LockSegment(3);
    EXPECT_TRUE(path.RemovePoint(2));
    EXPECT_TRUE(path.IsSegmentLocked(2));
    path.InsertPoint(1, {5, 5, 0}, false);
    EXPECT_TRUE(path.IsSegmentLocked(3));
    EXPECT_EQ(path.GetSize(1), (Vector3{1, 1, 1}));
    EXPECT_FALSE(path.RemovePoint(0));
    Path shortest(3);
    EXPECT_FALSE(shortest.RemovePoint(1));
}

TEST(Path, UnsetComponentsStayAsTheyAre) {
    Path path = Along({10, 20});
    path.SetPosition(1, {COORD_UNSET, 7, 8});
    EXPECT_EQ(path.GetPosition(1), (Vector3{10, 7, 8}));
    path.MovePathToPoint(1, {100, COORD_UNSET, 8});
    EXPECT_EQ(path.GetPosition(1), (Vector3{100, 7, 8}));
    EXPECT_EQ(path.GetPosition(2), (Vector3{110, 0, 0}));
    EXPECT_TRUE(IsUnset(path.GetRotation(1).x)) << "this path has no rotation";
}

TEST(Path, ScalesAllSizesByOnePoint) {
    Path path = Along({10, 20});
    path.SetSizeRange(0, 3, {10, 20, 0});
    path.SetSize(2, {20, 20, 0});
    path.ScalePathToSize(1, {50, 10, 3});
    EXPECT_EQ(path.GetSize(1), (Vector3{50, 10, 3}));
    EXPECT_EQ(path.GetSize(2), (Vector3{100, 10, 0}));
    EXPECT_EQ(path.GetScaleFactor(), (Vector3{5, 0.5, 1}));
}

TEST(Path, KnowsItsDirectionAndBounds) {
    Path path = Along({0, 100});
    path.SetPosition(0, {-900, 0, 0});
    path.SetSizeRange(0, 3, {20, 40, 0});
    EXPECT_GT(path.GetDirection(0).x, 0) << "an end point stands for its neighbour";
    EXPECT_GT(path.GetDirection(3).x, 0);
    EXPECT_EQ(path.GetBounds(false, false, true).x, -10);
    EXPECT_EQ(path.GetBounds(false, false, true).Bottom(), 20);
    EXPECT_EQ(path.GetBounds(true, true, false).x, -900);

    // This curve extends beyond its control points.
    path = Along({100, 0, 300, 10, 10});
    const auto& curve = path.Curve();
    double least = 1e6, most = -1e6;
    for (int segment = 1; segment <= curve.LastSegment(); ++segment) {
        for (double t = 0; t <= 1; t += 1.0 / 1024) {
            double at[2];
            curve.EvaluateSegment(segment, t, at, {0, 1});
            least = std::min(least, at[0]);
            most = std::max(most, at[0]);
        }
    }
    const Rect bounds = path.GetBounds(true, false, false);
    EXPECT_NEAR(bounds.x, least, 0.01);
    EXPECT_NEAR(bounds.Right(), most, 0.01);
}

TEST(Path, SizeCodesOfOlderTextsBecomeSizesAroundTheCentre) {
    Path path = Along({100, 100, 100});
    path.SetSize(1, {-1, -1, 5});
    path.SetSize(2, {-3, -1, 5});
    path.SetSize(3, {30, 10, 5});
    path.ReplaceOldSizeCodes({40, 20, 0});
    EXPECT_EQ(path.GetPosition(1), (Vector3{120, 10, 0}));
    EXPECT_EQ(path.GetPosition(2), (Vector3{80, 10, 0}));
    EXPECT_EQ(path.GetSize(2), (Vector3{40, 20, 5}));
    EXPECT_EQ(path.GetSize(3), (Vector3{30, 10, 5}));
}
