// Writes the tutorial presentation: six short lessons with pictures of the editor.

#include "engine/path/StepPath.h"
#include "platform/files/Paths.h"
#include "samples/common/Studio.h"

#include <iostream>

namespace ambrel {
namespace {

constexpr char16_t Menu[] = u"Menu";
constexpr char16_t TitleFormat[] = u"|F'Georgia'28:|CFFFFFF|A";
constexpr char16_t TextFormat[] = u"|F'Tahoma'12:|CDCE7F8|A";
constexpr char16_t CaptionFormat[] = u"|F'Tahoma'13:|CFFC845|A";
constexpr Colour Key(255, 0, 255);
constexpr double Left = 50, RemarkY = 484; ///< position of the remarks about a picture

class Tutorial {
public:
    /// `art` is the folder of the drawings, `pictures` that of the screenshots.
    Tutorial(std::string art, std::string pictures) : art_(std::move(art)), pictures_(std::move(pictures)) {}

    void Write(const std::string& file) {
        studio_.presentation.properties.author = "Ambrel";
        studio_.presentation.properties.comment = "How presentations are made";
        // The key F2 has the same code as this letter, so it would end the tutorial.
        studio_.presentation.programs.Remove(MakeEventCode(EventKind::Key, 'q'));
        MakeMenu();
        TheWindow();
        TheActors();
        ThePaths();
        TheLooks();
        TheActions();
        YourTurn();
        studio_.SavePackedPresentation(platform::StoredPath(file));
    }

private:
    static constexpr const char16_t* Lessons[] = {u"The window", u"Actors",  u"Paths",
                                                  u"Looks",      u"Actions", u"Your turn"};

    // --- Functions used by all lessons ---

    VisionChapter& AddScene(const char16_t* name, const char16_t* title) {
        VisionChapter& scene = studio_.AddScene(name);
        scene.endRule = EndRule::Never;
        Picture(scene, "night", 400, 300);
        studio_.AddText(scene, u"Title", WString(TitleFormat) + title, Left, 46);
        return scene;
    }
    VisionChapter& AddLesson(const char16_t* name, const char16_t* title, const char16_t* text) {
        VisionChapter& scene = AddScene(name, title);
        studio_.AddText(scene, u"Text", WString(TextFormat) + text, Left, 92);
        Button(scene, u"Menu", 50, command::JumpToScene, {{CommandField::SceneName, WString(Menu)}});
        Button(scene, u"Show again", 424, command::RestartScene);
        Button(scene, u"Back", 540, command::PreviousScene);
        const bool last = name == Lessons[std::size(Lessons) - 1];
        Button(scene, last ? u"Begin" : u"Next", 650, last ? command::EndPresentation : command::NextScene);
        return scene;
    }
    void Button(VisionChapter& scene, const char16_t* caption, double x, CommandCode code,
                const CommandFields& fields = {}) {
        On(studio_.AddButton(scene, caption, {x, 546, 100, 30}), event::LeftUp, code, fields);
    }
    Actor& Picture(VisionChapter& scene, const char* name, double x, double y) {
        return Picture(scene, name, art_, x, y);
    }
    Actor& Picture(VisionChapter& scene, const char* name, const std::string& folder, double x, double y) {
        Actor& actor = studio_.Add(scene, ActorTypeCode::Image, name,
                                   platform::StoredPath(folder + "/" + name + ".png"), x, y);
        SetTransparent(actor, Key);
        FinishPath(actor);
        return actor;
    }
    /// Adds a screenshot whose upper left corner is at (x, y).
    void AddScreenshot(VisionChapter& scene, const char* name, double x, double y) {
        Actor& picture = Picture(scene, name, pictures_, 0, 0);
        const GObject& object = *picture.FirstObject();
        StepPath& path = *picture.FirstPath();
        path.SetPositionRange(0, path.GetLastPointIndex(),
                              {x + object.GetWidth() / 2, y + object.GetHeight() / 2, COORD_UNSET});
        FinishPath(picture);
    }

    struct Remark {
        Vector3 place; ///< where the pointer stops
        const char16_t* text;
    };
    /// Moves a pointer over the scene. It stops for each remark, and the text appears below.
    void Explain(VisionChapter& scene, const std::vector<Remark>& remarks) {
        constexpr double travel = 0.8, rest = 2.8, fade = 0.3;
        std::vector<Stop> way{{{400, 440}, travel}};
        double begin = travel;
        for (const Remark& remark : remarks) {
            const bool last = &remark == &remarks.back();
            way.push_back({remark.place, rest});
            way.push_back({remark.place, travel});
            Actor& text =
                studio_.AddText(scene, u"Remark", WString(CaptionFormat) + remark.text, Left, RemarkY);
            const Vector3 at = text.FirstPath()->GetPosition(1);
            std::vector<Stop> life{{at, begin, 1}, {at, fade, 1}, {at, rest, 0}};
            if (!last) life.push_back({at, fade, 0});
            life.push_back({at, 0, last ? 0 : 1});
            MoveAlongStops(text, life);
            begin += rest + travel;
        }
        MoveAlongStops(Picture(scene, "pointer", 0, 0), way);
    }

