#include "engine/commands/script/ScriptCache.h"
#include "engine/commands/script/ScriptConsole.h"
#include "engine/commands/script/ScriptHost.h"
#include "engine/commands/script/ScriptInterpreter.h"
#include "engine/commands/script/ScriptNames.h"
#include "engine/commands/script/ScriptScanner.h"
#include "engine/commands/script/ScriptWorld.h"
#include "engine/commands/script/modules/ScriptModule.h"
#include "engine/display/Bitmap.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Notifier.h"
#include "engine/host/log/ShowMessageOnce.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

using namespace ambrel;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// A scene with two actors. It records the function calls that scripts make on them.
struct World : ScriptWorld {
    struct Receiver : ScriptReceiver {
        Receiver(World& world, const char* name) : world(world), name(name) {}
        World& world;
        std::string name;

        bool Talk(ABFunction& call, WString& value) override {
            if (call.Method() == u"get") {
                value = u"got";
            } else if (call.Method() == u"move") {
                WString places[3];
                if (!call.ParseArguments(places)) return false;
                world.calls.push_back(name + ".move " +
                                      (places[0] + u"," + places[1] + u"," + places[2]).ToUtf8());
                return true;
            } else if (call.Method() != u"pause" && (call.Method() != u"next" || name != "scene")) {
                return false;
            }
            world.calls.push_back(name + "." + call.Method().ToUtf8());
            return true;
        }
    };

    std::vector<std::string> calls;
    WString current;
    WString CurrentSceneName() override { return current; }
    Receiver scene{*this, "scene"};
    Receiver logo{*this, "logo"};
    Receiver title{*this, "title"};

    ScriptReceiver* FindScene(const WString& name) override { return name == u"My (1)" ? &scene : nullptr; }
    ScriptReceiver* FindSceneActor(const WString& sceneName, const WString& actor) override {
        if (!FindScene(sceneName)) return nullptr;
        return actor == u"Logo" ? &logo : actor == u"Title" ? &title : nullptr;
    }
};

struct Script : testing::Test, ScriptConsole, Notifier {
    World world;
    ScriptCache cache{world};
    std::vector<std::string> lines;
    std::vector<std::string> errors;

    Script() {
        ScriptConsole::Install(this);
        Notifier::Use(this);
        ForgetShownMessages();
    }
    ~Script() override {
        ScriptConsole::Install(nullptr);
        Notifier::Use(nullptr);
    }
    void Print(const WString& line) override { lines.push_back(line.ToUtf8()); }
    void Tell(const WString&, const WString& text) override { errors.push_back(text.ToUtf8()); }

    std::string Run(const std::string& text,
                    const char* header = "ABFunction \"My (1)\".\"Logo\".\"Birth\"\n") {
        WString value;
        cache.Set(u"test", header + text);
        EXPECT_TRUE(cache.RunScript(u"test", value));
        return value.ToUtf8();
    }
};

TEST_F(Script, TheResultIsTheLastValue) {
    for (const auto& [text, value] : std::vector<std::pair<std::string, std::string>>{
             {"x = 5\nx + 1", "6"},
             {"var text = \"a; b, c) // d\"; text", "a; b, c) // d"},
             {"y = [1, 2,\n 3]\ny.length", "3"},
             {"function twice(n) {\n  var m = n;\n  return m * 2;\n}\ntwice(21)", "42"},
             {"if (1 > 2) {\n  r = 'a';\n}\nelse\n{\n  r = 'b'; // it's\n}\nr", "b"},
             {"/* no; */ 2.5 * 2", "5"},
             {"Math.round(2.5) + 0.25", "3.250"},
             {"z = 1; ({})", "1"},
             {"Math.max(1, 2)", "2"},
             {"\"(\".length", "1"},
             {"var nothing", ""},
             {"if (1 > 2) r = 'a'; else r = 'c'; r", "c"},
             {"r = 'a'; if (r) /\"/.test('q'); r = 'p'; r", "p"},
             {"if (1 > 2)\n  r = 'a';\nelse\n  r = 'd';\nr", "d"},
             {"n = 0\nfor (i = 0; i < 3; i++) // thrice\n  n += i\nn", "3"},
             {"do {\n  n--\n}\nwhile (n > 1)\nn++\nn", "2"},
             {"var s = 'a' +\n  'b'\n  + 'c',\n  t = 1\ns", "abc"},
             {"function bare(s) {\n  return s.replace(/['(]/g, '');\n}\nbare(\"it's\")", "its"},
             {"n = 8 / 2; n / 2 // it's half\n// of it", "2"},
             {"-5 + 2", "-3"},
             {"+'7'", "7"},
             {"if (1) { x = 1 } y = 2; x + y", "3"},
             {"if (0) { x = 5 } else if (0) { x = 6 } else { x = {a: 7}.a } x + 1", "8"},
             {"for (i = 0; i < 3; i++) { x = i } while (x < 4) { x++ } x", "4"},
             {"x = 1\nif (0) if (1) x = 2; else x = 3; else x = 4\nx", "4"},
             {"x = 1; if (1) for (i = 0; i < 3; i++)\n  x += i\nelse x = 9\nx", "4"},
             {"if (1) do { x-- } while (x > 0); x", "0"},
             {"later(3)\nfunction later(n) {\n  return n + 1;\n}", "4"},
         })
        EXPECT_EQ(Run(text), value) << text;
    EXPECT_EQ(Run("twice(4)"), "8") << "functions stay from one run to the next";
    EXPECT_THAT(errors, ElementsAre());
}

