// Writes the show that `./run` plays: a menu of the samples, and a scene for each kind of actor that the
// other samples do not contain.

#include "engine/actors/MediaActor.h"
#include "engine/actors/WindowActor.h"
#include "engine/host/files/Files.h"
#include "engine/path/StepPath.h"
#include "platform/desktop/Events.h"
#include "samples/common/Studio.h"
#include "samples/show/Makers.h"

#include <cmath>
#include <iostream>

namespace ambrel {
namespace {

constexpr char16_t Menu[] = u"Menu";
constexpr char16_t TitleFormat[] = u"|F'Georgia'34:|CFFE3C4|S0202101530|A";
constexpr char16_t TextFormat[] = u"|F'Tahoma'13:|CFFE3C4|S0101101530|A";

class Show {
public:
    explicit Show(const std::string& folder) : folder_(folder) {}

    void Write(const std::string& file) {
        studio_.presentation.properties.author = "Ambrel";
        studio_.presentation.properties.comment = "What presentations are made of";
        studio_.presentation.properties.centrePlayWindow = true;
        // Escape must not end the presentation, because it returns to the menu instead.
        studio_.presentation.properties.ignoreEscapeKey = true;
        MakeMenu();
        MakeChimes();
        MakeCinema();
        MakeGuestBook();
        MakeThanks();
        studio_.presentation.Save(StoredPath(file));
    }

private:
    VisionChapter& AddScene(const char16_t* name, const char16_t* title,
                            const std::string& ground = "evening.png") {
        VisionChapter& scene = studio_.AddScene(name);
        scene.endRule = EndRule::Never;
        studio_.AddSceneBackground(scene, u"Ground", StoredPath("lake/" + ground));
        studio_.AddText(scene, u"Title", WString(TitleFormat) + title, 60, 70);
        if (scene.GetName() != WString(Menu)) {
            ButtonActor& back = studio_.AddButton(scene, u"Back to the menu", {620, 540, 140, 32});
            const CommandFields toMenu{{CommandField::SceneName, WString(Menu)}};
            On(back, event::LeftUp, command::JumpToScene, toMenu);
            AddCommand(scene.programs.GetProgram(MakeEventCode(EventKind::Key, platform::key::Escape)),
                       command::JumpToScene, toMenu);
        }
        return scene;
    }

    void MakeMenu() {
        VisionChapter& scene = AddScene(Menu, u"Made with Ambrel");
        studio_.AddText(scene, u"Hint",
                        WString(TextFormat) + u"Choose one. Escape brings you back, |Bq|b ends the show.", 62,
                        112);
        const struct {
            const char16_t* caption;
            // Presentation that the menu entry plays. Null if the entry opens a scene instead.
            const char* file;
            const char16_t* scene;
        } entries[] = {
            {u"A balloon above the lakes", "lake.vzn", nullptr},
            {u"Models that turn", "models.vzn", nullptr},
            {u"Chimes", nullptr, u"Chimes"},
            {u"Northern lights", nullptr, u"Northern lights"},
            {u"A guest book", nullptr, u"Guest book"},
        };
        double y = 150;
        for (const auto& entry : entries) {
            ButtonActor& button = studio_.AddButton(scene, entry.caption, {60, y, 260, 42});
            if (entry.file)
                On(button, event::LeftUp, command::PlayPresentation,
                   {{CommandField::FileName, StoredPath(entry.file)}});
            else
                On(button, event::LeftUp, command::JumpToScene,
                   {{CommandField::SceneName, WString(entry.scene)}});
            y += 54;
        }
    }

    /// Creates a scene with bars that sound when they are clicked or their key is pressed.
    void MakeChimes() {
        VisionChapter& scene = AddScene(u"Chimes", u"Chimes");
        studio_.AddText(scene, u"Hint", WString(TextFormat) + u"Click the bars, or press |B1|b to |B8|b.", 62,
                        112);
        constexpr int Steps[] = {0, 2, 4, 5, 7, 9, 11, 12}; // semitones above the lowest note
        const Colour colours[] = {{196, 62, 62},  {214, 122, 48}, {222, 184, 60}, {104, 176, 84},
                                  {60, 166, 152}, {62, 128, 200}, {104, 96, 200}, {168, 88, 178}};
        for (int i = 0; i < 8; ++i) {
            const std::string file = folder_ + "/chime" + std::to_string(i + 1) + ".wav";
            WriteChime(file, 523.25 * std::pow(2, Steps[i] / 12.0));
            const double height = 270 - i * 16;
            ButtonActor& bar =
                studio_.AddButton(scene, WString(i + 1), {100.0 + i * 76, 300 - height / 2, 62, height});
            for (int state = 0; state < 3; ++state) {
                ButtonStateAppearance look = bar.GetStateAppearance(state);
                look.insideColour = colours[i].Scaled(state == 0 ? 1 : state == 1 ? 1.2 : 0.8);
                look.highColour = colours[i].Scaled(1.5);
                look.lowColour = colours[i].Scaled(0.5);
                look.format = u"|F'Tahoma'14:|CFFFFFF|A";
                bar.SetStateAppearance(state, look);
            }
            const CommandFields sound{{CommandField::FileName, StoredPath(file)}};
            On(bar, event::LeftDown, command::PlaySound, sound);
            AddCommand(scene.programs.GetProgram(MakeEventCode(EventKind::Key, '1' + i)), command::PlaySound,
                       sound);
        }
    }

