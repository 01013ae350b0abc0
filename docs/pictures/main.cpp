// Takes the pictures of the help pages and the manual, from the running editor and without a display.

#include "docs/pictures/Photographer.h"
#include "editor/bars/MiniBar.h"
#include "editor/bars/PropertiesBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "engine/host/Folders.h"
#include "platform/Paths.h"

#include <cstdlib>
#include <filesystem>
#include <iostream>

void AddProgramResources();

namespace ambrel {
namespace {

class Tour : Photographer {
public:
    Tour(const std::string& folder, const std::string& suite) : Photographer(folder), suite_(suite) {}

    void Run() {
        Begin(Sample("show"));
        Take("storyboard");
        Open(Sample("lake"));
        editor().scenes->EditChapter(editor().presentation->Scenes()[0].get());
        Pass();
        Take("scene");
        Select(u"balloon");
        Take("actor");
        for (const PageInfo& page : Pages) {
            editor().bars->OpenPage(page.page);
            Take(std::string("page-") + page.name);
        }
        Take("menu-file");
    }

private:
    WString Sample(const char* name) const {
        return platform::StoredPath(suite_ + "/samples/" + name + ".vzn");
    }

    const std::string suite_;
};

} // namespace
} // namespace ambrel

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "expected: the folder for the pictures, and the suite\n";
        return 2;
    }
    // The author's own settings stay out of the pictures, and the pictures' out of his.
    const std::filesystem::path home = std::filesystem::absolute(arguments[1]) / "home";
    std::filesystem::create_directories(home);
    for (const char* variable : {"XDG_DATA_HOME", "XDG_CONFIG_HOME"})
        setenv(variable, home.c_str(), 1);
    try {
        AddProgramResources();
        ambrel::ProgramFolders().pluginFolder =
            ambrel::platform::StoredPath(std::string(arguments[2]) + "/PlugIns/");
        ambrel::Tour(arguments[1], std::filesystem::absolute(arguments[2])).Run();
    } catch (const std::exception& error) {
        std::cerr << "pictures: " << error.what() << '\n';
        return 1;
    }
    std::filesystem::remove_all(home);
}
