/*
 * Checks how variables are named, calculated, compared and stored, and above all how their values
 * are saved to and loaded from text files shared with other programs. The file tests work on a
 * list with two variables and a VariableFiles object, which remembers between calls how far a file
 * was read; assigning an empty object makes it forget this. Values that cannot be written at once
 * are kept by the shared DelayedWrites object and follow with a later save or an explicit flush.
 * Programs and pass numbers given to a load decide whether the end of a list is reported as an
 * empty value or reading begins again.
 */
#include "engine/commands/data/DelayedWrites.h"
#include "engine/commands/data/PlayState.h"
#include "engine/commands/data/ProgramMap.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/tests/TempFolder.h"
#include "tests/support/OtherUser.h"
#include "tests/support/Room.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/stat.h>

using namespace ambrel;

namespace {

TEST(Variables, BuiltInVariablesCannotBeChanged) {
    Variables list;
    const int builtIn = list.Count();
    EXPECT_EQ(builtIn, 34);
    // A built-in variable already has this name, so the new one gets a number appended.
    EXPECT_EQ(list[list.AddVariable(u"Time", true)].Name(), u"Time01");
    EXPECT_TRUE(list.FindVariableByName(u"Time")->IsBuiltIn());
    // The reader is set for the whole process, not for this list, and has to be removed again for
    // the tests that follow.
    SetBuiltInVariableReader([](int index) { return WString(index); });
    list[4].SetValue(u"noon");
    // The value comes from the reader, which returns the index, and not from the attempt to set
    // it.
    EXPECT_EQ(list[4].GetValue(), u"4");
    SetBuiltInVariableReader(nullptr);
    EXPECT_FALSE(list.RenameVariable(4, u"x"));
    list.DeleteVariable(0);
    // Removes the added Time01, but the built-in variables stay even when the list is destroyed.
    list.DestroyList();
    EXPECT_EQ(list.Count(), builtIn);
}

TEST(Variables, NamesAreUnique) {
    Variables list;
    const int first = list.AddVariable(u"x", false);
    // With false, an existing name yields the index of its variable; with true, a new variable
    // with a numbered name is added.
    EXPECT_EQ(list.AddVariable(u"x", false), first);
    EXPECT_EQ(list[list.AddVariable(u"x", true)].Name(), u"x01");
    EXPECT_FALSE(list.RenameVariable(first, u"x01"));
    EXPECT_TRUE(list.RenameVariable(first, u"y"));
}

TEST(Variables, TypedNamesFindTheAuthorsVariablesInAnyLetterCase) {
    Variables list;
    for (const char16_t* name : {u"Points", u"POINTS", u"random"}) list.AddVariable(name, true);
    // The exact spelling wins; otherwise the first added variable that differs only in letter case
    // is taken, so "points" finds Points and not POINTS. Built-in variables need their exact
    // spelling: "RANDOM" finds the added random, and "time" finds nothing.
    const struct {
        const char16_t* typed;
        bool withBuiltIns;
        const char16_t* found;
    } cases[] = {{u"Points", true, u"Points"}, {u"POINTS", true, u"POINTS"}, {u"points", true, u"Points"},
                 {u"random", true, u"random"}, {u"Random", true, u"Random"}, {u"Random", false, u"random"},
                 {u"RANDOM", true, u"random"}, {u"Time", true, u"Time"},     {u"Time", false, nullptr},
                 {u"time", true, nullptr},     {u"Point", true, nullptr}};
    for (const auto& [typed, withBuiltIns, found] : cases) {
        const Variable* variable = list.FindTypedVariable(typed, withBuiltIns);
        EXPECT_EQ(variable ? variable->Name() : WString("none"), found ? WString(found) : WString("none"))
            << WString(typed) << withBuiltIns;
    }
    // The third argument leaves one variable out of the search, so that a variable does not count
    // as a conflict with itself.
    const Variable* renamed = list.FindVariableByName(u"random");
    EXPECT_EQ(list.FindTypedVariable(u"RANDOM", true, renamed), nullptr);
}

TEST(Variables, ComputeWithNumbersAndFallBackOnTexts) {
    using Operation = void (*)(WString&, const WString&);
    struct Case {
        // The operation stores its result in the first argument.
        Operation operation;
        const char16_t* a;
        const char16_t* b;
        const char16_t* result;
    };
    // Adding to a text appends, while subtracting leaves the text as it is. Of 1.2.3 just the
    // leading 1.2 counts, so taking away 1 gives 0.200. Dividing by zero gives 0.000 and no error.
    for (const Case& c : {Case{variables::AddValues, u"3", u"4", u"7.000"},
                          {variables::AddValues, u"abc", u"4", u"abc4"},
                          {variables::SubtractValues, u"abc", u"4", u"abc"},
                          {variables::SubtractValues, u"1.2.3", u"1", u"0.200"},
                          {variables::MultiplyValues, u"-2", u"2.5", u"-5.000"},
                          {variables::AddValues, u"0.45", u"0.45", u"0.90"},
                          {variables::MultiplyValues, u"3.10", u"0.19", u"0.589"},
                          {variables::DivideValues, u"6", u"0", u"0.000"},
                          {variables::DivideValues, u"0", u"5", u"0.000"},
                          {variables::DivideValues, u"1", u"8", u"0.125"}}) {
        WString a = c.a;
        c.operation(a, c.b);
        EXPECT_EQ(a, c.result);
    }
    // Zeros are removed only from numbers with exactly three decimals, the form in which results
    // are written: -0.500 becomes -0.5 and -0.000 loses its sign too. 2.50 and 1.0000 were not
    // produced this way and stay, as do texts and values with two points.
    for (const auto& [value, shown] : std::map<const char16_t*, const char16_t*>{{u"5.000", u"5"},
                                                                                 {u"-0.500", u"-0.5"},
                                                                                 {u"-0.000", u"0"},
                                                                                 {u"100", u"100"},
                                                                                 {u"2.50", u"2.50"},
                                                                                 {u"1.0000", u"1.0000"},
                                                                                 {u".000", u".000"},
                                                                                 {u"1.2.300", u"1.2.300"},
                                                                                 {u"a.000", u"a.000"}})
        EXPECT_EQ(variables::WithoutTrailingZeros(value), shown);
    // Starts with a value that no case expects, to show that it is overwritten. Reading stops at a
    // minus that cannot belong to the number: 1-2 gives 1, and --5 has no digits before that place
    // and gives 0. An exponent is refused.
    double number = 5;
    EXPECT_TRUE(variables::EvalNumberFromText(u"--5", number));
    EXPECT_EQ(number, 0);
    EXPECT_TRUE(variables::EvalNumberFromText(u"1-2", number));
    EXPECT_EQ(number, 1);
    EXPECT_FALSE(variables::EvalNumberFromText(u"1e3", number));
}

TEST(Variables, NumbersMayHaveTheSeparatorsOfTheAuthorsCountry) {
    // A single comma before exactly three digits separates thousands, so 20,250 becomes 20250, but
    // after a lone 0 it is a decimal comma. If both signs occur, the last one marks the decimals.
    // Values that fit no such form, like 1,2345,678 or 3,4a, are returned unchanged.
    for (const auto& [value, number] : {std::pair{u"3,40", u"3.40"},
                                        {u"-0,5", u"-0.5"},
                                        {u"20,250", u"20250"},
                                        {u"0,250", u"0.250"},
                                        {u"1,250,000", u"1250000"},
                                        {u"1,250.00", u"1250.00"},
                                        {u"1.250,00", u"1250.00"},
                                        {u"1.250", u"1.250"},
                                        {u"1,2,3", u"1,2,3"},
                                        {u"1,2345,678", u"1,2345,678"},
                                        {u"1,3,", u"1,3,"},
                                        {u"3,", u"3,"},
                                        {u",300", u",300"},
                                        {u" 3,40", u" 3,40"},
                                        {u"3,4a", u"3,4a"}})
        EXPECT_EQ(variables::WithDecimalPoint(value), number);
}

TEST(Variables, ValuesAreComparedAsNumbersDatesOrTexts) {
    // Numbers within a value count as numbers, so 2-9 comes before 2-10. Slashes give month, day
    // and year, and 99 comes before 00 as the turn of a century. Further text turns times and
    // dates into plain texts: "10:00 h" is then smaller than "9:00 h", since 1 comes before 9.
    for (const auto& [smaller, larger] : {std::pair{u"9", u"10"},
                                          {u"9", u"10,50"},
                                          {u"999,99", u"1,000"},
                                          {u"2-1", u"2-3"},
                                          {u"2-9", u"2-10"},
                                          {u"09.11.1918", u"09.11.1989"},
                                          {u"1.2", u"1.2.1"},
                                          {u"9.-", u"10"},
                                          {u"-1", u"0"},
                                          {u"9:59", u"17:00"},
                                          {u"9:59:59", u"17:00"},
                                          {u"17:00", u"17:00:01"},
                                          {u"10:00 h", u"9:00 h"},
                                          {u"12/5/26", u"12/24/26"},
                                          {u"12/24/26", u"01/15/27"},
                                          {u"12/31/99", u"1/1/00"},
                                          {u"12/31/1926", u"1/1/27"},
                                          {u"9/30", u"10/1/26"},
                                          {u"10/20 right", u"9/20 right"},
                                          {u"Anna", u"Ben"}}) {
        EXPECT_EQ(variables::CompareValues(smaller, larger), -1) << WString(smaller);
        EXPECT_EQ(variables::CompareValues(larger, smaller), 1) << WString(larger);
    }
    // 20,250 can be read with thousands or with decimals and therefore equals both 20250 and
    // 20.250. A date without a year equals the same day with a year, an empty value equals 0, and
    // blanks around texts do not count.
    for (const auto& [one, other] : {std::pair{u"9.11.1989", u"09.11.1989"},
                                     {u"12.-", u"12"},
                                     {u"12.-", u"12.000"},
                                     {u"12.50", u"12.500"},
                                     {u"0,5", u"0.5"},
                                     {u"1.250,00", u"1250"},
                                     {u"20,250", u"20250"},
                                     {u"20,250", u"20.250"},
                                     {u"", u"0"},
                                     {u"9:05", u"09:05"},
                                     {u"12/5/2026", u"12/05/26"},
                                     {u"12/5", u"12/05/26"},
                                     {u"guide dog ", u" guide dog"},
                                     {u"20,250 ", u" 20.250"}})
        EXPECT_EQ(variables::CompareValues(one, other), 0) << WString(one);
}

TEST(Variables, FilesStoreTheInitialValue) {
    Variable variable(u"Score");
    variable.SetInitialValue(u"viele \u20AC");
    variable.SetValue(u"changed");
    BufferFile file;
    variable.WriteToFile(file);
    // Writing leaves the position behind the data, so reading needs the start again.
    file.Seek(0, VeltroFile::FromStart);
    Variable read(u"");
    read.ReadFromFile(file);
    // Takes over the initial value, which shows that "changed" was never stored.
    read.Reset();
    EXPECT_EQ(read.Name(), u"Score");
    EXPECT_EQ(read.GetValue(), u"viele \u20AC");

    BufferFile old;
    // In this version a variable was stored as its name followed by a float, which has to be
    // turned into text.
    old.context.version = 1.1f;
    old.WriteString(u"Speed");
    old.Write(2.5f);
    old.Seek(0, VeltroFile::FromStart);
    read.ReadFromFile(old);
    EXPECT_EQ(read.InitialValue(), u"2.5") << "the initial value has no additional zeros";
}

TEST(Variables, MissingVariablesOfCommandsAreAdded) {
    Program program;
    program.AddCommand(command::Set); // the command names no variable yet
    program.GetCommandPtr(program.AddCommand(command::Add))->Set(CommandField::VariableName, u"Total");
    Command& condition = *program.GetCommandPtr(program.AddCommand(command::DoNothing));
    condition.conditionMode = ConditionMode::If;
    condition.expression = {u"Button1", u"1"};
    Variables none;
    // The default condition kind names an actor, so Button1 must not become a variable. Total
    // alone is added; the command without a name adds nothing.
    none.AddMissingVariables(program); // the condition tests an actor, not a variable
    EXPECT_EQ(none.Count(), BuiltInVariableCount() + 1);
    condition.conditionKind = ConditionKind::Expression;
    // The left side is now a variable, while Paris remains a value to compare with.
    condition.expression = {u"Answer", u"Paris"};
    Variables list;
    list.AddMissingVariables(program);
    // The second call finds both variables in the list and must not add numbered copies.
    list.AddMissingVariables(program);
    EXPECT_EQ(list.Count(), BuiltInVariableCount() + 2);
}

struct DataFile : testing::Test {
    const WString path = MakeTempFileName();
    Variables list;
    // Keeps the reading position between loads, which is why many tests replace it before they
    // read a rewritten file.
    VariableFiles files;
    // Bound before b is added, so the fixture relies on the list not moving its variables when it
    // grows.
    Variable& a = list[list.AddVariable(u"a", true)];
    Variable& b = list[list.AddVariable(u"b", true)];