TEST_F(Script, CallsReachActorsAndScenes) {
    Run("/* first */ pause (); next()\n"
        "\"Title\".pause()\n"
        "\"My (1)\".\"Title\".move(1 + 1, \"a,b)\", Math.min(3, 4))\n"
        "\"My (1)\".next ()");
    EXPECT_THAT(world.calls,
                ElementsAre("logo.pause", "scene.next", "title.pause", "title.move 2,a,b),3", "scene.next"));
    EXPECT_EQ(Run("\"Title\".get()"), "got");
    EXPECT_THAT(errors, ElementsAre());

    world.calls.clear();
    Run("x = 3\nif (x > 2) \"Title\".pause(); else next()\n"
        "if (x > 3) {\n  pause()\n} else if (x == 3) {\n  pause()\n  next()\n}\nelse \"Title\".pause()\n"
        "if (x < 3)\n  pause()\n");
    EXPECT_THAT(world.calls, ElementsAre("title.pause", "logo.pause", "scene.next"));

    world.calls.clear();
    Run("if (x < 4) \"Title\".pause(\nnext()");
    EXPECT_THAT(world.calls, ElementsAre("title.pause", "scene.next"))
        << "older scripts may lack the closing bracket";

    world.calls.clear();
    Run("pause()", "ABFunction \"Global\".\"tool\"\n");
    EXPECT_THAT(world.calls, ElementsAre()) << "a global script belongs to no actor";
    world.current = u"My (1)";
    Run("\"Title\".pause(); next()", "ABFunction \"Global\".\"tool\"\n");
    EXPECT_THAT(world.calls, ElementsAre("title.pause", "scene.next"));
}

TEST_F(Script, LoopsCanCallActors) {
    const struct {
        const char* text;
        std::vector<std::string> calls;
    } cases[] = {
        {"for (i = 0; i < 3; i++) \"Title\".move(i, 2 * i, 0)",
         {"title.move 0,0,0", "title.move 1,2,0", "title.move 2,4,0"}},
        {"n = 3\nwhile (--n > 0) // twice\n{\n  pause();\n  if (n == 1) next()\n}",
         {"logo.pause", "logo.pause", "scene.next"}},
        {"for (var k in {a: 1, b: 2}) {\n  for (;;) { if (k == 'a') break; \"Title\".pause(); break }\n"
         "  if (k == 'a') continue\n  next()\n}",
         {"title.pause", "scene.next"}},
        {"for (i = 0; i < 2; i++) for (j in [5, 6]) \"Title\".move(i, j, [5, 6][j])",
         {"title.move 0,0,5", "title.move 0,1,6", "title.move 1,0,5", "title.move 1,1,6"}},
        {"for (i = 0; i < 2; i++) { if (i == 0) { y = 1 } else { \"Title\".pause() } } next()",
         {"title.pause", "scene.next"}},
        {"for (i = 0; i < 2; i++) if (i == 0) y = 1; else \"Title\".pause()\nnext()",
         {"title.pause", "scene.next"}},
        {"for (i = 0; i < no.thing; i++) pause()\nnext()", {"scene.next"}},
    };
    for (const auto& [text, calls] : cases) {
        world.calls.clear();
        Run(text);
        EXPECT_EQ(world.calls, calls) << text;
    }
    EXPECT_EQ(errors.size(), 1u);
    errors.clear();
    Run("while (true) \"Title\".pause()\nnext()");
    EXPECT_THAT(errors, ElementsAre(HasSubstr("did not finish")));
    errors.clear();
    world.calls.clear();
    Run("for (i = 0;) \"Title\".pause()\nnext()");
    EXPECT_EQ(errors.size(), 1u);
    EXPECT_THAT(world.calls, ElementsAre("scene.next"));
}

