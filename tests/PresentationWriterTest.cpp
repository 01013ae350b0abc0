#include "tests/support/PresentationWriter.h"

#include <gtest/gtest.h>

namespace {

// The expected bytes come from files that were written by hand.
TEST(PresentationWriter, WritesTheSmallestFilesOfEachForm) {
    fixture::Presentation show;
    const std::vector<uint8_t> current = show.Write();
    EXPECT_EQ(current.size(), 179u);
    EXPECT_EQ(std::string(current.begin(), current.begin() + 5), "2SIV\xA7");
    EXPECT_EQ(std::string(current.begin() + 56, current.begin() + 61), "RESU4");
    EXPECT_EQ(std::string(current.begin() + 139, current.begin() + 144), "MMGP\x10");

    show.scenes = {{.name = u"A"}};
    EXPECT_EQ(show.Write().size(), 257u);

    show.scenes.clear();
    show.version = 1.0f;
    EXPECT_EQ(show.Write().size(), 36u);
}

} // namespace
