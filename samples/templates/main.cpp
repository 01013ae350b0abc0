// Writes the scene templates that come with the editor.

#include "engine/actors/TextActor.h"
#include "engine/host/files/FileTypes.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/publishing/Publish.h"
#include "platform/files/Paths.h"
#include "samples/common/Studio.h"

#include <iostream>

namespace ambrel {
namespace {

/// A background picture, and text styles that are readable on it.
struct Ground {
    const char* picture;
    const char16_t* title;
    const char16_t* text;
};
constexpr Ground Cover{"dawn", u"|F'Georgia'96:|CFFFFFF|S0505203058|A",
                       u"|F'Tahoma'36:|CFFFFFF|S0202203058|A"};
constexpr Ground Dawn{"dawn", u"|F'Georgia'54:|CFFFFFF|S0303203058|A",
                      u"|F'Tahoma'36:|CFFFFFF|S0202203058|A"};
constexpr Ground Paper{"paper", u"|F'Georgia'54:|C1F3B6A|A", u"|F'Tahoma'36:|C1B2740|A"};
constexpr Ground Night{"night", u"|F'Georgia'54:|CFFFFFF|A", u"|F'Tahoma'36:|CC7D6F0|A"};

constexpr double Left = 144, Width = 1632, TitleTop = 48, Top = 244; // below a title of two lines

struct Folders {
    std::string art, templates;
};

class Template {
public:
    Template(const Folders& folders, const char* name, const Ground& ground)
        : name_(name), folder_(folders.templates), art_(folders.art), ground_(ground),
          scene_(studio_.AddScene(name)) {
        scene_.endRule = EndRule::MouseReleased;
        // Remove all actions of keys, e.g. the key that ends the show. They would be copied into the author's
        // presentation, where viewers may type.
        studio_.presentation.programs = ProgramMap();
        studio_.AddSceneBackground(scene_, u"Ground",
                                   platform::StoredPath(folders.art + "/" + ground.picture + ".png"));
    }

    // Functions that add texts. x and y are the upper left corner of a text, `width` is its available width.

    void Title(const char16_t* text, double y = TitleTop) {
        Appear(u"Title", ground_.title, text, Left, y, Width, 0);
    }
    void Text(const char16_t* name, const char16_t* text, double x, double y, double width) {
        Appear(name, ground_.text, text, x, y, width, 0.3);
    }
    // Functions that add placeholders for the author's own pictures and films.

    void Picture(const char16_t* name, const Rect& place) {
        Place(ActorTypeCode::Image, name, platform::StoredPath(art_ + "/picture.png"), place);
    }
    void Film(const char16_t* name, const Rect& place) {
        Place(ActorTypeCode::Media, name, TemplateName, place);
    }
    void Button(const char16_t* caption, const Rect& place, CommandCode code,
                const CommandFields& fields = {}) {
        ButtonActor& button = studio_.AddButton(scene_, caption, place);
        button.ScaleLetters(3); // the usual size is for a canvas of 800 x 600
        On(button, event::LeftUp, code, fields);
        scene_.endRule = EndRule::Never;
    }

    void Save() {
        PublishSettings settings{.type = PublishType::Template,
                                 .fileName = platform::StoredPath(folder_ + "/" + name_ + ".vzn")};
        if (CreatePackage(settings, studio_.presentation) != PublishResult::Done)
            throw std::runtime_error(std::string("cannot write the template ") + name_);
    }

private:
    void Place(ActorTypeCode type, const char16_t* name, const WString& content, const Rect& place) {
        Actor& actor =
            studio_.Add(scene_, type, name, content, place.x + place.width / 2, place.y + place.height / 2);
        StepPath& path = *actor.FirstPath();
        path.SetSizeRange(0, path.GetLastPointIndex(), {place.width, place.height, COORD_UNSET});
        FinishPath(actor);
    }
    /// Adds a text that fades in.
    void Appear(const char16_t* name, const char16_t* format, const char16_t* text, double x, double y,
                double width, double delay) {
        Actor& actor = studio_.Add(scene_, ActorTypeCode::Text, name, WString(format) + text, x, y);
        TextObject& object = *static_cast<TextActor&>(actor).GetTextObject();
        object.SetTextFitMode(TextObject::Fit::WordWrap);
        object.SetBoxWidth(static_cast<int>(width));
        actor.sizeLocked = false;
        StepPath& path = *actor.FirstPath();
        path.SetSizeRange(0, path.GetLastPointIndex(), {width, object.GetHeight(), COORD_UNSET});
        Vector3 place = path.GetPosition(1);
        place += {width / 2, object.GetHeight() / 2, 0};
        MoveAlongStops(actor, {{place, 0.1 + delay, 1}, {place, 0.6, 1}, {place, 0.1}, {place}});
    }

    Studio studio_{1920, 1080};
    const char* name_;
    const std::string folder_, art_;
    const Ground& ground_;
    VisionChapter& scene_;
};

void WriteAll(const Folders& folders) {
    {
        Template scene(folders, "Title", Cover);
        scene.Title(u"Title of the show", 300);
        scene.Text(u"Subtitle", u"Your name, the place, the year", Left, 230, Width);
        scene.Save();
    }
    {
        Template scene(folders, "Title and text", Paper);
        scene.Title(u"What this page is about");
        scene.Text(u"Text",
                   u"The first thing to know\n\nThe second one\n\nAnd a third, which may take a little "
                   u"longer to tell",
                   Left, Top, Width);
        scene.Save();
    }
    {
        Template scene(folders, "Picture with caption", Paper);
        scene.Picture(u"Picture", {360, 72, 1200, 800});
        scene.Text(u"Caption", u"|jCWhat the picture shows", 360, 900, 1200);
        scene.Save();
    }
    {
        Template scene(folders, "Two columns", Paper);
        scene.Title(u"This and that");
        scene.Picture(u"Left picture", {Left, Top, 768, 512});
        scene.Picture(u"Right picture", {1008, Top, 768, 512});
        scene.Text(u"Left text", u"What is on this side\nand what follows from it", Left, Top + 528, 768);
        scene.Text(u"Right text", u"What is on the other\nand how they differ", 1008, Top + 528, 768);
        scene.Save();
    }
    {
        Template scene(folders, "Film", Night);
        scene.Film(u"Film", {240, 60, 1440, 810});
        scene.Text(u"Caption", u"Name of the film", 240, 912, 780);
        const CommandFields film{{CommandField::ActorName, WString(u"Film")}};
        scene.Button(u"Play", {1044, 900, 192, 72}, command::MediaPlay, film);
        scene.Button(u"Pause", {1260, 900, 192, 72}, command::MediaPause, film);
        scene.Button(u"Go on", {1488, 900, 192, 72}, command::NextScene);
        scene.Save();
    }
    {
        Template scene(folders, "Menu", Dawn);
        scene.Title(u"Where to?");
        const char16_t* const captions[] = {u"First subject", u"Second subject", u"Third subject",
                                            u"Fourth subject"};
        for (int i = 0; i < 4; ++i)
            scene.Button(captions[i], {Left, Top + i * 132, 672, 104}, command::NextScene);
        scene.Button(u"End", {Left, Top + 552, 240, 80}, command::EndPresentation);
        scene.Save();
    }
}

} // namespace
} // namespace ambrel

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "expected: the folder of the grounds, and that of the templates\n";
        return 2;
    }
    try {
        ambrel::WriteAll({arguments[1], arguments[2]});
    } catch (const std::exception& error) {
        std::cerr << "templates: " << error.what() << '\n';
        return 1;
    }
}