    void MakeCinema() {
        VisionChapter& scene = AddScene(u"Northern lights", u"Northern lights");
        const std::string file = folder_ + "/lights.avi";
        WriteNorthernLights(file);
        Actor& film = studio_.Add(scene, ActorTypeCode::Media, u"Film", StoredPath(file), 400, 292);
        StepPath& path = *film.FirstPath();
        path.SetSizeRange(0, path.GetLastPointIndex(), {576, 324, COORD_UNSET});
        FinishPath(film);
        double x = 340; // to the left of the button "Back to the menu"
        for (const auto& [caption, code] : {std::pair{u"Play", command::MediaPlay},
                                            {u"Pause", command::MediaPause},
                                            {u"Stop", command::MediaStop}}) {
            On(studio_.AddButton(scene, caption, {x, 540, 80, 32}), event::LeftUp, code,
               {{CommandField::ActorName, WString(u"Film")}});
            x += 88;
        }
    }

    void MakeGuestBook() {
        VisionChapter& scene = AddScene(u"Guest book", u"A guest book", "morning.png");
        auto& window =
            static_cast<WindowActor&>(studio_.Add(scene, ActorTypeCode::Window, u"Page", u"", 400, 320));
        StepPath& path = *window.FirstPath();
        path.SetSizeRange(0, path.GetLastPointIndex(), {420, 230, COORD_UNSET});
        FinishPath(window);
        window.noMessaging = true; // viewers must not drag the window away from the texts and buttons on it
        studio_.AddText(scene, u"Question", u"|F'Tahoma'12:|CFFFFFF|AWho was here? Click the line and type:",
                        215, 275);
        Actor& name = studio_.AddText(scene, u"Name", u"|F'Georgia'18:|CFFE14A|AYour name", 215, 315);
        name.seeThroughMessaging = false; // clicks between the letters also count as clicks on the text
        On(name, event::LeftUp, command::EditText,
           {{CommandField::ActorName, WString(u"Name")},
            {CommandField::MaxChars, int64_t{24}},
            {CommandField::VariableName, WString(u"Guest")}});
        studio_.presentation.variables.AddVariable(u"Guest", true);
        On(name, event::Birth, command::Set,
           {{CommandField::VariableName, WString(u"Guest")},
            {CommandField::ValueText, WString(u"whoever you are")}});
        FinishPath(studio_.Add(scene, ActorTypeCode::Check, u"Liked", u"", 226, 362));
        studio_.AddText(scene, u"Liked it", u"|F'Tahoma'12:|CFFFFFF|AI liked the balloon", 246, 362);
        On(studio_.AddButton(scene, u"Sign", {470, 385, 110, 30}), event::LeftUp, command::JumpToScene,
           {{CommandField::SceneName, WString(u"Thanks")}});
    }

    /// Creates a scene in which the signed page of the guest book flies away, accompanied by a chime.
    void MakeThanks() {
        VisionChapter& scene = AddScene(u"Thanks", u"Thank you for your visit,");
        Actor& guest = studio_.AddText(scene, u"Guest", u"|F'Georgia'30:|CFFE14A|Awhoever you are", 60, 130);
        // The path contains the position of the text. Align the text's centre with that of the title, because
        // the centre stays in place when the text changes.
        StepPath& place = *guest.FirstPath();
        const double middle = scene.FindActorByName(u"Title")->FirstPath()->GetPosition(1).x;
        place.SetPositionRange(0, place.GetLastPointIndex(), {middle, 130, COORD_UNSET});
        On(guest, event::Birth, command::ChangeText,
           {{CommandField::ActorName, WString(u"Guest")}, {CommandField::VariableName, WString(u"Guest")}});
        Actor& page = studio_.Add(scene, ActorTypeCode::LastScene, u"Signed page", u"", 400, 300);
        const std::vector<Vector3> way{{400, 300}, {420, 330}, {600, 380}};
        MoveAlongCurve(page, way, 2.5);
        StepPath& path = *page.FirstPath();
        const int last = path.GetLastPointIndex();
        for (int i = 0; i <= last; ++i) {
            const double scale = i <= 1 ? 1 : i == 2 ? 0.7 : 0.35;
            path.SetSizeRange(i, i, {800 * scale, 600 * scale, COORD_UNSET});
            path.GetPointEvent(i)->keyed |= property::Size;
        }
        FinishPath(page);
        Actor& chime =
            studio_.Add(scene, ActorTypeCode::Sound, u"Chime", StoredPath(folder_ + "/chime8.wav"), 400, 300);
        MoveAlongCurve(chime, way, 2.5);
        FinishPath(chime);
    }

    Studio studio_{800, 600};
    /// Folder for the files that this program creates. The other samples are in the same parent folder.
    const std::string folder_;
};

} // namespace
} // namespace ambrel

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "expected: a folder for sounds and films, and the file to write\n";
        return 2;
    }
    try {
        ambrel::Show(arguments[1]).Write(arguments[2]);
    } catch (const std::exception& error) {
        std::cerr << "show: " << error.what() << '\n';
        return 1;
    }
}
