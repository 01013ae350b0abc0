#include "docs/pictures/HotKeys.h"

#include "editor/shell/Shortcuts.h"

#include <fstream>
#include <stdexcept>

namespace ambrel {

void WriteHotKeys(const std::filesystem::path& file) {
    constexpr struct {
        Shortcut::Where where;
        const char* title;
    } Groups[] = {
        {Shortcut::Everywhere, "Everywhere"},
        {Shortcut::OnStoryboard, "On the storyboard"},
        {Shortcut::InScene, "In a scene"},
        {Shortcut::OnActor, "On the selected actors and their paths"},
        {Shortcut::OnPath, "On paths, while the page Path or TimeLine is open"},
    };
    std::ofstream page(file);
    for (const auto& group : Groups) {
        page << "\n## " << group.title << "\n\n| | |\n|---|---|\n";
        for (const Shortcut& key : Shortcuts()) {
            if (key.where != group.where || !*key.label) continue;
            // True for the backquote key. In Markdown, code that contains a backquote needs double backquotes
            // around it.
            const bool isQuote = *key.label == '`';
            page << "| " << (isQuote ? "`` ` ``" : std::string("`") + key.label + "`") << " | " << key.meaning
                 << " |\n";
        }
    }
    if (!page.flush()) throw std::runtime_error("cannot write " + file.string());
}

} // namespace ambrel
