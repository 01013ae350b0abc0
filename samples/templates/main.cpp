// Writes the scene templates that come with the editor.

#include "engine/actors/TextActor.h"
#include "engine/host/FileTypes.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Publish.h"
#include "platform/Paths.h"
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
constexpr Ground Dawn{"dawn", u"|F'Georgia'40:|CFFFFFF|S0202203058|A",
                      u"|F'Tahoma'16:|CFFFFFF|S0101203058|A"};
constexpr Ground Paper{"paper", u"|F'Georgia'28:|C1F3B6A|A", u"|F'Tahoma'15:|C1B2740|A"};
constexpr Ground Night{"night", u"|F'Georgia'28:|CFFFFFF|A", u"|F'Tahoma'13:|CC7D6F0|A"};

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

    void Title(const char16_t* text, double x, double y, double width) {
        Appear(u"Title", ground_.title, text, x, y, width, 0);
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
        On(studio_.AddButton(scene_, caption, place), event::LeftUp, code, fields);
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

    Studio studio_{800, 600};
    const char* name_;
    const std::string folder_, art_;
    const Ground& ground_;
    VisionChapter& scene_;
};

void WriteAll(const Folders& folders) {
    {
        Template scene(folders, "Title", Dawn);
        scene.Title(u"Title of the show", 70, 130, 660);
        scene.Text(u"Subtitle", u"Your name, the place, the year", 74, 204, 656);
        scene.Save();
    }
    {
        Template scene(folders, "Title and text", Paper);
        scene.Title(u"What this page is about", 60, 44, 680);
        scene.Text(u"Text",
                   u"The first thing to know\n\nThe second one\n\nAnd a third, which may take a little "
                   u"longer to tell",
                   64, 130, 672);
        scene.Save();
    }
    {
        Template scene(folders, "Picture with caption", Paper);
        scene.Picture(u"Picture", {100, 50, 600, 400});
        scene.Text(u"Caption", u"What the picture shows", 100, 468, 600);
        scene.Save();
    }
    {
        Template scene(folders, "Two columns", Paper);
        scene.Title(u"This and that", 60, 44, 680);
        scene.Picture(u"Left picture", {60, 120, 330, 220});
        scene.Picture(u"Right picture", {410, 120, 330, 220});
        scene.Text(u"Left text", u"What is on this side\n\nand what follows from it", 60, 362, 330);
        scene.Text(u"Right text", u"What is on the other\n\nand how they differ", 410, 362, 330);
        scene.Save();
    }
    {
        Template scene(folders, "Film", Night);
        scene.Film(u"Film", {80, 40, 640, 400});
        scene.Text(u"Caption", u"Name of the film", 80, 462, 366);
        const CommandFields film{{CommandField::ActorName, WString(u"Film")}};
        scene.Button(u"Play", {456, 458, 80, 30}, command::MediaPlay, film);
        scene.Button(u"Pause", {544, 458, 80, 30}, command::MediaPause, film);
        scene.Button(u"Go on", {640, 458, 80, 30}, command::NextScene);
        scene.Save();
    }
    {
        Template scene(folders, "Menu", Dawn);
        scene.Title(u"Where to?", 70, 60, 660);
        const char16_t* const captions[] = {u"First subject", u"Second subject", u"Third subject",
                                            u"Fourth subject"};
        for (int i = 0; i < 4; ++i)
            scene.Button(captions[i], {74, 160.0 + i * 58, 280, 44}, command::NextScene);
        scene.Button(u"End", {74, 412, 100, 32}, command::EndPresentation);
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