    // --- The lessons ---

    void MakeMenu() {
        VisionChapter& scene = AddScene(Menu, u"How presentations are made");
        studio_.AddText(
            scene, u"Text",
            WString(TextFormat) +
                u"Six short lessons. Begin with the first, or choose one. Escape ends the tutorial.",
            Left, 92);
        for (size_t i = 0; i < std::size(Lessons); ++i)
            On(studio_.AddButton(scene, WString(static_cast<int>(i) + 1) + u"   " + Lessons[i],
                                 {Left, 140.0 + i * 58, 300, 44}),
               event::LeftUp, command::JumpToScene, {{CommandField::SceneName, WString(Lessons[i])}});
        Button(scene, u"End", 650, command::EndPresentation);
        Actor& balloon = Picture(scene, "balloon", 560, 330);
        MoveAlongCurve(balloon, {{560, 350}, {590, 290}, {560, 230}, {540, 290}, {560, 350}}, 16);
        FinishPath(balloon);
    }

    void TheWindow() {
        VisionChapter& scene =
            AddLesson(Lessons[0], u"The window", u"This is the editor, with a scene open.");
        constexpr double x = 50, y = 120;
        AddScreenshot(scene, "tour-window", x, y);
        Explain(scene, {{{x + 150, y + 16}, u"Menus: everything that the editor can do"},
                        {{x + 130, y + 40}, u"Tools: the commands that you need most"},
                        {{x + 90, y + 72}, u"These buttons put something new on the scene"},
                        {{x + 400, y + 72}, u"These pages hold all settings of the selected actor"},
                        {{x + 400, y + 250}, u"The scene. Click something to select it, then drag it"}});
    }

    void TheActors() {
        VisionChapter& scene =
            AddLesson(Lessons[1], u"Everything is an actor",
                      u"Everything in a scene is called an actor. These buttons insert them:");
        AddScreenshot(scene, "tour-insert", 50, 120);
        constexpr double rise = 0.7;
        const auto enter = [&](Actor& actor, double delay) {
            const Vector3 at = actor.FirstPath()->GetPosition(1);
            const Vector3 below{at.x, at.y + 40, at.z};
            MoveAlongStops(actor, {{below, delay, 1}, {below, rise, 1}, {at, 0.1}, {at}});
        };
        enter(Picture(scene, "balloon", 140, 310), 0.5);
        enter(studio_.AddText(scene, u"A", WString(CaptionFormat) + u"A picture", 108, 410), 0.5);
        enter(studio_.AddText(scene, u"Words", u"|F'Georgia'30:|CFFFFFF|S0202101530|AWords", 290, 310), 1.5);
        enter(studio_.AddText(scene, u"B", WString(CaptionFormat) + u"A text", 322, 410), 1.5);
        ButtonActor& button = studio_.AddButton(scene, u"Press me", {520, 290, 140, 40});
        On(button, event::LeftUp, command::ChangeText,
           {{CommandField::ActorName, button.Name()}, {CommandField::NewText, WString(u"Thank you")}});
        enter(button, 2.5);
        enter(studio_.AddText(scene, u"C", WString(CaptionFormat) + u"A button", 558, 410), 2.5);
        studio_.AddText(scene, u"More", WString(TextFormat) + u"Films, sounds and 3D models are actors, too.",
                        Left, RemarkY);
    }

    void ThePaths() {
        VisionChapter& scene = AddLesson(
            Lessons[2], u"Every actor has a path",
            u"It begins at the green point and ends at the red one. Drag the points, and the line follows.");
        constexpr double x = 70, y = 116;
        AddScreenshot(scene, "tour-path", x, y);
        Actor& balloon = Picture(scene, "balloon-far", 0, 0);
        // Control points of the path, for a screenshot whose upper left corner is at (60, 130). The next line
        // moves them to the real place of the screenshot.
        std::vector<Vector3> points{{160, 470}, {250, 380}, {430, 330}, {560, 210}, {680, 170}};
        for (Vector3& point : points) point += Vector3{x - 60, y - 130, 0};
        MoveAlongCurve(balloon, points, 9);
        FinishPath(balloon);
        studio_.AddText(scene, u"Keys",
                        WString(CaptionFormat) +
                            u"|BS|b adds a point, |BD|b deletes it. The |BPath|b page sets the time.",
                        Left, 518);
    }

