#include "platform/ScriptEngine.h"

#include <gtest/gtest.h>

using ambrel::platform::ScriptEngine;
using ambrel::platform::ScriptResult;
using Kind = ScriptResult::Kind;

namespace {

struct NumberCase {
    const char16_t* source;
    Kind kind;
    double number;
};

TEST(ScriptEngine, TellsWholeNumbersFromFractions) {
    ScriptEngine engine;
    for (const NumberCase& c : {NumberCase{u"1+2", Kind::Integer, 3},
                                {u"2.5*2", Kind::Integer, 5},
                                {u"1/4", Kind::Double, 0.25},
                                {u"1e3", Kind::Integer, 1000},
                                {u".5+.75", Kind::Double, 1.25},
                                {u"Math.max(1, 2)", Kind::Integer, 2},
                                {u"4294967296", Kind::Integer, 4294967296.0},
                                {u"1 == 1", Kind::Boolean, 1},
                                {u"undefined", Kind::Empty, 0},
                                {u"null", Kind::Other, 0},
                                {u"({})", Kind::Other, 0}}) {
        const ScriptResult result = engine.Evaluate(c.source);
        EXPECT_EQ(result.kind, c.kind)
            << std::string(c.source, c.source + std::char_traits<char16_t>::length(c.source));
        EXPECT_EQ(result.number, c.number);
    }
}

TEST(ScriptEngine, KeepsSixteenBitTextUnitByUnit) {
    ScriptEngine engine;
    const std::u16string text = u"\u00E9\u20AC\U0001F600\xD800";
    const ScriptResult result = engine.Evaluate(u"var t = \"" + text + u"\"; t");
    EXPECT_EQ(result.text, text);
    EXPECT_EQ(engine.Evaluate(u"t.length").number, 5);
    EXPECT_EQ(engine.Evaluate(u"t.charCodeAt(2)").number, 0xD83D);
    EXPECT_EQ(engine.Evaluate(u"String.fromCharCode(0, 65)").text, std::u16string(u"\0A", 2));
}

TEST(ScriptEngine, AnErrorNamesItsPlaceAndEndsNothingElse) {
    ScriptEngine engine;
    EXPECT_EQ(engine.Evaluate(u"var kept = 7; function broken(x) {\n return x.y.z; }", u"first", 10).kind,
              Kind::Empty);

    const ScriptResult syntax = engine.Evaluate(u"1 +* 2", u"second", 3);
    EXPECT_EQ(syntax.kind, Kind::Error);
    EXPECT_EQ(syntax.line, 3);
    EXPECT_EQ(syntax.text.find(u"line"), syntax.text.npos);
    EXPECT_EQ(syntax.script, u"second");

    const ScriptResult later = engine.Evaluate(u"broken({})", u"second", 4);
    EXPECT_EQ(later.kind, Kind::Error);
    EXPECT_EQ(later.script, u"first") << "the error must name the script that contains the function";
    EXPECT_EQ(later.line, 11);

    const ScriptResult thrown = engine.Evaluate(u"throw 'enough'");
    EXPECT_EQ(thrown.text, u"enough");
    EXPECT_EQ(thrown.line, -1);
    EXPECT_EQ(engine.Evaluate(u"throw {toString: function () { throw 1; }}").kind, Kind::Error);
    EXPECT_EQ(engine.Evaluate(u"function deep() { deep(); } deep()").kind, Kind::Error);

    EXPECT_EQ(engine.Evaluate(u"kept").number, 7);
}

TEST(ScriptEngine, ReadsDatesAsPeopleWriteThem) {
    ScriptEngine engine;
    for (const char16_t* same :
         {u"'December 31, 2002 10:00:00', 2002, 11, 31, 10", u"'12/31/2002', 2002, 11, 31",
          u"'12/31/02', 2002, 11, 31", u"'1/2/49 7:05', 2049, 0, 2, 7, 5", u"'7/4/50', 1950, 6, 4",
          u"' 31 Dec 2002 ', 2002, 11, 31"}) {
        const std::u16string source = same;
        EXPECT_EQ(engine
                      .Evaluate(u"function check(text, y, m, d, h, min) {"
                                u"  return new Date(text) - new Date(y, m, d, h || 0, min || 0) }"
                                u"check(" +
                                source + u")")
                      .number,
                  0)
            << std::string(source.begin(), source.end());
    }
    for (const char16_t* none : {u"31/12/2002", u"12/31", u"Smarch 13, 2002", u"12/31/2002 soon", u""})
        EXPECT_EQ(engine.Evaluate(u"isNaN(new Date('" + std::u16string(none) + u"'))").number, 1)
            << std::string(none, none + std::char_traits<char16_t>::length(none));
}

TEST(ScriptEngine, EndlessScriptsAreStopped) {
    ScriptEngine engine;
    engine.timeLimit = std::chrono::milliseconds(20);
    for (const char16_t* endless : {
             u"while (true);",
             u"if (n) /\"/.test('q'); for (;;) {}",
             u"do { n++ } while (n)",
             u"eval('while (true) {}')",
             u"new Function('for (;;) {}')()",
             u"while (1) try { while (1); } catch (e) {}",
             u"for (;;) try { eval('(') } catch (e) {}",
             u"try { for (;;); } finally { for (;;); }",
             u"function f(n) { 'use strict'\n if (n) { f(n - 1); f(n - 1) } } f(99)",
             u"var o = { get more() { return this.more + this.more } }; function g(n) { if (n) try { o.more "
             u"} "
             u"catch (e) { g(n - 1); g(n - 1) } } g(99)",
             u"'' + { toString: function () { for (;;); } }",
             u"throw { toString: function () { for (;;); } }",
             u"JSON.stringify({ toJSON: function () { for (;;); } })",
             u"JSON.parse('[1]', function () { for (;;); })",
             u"'a'.replace(/a/, function () { for (;;); })",
             // Functions of the script engine that run for a long time without executing a statement.
             u"try { new Array(1e9).join('x') } catch (e) {}",
             u"new Array(1e9).sort()",
             u"/^(a+)+$/.test(new Array(99).join('a') + 'b')",
             u"for (var i = 0, a = []; i < 1e5; i++) a[i] = 'x' + i * 7 % 1e5; for (;;) a.sort(Math.max)",
             u"var part = new Array(1e6).join('a'); part.indexOf(new Array(5e5).join('a') + 'b')",
             u"var part = new Array(1e6).join('a'); part.split(new Array(5e5).join('a') + 'b')",
         }) {
        const std::u16string source = endless;
        const ScriptResult result = engine.Evaluate(u"n = 1;\n" + source, u"turns");
        EXPECT_EQ(result.kind, Kind::Error) << std::string(source.begin(), source.end());
        EXPECT_TRUE(result.endless) << std::string(source.begin(), source.end())
                                    << std::string(result.text.begin(), result.text.end());
    }
    EXPECT_EQ(engine.Evaluate(u"n + 1").number, 2) << "other scripts must still run";
}

TEST(ScriptEngine, StoppedScriptsReportTheirPosition) {
    ScriptEngine engine;
    engine.timeLimit = std::chrono::milliseconds(20);
    const ScriptResult result = engine.Evaluate(u"\nwhile (true) n = 1;", u"turns", 4);
    EXPECT_EQ(result.script, u"turns");
    EXPECT_EQ(result.line, 5);
}

TEST(ScriptEngine, TheStatementsOfARunShareTheirTime) {
    ScriptEngine engine;
    engine.timeLimit = std::chrono::milliseconds(50);
    engine.BeginSharedTimeLimit();
    int statements = 0;
    while (statements < 10000 && !engine.Evaluate(u"for (var i = 0; i < 20000; i++);").endless) ++statements;
    EXPECT_LT(statements, 10000);
    engine.EndSharedTimeLimit();
    EXPECT_EQ(engine.Evaluate(u"6 * 7").number, 42);
}

TEST(ScriptEngine, EqualStatementsReportTheirOwnPlace) {
    ScriptEngine engine;
    for (const int line : {3, 7, 3}) {
        for (const char16_t* script : {u"first", u"second"}) {
            const ScriptResult result = engine.Evaluate(u"no.thing", script, line);
            EXPECT_EQ(result.script, script);
            EXPECT_EQ(result.line, line);
        }
    }
}

TEST(ScriptEngine, AScriptCannotTakeAllMemory) {
    ScriptEngine engine;
    const ScriptResult result =
        engine.Evaluate(u"var all = [], part = 'part'; while (part.length < 8e6) part += part;"
                        u"while (true) all.push(part + all.length)");
    EXPECT_EQ(result.text, u"This script used too much memory and was stopped.");
    EXPECT_EQ(engine.Evaluate(u"part += 1; part.length > 8e6").number, 1) << "other scripts must still run";
}

TEST(ScriptEngine, LongStatementsDoNotTakeMemoryFromLaterOnes) {
    ScriptEngine engine;
    engine.memoryLimit = size_t{4} << 20;
    for (char16_t letter = u'ā'; letter < u'ā' + 100; ++letter)
        EXPECT_EQ(engine.Evaluate(u"'" + std::u16string(100000, letter) + u"'.length").number, 100000);
}

TEST(ScriptEngine, OffersWhatOldScriptsCall) {
    ScriptEngine engine;
    EXPECT_EQ(
        engine.Evaluate(u"try { new ActiveXObject('x.y'); } catch (e) { e.description.length > 0 }").number,
        1);
    EXPECT_EQ(engine.Evaluate(u"new Date(1999, 1, 1).getYear() + new Date(2002, 1, 1).getYear()").number,
              2101);
    EXPECT_EQ(engine.Evaluate(u"ScriptEngine()").text, u"JScript");
    EXPECT_EQ(engine.Evaluate(u"loose = 3; this.loose + 1").number, 4);
}

/// Several screens show the same high scores, so equal scores must keep their order.
TEST(ScriptEngine, SortingKeepsTheOrderOfWhatIsEqual) {
    ScriptEngine engine;
    EXPECT_EQ(
        engine
            .Evaluate(u"for (var i = 0, all = []; i < 60; i++) all.push({ points: i % 3, place: i });"
                      u"all.sort(function (a, b) { return b.points - a.points });"
                      u"all.every(function (each, i) { return each.place == i % 20 * 3 + 2 - ~~(i / 20) })")
            .number,
        1);
    EXPECT_EQ(engine
                  .Evaluate(u"list = [9, , undefined, 10, 1]; list.sort(function (a, b) { return a - b });"
                            u"list.join() + (3 in list) + (4 in list) + [9, 10, 1].sort()")
                  .text,
              u"1,9,10,,truefalse1,10,9");
    const ScriptResult wrong = engine.Evaluate(u"[2, 1].sort(function (a) {\n return a.b.c })", u"best", 4);
    EXPECT_EQ(wrong.script, u"best");
    EXPECT_EQ(wrong.line, 5);
}

} // namespace
