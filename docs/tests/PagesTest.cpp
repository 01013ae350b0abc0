#include "editor/menus/CommandTable.h"
#include "editor/shell/Shortcuts.h"
#include "engine/commands/script/ScriptLanguage.h"
#include "engine/gui/graphic/TextObject.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>

namespace ambrel {
namespace {

/// Searches all help pages for a regular expression. Returns the text that its first group matches, and the
/// name of the page.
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

TEST(PagesTest, WordsAreSpelledAsInTheProgram) {
    for (const auto& [word, page] : Find("(\\w*(?:olour|eighbour|[Cc]entre)\\w*)"))
        ADD_FAILURE() << page << " spells " << word;
}

} // namespace
} // namespace ambrel