    void TheLooks() {
        VisionChapter& scene = AddLesson(
            Lessons[3], u"Actors change on their way",
            u"Each point of a path can have its own look. Between two points, the actor changes gradually.");
        struct {
            double x;
            const char16_t* text;
        } const columns[] = {{130, u"Transparency"}, {400, u"Size"}, {670, u"Shadow"}};
        for (const auto& column : columns) {
            Actor& balloon = Picture(scene, "balloon", column.x, 300);
            const Vector3 at = balloon.FirstPath()->GetPosition(1);
            const Vector3 size = balloon.FirstPath()->GetSize(1);
            MoveAlongStops(balloon, {{at, 2}, {at, 2}, {at, 2}, {at, 2}, {at}});
            StepPath& path = *balloon.FirstPath();
            for (const int point : {2, 4}) {
                PointEvent& event = *path.GetPointEvent(point);
                if (column.x < 200) {
                    SetAlpha(balloon, point - 1, 30);
                } else if (column.x < 500) {
                    path.SetSize(point, {size.x * 0.4, size.y * 0.4, size.z});
                    event.keyed |= property::Size;
                } else {
                    PointEvent& first = *path.GetPointEvent(1);
                    first.keyed |= property::Shadow | property::ShadowAlpha;
                    first.states.front().flags |= ActorState::DropShadow;
                    first.states.front().shadowAlpha = 110;
                    event.keyed |= property::ShadowOffset;
                    event.states.front().shadowOffset = {45, 25, 0};
                }
            }
            for (const int point : {3, 5})
                path.GetPointEvent(point)->keyed |= property::Size | property::ShadowOffset;
            FinishPath(balloon);
            Actor& caption =
                studio_.AddText(scene, column.text, WString(CaptionFormat) + column.text, 0, 420);
            StepPath& place = *caption.FirstPath();
            place.SetPositionRange(0, place.GetLastPointIndex(), {column.x, 420, COORD_UNSET});
            FinishPath(caption);
        }
        studio_.AddText(
            scene, u"How",
            WString(TextFormat) +
                u"Select a point, then change the look on the |BEmbellish|b page, or drag the frame.",
            Left, RemarkY);
    }

    void TheActions() {
        VisionChapter& scene = AddLesson(Lessons[4], u"Actors react",
                                         u"A click, a key or a point of the path can start actions. You set "
                                         u"them on the |BActions|b page:");
        AddScreenshot(scene, "tour-actions", 50, 116);
        Actor& balloon = Picture(scene, "balloon", 600, 410);
        studio_.AddText(scene, u"Try",
                        WString(CaptionFormat) + u"Each of these buttons has one action. Try them:", Left,
                        330);
        const CommandFields to{{CommandField::ActorName, balloon.Name()}};
        On(studio_.AddButton(scene, u"Hide the balloon", {50, 360, 170, 34}), event::LeftUp, command::Hide,
           to);
        On(studio_.AddButton(scene, u"Show the balloon", {236, 360, 170, 34}), event::LeftUp, command::Show,
           to);
        studio_.AddText(
            scene, u"Hint",
            WString(TextFormat) +
                u"Other actions go to another scene, play a sound, ask a question\nor count points.",
            Left, 436);
    }

    void YourTurn() {
        VisionChapter& scene =
            AddLesson(Lessons[5], u"Now it is your turn", u"Your first scene takes five steps:");
        const char16_t* const steps[] = {
            u"Click the picture of an empty scene, or |BInsert > Scene > Blank Scene|b.",
            u"Click |BText|b at the top left, type, then click beside it.",
            u"Click |BPath|b at the top, and drag the red mark to where the text should fly.",
            u"Press |BSpace|b and watch. |BEsc|b brings you back.",
            u"Save your work with |BCtrl + S|b.",
        };
        double y = 150;
        for (size_t i = 0; i < std::size(steps); ++i, y += 52) {
            Actor& number = studio_.AddText(
                scene, u"Number", WString(u"|F'Georgia'26:|CFFC845|A") + WString(static_cast<int>(i) + 1),
                Left, y);
            Actor& text =
                studio_.AddText(scene, u"Step", WString(u"|F'Tahoma'14:|CFFFFFF|A") + steps[i], Left + 44, y);
            for (Actor* actor : {&number, &text}) {
                const Vector3 at = actor->FirstPath()->GetPosition(1);
                const Vector3 right{at.x + 30, at.y, at.z};
                MoveAlongStops(*actor, {{right, 0.2 + i * 0.7, 1}, {right, 0.5, 1}, {at, 0.1}, {at}});
            }
        }
        studio_.AddText(scene, u"Help",
                        WString(TextFormat) + u"|BF1|b opens the help, |BF2|b lists all keys.", Left, 440);
    }

    Studio studio_{800, 600};
    const std::string art_, pictures_;
};

} // namespace
} // namespace ambrel

int main(int count, char** arguments) {
    if (count != 4) {
        std::cerr
            << "expected: the folders of the drawings and of the editor's pictures, and the file to write\n";
        return 2;
    }
    try {
        ambrel::Tutorial(arguments[1], arguments[2]).Write(arguments[3]);
    } catch (const std::exception& error) {
        std::cerr << "tutorial: " << error.what() << '\n';
        return 1;
    }
}
