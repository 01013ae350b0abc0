// Tests the file format with bytes that were written by hand, because the reader and the writer could share
// the same mistake.

#include "engine/host/files/VeltroFile.h"
#include "engine/path/VisionStep.h"

#include <gmock/gmock.h>

#include <sstream>
#include <string_view>

using namespace ambrel;

namespace {

/// Converts hexadecimal text to bytes. "n*xx" repeats a byte n times. Text after a semicolon is ignored.
std::vector<uint8_t> Hex(std::string_view text) {
    std::vector<uint8_t> bytes;
    std::istringstream lines{std::string(text)};
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line.substr(0, line.find(';')));
        for (std::string word; words >> word;) {
            const size_t star = word.find('*');
            const int count = star == std::string::npos ? 1 : std::stoi(word.substr(0, star));
            const std::string value = star == std::string::npos ? word : word.substr(star + 1);
            bytes.insert(bytes.end(), count, static_cast<uint8_t>(std::stoi(value, nullptr, 16)));
        }
    }
    return bytes;
}

BufferFile Open(const std::vector<uint8_t>& bytes, float version) {
    BufferFile file(bytes);
    file.context.version = version;
    file.context.longChunkHeaders = version > 1.02f;
    return file;
}

constexpr std::string_view DefaultState = R"(
    00 00 00 00                 ; flags
    00 00 00 00  8*00  00 00 00 00  8*00   ; key colour, carried, shadow colour, carried
    00 00 00 00  00 00 00 00    ; alpha, shadow alpha
    00 00 00 00 00 00 24 40  00 00 00 00 00 00 24 40  8*00      ; shadow offset 10, 10, 0
    00 00 00 00 00 00 F0 3F  00 00 00 00 00 00 F0 3F  00 00 00 00 00 00 F0 3F ; scale
    0F 00 00 00                 ; speed 15
    00 00 00 00 00 00 F0 3F  00 00 00 00 00 00 F0 3F            ; volume, rate
    8*00  8*00  00 00 00 00 00 BD EF C0                         ; crop x, y, z unset
    00 00 00 00 00 00 F0 3F  00 00 00 00 00 00 F0 3F  00 00 00 00 00 BD EF C0
    00  7*00 )";

/// Returns the stored form of a path named "Go" with four control points and a duration of two seconds.
std::vector<uint8_t> StepRecord() {
    const std::string point = R"(
        54 56 45 50  D0 00 00 00 00 00 00 00  12*00  ; PEVT, 208 bytes
        05 00 00 00  01 00 00 00                     ; keyed: position and size; one look
        )" + std::string(DefaultState) +
                              R"(
        4D 47 52 50  10 00 00 00 00 00 00 00  12*00  ; PRGM, 16 bytes
        00 00 00 00 )";
    return Hex(R"(
        50 45 54 53  04 05 00 00 00 00 00 00  12*00  ; STEP
        02 00 00 00  47 00 6F 00                     ; "Go"
        00 00 00 00  01 00 00 00                     ; carried, has a path
        54 41 50 53  DC 04 00 00 00 00 00 00  12*00  ; SPAT
        01 00 00 00  50 00                           ; "P"
        07 00 00 00  04 00 00 00                     ; carried value, 4 points
        00 00 00 00 00 00 E0 3F                      ; elasticity 0.5
        00 00 00 00 00 00 00 40  01                  ; two seconds, kept
        06 00 00 00                                  ; dimensions
        00 00 00 00 00 00 F0 3F  00 00 00 00 00 00 F0 3F  00 00 00 00 00 00 F0 3F  00 ; scale, no even speed
        00 00 00 00 00 00 59 40  40*00               ; x 100
        00 00 00 00 00 00 59 40  40*00
        00 00 00 00 00 00 69 40  40*00               ; x 200
        00 00 00 00 00 00 69 40  40*00
        00 00 00 00  01 00 00 00  8*00               ; segment 1 locked
        8*00                     00  00 00 00 00 00 00 E0 3F
        00 00 00 00 00 00 00 40  01  00 00 00 00 00 00 F0 3F  ; two seconds, own elasticity 1.0
        8*00                     00  00 00 00 00 00 00 E0 3F
        8*00                     00  00 00 00 00 00 00 E0 3F
        01 00 00 00  01 00 00 00  09 00 00 00        ; seen at point 1, one state, second value
        04 00 00 00 )" +
               point + point + point + point);
}

} // namespace

TEST(Records, AStepReadsAndWritesTheSameBytes) {
    const std::vector<uint8_t> bytes = StepRecord();
    BufferFile file = Open(bytes, CurrentFileVersion);
    file.context.snapshotPoint = 1;
    VisionStep step;
    step.ReadChunk(file);
    EXPECT_EQ(file.RemainingBytes(), 0u);

    EXPECT_EQ(step.GetName(), "Go");
    const StepPath& path = *step.GetPath();
    EXPECT_EQ(path.GetName(), "P");
    EXPECT_EQ(path.GetPosition(2), (Vector3{200, 0, 0}));
    EXPECT_EQ(path.GetTotalTime(), 2);
    EXPECT_EQ(path.GetSegmentTime(1), 2);
    EXPECT_TRUE(path.IsSegmentLocked(1));
    EXPECT_EQ(path.Curve().GetSegmentElasticity(1), 1);
    EXPECT_FALSE(path.Curve().HasSegmentElasticity(2));
    EXPECT_EQ(path.GetSnapshotPathPoint(), 1);
    EXPECT_EQ(path.GetPointEvent(3)->keyed, property::Position | property::Size);
    EXPECT_EQ(path.GetPointEvent(3)->states, std::vector<ActorState>(1));

    BufferFile copy;
    copy.context.longChunkHeaders = true;
    step.WriteChunk(copy);
    EXPECT_EQ(copy.Bytes(), bytes);
}