    ~DataFile() override { DeleteFileForced(path); }
    // Returns the raw bytes, so that tests see quotes, line ends and encoding just as they were
    // written.
    std::string Bytes() const {
        const auto file = OpenFileByName(path, VeltroFile::Reading);
        const std::vector<uint8_t> bytes = file->ReadBlock(file->GetSize());
        return {bytes.begin(), bytes.end()};
    }
    void Write(std::string_view text) const {
        const auto file = OpenFileByName(path, VeltroFile::Writing);
        file->WriteExact(text.data(), text.size());
        file->Close();
    }
};

TEST_F(DataFile, SavesAndLoadsFieldAfterField) {
    for (const uint16_t delimiter : {uint16_t{VariableFiles::LineEnd}, uint16_t{','}}) {
        // Contains the delimiter, quotes and a line break at once. Each of them would split or end
        // the field if it were not quoted.
        a.SetValue(u"one, \"two\"\r\nthree \u20AC");
        b.SetValue(u"");
        // The last argument replaces the file; with false, the next value is appended as the
        // following field.
        EXPECT_TRUE(files.SaveVariable(list, path, u"a", delimiter, true));
        EXPECT_TRUE(files.SaveVariable(list, path, u"b", delimiter, false));
        const WString saved = a.GetValue();
        a.SetValue(u"gone");
        b.SetValue(u"gone");
        EXPECT_TRUE(files.LoadVariable(list, path, u"a", delimiter));
        EXPECT_TRUE(files.LoadVariable(list, path, u"b", delimiter));
        EXPECT_EQ(a.GetValue(), saved);
        EXPECT_EQ(a.InitialValue(), u"") << "the value with which the next viewer begins";
        EXPECT_EQ(b.GetValue(), u"");
    }
    a.SetValue(u"a\"b");
    files.SaveVariable(list, path, u"a", ',', true);
    // A quote within a value is doubled, and the delimiter follows the field even when no other
    // field comes after it.
    EXPECT_EQ(Bytes(), "\"a\"\"b\",");
}

TEST_F(DataFile, HoldsSeveralValuesWithoutADelimiter) {
    // Without a delimiter, the closing quote of one value meets the opening quote of the next and
    // looks like a doubled quote within a value. The empty value and the one with quotes of its
    // own are the hard cases.
    const char16_t* values[] = {u"Ann", u"5", u"", u"\"a\"\"b\"", u"caf\u00E9"};
    for (const char16_t* value : values) {
        a.SetValue(value);
        EXPECT_TRUE(files.SaveVariable(list, path, u"a", VariableFiles::None, false));
    }
    EXPECT_TRUE(Bytes().starts_with("\"Ann\"\"5\"\"\""));
    for (const char16_t* value : values) {
        EXPECT_TRUE(files.LoadVariable(list, path, u"b", VariableFiles::None));
        EXPECT_EQ(b.GetValue(), value);
    }
}

TEST_F(DataFile, ReadsTheRowsOfASpreadsheet) {
    // The byte order mark must not become part of the first cell. The last row ends with a
    // delimiter and so has an empty second cell, which is returned before reading starts over with
    // Name.
    Write("\xEF\xBB\xBFName;Points\r\nAnn;12\r\n\"Bob; \"\"B\"\"\";\r\n");
    for (const char16_t* value : {u"Name", u"Points", u"Ann", u"12", u"Bob; \"B\"", u"", u"Name"}) {
        files.LoadVariable(list, path, u"a", ';');
        EXPECT_EQ(a.GetValue(), value);
    }
}

TEST_F(DataFile, LoadingOnlyRemovesBlanksAroundNumbers) {
    // Blanks go away around an unquoted number such as " 12,50 ", but stay in quoted cells and in
    // texts. The separators of a number are kept as they are: 20,250 is not rewritten.
    for (const auto& [cell, delimiter, loaded] : {std::tuple{"20,250", u';', u"20,250"},
                                                  {"1,3", u';', u"1,3"},
                                                  {" 12,50 ", u';', u"12,50"},
                                                  {"\" 12,50\"", u';', u" 12,50"},
                                                  {" for 2 ", u';', u" for 2 "},
                                                  {"\"12,50\"", u',', u"12,50"}}) {
        Write(std::string("Bike") + static_cast<char>(delimiter) + cell + "\r\n");
        // The last cell of a row must give the same value whether its load names the delimiter or
        // the line end.
        for (const uint16_t last : {uint16_t{delimiter}, VariableFiles::LineEnd}) {
            files = {};
            files.LoadVariable(list, path, u"a", delimiter);
            files.LoadVariable(list, path, u"b", last);
            EXPECT_EQ(b.GetValue(), loaded) << cell;
        }
    }
}

TEST_F(DataFile, SkipsBlankLinesOnlyBetweenRowsOfCells) {
    constexpr uint16_t LineEnd = VariableFiles::LineEnd;
    // Once a row was read in cells, the blank lines after it are skipped. In a list with one entry
    // per line, or when whole rows are read, a blank line is an empty entry. Blank lines at the
    // end of the file are dropped in both cases, and lines of spaces and tabs are blank too. The
    // row ";;" is not: it gives an empty cell and then the rest, ";".
    for (const auto& [text, first, second, expected] :
         {std::tuple{"Ann;12\r\n\r\n\r\nBen;5\r\n\r\n", uint16_t{';'}, LineEnd, u"Ann|12|Ben|5|Ann|12|"},
          {"Name;Points\n\n\"Ann;A\";12\n\n", uint16_t{';'}, uint16_t{';'},
           u"Name|Points|Ann;A|12|Name|Points|"},
          {"Ann;\n\n;5\n", uint16_t{';'}, uint16_t{';'}, u"Ann|||5|Ann||"},
          {"tree\n\nlake\n", uint16_t{';'}, uint16_t{';'}, u"tree||lake|tree||lake|"},
          {"tree\n\nlake\n\n", LineEnd, LineEnd, u"tree||lake|tree||lake|"},
          {"Ann;12\n\nBen;5\n", LineEnd, LineEnd, u"Ann;12||Ben;5|Ann;12||Ben;5|"},
          {"Ann;12\n \t\n;;\n \n", uint16_t{';'}, LineEnd, u"Ann|12||;|Ann|12|"},
          {"tree\n \t\nlake\n  \n", LineEnd, LineEnd, u"tree||lake|tree||lake|"}}) {
        Write(text);
        files = {};
        WString cells;
        // Six loads reach beyond the last field of most texts, so the restart at the first field
        // is checked as well.
        for (int row = 0; row < 3; ++row) {
            for (const uint16_t delimiter : {first, second}) {
                files.LoadVariable(list, path, u"a", delimiter);
                cells << a.GetValue() << u"|";
            }
        }
        EXPECT_EQ(cells, expected) << text;
    }
}

TEST_F(DataFile, ReadsWholeRowsOfATableInEachEncoding) {
    const WString table =
        u"\uFEFF\u00EAtre\tto be\r\n\"un, une\"\ta\r\n\u043C\u0430\u043C\u0430\t\"mum, \"\"ma\"\"\"";
    std::string littleEndian, bigEndian;
    // Splits each code unit by hand, so the bytes do not depend on the code under test. The mark
    // at the start of the table is split too and shows the reader the byte order.
    for (const char16_t unit : table.Utf16Text()) {
        const char low = static_cast<char>(unit & 0xFF), high = static_cast<char>(unit >> 8);
        littleEndian += {low, high};
        bigEndian += {high, low};
    }
    for (const std::string& bytes : {table.ToUtf8(), littleEndian, bigEndian}) {
        Write(bytes);
        files = {};
        for (const char16_t* row :
             {u"\u00EAtre\tto be", u"un, une\ta", u"\u043C\u0430\u043C\u0430\tmum, \"ma\""}) {
            files.LoadVariable(list, path, u"a", VariableFiles::LineEnd);
            EXPECT_EQ(a.GetValue(), row);
        }
        // Cyrillic letters would come back wrong if they were appended in an encoding other than
        // that of the existing rows.
        a.SetValue(u"\u043D\u0435\u0442");
        EXPECT_TRUE(files.SaveVariable(list, path, u"a", VariableFiles::LineEnd, false));
        // The fourth load gets the appended row, which shows that saving sets the reading position
        // back to the first one.
        for (int row = 0; row < 4; ++row) files.LoadVariable(list, path, u"b", VariableFiles::LineEnd);
        EXPECT_EQ(b.GetValue(), a.GetValue()) << "the value has the encoding of the file";
    }
}

TEST_F(DataFile, ReadsWholeRowsWhateverIsQuotedInThem) {
    // A whole row separated by commas or semicolons keeps its quotes, and quoted line breaks
    // belong to it. A quote that is never closed, as in Ann,"B, must not swallow the rows that
    // follow.
    for (const char16_t* row :
         {u"Ost,West", u"\"Nordstadt, II\",S\u00FCd", u"S\u00FCd;\"Nord; \"\"II\"\"\";5",
          u"\"a\nb\",\"c\r\n\td\",,\"\"", u"5\",6\"", u"Ann,\"B", u"\"\",\"\"\"\"", u"\"Ann\":\"12\"",
          u"\"Ann\" \"12\""}) {
        // The row stands first and last, the second time without a line end. Between them are a
        // row with a single quoted cell and one separated by a tab, which both lose their quotes.
        Write((row + WString(u"\r\n\"one; value\"\r\n\"a, b\"\tc,d\r\n") + row).ToUtf8());
        files = {};
        for (const char16_t* expected : {row, u"one; value", u"a, b\tc,d", row}) {
            files.LoadVariable(list, path, u"a", VariableFiles::LineEnd);
            EXPECT_EQ(a.GetValue(), expected);
        }
    }
}

TEST_F(DataFile, AppendsToFilesWrittenByHand) {
    // Has no line end, so one must be added before the new value. After the value saved with a
    // line end, the next one needs no further break.
    Write("Ann");
    a.SetValue(u"Bob");
    files.SaveVariable(list, path, u"a", VariableFiles::LineEnd, false);
    files.SaveVariable(list, path, u"a", ',', false);
    EXPECT_EQ(Bytes(), "Ann\r\n\"Bob\"\r\n\"Bob\",");
    for (const std::string table : {"Name;Points\nAnn;12", "Ann;12 (late)", "Ann;\"1,5\""}) {
        Write(table);
        // Collected values are written together and so form one row, which begins on a new line
        // below the unfinished one.
        files.CollectVariableForSaving(list, path, u"a", ';', false);
        files.CollectVariableForSaving(list, path, u"a", VariableFiles::LineEnd, false);
        EXPECT_TRUE(files.WriteCollectedVariables());
        EXPECT_EQ(Bytes(), table + "\r\n\"Bob\";\"Bob\"\r\n");
    }
    // A separator at the end means that the row is still open, so the value goes behind it without
    // a line break.
    for (const std::string name : {"\"Ann\"=", "\"Ann\";", "\"Ann\"\t"}) { // the last cell is missing
        Write(name);
        files.SaveVariable(list, path, u"a", VariableFiles::LineEnd, false);
        EXPECT_EQ(Bytes(), name + "\"Bob\"\r\n");
    }
    for (const char* emptyTable : {"\xEF\xBB\xBF", "\xFF\xFE", "\xFE\xFF"}) {
        Write(emptyTable);
        // Forgets what was read from the previous file, as its text and encoding were replaced
        // behind the back of this object.
        files = {};
        files.SaveVariable(list, path, u"a", VariableFiles::LineEnd, false);
        files.LoadVariable(list, path, u"b", VariableFiles::LineEnd);
        EXPECT_EQ(b.GetValue(), u"Bob") << "an empty table gets its first entry";
    }
    // One byte of a two-byte character remains at the end. The new value must still be readable
    // and begin a row of its own, which the second load returns.
    Write("\xFF\xFE"
          "A"); // the last character is incomplete
    files = {};
    files.SaveVariable(list, path, u"a", VariableFiles::LineEnd, false);
    for (int row = 0; row < 2; ++row) files.LoadVariable(list, path, u"b", VariableFiles::LineEnd);
    EXPECT_EQ(b.GetValue(), u"Bob");
}

TEST_F(DataFile, IsReadFromItsStartAgainAfterItsLastField) {
    Write("\"40\"\r\n\"30\"\r\n");
    for (const char16_t* value : {u"40", u"30", u"40"}) {
        files.LoadVariable(list, path, u"a", VariableFiles::LineEnd);
        EXPECT_EQ(a.GetValue(), value);
    }
    // The file does not exist, but the attempt is enough to give up the position; otherwise the
    // next load would return 30.
    files.LoadVariable(list, path + u".none", u"a", VariableFiles::LineEnd);
    files.LoadVariable(list, path, u"a", VariableFiles::LineEnd);
    EXPECT_EQ(a.GetValue(), u"40") << "loading another file restarts this one";
}

TEST_F(DataFile, AnIncompleteFileIsNotLoaded) {
    // The link is created under the same name, which must therefore be free.
    DeleteFileForced(path);
    // Use a file that is shorter than its reported size, like a file that another program is just writing.
    std::filesystem::create_symlink("/sys/kernel/mm/transparent_hugepage/enabled", NativePath(path));
    // A failed load must leave the variable untouched instead of emptying it.
    a.SetValue(u"kept");
    EXPECT_FALSE(files.LoadVariable(list, path, u"a", VariableFiles::LineEnd));
    EXPECT_EQ(a.GetValue(), u"kept");
}

TEST_F(DataFile, OnlyTheProgramThatLoadedTheLastFieldGetsTheEnd) {
    Write("\"40\"\r\n\"30\"\r\n");
    const Program reader, other;
    // Passes the program along, since the end of the file is reported to the program that loaded
    // the last field.
    const auto load = [&](const Program& program) {
        files.LoadVariable(list, path, u"a", VariableFiles::LineEnd, &program);
        return a.GetValue();
    };
    // The empty value after 30 marks the end once, and then reading begins again. This leaves the
    // position behind the last field for the next load.
    for (const char16_t* value : {u"40", u"30", u"", u"40", u"30"}) EXPECT_EQ(load(reader), value);
    // This program did not read up to the end and gets the first field without an empty value
    // before it. The reader then continues with 30, as both share one position.
    EXPECT_EQ(load(other), u"40");
    EXPECT_EQ(load(reader), u"30");
    files.OnProgramStart(reader);
    EXPECT_EQ(load(reader), u"40") << "a new run of the program does not get the end";
}

TEST_F(DataFile, AListEndsForProgramsThatTestForItsEnd) {
    struct Case {
        CommandCode asks;
        uint32_t op;
        const char16_t* compared;
        const char* file;
        std::vector<const char16_t*> loaded;
    };
    // The end is reported even to a new run if the program leaves or restarts a scene or path
    // depending on an empty value. A comparison with 1, or a condition on a Set command, does not
    // ask for the end, so reading starts over at once. With a loop that runs while the value is
    // not empty, an empty first row is passed over, or the loop would stop before 40.
    for (const Case& each :
         {Case{command::RestartScene,
               Expression::NotEqual,
               u"",
               "40\r\n30\r\n\r\n",
               {u"40", u"30", u"", u"40"}},
          Case{command::RestartScene, Expression::NotEqual, u"1", "40\r\n30\r\n\r\n", {u"40", u"30", u"40"}},
          Case{command::RestartPath, Expression::NotEqual, u"", "40\r\n", {u"40", u"", u"40"}},
          Case{command::NextScene, Expression::Equal, u"", "40\r\n30\r\n", {u"40", u"30", u"", u"40"}},
          Case{command::Set, Expression::Equal, u"", "40\r\n", {u"40", u"40", u"40"}},
          // The author has started the list anew by saving an empty value.
          Case{command::RestartScene,
               Expression::NotEqual,
               u"",
               "\"\"\r\n40\r\n30\r\n",
               {u"40", u"30", u"", u"40"}},
          Case{command::RestartScene, Expression::NotEqual, u"", "\"\"\r\n", {u"", u""}},
          Case{command::JumpToScene, Expression::Equal, u"", "\"\"\r\n40\r\n30\r\n", {u"", u"40", u"30"}}}) {
        Write(each.file);
        files = {};
        Program reader;
        reader.AddCommand(command::Load);
        Command& asking = *reader.GetCommandPtr(reader.AddCommand(each.asks));
        asking.conditionMode = ConditionMode::If;
        asking.conditionKind = ConditionKind::Expression;
        asking.expression = {u"a", each.compared, each.op};
        for (const char16_t* value : each.loaded) {
            // Each load belongs to a new run, which would normally cancel the end that is due.
            files.OnProgramStart(reader);
            files.LoadVariable(list, path, u"a", VariableFiles::LineEnd, &reader);
            EXPECT_EQ(a.GetValue(), value) << each.file;
        }
    }
}

TEST_F(DataFile, ATableEndsForProgramsThatTestAnyOfItsCells) {
    constexpr CommandCode Restart = command::RestartScene, Hide = command::Hide;
    constexpr char None[] = "", Emptied[] = "\"\"\r\n", // starts the list anew
        Nameless[] = "\"\"\r\n\"20\"\r\n";
    // The end also counts when the condition tests b, the second cell, provided that both Load
    // commands name the same file. Hiding something does not ask for the end. In the last case the
    // first pass reads the empty row into a and 20 into b; since b is filled, that row must not be
    // skipped.
    for (const auto& [start, file, asks, asked, expected] :
         {std::tuple{None, u"list", Restart, u"a", u"Ann40,Bob30,,Ann40,"},
          {None, u"list", Restart, u"b", u"Ann40,Bob30,,Ann40,"},
          {None, u"list", Hide, u"b", u"Ann40,Bob30,Ann40,Bob30,"},
          {None, u"other", Restart, u"b", u"Ann40,Bob30,Ann40,Bob30,"},
          {Emptied, u"list", Restart, u"a", u"Ann40,Bob30,,Ann40,"},
          {Emptied, u"list", Restart, u"b", u"Ann40,Bob30,,Ann40,"},
          {Nameless, u"list", Restart, u"b", u"20,Ann40,Bob30,,"}}) {
        Write(start + std::string("\"Ann\";\"40\"\r\n\"Bob\";\"30\"\r\n"));
        files = {};
        Program reader;
        reader.GetCommandPtr(reader.AddCommand(command::Load))->Set(CommandField::VariableName, u"a");
        reader.GetCommandPtr(0)->Set(CommandField::FileName, u"list");
        reader.GetCommandPtr(reader.AddCommand(command::Load))->Set(CommandField::VariableName, u"b");
        // Only the names in the commands differ here. The loads below read the same path either
        // way, so the result shows what is concluded from the program.
        reader.GetCommandPtr(1)->Set(CommandField::FileName, file);
        Command& asking = *reader.GetCommandPtr(reader.AddCommand(asks));
        asking.conditionMode = ConditionMode::If;
        asking.conditionKind = ConditionKind::Expression;
        asking.expression = {asked, u"", asks == Hide ? Expression::Equal : Expression::NotEqual};
        WString shown;
        for (int64_t pass = 1; pass <= 4; ++pass) {
            files.OnProgramStart(reader);
            files.LoadVariable(list, path, u"a", ';', &reader, pass);
            files.LoadVariable(list, path, u"b", VariableFiles::LineEnd, &reader, pass);
            // At the end both cells are empty, so this pass adds nothing but its comma.
            shown << a.GetValue() << b.GetValue() << u",";
        }
        EXPECT_EQ(shown, expected);
    }
}

TEST_F(DataFile, ACommaAtTheEndOfARowDoesNotRestartTheFile) {
    // The comma is part of the quoted text, although it stands right before the closing quote and
    // the line end. The slash separates no cells, so the row keeps its quotes.
    Write("\"Guests\"\r\n\"Ann\"/\"Pizza,\"\r\n");
    for (const char16_t* row : {u"Guests", u"\"Ann\"/\"Pizza,\"", u"Guests"}) {
        EXPECT_TRUE(files.LoadVariable(list, path, u"a", VariableFiles::LineEnd));
        EXPECT_EQ(a.GetValue(), row);
    }
}

TEST_F(DataFile, LoadsInOnePassGetSuccessiveLines) {
    const Program texts[4];
    // Within one pass the list does not start over: the third and fourth programs get empty
    // values. The next pass begins with 40 again. A list with one value is an exception and gives
    // it to each program.
    for (const auto& [lines, expected] :
         {std::pair{"40\n30", u"40,30,,,"}, {"40", u"40,40,40,40,"}}) { // a single value is repeated
        Write(lines);
        files = {};
        for (const int64_t pass : {1, 2}) {
            WString shown;
            for (const Program& text : texts) {
                files.LoadVariable(list, path, u"a", VariableFiles::LineEnd, &text, pass);
                shown << a.GetValue() << u",";
            }
            EXPECT_EQ(shown, expected);
        }
    }
}

/// A scene shows three entries at a time until the end of the list. When it is opened again, it starts with
/// the first entry.
TEST_F(DataFile, AListReadInPagesRestartsWithItsFirstEntry) {
    Program page;
    for (int load = 0; load < 3; ++load) page.AddCommand(command::Load);
    Command& leave = *page.GetCommandPtr(page.AddCommand(command::NextScene));
    leave.conditionMode = ConditionMode::If;
    leave.conditionKind = ConditionKind::Expression;
    leave.expression = {u"a", u"", Expression::Equal};
    // Four entries fill the second page with 4 and two empty values, which reveal the end, so the
    // third pass starts with 1. Six entries fill two pages exactly, so a third page of empty
    // values is needed before the fourth pass starts anew.
    for (const auto& [entries, expected] :
         {std::pair{"1\n2\n3\n4", u"1,2,3,4,,,1,2,3,4,,,"}, {"1\n2\n3\n4\n5\n6", u"1,2,3,4,5,6,,,,1,2,3,"}}) {
        Write(entries);
        files = {};
        WString shown;
        for (int64_t pass = 1; pass <= 4; ++pass) {
            files.OnProgramStart(page);
            for (int load = 0; load < 3; ++load) {
                files.LoadVariable(list, path, u"a", VariableFiles::LineEnd, &page, pass);
                shown << a.GetValue() << u",";
            }
        }
        EXPECT_EQ(shown, expected);
    }
}

TEST_F(DataFile, UnwritableValuesAreSavedLater) {
    // The folder does not exist yet, so saving into it fails until the test creates it.
    const WString folder = path + u".folder\\";
    const auto save = [&](const char16_t* value, const WString& file, bool overwrite = false) {
        a.SetValue(value);
        return files.SaveVariable(list, file, u"a", VariableFiles::LineEnd, overwrite);
    };
    const auto read = [](const WString& name) {
        const auto file = OpenFileByName(name, VeltroFile::Reading);
        const std::vector<uint8_t> bytes = file ? file->ReadBlock(file->GetSize()) : std::vector<uint8_t>();
        return std::string(bytes.begin(), bytes.end());
    };
    // Appended values are all kept and later written in their order; of overwriting values, the
    // last one is enough.
    for (const char16_t* guest : {u"Ann", u"Bob"}) EXPECT_FALSE(save(guest, folder + u"guests"));
    for (const char16_t* score : {u"5", u"7"}) EXPECT_FALSE(save(score, folder + u"score", true));
    // Differs from the delayed 7, so the load cannot pass by leaving the variable alone.
    a.SetValue(u"6");
    EXPECT_TRUE(files.LoadVariable(list, folder + u"score", u"a", VariableFiles::LineEnd));
    EXPECT_EQ(a.GetValue(), u"7") << "loading returns the last value, even if it was not written yet";
    CreateFolderPath(folder);
    // The older guests must come first: Ann and Bob are written before Cleo is appended.
    EXPECT_TRUE(save(u"Cleo", folder + u"guests"));
    EXPECT_EQ(read(folder + u"guests"), "\"Ann\"\r\n\"Bob\"\r\n\"Cleo\"\r\n");
    EXPECT_EQ(read(folder + u"score"), "\"7\"\r\n") << "a successful write also writes older values";

    DeleteFolderTree(folder);
    EXPECT_FALSE(save(u"Dora", folder + u"guests"));
    CreateFolderPath(folder);
    // Without a callback, a flush tries the original files again; no further save is needed.
    DelayedWrites::Get().FlushDelayedWrites();
    EXPECT_EQ(read(folder + u"guests"), "\"Dora\"\r\n");
    DeleteFolderTree(folder);

    EXPECT_FALSE(save(u"Emil", folder + u"guests"));
    EXPECT_FALSE(save(u"9", folder + u"score", true));
    Write("\"before\"\r\n");
    std::vector<WString> asked;
    // For a file that cannot be written, the callback returns the file to try next: the same one
    // for another attempt or a different one to write there instead.
    DelayedWrites::Get().FlushDelayedWrites([&](const WString& file, const std::string& reason) {
        EXPECT_EQ(reason, "No such file or directory");
        asked.push_back(file);
        // The first answer for each file repeats its name and fails again; the second names the
        // existing file. So each file is asked for twice.
        return asked.size() % 2 != 0 ? file : path;
    });
    const WString guests = folder + u"guests", score = folder + u"score";
    EXPECT_EQ(asked, (std::vector{guests, guests, score, score}));
    // The 9 was saved to overwrite, but in a file that was chosen as a replacement it must not
    // erase "before".
    EXPECT_EQ(Bytes(), "\"before\"\r\n\"Emil\"\r\n\"9\"\r\n")
        << "values are appended to the file chosen by the user";
    // Fails if a value is still waiting after it was written to the other file.
    DelayedWrites::Get().FlushDelayedWrites([](const WString&, const std::string&) -> WString {
        ADD_FAILURE() << "all values were already written";
        return {};
    });
}

TEST_F(DataFile, OneMessageNamesAllUnwritableFiles) {
    const WString folder = path + u".folder\\";
    for (const char16_t* name : {u"points", u"names"})
        files.CollectVariableForSaving(list, folder + name, u"a", VariableFiles::LineEnd, false);
    // This file can be written, but the result is still false because the two others failed.
    files.CollectVariableForSaving(list, path, u"a", VariableFiles::LineEnd, false);
    EXPECT_FALSE(files.WriteCollectedVariables());
    // No PlayState is created in this test, so the message is found in the one that is current by
    // default.
    const std::string told = PlayState::Current().pendingScriptError.ToUtf8();
    EXPECT_NE(told.find("points'\nNo such file"), told.npos);
    EXPECT_NE(told.find("names'\nNo such file"), told.npos);
    // Lets the two waiting values be written, so that they do not reach the flushes of later
    // tests.
    CreateFolderPath(folder);
    DelayedWrites::Get().FlushDelayedWrites();
    DeleteFolderTree(folder);
}

TEST_F(DataFile, DelayedValuesDoNotReplaceNewerOnes) {
    const auto save = [&](const char16_t* value, bool overwrite) {
        a.SetValue(value);
        return files.SaveVariable(list, path, u"a", VariableFiles::LineEnd, overwrite);
    };
    for (const bool isReadFirst : {false, true}) {
        Write("10");
        {
            // While the room exists, saving returns false and the value is delayed.
            const fixture::Room room(2);
            EXPECT_FALSE(save(u"50", true));
        }
        // The file still contains 10, but nobody has changed it since the save, so the delayed
        // value counts as the current one.
        EXPECT_TRUE(files.LoadVariable(list, path, u"b", VariableFiles::LineEnd));
        EXPECT_EQ(b.GetValue(), u"50") << "no other player has saved a value";
        Write("80\n");
        // The newer 80 must win whether or not it was loaded before the flush, which has to notice
        // the change by itself.
        if (isReadFirst) {
            EXPECT_TRUE(files.LoadVariable(list, path, u"b", VariableFiles::LineEnd));
            EXPECT_EQ(b.GetValue(), u"80");
        }
        DelayedWrites::Get().FlushDelayedWrites();
        EXPECT_EQ(Bytes(), "80\n");
    }
    {
        const fixture::Room room(2);
        EXPECT_FALSE(save(u"50", true));
    }
    Write("90\n");
    // Saving also settles the delayed 50. It would replace the newer 90 and is dropped, while the
    // new value is appended as usual.
    EXPECT_TRUE(save(u"7", false));
    EXPECT_EQ(Bytes(), "90\n\"7\"\r\n");
}

TEST_F(DataFile, ACounterWithoutItsDiskDoesNotReplaceNewerValues) {
    const WString folder = path + u".folder", out = path + u".out";
    VariableFiles::File file(folder + u"\\count");
    // Renaming the folder takes the file away and brings it back unchanged, like a disk that is
    // removed and inserted.
    const auto move = [](const WString& from, const WString& to) {
        std::filesystem::rename(NativePath(from), NativePath(to));
    };
    const auto vote = [&] {
        a.SetValue(u"0"); // as after a restart of the presentation
        // The result is ignored: if nothing can be loaded, the vote counts from 0.
        files.LoadVariable(list, file, u"a", VariableFiles::LineEnd);
        a.SetValue(WString(a.GetValue().ToInt() + 1));
        return files.SaveVariable(list, file, u"a", VariableFiles::LineEnd, true);
    };
    for (const bool isKnown : {false, true}) {
        for (const bool othersVote : {false, true}) {
            CreateFolderPath(folder);
            std::ofstream(NativePath(file.path)) << "3";
            EXPECT_TRUE(!isKnown || vote());
            move(folder, out);
            file.isAway = true;
            // Both votes are cast, since the first returns false and the second is then evaluated.
            EXPECT_FALSE(vote() || vote());
            if (othersVote) std::ofstream(NativePath(out + u"\\count")) << "8";
            move(out, folder);
            file.isAway = false;
            EXPECT_TRUE(vote());
            EXPECT_TRUE(files.LoadVariable(list, file, u"a", VariableFiles::LineEnd));
            // If others voted, their 8 wins and one vote makes 9. If the counter was read before,
            // 3 became 4, two votes followed while the file was away, and the last one makes 7. If
            // it was never read, the two votes were counted from 0 and are dropped, which leaves 3
            // + 1 = 4.
            EXPECT_EQ(a.GetValue(), othersVote ? u"9" : isKnown ? u"7" : u"4");
            DeleteFolderTree(folder);
        }
    }
}

/// A file in a folder that is writable but cannot be read at the moment.
struct UnreadableFile : TempFolder {
    Variables list;
    VariableFiles files;
    Variable& a = list[list.AddVariable(u"a", true)];
    Variable& b = list[list.AddVariable(u"b", true)];
    const fixture::OtherUser somebody{native};

