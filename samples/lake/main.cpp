// Writes a sample presentation: a morning and an evening at a lake.

#include "engine/path/StepPath.h"
#include "platform/files/Paths.h"
#include "samples/common/Studio.h"

#include <iostream>

namespace ambrel {
namespace {

const Colour Magenta(255, 0, 255);

class Lake {
public:
    explicit Lake(const WString& folder) : studio_(800, 600), folder_(folder) {}

    void Write(const WString& file) {
        studio_.presentation.properties.author = "Ambrel";
        studio_.presentation.properties.comment = "Above the lakes";
        studio_.presentation.properties.centrePlayWindow = true;
        MakeMorning();
        MakeEvening();
        studio_.presentation.Save(file);
    }

private:
    Actor& Picture(VisionChapter& scene, const char16_t* name, double x, double y) {
        Actor& actor = studio_.Add(scene, ActorTypeCode::Image, name, folder_ + name + u".png", x, y);
        SetTransparent(actor, Magenta);
        FinishPath(actor);
        return actor;
    }

    void Fly(Actor& actor, const std::vector<Vector3>& points, double seconds, bool fadeIn, bool fadeOut) {
        MoveAlongCurve(actor, points, seconds);
        const int last = static_cast<int>(points.size()) - 1;
        if (fadeIn || fadeOut) {
            SetAlpha(actor, 0, fadeIn ? 1 : 0);
            SetAlpha(actor, 1, 0);
            SetAlpha(actor, last - 1, 0);
            SetAlpha(actor, last, fadeOut ? 1 : 0);
        }
        FinishPath(actor);
    }

    /// Adds a text at the left edge of the scene, with its centre at height y.
    void Text(VisionChapter& scene, const char16_t* name, const char16_t* markup, double y, double delay) {
        constexpr double left = 70;
        Actor& actor = studio_.Add(scene, ActorTypeCode::Text, name, markup, 0, 0);
        const double x = left + actor.FirstObject()->GetWidth() / 2;
        Fly(actor, {{x, y + 14}, {x, y}, {x, y}}, delay, true, false);
    }

    void JumpButton(VisionChapter& scene, const char16_t* caption, const char16_t* target) {
        ButtonActor& button = studio_.AddButton(scene, caption, {620, 540, 140, 32});
        Program& program = button.Programs().GetProgram(event::LeftUp);
        Command& jump = *program.GetCommandPtr(program.AddCommand(command::JumpToScene));
        jump.Set(CommandField::SceneName, target);
    }

    void MakeMorning() {
        VisionChapter& scene = studio_.AddScene("Morning");
        scene.endRule = EndRule::Never;
        studio_.AddSceneBackground(scene, u"morning", folder_ + u"morning.png");
        Fly(Picture(scene, u"cloud", 480, 84), {{480, 84}, {580, 72}, {690, 80}}, 90, false, false);
        Fly(Picture(scene, u"birds", 220, 170), {{120, 190}, {300, 140}, {520, 170}, {860, 60}}, 26, false,
            false);
        Fly(Picture(scene, u"balloon-far", 206, 260), {{206, 300}, {240, 240}, {300, 200}, {330, 130}}, 40,
            true, false);
        Fly(Picture(scene, u"balloon", 160, 440),
            {{160, 470}, {250, 380}, {430, 330}, {560, 210}, {620, 170}}, 24, true, false);
        Text(scene, u"Title", u"|F'Georgia'36:|CFFFFFF|S0202305078|AAbove the lakes", 60, 2);
        Text(scene, u"Subtitle", u"|F'Tahoma'13:|CFFFFFF|S0101305078|AA |Imorning flight|i in two scenes",
             104, 3);
        JumpButton(scene, u"On to the evening", u"Evening");
    }

    void MakeEvening() {
        VisionChapter& scene = studio_.AddScene("Evening");
        scene.endRule = EndRule::Never;
        studio_.AddSceneBackground(scene, u"evening", folder_ + u"evening.png");
        Fly(Picture(scene, u"balloon-dusk", 640, 150),
            {{860, 60}, {640, 170}, {420, 190}, {250, 330}, {140, 420}}, 28, false, false);
        Text(scene, u"Title", u"|F'Georgia'36:|CFFE3C4|S0202101530|AHome at dusk", 60, 2);
        Text(scene, u"Subtitle", u"|F'Tahoma'13:|CFFE3C4|S0101101530|APress |Bq|b to end the show.", 104, 3);
        JumpButton(scene, u"Fly again", u"Morning");
    }

    Studio studio_;
    const WString folder_;
};

} // namespace
} // namespace ambrel

int main(int count, char** arguments) {
    using namespace ambrel;
    if (count != 3) {
        std::cerr << "expected: the folder of the pictures, and the file to write\n";
        return 2;
    }
    try {
        WString folder = platform::StoredPath(arguments[1]);
        folder.AddBackslash();
        Lake(folder).Write(platform::StoredPath(arguments[2]));
    } catch (const std::exception& error) {
        std::cerr << "lake: " << error.what() << '\n';
        return 1;
    }
}
