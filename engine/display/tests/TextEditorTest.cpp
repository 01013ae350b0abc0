#include "engine/display/text/TextEditor.h"
#include "engine/display/text/TextMarkup.h"

#include <gmock/gmock.h>

namespace ambrel {

using Move = TextEditor::Move;

class TextEditorTest : public testing::Test {
protected:
    TextEditorTest() { editor.rules.multiline = true; }

    void Set(const char* markup) {
        document = ConvertTextToGlyphs(WString::FromUtf8(markup), StartStyle());
        editor.Reset();
    }
    void Go(std::initializer_list<Move> moves, bool extend = false) {
        for (const Move move : moves) editor.MoveCaret(move, TextLayout(document), extend);
    }
    std::string Text() const { return document.PlainText().ToUtf8(); }

    TextDocument document{GetSharedStyle(StartStyle())};
    TextEditor editor{document};
};

TEST_F(TextEditorTest, FindsWordBoundaries) {
    Set("don't  stop, \xC3\xA9t\xC3\xA9 2\xC2\xBD\nend");
    std::vector<int> columns;
    while (editor.Caret().line == 0) {
        columns.push_back(editor.Caret().column);
        Go({Move::WordRight});
    }
    EXPECT_THAT(columns, testing::ElementsAre(0, 3, 4, 7, 11, 13, 17, 18, 19));
    Go({Move::WordLeft, Move::WordLeft});
    EXPECT_EQ(editor.Caret(), (TextPosition{0, 18}));
    editor.SelectWord({0, 8});
    EXPECT_EQ(editor.SelectedText(), WString("stop"));
}

TEST_F(TextEditorTest, AnArrowLeavesTheSelectionOnItsSide) {
    Set("abcdef");
    Go({Move::Right});
    Go({Move::Right, Move::Right}, true);
    Go({Move::Left});
    EXPECT_EQ(editor.Caret().column, 1);
    Go({Move::Right, Move::Right}, true);
    Go({Move::Right});
    EXPECT_EQ(editor.Caret().column, 3);
    EXPECT_FALSE(editor.HasSelection());
}

TEST_F(TextEditorTest, UpAndDownKeepTheirColumnAcrossShortLines) {
    Set("a long line\nx\nanother line");
    Go({Move::LineEnd, Move::Down, Move::Down});
    EXPECT_GE(editor.Caret().column, 9);
    EXPECT_FALSE(editor.MoveCaret(Move::Down, TextLayout(document), false));
}

TEST_F(TextEditorTest, AccentsBelongToTheirLetter) {
    Set("ne\xCC\x81"
        "e");
    Go({Move::Right, Move::Right});
    EXPECT_EQ(editor.Caret().column, 3);
    Go({Move::Left});
    EXPECT_TRUE(editor.Delete());
    EXPECT_EQ(Text(), "ne");
}

TEST_F(TextEditorTest, ErasingJoinsLinesAndTypingSplitsThem) {
    Set("one\ntwo\n\nthree");
    Go({Move::LineEnd});
    editor.Delete();
    EXPECT_EQ(Text(), "onetwo\n\nthree");
    Go({Move::TextEnd}, true);
    editor.Type(U'!');
    EXPECT_EQ(Text(), "one!");
    editor.InsertLineBreak();
    editor.Backspace();
    editor.Backspace(true);
    EXPECT_EQ(Text(), "one"); // "!" counts as a separate word
    editor.Backspace(true);
    EXPECT_FALSE(editor.Backspace());
    EXPECT_EQ(Text(), "");
}

TEST_F(TextEditorTest, TypedCharactersTakeTheLookOfTheirPlace) {
    Set("|CFF0000red|d|C0000FFblue");
    Go({Move::Right, Move::Right, Move::Right});
    editor.Type(U'x');
    EXPECT_EQ(document.lines[0].glyphs[3].style->textColour, Colour(255, 0, 0));
    editor.current.style.bold = true;
    editor.Type(U'y');
    editor.Type(U'z');
    EXPECT_TRUE(document.lines[0].glyphs[5].style->bold);
    // Text that replaces a selection gets the style of the first selected character.
    editor.SetCaret({0, 0});
    Go({Move::LineEnd}, true);
    editor.Type(U'n');
    EXPECT_EQ(document.lines[0].glyphs[0].style->textColour, Colour(255, 0, 0));
}

TEST_F(TextEditorTest, PastedMarkupGoesOnFromTheCaretsLook) {
    Set("|CFF0000ab");
    Go({Move::Right});
    editor.Paste("1|B2\n3");
    EXPECT_EQ(Text(), "a12\n3b");
    EXPECT_EQ(document.lines[0].glyphs[2].style->textColour, Colour(255, 0, 0));
    EXPECT_FALSE(document.lines[0].glyphs[1].style->bold);
    EXPECT_TRUE(document.lines[0].glyphs[2].style->bold);
    EXPECT_EQ(editor.Caret(), (TextPosition{1, 1}));

    Set("");
    editor.rules.multiline = false;
    editor.Paste(u"High\u00A0Street\u00AD 5\r\nRome\r\n");
    EXPECT_EQ(Text(), "High Street 5 Rome");
    Set("");
    editor.Paste(u"/home/High\u00A0Street.jpg");
    EXPECT_EQ(document.PlainText(), u"/home/High\u00A0Street.jpg") << "a file would not be found";
}

TEST_F(TextEditorTest, AcceptsDecimalCommas) {
    editor.rules.numeric = true;
    for (const char32_t character : U"3,5.") editor.Type(character);
    EXPECT_EQ(Text(), "3.5");
    editor.SelectAll();
    editor.Paste("-2,25 m");
    EXPECT_EQ(Text(), "-2.25");
}

TEST_F(TextEditorTest, ALimitHoldsForKeysAndClipboard) {
    Set("abc");
    editor.rules.maxCharacters = 5;
    editor.Paste("12345");
    EXPECT_EQ(Text(), "12abc");
    EXPECT_FALSE(editor.Type(U'x'));
    EXPECT_FALSE(editor.InsertLineBreak());
    Go({Move::Right}, true);
    EXPECT_TRUE(editor.Type(U'x'));
    EXPECT_EQ(Text(), "12xbc");
}

} // namespace ambrel