    bool Save(const char16_t* value, const VariableFiles::File& file, bool overwrite) {
        a.SetValue(value);
        return files.SaveVariable(list, file, u"a", VariableFiles::LineEnd, overwrite);
    }
    bool Load(const VariableFiles::File& file, const char16_t* variable, int64_t pass = 0) {
        return files.LoadVariable(list, file, variable, VariableFiles::LineEnd, nullptr, pass);
    }
    void SetRights(const char* file, mode_t rights) const {
        // A failed assertion leaves just this method, and the test that called it goes on.
        ASSERT_TRUE(somebody.IsReady());
        ASSERT_EQ(chmod((native + "/" + file).c_str(), rights), 0);
    }
};

TEST_F(UnreadableFile, ACounterIsNotOverwrittenWhileItCannotBeRead) {
    // The two files differ in their paths, but their names are the same apart from letter case.
    // That is enough to treat a value for one as the counter of the other.
    const VariableFiles::File counter(folder + u"count", u"Count"),
        elsewhere(folder + u"elsewhere", u"count");
    EXPECT_TRUE(Save(u"12345", counter, true) && Save(u"second", counter, false));
    constexpr int64_t Pass = 7;
    // Writable but not readable: a save would succeed here and replace 12345 by a count that began
    // anew.
    SetRights("count", 0200);
    EXPECT_FALSE(Load(counter, u"a", Pass));
    SetRights("count", 0600);
    // The file can be read again, but in the same pass the load still fails. Otherwise b would get
    // 12345, which was meant for a.
    EXPECT_FALSE(Load(counter, u"b", Pass));
    EXPECT_EQ(b.GetValue(), u"") << "the second load must not get the field of the first one";
    for (const VariableFiles::File& file : {counter, elsewhere}) {
        EXPECT_FALSE(Save(u"1", file, true));
        EXPECT_TRUE(PlayState::Current().pendingScriptError.StartsWith(u"Can not save"));
    }
    DelayedWrites::Get().FlushDelayedWrites();
    EXPECT_TRUE(IsNameFree(elsewhere.path)) << "the value is not saved later either";
    // A new pass lifts the block: the load starts with the first field, and saving is allowed
    // again.
    EXPECT_TRUE(Load(counter, u"a", Pass + 1));
    EXPECT_EQ(a.GetValue(), u"12345");
    EXPECT_TRUE(Save(u"12346", counter, true));
}

TEST_F(UnreadableFile, LoadingAPipeDoesNotBlock) {
    // Opening a pipe for reading normally waits until another process opens it for writing, which
    // does not happen here.
    ASSERT_EQ(mkfifo((native + "/pipe").c_str(), 0600), 0);
    EXPECT_FALSE(Load(folder + u"pipe", u"a"));
}

TEST_F(UnreadableFile, ANewFileBeginsWithTheRowsOfTheOldOne) {
    ASSERT_TRUE(Save(u"Ann", folder + u"old", false));
    VariableFiles::File guests(folder + u"guests");
    // When guests is created, the rows of this file are copied to its start.
    guests.origin = folder + u"old";
    SetRights("old", 0200);
    EXPECT_FALSE(Save(u"Bob", guests, false));
    EXPECT_TRUE(IsNameFree(guests.path)) << "a new file without the old rows must not be created";
    SetRights("old", 0600);
    // The old rows can be read now, so the file is created with Ann followed by the delayed Bob.
    // The next save must not copy the old rows again.
    DelayedWrites::Get().FlushDelayedWrites();
    EXPECT_TRUE(Save(u"Cleo", guests, false));
    EXPECT_EQ(Read("guests"), "\"Ann\"\r\n\"Bob\"\r\n\"Cleo\"\r\n");
}

TEST_F(DataFile, LoadsWhatOtherProgramsWrote) {
    // The single byte E9 is not valid UTF-8 and is read as a Western European character. Text
    // behind a closing quote is ignored, and the last field needs no line end.
    Write("12\n\"caf\xE9\"\r\n\"x\" rest\n\"last\"");
    const char16_t* expected[] = {u"12", u"caf\u00E9", u"x", u"last", u"12"};
    for (const char16_t* value : expected) {
        EXPECT_TRUE(files.LoadVariable(list, path, u"a", VariableFiles::LineEnd));
        EXPECT_EQ(a.GetValue(), value);
    }
    EXPECT_FALSE(files.LoadVariable(list, path, u"missing", ','));
    EXPECT_FALSE(files.LoadVariable(list, path + u".gone", u"a", ','));
    // The path is a file, so no folder can exist below it.
    EXPECT_FALSE(files.SaveVariable(list, path + u"\\below\\a file", u"a", ',', true));
    EXPECT_FALSE(files.SaveVariable(list, path + u".gone\\scores.txt", u"a", ',', true));
    // Belongs to the save just before, whose folder is missing.
    EXPECT_TRUE(PlayState::Current().pendingScriptError.EndsWith(u"No such file or directory"));
}

} // namespace
