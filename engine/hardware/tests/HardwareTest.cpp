#include "engine/gui/base/screen/DisplayDevices.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/hardware/InspectHardware.h"
#include "engine/hardware/MemoryTiming.h"
#include "platform/Machine.h"
#include "platform/files/Paths.h"

#include <filesystem>
#include <fstream>

using namespace ambrel;
using testing::HasSubstr;

namespace {

class HardwareTest : public GuiTest {
protected:
    HardwareTest() { SetHardwareLogFile(WString(platform::StoredPath(file))); }
    ~HardwareTest() override {
        SetHardwareLogFile({});
        std::filesystem::remove(file);
    }
    std::string Inspect(bool measure) {
        std::filesystem::remove(file);
        EXPECT_TRUE(InspectHardware(measure, [this](int overall, int) { heard.push_back(overall); }));
        std::ifstream in(file);
        return {std::istreambuf_iterator<char>(in), {}};
    }

    const std::string file =
        std::filesystem::temp_directory_path() / ("ambrel-hardware-" + std::to_string(getpid()) + ".log");
    std::vector<int> heard;
};

} // namespace

TEST_F(HardwareTest, ReportsTheMachineAndConcludes) {
    const std::string report = Inspect(true);
    EXPECT_THAT(report, HasSubstr("Processor Type : " + platform::ProcessorName() + "\n"));
    EXPECT_THAT(report, HasSubstr("Number of Graphics Devices :1\n"));
    EXPECT_THAT(report, HasSubstr("    Solid Blits               : "));
    const size_t conclusion = report.find("\n#Conclusion\n");
    ASSERT_NE(conclusion, report.npos);
    EXPECT_EQ(report.find("#Conclusion", conclusion + 2), report.npos);
    const std::string plainWords = report.substr(conclusion);
    EXPECT_THAT(plainWords,
                testing::ContainsRegex("System Memory : [0-9]+%, \\([0-9]+ read, [0-9]+ write\\)"));
    EXPECT_EQ(heard.back(), 100);
}

TEST_F(HardwareTest, ClaimsNoSpeedThatWasNotMeasured) {
    const std::string report = Inspect(false);
    EXPECT_THAT(report, HasSubstr("#Conclusion"));
    EXPECT_THAT(report, testing::Not(HasSubstr("%")));
}

TEST(SpeedRating, StaysBetweenOneAndAHundred) {
    EXPECT_EQ(SpeedRating(0, 1), 100);
    EXPECT_EQ(SpeedRating(10.5, 1), 89);
    EXPECT_EQ(SpeedRating(500, 0.2), 1);
}
