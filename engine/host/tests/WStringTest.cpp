#include "engine/host/WString.h"

#include "engine/host/NameSortKey.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace ambrel {

TEST(WString, KeepsTheEightBitRulesOfStoredText) {
    const WString text("\xE9t\xE9");
    EXPECT_EQ(text, WString(u"\xFFE9t\xFFE9"));
    EXPECT_STREQ(text.ToNarrow(), "\x10t\x10");
    EXPECT_STREQ(WString(u"\x4E2D\x00E9").ToNarrow(), "\x2D\xE9");
    EXPECT_EQ(WString(4294967295u), "-1");
    EXPECT_EQ(WString(2.5), "2.500");
}

TEST(WString, ANumberEndsAtALetterOfAnyAlphabet) {
    const WString text = WString::FromUtf8(" 5б");
    EXPECT_EQ(text.ToInt(), 5);
    EXPECT_EQ(text.ToDouble(), 5);
}

TEST(WString, Utf8GoesThroughUnharmed) {
    for (const char* text : {"", "plain", "Füße", "日本語", "🎈 balloon"})
        EXPECT_EQ(WString::FromUtf8(text).ToUtf8(), text);
    EXPECT_EQ(WString::FromUtf8("a\xC3"), WString(u"a\xFFFD"));
    EXPECT_EQ(WString::FromUtf8("\xED\xA0").Length(), 2u);
}

TEST(WString, AbbreviatesPathsForDisplay) {
    const struct {
        const char* path;
        int length;
        const char* shown;
    } cases[] = {
        {"C:\\Program Files\\Tools\\Data\\file.txt", 30, "C:\\Program Files\\...\\file.txt"},
        {"C:\\Program Files\\Tools\\Data\\file.txt", 20, "C:\\...\\file.txt"},
        {"C:\\Program Files\\Tools\\Data\\file.txt", 36, "C:\\Program Files\\Tools\\...\\file.txt"},
        {"C:\\Program Files\\Tools\\Data\\file.txt", 37, "C:\\Program Files\\Tools\\Data\\file.txt"},
        {"C:\\verylongname.txt", 10, "verylongname.txt"},
        {"abcdefghij", 5, "abcde"},
        {"abcdef\\g.txt", 10, "cdef\\g.txt"},
        {"cards/of the old game/backs/back.png", 26, "cards/.../back.png"},
    };
    for (const auto& c : cases) EXPECT_EQ(WString(c.path).AbbreviatePath(c.length), c.shown) << c.path;
}

TEST(WString, TakesPathsApart) {
    WString out;
    EXPECT_TRUE(WString("C:\\data\\a.png").GetFolder(out));
    EXPECT_EQ(out, "C:\\data\\");
    EXPECT_TRUE(WString("C:a.png").GetFileName(out));
    EXPECT_EQ(out, "a.png");
    EXPECT_FALSE(WString("C:\\data\\").GetFileName(out));
    EXPECT_FALSE(WString("file.txt").GetFolder(out));
    EXPECT_TRUE(WString("Picture.PNG").HasExtension("png"));
    EXPECT_FALSE(WString("Picture.PNG").HasExtension("PNG"));
}

TEST(NameSortKey, CountsNumbersInNames) {
    std::vector<WString> names = {
        "run10.png", "Run2.png", "run1.png",  "run.png",  "run02b.png",
        "9",         "10 a",     "run12.png", "run9.png", "run123456789012345678901.png",
        "run2.png"};
    std::ranges::sort(names, {}, NameSortKey);
    const std::vector<WString> counted = {"9",
                                          "10 a",
                                          "run.png",
                                          "run1.png",
                                          "Run2.png",
                                          "run2.png",
                                          "run02b.png",
                                          "run9.png",
                                          "run10.png",
                                          "run12.png",
                                          "run123456789012345678901.png"};
    EXPECT_EQ(names, counted);
}

} // namespace ambrel
