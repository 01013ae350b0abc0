/*
 * Checks the text and number helpers against exact results, with no fixture or shared state. Many
 * rows are edge cases: wrong argument types, too few digits, a negative length, names that already
 * end in a number. The naming tests belong together, since MakeUniqueName and NameWithoutNumber
 * have to agree on which digits are a counter.
 */
#include "engine/host/Numbers.h"
#include "engine/host/Crc32.h"
#include "engine/host/Format.h"
#include "engine/host/UniqueName.h"

#include <gtest/gtest.h>

namespace ambrel {

TEST(Format, SupportsThePrintfFormats) {
    EXPECT_EQ(Format("%d|%5d|%-5d|%05d", -1, 42, 42, -42), "-1|   42|42   |-0042");
    // The conversion decides how the bits are read: 4294967295u prints as -1 with %d, and -1 as
    // 4294967295 with %u.
    EXPECT_EQ(Format("%d %u %X %I64d", 4294967295u, -1, 0xBEEF, int64_t{-5000000000}),
              "-1 4294967295 BEEF -5000000000");
    EXPECT_EQ(Format("%s %hs %S%c%%", WString(u"wide"), "na\xC3\xAFve", u"x", u'!'),
              WString(u"wide na\u00EFve x!%"));
    EXPECT_EQ(Format("%*hs>%.*f %.3s", 3, "", 2, 1.5, "abcdef"), "   >1.50 abc");
    EXPECT_EQ(Format("%s %d", 5, "text"), "5 0") << "a wrong type must not read other memory";
    // A missing argument counts as 0, and a lone percent sign at the end is dropped.
    EXPECT_EQ(Format("%s%d%", "a"), "a0");
}

TEST(Numbers, FormatsQuantitiesWithUnits) {
    EXPECT_EQ(FormatQuantity(999, Quantity::Counts, 2), " 999 ");
    EXPECT_EQ(FormatQuantity(1000, Quantity::Counts, 2), " 1.00 Thousand");
    // Bytes are divided by 1024 and counts by 1000, so 1536 gives 1.5. The blank in front stands
    // where a negative number has its minus sign.
    EXPECT_EQ(FormatQuantity(1536, Quantity::Bytes, 1), " 1.5 Kilobytes");
    EXPECT_EQ(FormatQuantity(-2048, Quantity::Bytes, 0), "-2 Kilobytes");
    EXPECT_EQ(FormatQuantity(1023, Quantity::ShortBytes, 0), " 1023  b");
    EXPECT_EQ(FormatQuantity(2'000'000'000'000, Quantity::Cycles, 2), " 2,000.00 Billion cycles");
    EXPECT_EQ(FormatNumberWithCommas(1234567.89, 2), "1,234,567.89");
    EXPECT_EQ(FormatNumberWithCommas(999.5, 1), "999.5");
}

TEST(Numbers, Hexadecimal) {
    EXPECT_EQ(IntToHexString(8388608, 6), "800000");
    // The digits that do not fit are cut off at the front: 256 is 100 in hexadecimal, which leaves
    // 00.
    EXPECT_EQ(IntToHexString(256, 2), "00");
    EXPECT_EQ(HexStringToInt("80c0FF", 6), 8438015);
    // A character that is no hexadecimal digit counts as 0.
    EXPECT_EQ(HexStringToInt("G1", 2), 1);
    EXPECT_EQ(HexStringToInt("FFFFFFFF", 8), -1);
}

TEST(Crc, MatchesStoredKeys) {
    EXPECT_EQ(CRC32(0, "abc", 3), 0x2C17398Cu);
    EXPECT_EQ(CRC32(0, "\0", 1), 0x04C11DB7u);
    EXPECT_EQ(CRC32Wide(0, u"abc", 3), 0x2C17398Cu);
    // A negative length reads nothing and gives back the starting sum.
    EXPECT_EQ(CRC32(5, "abc", -1), 5u);
}

TEST(UniqueName, CountsUp) {
    // In these rows a number of up to three digits counts up and keeps at least two digits, so 007
    // becomes 08. A longer one is taken as part of the name and gets _01 behind it. A name that is
    // just a short number keeps its first digit: 12 is split into 1 and 2, which gives 103.
    const char* cases[][2] = {{"Actor", "Actor01"},
                              {"Actor01", "Actor02"},
                              {"Scene9", "Scene10"},
                              {"Step099", "Step100"},
                              {"Ball007", "Ball08"},
                              {"12", "103"},
                              {"7", "701"},
                              {"2026", "2026_01"},
                              {"", "01"},
                              {"Actor999", "Actor1000"},
                              {"Actor1000", "Actor1000_01"},
                              {"IMG_20260613_140112", "IMG_20260613_140112_01"},
                              {"a999999999", "a999999999_01"}};
    for (const auto& [before, after] : cases) {
        WString name = before;
        MakeUniqueName(name);
        EXPECT_EQ(name, after);
    }
}

TEST(UniqueName, TheOriginalNameCanBeRestored) {
    // The underscore that prices2024 gets before its counter must go again, while those of list_
    // and list12_ belong to the original and must stay.
    for (const WString before : {"Actor", "prices2024", "2026", "IMG_20260613_140112", "list_", "list12_"}) {
        WString name = before;
        for (int copies = 0; copies < 2; ++copies) {
            MakeUniqueName(name);
            EXPECT_EQ(NameWithoutNumber(name), before);
        }
    }
    for (const char* name : {"", "12", "list", "list1", "list100", "prices2024"})
        EXPECT_EQ(NameWithoutNumber(name), name);
}

TEST(UniqueName, Variables) {
    for (const char* name : {"Score_2", "Größe"}) EXPECT_TRUE(IsValidVariableName(name)) << name;
    for (const char* name : {"2Score", "a b", "", "_x"}) EXPECT_FALSE(IsValidVariableName(name)) << name;
    // A first character that may not start a name is replaced by V, so the 3 is lost, and the
    // blank becomes an underscore.
    EXPECT_EQ(MakeValidVariableName("3D Speed"), "VD_Speed");
    EXPECT_EQ(MakeValidVariableName("my-var"), "my_var");
    EXPECT_EQ(MakeValidVariableName("_x"), "Vx");
    EXPECT_EQ(MakeValidVariableName(""), "???");
}

} // namespace ambrel