TEST_F(Script, OwnFunctionsReplaceBuiltInOnes) {
    for (const char* text : {
             "n = 0; function next(i) { n += i }\nnext(3)",
             "n = 0\nnext(3)\nfunction next(i) {\n  n += i\n}",
             "n = 0; next = function (i) { n += i }\nif (n == 0) next(3)",
             "n = 0\nfor (i = 0; i < 3; i++) {\n  next (i)\n}\nfunction next(i) { n += i }",
             "#jscript\nn = 0;\nfunction next(i) { n += i }\n#endJscript\nnext(3)",
         }) {
        EXPECT_EQ(Run(text + std::string("\n\"Title\".pause()\nn")), "3") << text;
        EXPECT_THAT(std::exchange(world.calls, {}), ElementsAre("title.pause")) << text;
    }
    Run("// function next() {}\nnext(3)\nfunction other() {\n  function next() {}\n}\nnext(3)\nnext = null");
    EXPECT_THAT(world.calls, ElementsAre("scene.next", "scene.next"))
        << "other scripts use the built-in function";
    EXPECT_THAT(errors, ElementsAre());
}

TEST_F(Script, AMissingBracketIsReportedOnce) {
    const struct {
        const char* text;
        int line;
        std::vector<std::string> calls;
    } cases[] = {
        {"pause()\nif (5 == 5) {\n  next()\nnext()", 2, {"logo.pause"}},
        {"if (5 == 4) {\n  next()\nnext()", 1, {}},
        {"if (5 == 4) {\n  next()\n}\nelse\n{\n  next()\nnext()", 5, {}},
        {"while (true)\n{\n  next()\n", 2, {}},
        {"for (i = 0; i < 2; i++) {\n  if (i == 1) {\n    next()\n  }\nnext()", 1, {}},
        {"function f() {\n  return 1\nnext()", 1, {}},
        {"if (5 == (5) {\n  next()\n}\npause()", 1, {"logo.pause"}},
        {"if (5 == 5) {\n  no.thing(1\n  next()\n}\npause()", 2, {"scene.next", "logo.pause"}},
    };
    for (const auto& [text, line, calls] : cases) {
        ForgetShownMessages();
        Run(text);
        EXPECT_EQ(std::exchange(world.calls, {}), calls) << text;
        EXPECT_THAT(std::exchange(errors, {}), ElementsAre(HasSubstr("line=" + std::to_string(line) + "\n")))
            << text;
    }
}

TEST_F(Script, ReportsUnsupportedStatements) {
    Run("foreach (x in [1, 2]) pause()\nnext()");
    EXPECT_THAT(errors, ElementsAre(HasSubstr("use for()")));
    Run("\"Title\".move(1, 2)");
    EXPECT_THAT(errors.back(), HasSubstr("An argument of move() is missing"));
    EXPECT_THAT(world.calls, ElementsAre("scene.next"));
    for (const char* text :
         {"x = 1\nfunction tell() {\n  x = 2\n  \"Title\".pause()\n}\ntell()",
          "x = 2\nswitch (x) {\ncase 2:\n  \"Title\".pause()\n}", "x = 1\n\n\n(\"Card \" + x).show()"}) {
        Run(text);
        EXPECT_THAT(errors.back(), HasSubstr("can be called in if, for and while"));
        EXPECT_THAT(errors.back(), HasSubstr("Write the name in quotes"));
        EXPECT_THAT(errors.back(), HasSubstr("line=4\n")) << text;
    }
}