TEST(Records, AStepThatIsCutOffThrows) {
    const std::vector<uint8_t> bytes = StepRecord();
    for (size_t length = 0; length < bytes.size(); ++length) {
        BufferFile file = Open({bytes.begin(), bytes.begin() + length}, CurrentFileVersion);
        VisionStep step;
        EXPECT_THROW(step.ReadChunk(file), veltroFileException) << length;
    }
}

TEST(Records, ImpossibleCountsThrowBeforeTheyTakeMemory) {
    const std::vector<uint8_t> bytes = StepRecord();
    // Offsets of four stored counts: control points, dimensions, events, and actor states of the first
    // control point.
    for (size_t offset : {74, 95, 412, 444}) {
        for (uint8_t high : {0x7F, 0xFF}) {
            std::vector<uint8_t> damaged = bytes;
            damaged.at(offset + 3) = high;
            BufferFile file = Open(damaged, CurrentFileVersion);
            VisionStep step;
            EXPECT_THROW(step.ReadChunk(file), veltroFileException) << offset;
        }
    }
}

TEST(Records, TheLookOfAnActorHadOtherLayouts) {
    const std::vector<uint8_t> now = Hex(DefaultState);
    std::vector<uint8_t> core(now.begin(), now.begin() + 88);
    core[28] = 0x80;                                  // alpha 128
    const std::vector<uint8_t> tail = Hex(R"(
        00 00 00 00 00 00 E0 3F  00 00 00 00 00 00 00 40     ; volume 0.5, rate 2
        00 00 00 00 00 00 D0 3F  40*00  01  7*AA )"); // left edge of the visible part: 0.25
    struct Layout {
        float version;
        int middle; // number of unused bytes before the volume
        bool hasTail;
        int end;
    };
    for (const Layout& layout : {Layout{1.04f, 14, false, 0},
                                 {1.5f, 14, false, 0},
                                 {1.9f, 38, true, 16},
                                 {1.95f, 38, true, 16},
                                 {1.99f, 0, true, 16},
                                 {2.1f, 0, true, 16},
                                 {2.13f, 0, true, 0},
                                 {2.15f, 0, true, 0}}) {
        std::vector<uint8_t> bytes = core;
        bytes.insert(bytes.end(), layout.middle, 0xEE);
        if (layout.hasTail) bytes.insert(bytes.end(), tail.begin(), tail.end());
        bytes.insert(bytes.end(), layout.end, 0xEE);
        BufferFile file = Open(bytes, layout.version);
        ActorState state;
        state.Read(file);
        EXPECT_EQ(file.RemainingBytes(), 0u) << layout.version;
        EXPECT_EQ(state.alpha, 128);
        EXPECT_EQ(state.speed, 15);
        EXPECT_EQ(state.volume, layout.hasTail ? 0.5 : 1.0) << layout.version;
        EXPECT_EQ(state.crop.x, layout.hasTail ? 0.25 : 0.0);
    }
    BufferFile oldest = Open({}, 1.0f);
    ActorState state;
    state.alpha = 5;
    state.Read(oldest);
    EXPECT_EQ(state, ActorState());
}

TEST(Records, OldPathsHaveNoElasticitiesAndNoStateCount) {
    const std::string point = R"(
        54 56 45 50  7A 00 00 00 00 00 00 00  12*00
        01 00 00 00  01 00 00 00  102*00
        00 00 00 00 )"; // empty list of actions, without a header
    BufferFile file = Open(Hex(R"(
        54 41 50 53  00 00 00 00 00 00 00 00  12*00
        00 00 00 00  01 00 00 00  04 00 00 00
        00 00 00 00 00 00 F0 3F  00 00 00 00 00 00 F0 3F  00  03 00 00 00  24*00  01
        96*00  16*00  8*00  00 00 00 00 00 00 F0 3F  16*00
        02 00 00 00  04 00 00 00 )" +
                               point + point + point + point),
                           1.05f);
    StepPath path(6);
    path.ReadChunk(file);
    EXPECT_EQ(file.RemainingBytes(), 0u);
    EXPECT_EQ(path.GetActorStateCount(), 1);
    EXPECT_EQ(path.Curve().GetSegmentElasticity(1), 1.0);
    EXPECT_EQ(path.DimensionCount(), 6) << "a path never loses dimensions";
    EXPECT_EQ(path.GetSnapshotPathPoint(), -1)
        << "the path's record only contains the control point that was edited last";
}
