/*
 * Sends messages to a scripted desktop that records what it is asked, then reads back the button
 * labels. The order matters: the desktop is in use and message boxes are chosen before the first
 * message goes out.
 */
#include "engine/host/log/Notifier.h"

#include "engine/host/tests/TempFolder.h"
#include "platform/desktop/ScriptedDesktop.h"
#include "tests/support/FakePrograms.h"

#include <gmock/gmock.h>

namespace ambrel {

class NotifierTest : public TempFolder {};

TEST_F(NotifierTest, AMessageOnTheDesktopHasAButton) {
    platform::ScriptedDesktop desktop;
    const platform::DesktopInUse desktopInUse(desktop);
    const FakePrograms userIsPresent(native);
    Notifier::UseDesktopMessageBoxes();
    Notifier::Default().Tell("Settings", "The settings cannot be written.");
    Notifier::Default().Ask("Variables", "Share them?", {"&Shared", "S&eparate"});
    ASSERT_EQ(desktop.questions.size(), 2u);
    EXPECT_THAT(desktop.questions[0].buttons, testing::ElementsAre("OK"));
    // The ampersands that mark shortcut keys do not reach the desktop: S&eparate arrives as
    // Separate.
    EXPECT_THAT(desktop.questions[1].buttons, testing::ElementsAre("Shared", "Separate"));
}

} // namespace ambrel