TEST_F(Script, FindsNamesOfScenesActorsAndFilesInScripts) {
    const auto seen = [](const WString& script, const std::function<void(NameInScript&)>& change) {
        return VisitScriptNames(
                   script, [](const WString& name) { return name == u"Box"; }, change)
            .ToUtf8();
    };
    using Of = NameInScript::Of;
    const auto rename = [](NameInScript& name) {
        if (name.what == Of::Scene && name.name == u"A") name.name = u"The \"A\"";
        if (name.what == Of::Scene && name.name == u"Box") name.name = u"Scene Box";
        if (name.what == Of::Actor && name.name == u"Box") name.name = u"Actor Box";
        if (name.scene == u"A") name.scene = u"B";
    };
    const struct {
        const char *before, *after;
    } cases[] = {
        {"jumpTo(\"A\"); \"Z\".goSub( 'A' )", "jumpTo(\"The \\\"A\\\"\"); \"Z\".goSub( 'The \"A\"' )"},
        {"jumpTo (\"A\"); \"Box\".hide ()", "jumpTo (\"The \\\"A\\\"\"); \"Actor Box\".hide ()"},
        {"jumpTo(n == \"A\" ? \"Box\" : \"A\" + n)", "jumpTo(n == \"A\" ? \"Scene Box\" : \"A\" + n)"},
        {"\"Box\".hide(); \"Box\".next(); \"Box\".restart()",
         "\"Actor Box\".hide(); \"Scene Box\".next(); \"Scene Box\".restart()"},
        {"if (x) \"A\".\"Box\".change(\"A\")", "if (x) \"B\".\"Actor Box\".change(\"A\")"},
        {"\"Box\".length; x = \"Box\"; \"Box\".replace('x', 'y')",
         "\"Box\".length; x = \"Box\"; \"Box\".replace('x', 'y')"},
        {"it = 'it\\'s'; /\"/.test(it); \"Box\".hide()",
         "it = 'it\\'s'; /\"/.test(it); \"Actor Box\".hide()"},
    };
    for (const auto& [before, after] : cases) EXPECT_EQ(seen(before, rename), after);

    std::set<std::string> files;
    seen("a = \"My Haus.png, Baum.png\" // \"more.txt less.txt\"\n\"Tor.png\".hide()\nb = \"Anna's cat.png\"",
         [&](NameInScript& name) {
             if (name.what == Of::File) files.insert(name.name.ToUtf8());
         });
    for (const char* file : {"My Haus.png", "Baum.png", "more.txt", "less.txt", "Anna's cat.png"})
        EXPECT_TRUE(files.contains(file)) << file;
    EXPECT_FALSE(files.contains("Tor.png")) << "Tor.png is the name of an actor here";
}

TEST_F(Script, FindsNamesSharedByScripts) {
    const struct {
        const char16_t *script, *defined, *used;
    } cases[] = {{u"function a(b) { var c = b, d; d = c }\na(1)", u"a", u""},
                 {u"function a() { b = 1; b = b + c }", u"ab", u"c"},
                 {u"a = a + 1; b = 2; b = b + 1", u"b", u"a"},
                 {u"\"Text\".change(a) // b = 1\nc = 'd = 1' /* d = 2 */", u"c", u"a"},
                 {u"for (a = 0; a < b; a++) { c = a }", u"c", u"b"},
                 {u"var a = {b: 1, e: c}, d\nd = a.b", u"ad", u"c"},
                 {u"a = function (b) { if (b == c) d = b }", u"ad", u"c"},
                 {u"a(); function a() { b() }\nfunction b() { a() }", u"ab", u""},
                 {u"#jscript\nfunction a() {\nreturn b }\n#endJscript\nif (c == 1) d = a()", u"ad", u"bc"},
                 {u"function (", u"", u""}};
    for (const auto& [script, defined, used] : cases) {
        const GlobalNames names = FindGlobalNames(script);
        std::u16string found, needed;
        for (const auto& [name, statement] : names.defined) found += name;
        for (const char16_t name : std::u16string_view(u"abcd"))
            if (names.used.contains({&name, 1})) needed += name;
        EXPECT_EQ(found, defined) << WString(script);
        EXPECT_EQ(needed, used) << WString(script);
    }
}

