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
                                {u"2.5*2", Kind::Double, 5},
                                {u"1/4", Kind::Double, 0.25},
                                {u"0x1e3", Kind::Integer, 483},
                                {u"1e3", Kind::Double, 1000},
                                {u"\"a.5\".length", Kind::Integer, 3},
                                {u"3 // 1.5", Kind::Integer, 3},
                                {u"/* 2.5 */ 7", Kind::Integer, 7},
                                {u".5+.5", Kind::Double, 1},
                                {u"Math.max(1, 2)", Kind::Integer, 2},
                                {u"var a1 = {e: 4}; a1.e", Kind::Integer, 4},
                                {u"4294967296", Kind::Double, 4294967296.0},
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
    EXPECT_EQ(later.script, u"first") << "the function stands in another script";
    EXPECT_EQ(later.line, 11);

    const ScriptResult thrown = engine.Evaluate(u"throw 'enough'");
    EXPECT_EQ(thrown.text, u"enough");
    EXPECT_EQ(thrown.line, -1);
    EXPECT_EQ(engine.Evaluate(u"throw {toString: function () { throw 1; }}").kind, Kind::Error);
    EXPECT_EQ(engine.Evaluate(u"function deep() { deep(); } deep()").kind, Kind::Error);

    EXPECT_EQ(engine.Evaluate(u"kept").number, 7);
}

TEST(ScriptEngine, WhatHasNoEndIsStopped) {
    ScriptEngine engine;
    engine.timeLimit = std::chrono::milliseconds(20);
    for (const char16_t* endless :
         {u"n = 1\nwhile (true);", u"n = 1\nfor (;;) n++;", u"n = 1\ndo { n++ } while (n)",
          u"n = 1\nfor (var i = 0; i < 5; i--) { [n, (n)] }",
          u"n = 1\nwhile (1) try { while (1); } catch (e) {}",
          u"n = 1\nfunction f(n) { 'use strict'\n if (n) { f(n - 1); f(n - 1) } } f(99)",
          u"n = 1\nvar o = { get more() { 'x'.length; return this.more + this.more } }; function g(n) { if "
          u"(n) try { o.more } catch (e) { g(n - 1); g(n - 1) } } g(99)",
          u"r = /['(]/;\nfor (i = [1, 2, function () { ; ; }]; ; /* ) */ ) ;"}) {
        const ScriptResult result = engine.Evaluate(endless, u"turns");
        EXPECT_EQ(result.kind, Kind::Error);
        EXPECT_TRUE(result.endless);
        EXPECT_EQ(result.script, u"turns");
        EXPECT_EQ(result.line, 1);
    }
    // Nor are the engine's own functions.
    EXPECT_TRUE(engine.Evaluate(u"try { new Array(3000000).join('x') } catch (e) {}").endless);
    EXPECT_EQ(engine.Evaluate(u"n = 0; for (var i = 0, j = 9; i < 3; i++, j--) n += i; n").number, 3);
    EXPECT_EQ(engine.Evaluate(u"n = 0; for (var name in {a: 1, b: 2}) { n++ } n").number, 2);
    EXPECT_EQ(engine.Evaluate(u"o = {}; o.while = function (x) { return x }; o.while(4)").number, 4);
    EXPECT_EQ(engine.Evaluate(u"'while (' + 'for (;;)'").text, u"while (for (;;)");
    EXPECT_EQ(engine.Evaluate(u"(function () { 'use strict'; return typeof this })()").text, u"undefined");
}

TEST(ScriptEngine, AScriptCannotTakeAllMemory) {
    ScriptEngine engine;
    const ScriptResult result =
        engine.Evaluate(u"var all = [], part = 'part'; while (part.length < 8e6) part += part;"
                        u"while (true) all.push(part + all.length)");
    EXPECT_EQ(result.text, u"This script took too much memory and was stopped.");
    EXPECT_EQ(engine.Evaluate(u"part += 1; part.length > 8e6").number, 1) << "others go on";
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

} // namespace
