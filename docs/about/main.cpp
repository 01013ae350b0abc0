// Writes the presentation that the editor shows as its About window: a balloon rises above a lake.

#include "engine/host/settings/HostProfile.h"
#include "platform/files/Paths.h"
#include "samples/common/Studio.h"

#include <iostream>

namespace ambrel {
namespace {

void WriteAbout(const std::string& pictures, const std::string& file) {
    Studio studio(480, 360);
    studio.presentation.properties.author = "Ambrel";
    AddCommand(studio.presentation.programs.GetProgram(event::LeftUp), command::EndPresentation);
    VisionChapter& scene = studio.AddScene("About");
    scene.endRule = EndRule::Never;
    const auto picture = [&](const char* name, double x, double y) -> Actor& {
        Actor& actor = studio.Add(scene, ActorTypeCode::Image, name,
                                  platform::StoredPath(pictures + "/" + name + ".png"), x, y);
        SetTransparent(actor, Colour(255, 0, 255));
        FinishPath(actor);
        return actor;
    };
    picture("about", 240, 180);
    Actor& balloon = picture("balloon-dusk", 390, 240);
    MoveAlongCurve(balloon, {{390, 250}, {400, 215}, {385, 180}, {370, 165}, {380, 150}}, 20);
    FinishPath(balloon);
    studio.AddText(scene, u"Name", u"|F'Georgia'30:|CFFE3C4|S0202101530|AAmbrel Media", 28, 50);
    WString version = EditorProfile.versionText;
    version.ReplaceAll(u"Ambrel Media version", u"Version");
    studio.AddText(scene, u"Version", WString(u"|F'Tahoma'11:|CFFFFFF|S0101101530|A") + version, 31, 90);
    studio.AddText(scene, u"Motto", u"|F'Tahoma'10:|CFFE3C4|S0101101530|AInteractive presentations", 31, 114);
    studio.AddText(scene, u"Way on", u"|F'Tahoma'9:|CC7D6F0|S0101101530|AClick to continue", 28, 338);
    studio.SavePackedPresentation(platform::StoredPath(file));
}

} // namespace
} // namespace ambrel

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "expected: the folder of the pictures, and the file to write\n";
        return 2;
    }
    try {
        ambrel::WriteAbout(arguments[1], arguments[2]);
    } catch (const std::exception& error) {
        std::cerr << "about: " << error.what() << '\n';
        return 1;
    }
}
