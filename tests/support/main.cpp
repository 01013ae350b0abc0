#include "tests/support/OwnHome.h"

#include <gmock/gmock.h>

/// Main function of all test programs.
int main(int count, char** arguments) {
    testing::InitGoogleMock(&count, arguments);
    const ambrel::OwnHome home;
    setenv("AMBREL_UNATTENDED", "1", 1);
    return RUN_ALL_TESTS();
}