TEST_F(Script, OtherStatementsRunAsJScript) {
    Run("move(1, 2)\npause()");
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_THAT(errors[0], HasSubstr("source=test\n"));
    EXPECT_THAT(errors[0], HasSubstr("line=1\ncode=move(1, 2)\n"));
    EXPECT_THAT(world.calls, ElementsAre("logo.pause")) << "the other statements run";

    Run("move(1, 2)\npause()");
    EXPECT_EQ(errors.size(), 1u) << "the same error is shown once";

    EXPECT_EQ(Run("\"abc\".length"), "3");
    Run("\"Nobody\".pause()");
    EXPECT_EQ(lines.back(), "::syntax error, the scene or actor passed are invalid");
    EXPECT_EQ(errors.size(), 2u);
    Run("move(broken(, 2, 3)\npause()");
    EXPECT_EQ(errors.size(), 3u) << "an argument that fails is reported once";

    world.calls.clear();
    Run("if (no.thing) pause()\nelse pause()\nnext()");
    EXPECT_THAT(world.calls, ElementsAre("scene.next")) << "without an answer, neither part runs";
}

TEST_F(Script, BlocksRunAsAWhole) {
    EXPECT_EQ(Run("a = 1\n#jscript\nfor (var i = 0; i < 3; i++)\n  a += i;\n#endJscript\na = a * 10\na"),
              "40");
    EXPECT_EQ(Run("#jscript\n7"), "7") << "the end mark may be missing";
    Run("1\n#jscript\n\nvar broken = ;\n#endJscript");
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_THAT(errors[0], HasSubstr("line=4\ncode=var broken = ;\n"));
}

TEST_F(Script, TextsWithoutAScriptDoNothing) {
    WString value = u"before";
    EXPECT_FALSE(cache.RunScript(u"unknown", value));
    EXPECT_EQ(value, u"before");
    cache.Set(u"blank", u"\n \n");
    EXPECT_TRUE(cache.RunScript(u"blank", value));
    EXPECT_EQ(value, u"");
    EXPECT_FALSE(ScriptHasContent(u"\n \n"));
    EXPECT_EQ(Run("", "ABFunction"), "");
    EXPECT_EQ(Run("", "ABFunction \"My (1)"), "");
}

TEST_F(Script, MarkupInStoredScriptsIsIgnored) {
    EXPECT_EQ(Run("|C800000ready = 0 |||| 3\n|bready|B"), "3");
}

TEST_F(Script, RenamingAnOwnerRenamesItsScripts) {
    const auto store = [&](const WString& name) {
        cache.Set(name, ScriptText::Store(name, "a = 1 | 2\n\na"));
    };
    store("\"My\".\"Birth\"");
    store("\"My\".\"Old\".\"Birth\"");
    store("\"Mystery\".\"Birth\"");
    cache.Rename({{"\"My\"", "\"My (1)\""}});
    cache.Rename({{"\"My (1)\".\"Old\"", "\"My (1)\".\"Logo\""}});
    std::vector<std::string> names;
    for (const auto& [name, text] : cache) names.push_back(name.ToUtf8());
    EXPECT_THAT(
        names, ElementsAre("\"My (1)\".\"Birth\"", "\"My (1)\".\"Logo\".\"Birth\"", "\"Mystery\".\"Birth\""));

    const WString moved = names[1];
    const ScriptText text = ScriptText::Read(*cache.Find(moved));
    EXPECT_EQ(text.body, "a = 1 | 2\n\na");
    EXPECT_EQ(text.headerLines, 2);
    cache.Set(moved, ScriptText::Store(moved, "pause()"));
    WString value;
    EXPECT_TRUE(cache.RunScript(moved, value));
    EXPECT_THAT(world.calls, ElementsAre("logo.pause")) << "the header names the new owner";
}

TEST_F(Script, LoadedScriptFilesGetAFreeName) {
    const WString path = GetTempFolder() + u"script-test.js";
    const auto file = OpenFileByName(path, VeltroFile::Writing);
    const std::string text = "n = 0 || 5\r\nn";
    file->WriteExact(text.data(), text.size());
    file->Close();
    WString first, second, value;
    EXPECT_TRUE(cache.LoadScriptFile(path, first));
    EXPECT_TRUE(cache.LoadScriptFile(path, second));
    EXPECT_EQ(first, u"script-test");
    EXPECT_EQ(second, u"script-test0");
    EXPECT_TRUE(cache.RunScript(second, value));
    EXPECT_EQ(value, u"5");
    DeleteFileForced(path);
    EXPECT_FALSE(cache.LoadScriptFile(path, first));
}

