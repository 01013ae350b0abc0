/*
 * Checks that unset coordinates are recognised and kept out of sums, and how colour channels are
 * rounded and limited.
 */
#include "engine/host/Geometry.h"

#include <gtest/gtest.h>

namespace ambrel {

TEST(Geometry, UnsetHasAToleranceOfHalfAPixel) {
    EXPECT_TRUE(IsUnset(-65000.4));
    EXPECT_FALSE(IsUnset(-64999.4));
    EXPECT_FALSE(IsUnset(1e300));
}

TEST(Geometry, AddingARectangleLeavesUnsetComponentsAlone) {
    Rect rect(10, 20, 30, 40);
    Rect change;
    change.y = 5;
    change.z = 7;
    rect += change;
    // y is 20 + 5, while z was unset and takes the 7 as it is.
    EXPECT_EQ(rect, Rect(10, 25, 7, 30, 40, COORD_UNSET));
}

TEST(Geometry, VectorsPassUnsetComponentsThrough) {
    const Vector3 sum = Vector3{1, COORD_UNSET, 3} + Vector3{1, 1, 1};
    EXPECT_EQ(sum, (Vector3{2, COORD_UNSET, 4}));
}

TEST(Geometry, ColoursScaleAndContrast) {
    // Half of 51 is 25.5 and is cut to 25.
    EXPECT_EQ(Colour(200, 100, 51).Scaled(0.5), Colour(100, 50, 25));
    EXPECT_EQ(Colour(1, 2, 3).Scaled(2), Colour(255, 255, 255));
    EXPECT_EQ(Colour(128, 128, 128).Contrasting(), Colour(77, 77, 77));
    EXPECT_EQ(Colour(100, 100, 100).Contrasting(), Colour(205, 205, 205));
    // The constructor keeps the low eight bits, 300 - 256 = 44, whereas Scaled stops at 255.
    EXPECT_EQ(Colour(300, 0, 0).Red(), 44);
}

} // namespace ambrel
