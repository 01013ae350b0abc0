#include "engine/path/Spline.h"

#include <gmock/gmock.h>

using namespace ambrel;
using testing::ElementsAre;

namespace {

Spline Line(std::initializer_list<double> values, std::initializer_list<double> lengths) {
    Spline spline(1);
    spline.SetPoints(static_cast<int>(values.size()));
    int point = 0;
    for (double value : values) spline.SetValue(point++, 0, value);
    int segment = 1;
    for (double length : lengths) spline.SetSegmentLength(segment++, length);
    return spline;
}

double At(const Spline& spline, double distance) {
    double value = -1;
    spline.EvaluateAtDistance(distance, &value);
    return value;
}

std::vector<double> Lengths(const Spline& spline) {
    std::vector<double> lengths;
    for (int i = 0; i < spline.PointCount(); ++i) lengths.push_back(spline.GetSegmentLength(i));
    return lengths;
}

} // namespace

TEST(Spline, RunsFromTheSecondPointToTheLastButOne) {
    const Spline spline = Line({-50, 10, 20, 30, 99}, {1, 2});
    EXPECT_EQ(At(spline, 0), 10);
    EXPECT_EQ(At(spline, 1), 20);
    EXPECT_EQ(spline.FindSegment(1 - 1e-9), 2) << "a boundary belongs to the segment after it";
    EXPECT_EQ(At(spline, 3), 30);
    EXPECT_EQ(At(spline, 1000), 30);
    EXPECT_EQ(spline.FindSegment(3), 3);
}

TEST(Spline, IsACubicWhoseElasticityScalesBothTangents) {
    Spline spline = Line({0, 0, 8, 32}, {1});
    // Expected value of a Catmull-Rom spline halfway between b and c: (b + c) / 2 + elasticity * ((c - a) -
    // (d - b)) / 8
    EXPECT_DOUBLE_EQ(At(spline, 0.5), 4 + 0.5 * (8 - 32) / 8);
    spline.SetSegmentElasticity(1, 2.0);
    EXPECT_DOUBLE_EQ(At(spline, 0.5), 4 + 2.0 * (8 - 32) / 8);
    spline.ClearSegmentElasticity(1);
    EXPECT_DOUBLE_EQ(At(spline, 0.5), 4 + 0.5 * (8 - 32) / 8);
}

TEST(Spline, InsertingAtTheEndsMakesRealSegmentsOfTheOldPhantoms) {
    const double value = 5;
    Spline front = Line({1, 2, 3, 4}, {3});
    front.InsertPoint(0, &value);
    EXPECT_THAT(Lengths(front), ElementsAre(0, 1, 3, 0, 0));
    Spline back = Line({1, 2, 3, 4}, {3});
    back.InsertPoint(4, &value);
    EXPECT_THAT(Lengths(back), ElementsAre(0, 3, 1, 0, 0));
}

TEST(Spline, WorksOnTheDimensionsOfARange) {
    Spline spline(9);
    const double values[] = {7, 8, 9};
    spline.InsertPoint(2, values, {3, 5});
    double all[9];
    spline.GetPointValues(2, all);
    EXPECT_THAT(all, ElementsAre(1, 1, 1, 7, 8, 9, 1, 1, 1));
    spline.AddDimensions(1);
    EXPECT_EQ(spline.Value(2, 5), 9);
    EXPECT_EQ(spline.Value(2, 9), 0);
}

TEST(Spline, ReversesValuesAndTheSegmentsBetweenThem) {
    Spline spline = Line({0, 1, 2, 3, 4, 5}, {1, 2, 3});
    EXPECT_DOUBLE_EQ(spline.GetRangeFraction(1, 3), 0.5);
    EXPECT_DOUBLE_EQ(spline.GetSegmentFraction(2), 2.0 / 6);
    spline.SetSegmentElasticity(1, 0.9);
    spline.ReversePoints(1, 4);
    EXPECT_EQ(spline.Value(1, 0), 4);
    EXPECT_EQ(spline.Value(5, 0), 5);
    EXPECT_THAT(Lengths(spline), ElementsAre(0, 3, 2, 1, 0, 0));
    EXPECT_EQ(spline.GetSegmentElasticity(3), 0.9) << "the curve has the same shape";
}

TEST(Spline, SegmentsStayInTheirHull) {
    const Spline spline = Line({0, 1, 5, 3}, {1});
    double hull[4];
    spline.GetSegmentHull(1, hull);
    EXPECT_EQ(hull[0], 1);
    EXPECT_EQ(hull[3], 5);
    for (double t = 0; t <= 1; t += 0.125) {
        const double u = 1 - t, bezier = u * u * u * hull[0] + 3 * u * u * t * hull[1] +
                                         3 * u * t * t * hull[2] + t * t * t * hull[3];
        double value;
        spline.EvaluateSegment(1, t, &value);
        EXPECT_NEAR(value, bezier, 1e-12);
    }
}