TEST_F(Script, ReadsNumbersTextsAndColoursFromTables) {
    ScriptHost& host = ScriptHost::Get();
    EXPECT_TRUE(host.Run(
        u"var BUTTON = 1; var STYLE = [];\nSTYLE[BUTTON] = {size: 9, face: 'tahoma', back: '47,91,156'};"));
    EXPECT_EQ(host.EvaluateScriptAsInt(u"STYLE[BUTTON].size"), 9);
    EXPECT_EQ(host.EvaluateScriptAsInt(u"40000"), -25536);
    EXPECT_EQ(host.EvaluateScriptAsInt(u"'5'"), 0);
    EXPECT_EQ(host.EvaluateScriptAsText(u"STYLE[BUTTON].face"), u"tahoma");
    EXPECT_EQ(host.EvaluateScriptAsText(u"5"), u"");
    EXPECT_EQ(host.GetColour(u"STYLE[BUTTON].back"), Colour(47, 91, 156));
    EXPECT_EQ(host.GetColour(u"5"), Colour());
    EXPECT_EQ(host.GetColour(u"'300'"), Colour(44, 0, 0));
}

TEST_F(Script, ModulesShowHelpAndMessages) {
    Run("sys.help()");
    ASSERT_EQ(lines.size(), 5u);
    EXPECT_EQ(lines[1], "|C808000|Bsys.|C800000exe|b|C000060(file)|d|d|d|C000010- runs the file via windows");
    lines.clear();

    Run("dbg.log(\"Hello, world\"); dbg.log()\nsys.exe(\"a\")\ndbg.Log(1)");
    EXPECT_THAT(lines, ElementsAre("Hello, world", "sorry, this command is not implimented yet"));
    lines.clear();

    Run("mail.mailTo(\"a@b\")\nspeech.getVol()\ndraw.setCanvas(0)\ndraw.nothing()");
    EXPECT_THAT(lines, ElementsAre("no 'subject' specified for mailTo command", "invalid Canvas"));
    lines.clear();

    Run("help()");
    EXPECT_GT(lines.size(), 60u);
    EXPECT_THAT(lines,
                testing::Contains("|C808000|Bdraw|d|b|d|C000010- all direct to screen Rendering functions"));
}

TEST_F(Script, RestrictedScriptsCannotChangeFiles) {
    const WString file = MakeTempFileName();
    OpenFileByName(file, VeltroFile::Writing)->Close();
    WString value, quoted = file;
    quoted.ReplaceAll(u"\\", u"\\\\");
    cache.Set(u"test", u"ABFunction \"Global\".\"tool\"\ndos.delete(\"" + quoted + u"\")\n\"My (1)\".next()");
    EXPECT_TRUE(cache.RunScript(u"test", value, true));
    EXPECT_TRUE(FileExists(file));
    EXPECT_TRUE(cache.RunScript(u"test", value));
    EXPECT_FALSE(FileExists(file));
    EXPECT_THAT(world.calls, ElementsAre("scene.next", "scene.next"));
}

TEST_F(Script, OnlyNumbersWrittenByVariablesAreNumbers) {
    for (const char* text : {"5", "-2.5", "10.000", "0.25"}) {
        ScriptHost::Get().DefineScriptVariable("argument", text);
        EXPECT_EQ(Run("typeof argument"), "number") << text;
    }
    for (const char* text : {"007", "1e5", "", "-", "1.", ".5", "12:30", "123456789012345678"}) {
        ScriptHost::Get().DefineScriptVariable("argument", text);
        EXPECT_EQ(Run("typeof argument + argument"), std::string("string") + text);
    }
}

TEST_F(Script, TheDrawModulePaintsOnTheScreen) {
    static Bitmap screen;
    ASSERT_TRUE(screen.Create({.width = 8, .height = 8, .depth = 32}));
    SetScriptCanvas([] { return &screen; });
    Run("draw.plot(2, 3, 255, 0, 0)\ndraw.line(0, 7, 8, 7, 0, 0, 255)\ndraw.plot(5, 5, 255)");
    SetScriptCanvas(nullptr);
    const BitmapLock lock(screen);
    EXPECT_EQ(screen.GetPixelColour(2, 3), Colour(255, 0, 0));
    EXPECT_EQ(screen.GetPixelColour(4, 7), Colour(0, 0, 255));
    EXPECT_EQ(screen.GetPixel(5, 5), 0u);
}

} // namespace
