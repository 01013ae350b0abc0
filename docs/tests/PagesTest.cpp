#include "editor/menus/CommandTable.h"
#include "editor/shell/Shortcuts.h"
#include "engine/commands/script/ScriptCache.h"
#include "engine/commands/script/ScriptHost.h"
#include "engine/commands/script/ScriptLanguage.h"
#include "engine/commands/script/ScriptWorld.h"
#include "engine/gui/graphic/TextObject.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>

namespace ambrel {
namespace {

/// Returns all matches of a pattern in the help pages, each with the name of its page. Line breaks count as
/// spaces.
std::vector<std::pair<std::string, std::string>> Find(const char* pattern) {
    std::vector<std::pair<std::string, std::string>> found;
    for (const auto& file : std::filesystem::directory_iterator(AMBREL_SOURCE "/docs/pages")) {
        if (file.path().extension() != ".md") continue;
        std::stringstream text;
        text << std::ifstream(file.path()).rdbuf();
        std::string page = std::regex_replace(text.str(), std::regex("```[^`]*```"), "");
        std::ranges::replace(page, '\n', ' ');
        const std::regex expression(pattern);
        for (std::sregex_iterator match(page.begin(), page.end(), expression), end; match != end; ++match)
            found.emplace_back((*match)[1].str(), file.path().filename());
    }
    return found;
}

std::string TextOf(const MenuRow& row) {
    std::string text = row.text ? StripFormatCodes(row.text).ToUtf8() : "";
    if (text.ends_with("...")) text.resize(text.size() - 3);
    return text;
}

/// Returns true if the editor's menus contain this entry, e.g. "File > Publish > Template".
bool IsInMenu(const std::string& way) {
    constexpr const char* titles[] = {"File", "Edit", "View", "Insert", "Play", "Layout", "Tools", "Help"};
    static_assert(std::size(titles) == TitleCount);
    std::vector<std::string> steps;
    for (size_t at = 0, next; at != std::string::npos; at = next == std::string::npos ? next : next + 3) {
        next = way.find(" > ", at);
        steps.push_back(way.substr(at, next == std::string::npos ? next : next - at));
    }
    const auto title = std::ranges::find(titles, steps.front());
    if (title == std::end(titles)) return false;
    std::optional<Menu> menu = static_cast<Menu>(title - std::begin(titles));
    for (size_t i = 1; i < steps.size(); ++i) {
        if (!menu) return false;
        const auto rows = MenuRowsOf(*menu);
        const auto row = std::ranges::find(rows, steps[i], TextOf);
        if (row == rows.end()) return false;
        menu = row->opens;
    }
    return true;
}

TEST(PagesTest, MenusAreNamedAsInTheProgram) {
    const auto ways = Find(R"(\*\*((?:File|Edit|View|Insert|Play|Layout|Tools|Help) > [^*]+)\*\*)");
    EXPECT_GT(ways.size(), 8u);
    for (const auto& [way, page] : ways) EXPECT_TRUE(IsInMenu(way)) << page << " speaks of " << way;
}

TEST(PagesTest, KeysAreThoseOfTheProgram) {
    const auto keys =
        Find("`((?:Ctrl \\+ |Shift \\+ |Alt \\+ )*(?:[A-Z.,<>]|Page \\w+|Tab|Space|Esc|Enter|F\\d+))`");
    EXPECT_GT(keys.size(), 15u);
    for (const auto& [key, page] : keys)
        EXPECT_TRUE(
            page == "player.md" ||
            std::ranges::any_of(Shortcuts(), [&key = key](const Shortcut& row) { return row.label == key; }))
            << page << " speaks of " << key;
}

TEST(PagesTest, CallsOfScriptsAreThoseOfTheLanguage) {
    std::set<std::string> told, known = {"String"};
    for (const auto& [call, page] : Find("`(?:pres\\.)?(\\w+)\\([\\w, ]*\\)`")) told.insert(call);
    for (const ScriptReceiverCalls& kind : ScriptCalls()) {
        for (const ScriptCall& call : kind.calls) {
            known.insert(call.name);
            const bool isForOlderScripts = std::string_view(call.description).ends_with("for older scripts");
            EXPECT_NE(told.contains(call.name), isForOlderScripts) << call.name;
        }
    }
    for (const std::string& call : told) EXPECT_TRUE(known.contains(call)) << call;
}

/// A presentation that has every scene and actor, and records what scripts ask of them.
struct AnyPresentation : ScriptWorld, ScriptReceiver {
    std::vector<std::string> calls;

    bool Talk(ABFunction& call, WString&) override {
        WString argument[1];
        const bool hasArgument = call.ParseArguments(argument);
        calls.push_back((call.Method() + (hasArgument ? u" " + argument[0] : WString())).ToUtf8());
        return true;
    }
    ScriptReceiver* PresentationReceiver() override { return this; }
    ScriptReceiver* FindScene(const WString&) override { return this; }
    ScriptReceiver* FindSceneActor(const WString&, const WString&) override { return this; }
};

TEST(PagesTest, ScriptsRunAsWritten) {
    ScriptHost& host = ScriptHost::Get();
    AnyPresentation presentation;
    ScriptCache cache(presentation);
    WString value;
    host.Run("score = 8; n = 1; answers = ['a', 'b']; solutions = ['a', 'c']; argument = 'Rome'");
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator(AMBREL_SOURCE "/docs/pages")) {
        if (file.path().extension() != ".md" || file.path().filename() == "player.md")
            continue; // contains playlists instead of scripts
        std::stringstream text;
        text << std::ifstream(file.path()).rdbuf();
        const std::string page = text.str();
        const std::regex block("```\n([^`]*)```");
        for (std::sregex_iterator match(page.begin(), page.end(), block), end; match != end;
             ++match, ++count) {
            const int errors = host.ErrorCount();
            cache.Set(u"help", "ABFunction \"Scene\".\"Actor\".\"Birth\"\n" + (*match)[1].str());
            EXPECT_TRUE(cache.RunScript(u"help", value)) << (*match)[1];
            EXPECT_EQ(host.ErrorCount(), errors) << file.path().filename() << ": " << (*match)[1];
        }
    }
    EXPECT_GT(count, 10);
    EXPECT_THAT(presentation.calls, testing::Contains(testing::MatchesRegex("jumpTo Question 0[1-3]")))
        << "copied scenes have numbers of two digits";
}

TEST(PagesTest, WordsAreSpelledAsInTheProgram) {
    for (const auto& [word, page] : Find("(\\w*(?:olour|eighbour|[Cc]entre)\\w*)"))
        ADD_FAILURE() << page << " spells " << word;
}

} // namespace
} // namespace ambrel
