/*
 * Checks that an editor started without a file shows the storyboard.
 */
#include "editor/tests/EditorTest.h"

namespace ambrel {
namespace {

TEST_F(EditorTest, OpensOnTheStoryboard) {
    Start();
    EXPECT_EQ(editor().viewMode, ViewMode::Storyboard);
}

} // namespace
} // namespace ambrel
