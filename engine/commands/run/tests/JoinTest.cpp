/*
 * Plays small presentations before and after their scenes are merged, copied or renamed, and
 * mostly requires that the viewer sees the same. Both fixtures build on Playing with a Watch
 * method that sets `noted`, plays from a given scene and clears the callback again; numbered
 * Trigger commands in the scenes mark the moments to record. The result of Merge serves as the
 * index of the first inserted scene, so that Watch can start there and skip what the presentation
 * held before. A test that installs its own Notifier must put the former one back before the local
 * object goes out of scope.
 */
#include "engine/actors/TextActor.h"
#include "engine/commands/run/tests/Playing.h"
#include "engine/commands/script/ScriptHost.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/log/Notifier.h"
#include "engine/presentation/playing/PlayHooks.h"

using namespace ambrel;

namespace {

/// Tests for joining presentations. The scenes jump to each other in all possible ways, also by scripts and
/// variables.
struct JoinPresentation : Playing {
    std::vector<std::string> seen;

    // Builds the name and text of one script, with a first line that declares its owner. A name
    // that starts with a quote is already a full path and stays as it is; a plain one goes under
    // "Global", so Check gets the line `ABFunction "Global"."Check"`.
    static std::pair<std::u16string, std::u16string> Script(const std::u16string& name,
                                                            const char16_t* text) {
        const std::u16string owner = name.starts_with(u'"') ? name : u"\"Global\".\"" + name + u"\"";
        return {name, u"ABFunction " + owner + u"\n" + text};
    }
    // Start reaches Quiz by a script whose name is in the variable Which, Quiz goes to End by
    // goSub in a script, End goes to Last by a scene command, and Last ends the play. Each way of
    // storing a reference must survive a merge or a renaming.
    static fixture::Presentation Course() {
        using namespace fixture;
        Presentation show;
        show.variables = {{u"Score", u"3"}, {u"Which", u"Go"}, {u"Answer", u""}};
        show.scripts = {
            Script(u"Check", u"\"Title\".change(\"checked\"); argument + 1"),
            Script(u"Go", u"if (1 > 2) next()\nelse jumpTo(\"Quiz\")"),
            Script(u"\"Quiz\".\"Birth\"", u"for (i = 0; i < 3; i++) \"Title\".change(\"quiz \" + i)"),
            Script(u"\"Quiz\".\"Title\".\"Birth\"", u"\"Quiz\".\"Mark\".change(\"marked\")"),
            Script(u"Back", u"\"Quiz\".goSub('End')")};
        // Birth only raises trigger 9, and the program of trigger 9 does the work. The scene's own
        // number is inserted before the last command because that one leaves the scene or ends the
        // play, so a trigger behind it would come too late to be noted.
        const auto scene = [](const char16_t* name, int number, fixture::Program program) {
            program.insert(program.end() - 1, Trigger(number));
            return SceneRecord{.name = name,
                               .actors = {Text(u"Title", name), Text(u"Mark", u"-")},
                               .programs = {{TriggerEvent(9), program}, {Birth, {Trigger(9)}}},
                               .endRule = 1};
        };
        show.scenes = {
            scene(u"Start", 1, {RunScript(u"Check", u"", u"Score", u"Answer"), RunScript(u"", u"Which")}),
            scene(u"End", 2, {fixture::Scene(2, u"Last")}), scene(u"Quiz", 3, {RunScript(u"Back")}),
            scene(u"Last", 4, {EndPresentation()})};
        return show;
    }
    /// Plays from this scene on, and returns what the viewer sees.
    std::vector<std::string> Watch(int first = 0) {
        seen.clear();
        // Writes one line for each trigger: its number, the texts of Title and Mark, and the value
        // of Answer. Trigger 9 merely starts a scene's program, before there is a result to see,
        // and is left out.
        noted = [this](int64_t trigger) {
            if (trigger == 9) return;
            WString line = WString(static_cast<int32_t>(trigger));
            for (const char* name : {"Title", "Mark"})
                line << u" " << static_cast<TextActor*>(FindPlayingActor(name))->GetTextObject()->GetText();
            seen.push_back((line << u" " << Value(u"Answer")).ToUtf8());
        };
        EXPECT_TRUE(vision.Play(rules, first));
        // The callback holds `this` and writes to `seen`, so it must not stay active for a later
        // play that does not expect it.
        noted = nullptr;
        return seen;
    }
};

TEST_F(JoinPresentation, ScenesPlayTheSameInOtherPresentations) {
    const TemporaryFolder folder;
    const WString file = folder.Path() + u"\\course.vzn";
    Course().Save(NativePath(file));
    vision.Load(file);
    const std::vector<std::string> before = Watch();
    // Check gets Score, 3, and its result 4 goes to Answer, which keeps it in all later scenes. In
    // Go, 1 > 2 is false, so Quiz follows, where the loop ends with i = 2 and the birth script of
    // Title marks the other actor. The order of the numbers, 1, 3, 2, 4, shows that the jumps
    // count and not the order of the scenes.
    EXPECT_THAT(before,
                testing::ElementsAre("1 checked - 4", "3 quiz 2 marked 4", "2 End - 4", "4 Last - 4"));
    // Each scene is taken out in two ways, as a file and as a presentation in memory. Both are
    // made before the Reset below, while the scenes still exist. The chapter is copied first
    // because MakePresentationFromScene takes ownership of what it gets.
    std::vector<std::unique_ptr<Vision>> copies;
    for (int i = 0; i < vision.GetChapterCount(); ++i) {
        vision.SaveScene(file + WString(i), i);
        copies.push_back(
            vision.MakePresentationFromScene(std::make_unique<VisionChapter>(*vision.Scenes()[i])));
    }

    vision.Reset();
    // The pieces are added in their old order, so Start is scene 0 again and Watch needs no index.
    // References to a scene that arrives later, such as Quiz from Start, must work once all are
    // there.
    for (size_t i = 0; i < copies.size(); ++i) vision.Merge(file + WString(static_cast<int32_t>(i)));
    EXPECT_EQ(Watch(), before) << "saved one by one";
    vision.Reset();
    for (const auto& copy : copies) vision.JoinPresentation(*copy, nullptr);
    EXPECT_EQ(Watch(), before) << "copied one by one";

    fixture::Presentation other = Course();
    // With no variables here, Score, Which and Answer have to come along with the merged file.
    other.variables.clear();
    // Every script here stops the presentation at its end. If a merged scene ran a script of the
    // same name from this presentation instead of its own, the play would end early and the lines
    // would differ from `before`.
    for (auto& [name, text] : other.scripts) text += u"\npres.stop()";
    Load(other);
    EXPECT_EQ(Watch(vision.Merge(file)), before) << "the presentation has other scenes with the same names";
    EXPECT_EQ(Watch(vision.Merge(file)), before) << "the scenes were added twice";
    fixture::Presentation longer = Course();
    // The additional scenes come after the four of the course and are not reached by any jump, so
    // the expected lines stay the same while the number of scenes grows by 24 with each merge.
    for (int i = 0; i < 20; ++i) longer.scenes.push_back({.name = u"Appendix " + WString(i).Utf16Text()});
    longer.Save(NativePath(file));
    for (const char* time : {"once", "twice"})
        EXPECT_EQ(Watch(vision.Merge(file)), before) << "with many more, " << time;
}

TEST_F(JoinPresentation, ScenesAreCopiedWithTheScriptFunctionsTheyUse) {
    using namespace fixture;
    struct : Notifier {
        std::string told;
        void Tell(const WString&, const WString& text) override { told += text.ToUtf8(); }
    } author;
    Notifier& before = Notifier::Current();
    Notifier::Use(&author);
    // Clears the names in the script host, so that definitions from an earlier round cannot hide
    // that a merge failed to bring them.
    const auto forget = [] { ScriptHost::Get().Run("praise = cheer = own = player = undefined"); };
    constexpr std::u16string_view birth = u"\"Presentation\".\"Birth\"";
    // The functions call each other, so a search for what a script needs has to cope with a cycle:
    // cheer(2) leads to praise(1), cheer(1), praise(0) and cheer(0), which gives 'Hurray Ann;
    // Bob'. The semicolons in the loop and in the string must not be taken for ends of statements,
    // nor the comment for an assignment.
    const std::u16string shared = u"function cheer(n) { return n ? praise(n - 1) : 'Hurray ' + player }\n"
                                  u"function praise(n) { return cheer(n) } // unused = 0\n"
                                  u"for (i = 0; i < 2; i++) player = 'Ann; Bob'";
    fixture::Presentation game;
    game.scripts = {Script(std::u16string(birth), shared.c_str()),
                    Script(u"\"Presentation\".\"Death\"", u"unused = 1"),
                    Script(u"Other", u"\"Title\".change('player = 2')"),
                    Script(u"\"Quiz\".\"Birth\"", u"\"Title\".change(cheer(2))")};
    game.scenes = {{.name = u"Menu"},
                   {.name = u"Quiz",
                    .actors = {Text(u"Title", u"-"), Text(u"Mark", u"-")},
                    .programs = {{Birth, {Trigger(1), EndPresentation()}}}}};
    game.variables = {{u"Answer", u""}};
    const TemporaryFolder folder;
    const WString scene = folder.Path() + u"\\quiz.vzn";
    Load(game);
    vision.SaveScene(scene, 1);
    const auto copy = vision.MakePresentationFromScene(std::make_unique<VisionChapter>(*vision.Scenes()[1]));
    Vision saved;
    saved.Load(scene, false);
    // Both ways to take out the scene must keep the same two scripts: the scene's own birth
    // script, and the birth script of the presentation, which defines the cheer it calls.
    for (const Vision* alone : {copy.get(), &saved}) {
        std::vector<std::string> names;
        for (const auto& [name, text] : alone->scripts) names.push_back(name.ToUtf8());
        EXPECT_THAT(names, testing::ElementsAre("\"Presentation\".\"Birth\"", "\"Quiz\".\"Birth\""));
    }
    // `own` is the birth script of the receiving presentation, `seen` the text of Title after the
    // merge, and `missing` the names the author is told about. An assignment to player within a
    // function is no conflict, nor is an identical cheer. Only the last case sets player to
    // another value at the top level: there the shared code stays out, and Title keeps its "-"
    // because cheer does not exist.
    const struct {
        const char16_t* own;
        const char* seen;
        std::string_view missing;
    } cases[] = {
        {u"", "Hurray Ann; Bob", ""},
        {u"function mine() { player = 'Eve' }\nfor (i = 5; i > 0; i--) own = 1", "Hurray Ann; Bob", ""},
        {u"function cheer(n) { return n ? praise(n - 1) : 'Hurray ' + player }", "Hurray Ann; Bob", ""},
        {u"player = 'Eve'\nown = 1", "-", "cheer\nplayer\npraise"}};
    for (const auto& [own, expected, missing] : cases) {
        SCOPED_TRACE(WString(own).ToUtf8());
        fixture::Presentation work{.variables = {{u"Answer", u""}}};
        work.scenes = {{.name = u"Start"}};
        if (*own) work.scripts = {Script(std::u16string(birth), own)};
        Load(work);
        // The second merge meets the code that the first one added and must give the same result
        // and the same message, without adding the code again.
        for (const char* time : {"once", "twice"}) {
            author.told.clear();
            forget();
            const int first = vision.Merge(scene);
            EXPECT_EQ(Watch(first).front(), "1 " + std::string(expected) + " - ") << time;
            EXPECT_THAT(author.told, testing::HasSubstr(missing));
            EXPECT_EQ(author.told.find("Script") == std::string::npos, missing.empty()) << author.told;
        }
        const std::string text = vision.scripts.Find(WString(birth))->ToUtf8();
        EXPECT_EQ(text.find("Ann") == std::string::npos, !missing.empty());
        // Also holds if the name does not occur, since both searches then return npos.
        EXPECT_EQ(text.find("Ann"), text.rfind("Ann")) << "the name must occur only once";
        const std::string mine = WString(own).ToUtf8();
        EXPECT_NE(text.find(mine), std::string::npos);
        // An empty text needs its own condition, because find returns 0 for it and rfind the
        // length of the text. In the case with the identical cheer, this shows that the function
        // is not defined twice.
        EXPECT_TRUE(mine.empty() || text.find(mine) == text.rfind(mine)) << text;
    }
    Notifier::Use(&before);
}

/// The author answers "Separate", so that each presentation keeps its own variables.
TEST_F(JoinPresentation, PresentationsFromOneTemplateKeepSeparateVariables) {
    using namespace fixture;
    struct : Notifier {
        std::string asked;
        int Ask(const WString&, const WString& text, const std::vector<WString>&) override {
            asked += text.ToUtf8();
            return 1;
        }
    } author;
    Notifier& before = Notifier::Current();
    Notifier::Use(&author);
    const TemporaryFolder folder;
    constexpr int Add = 1;
    fixture::Presentation work{.fileName = u"work", .variables = {{u"Points", u"0"}, {u"Bonus", u"5"}}};
    // The program changes Points and only reads Bonus, so only Points can be disturbed by another
    // presentation that shares it.
    work.scenes = {
        {.name = u"Quiz", .programs = {{Birth, {fixture::Variable(Add, u"Points", u"", u"Bonus")}}}}};
    // Saves the same presentation under another folder or file name, so that nothing but the path
    // tells the copies apart. The folder must exist before Save writes to it.
    const auto fileOf = [&](const char* person, const char* name) {
        const WString file = folder.Path() + u"\\" + person + u"\\" + name;
        CreateFolderPath(GetPathFolder(file));
        work.Save(NativePath(file));
        return file;
    };
    vision.Load(fileOf("Anna", "work.vzn"));
    // The cases build on each other and must stay in this order. Ben's second file comes from a
    // folder already asked about, so it gets the same name, Points_Ben_work, without a question.
    // Cy's folder is new and needs one. Anna's is the folder of the loaded presentation itself, so
    // Points keeps its name.
    const struct {
        const char *person, *name;
        bool isAsked;
        const char* points;
    } cases[] = {{"Ben", "work.vzn", true, "Points_Ben_work"},
                 {"Ben", "Quiz.vzn", false, "Points_Ben_work"},
                 {"Cy", "work.vzn", true, "Points_Cy_work"},
                 {"Anna", "Quiz.vzn", false, "Points"}};
    for (const auto& [person, name, isAsked, points] : cases) {
        author.asked.clear();
        const int first = vision.Merge(fileOf(person, name));
        EXPECT_EQ(author.asked.find("Points") != std::string::npos, isAsked) << author.asked;
        EXPECT_EQ(author.asked.find("Bonus"), std::string::npos)
            << "variables that never change need no question";
        const ambrel::Command& add =
            *vision.Scenes()[first]->programs.GetProgram(event::Birth).GetCommandPtr(0);
        EXPECT_EQ(add.Text(CommandField::VariableName), points) << person << name;
    }
    Notifier::Use(&before);
}

/// Tests for scenes of a presentation with a wide canvas that are inserted into one with a smaller canvas.
struct AnotherCanvas : Playing {
    struct Moment {
        std::map<WString, Rect> places;
        platform::Snapshot picture;
    };
    // The ratio of the widths. The height becomes 1080 * 800 / 1920 = 450, and the checks below
    // expect the scene to start 75 pixels from the top.
    static constexpr double Factor = 800 / 1920.0;

    // The monitor is made larger than 1920 x 1080 first, so that the wide scene fits on it at full
    // size and its picture can be compared pixel by pixel.
    AnotherCanvas() {
        desktop.monitors.front().area = {0, 0, 2400, 1400};
        DisplaySettings wide = screen->Settings();
        wide.modeWidth = wide.screenWidth = 1920;
        wide.modeHeight = wide.screenHeight = 1080;
        EXPECT_TRUE(vscreen.ChangeScreen(0, wide));
        view->Resize({0, 0, 1920, 1080});
    }

    // Gives all points of the path the same box. Its x and y are the centre: the ground at 960,
    // 540 with a size of 1920 x 1080 fills the canvas exactly.
    static fixture::Actor At(fixture::Actor actor, const Rect& box, double z) {
        for (fixture::Point& point : actor.path.points) {
            point.x = box.x, point.y = box.y, point.z = z;
            point.width = box.width, point.height = box.height;
        }
        return actor;
    }
    static constexpr int ItBegins = 9, ItEnds = 8;
    static fixture::Presentation Home(const WString& picture) {
        using namespace fixture;
        constexpr int MoveIt = 10, ResizeIt = 11;
        Presentation show{.width = 1920, .height = 1080};
        // Each variable has its own value as its name, so an argument such as 1700 stands for the
        // same number whether it is read as a variable or as a literal.
        for (const char16_t* number : {u"1700", u"1000", u"-300", u"240", u"120", u"24"})
            show.variables.emplace_back(number, number);
        // This program belongs to the presentation and not to the scene, so the key works in the
        // joined presentation only if the merge takes it along, and its sizes have to be scaled as
        // well.
        show.programs[Key('r')] = {fixture::ChangePath(ResizeIt, u"Back", u"240", u"120", u"", false),
                                   Trigger(3), Trigger(ItEnds)};
        SceneRecord scene{.name = u"Home", .endRule = 1, .colour = 0x204060};
        scene.actors = {At(Image(u"Ground", Str(picture.View())), {960, 540, 1920, 1080}, 1),
                        At(Text(u"Title", u"|F'Arial'96:|CFFFFFFAnnual report"), {700, 200, 800, 140}, 2),
                        At(Button(u"Back", u"|F'Tahoma'30:Back to contents"), {400, 600, 360, 72}, 3),
                        At(Button(u"Guest", u"|F'Tahoma'24:|BGuest"), {1200, 700, 200, 48}, 4),
                        At(Button(u"Menu", u"waits above"), {960, -60, 400, 100}, 5)};
        scene.programs[TriggerEvent(ItEnds)] = {EndPresentation()};
        scene.programs[TriggerEvent(ItBegins)] = {
            Trigger(1), fixture::ChangePath(MoveIt, u"Back", u"1700", u"1000", u"", false),
            fixture::ChangePath(MoveIt, u"Guest", u"-300", u"24", u"", true),
            fixture::ChangePath(ResizeIt, u"Guest", u"24", u"", u"", true)};
        scene.programs[Birth] = {Trigger(ItBegins)};
        show.scenes = {scene};
        return show;
    }
    // Records a picture and the places of all actors at triggers 1 and 3. Trigger 1 also sends the
    // key 'r', whose program resizes Back, raises trigger 3 and ends the play, so a complete run
    // has two moments.
    std::vector<Moment> Watch(int first) {
        std::vector<Moment> moments;
        noted = [&](int64_t trigger) {
            if (trigger == ItBegins || trigger == ItEnds) return;
            if (trigger == 1) PlayMessageHook(screen, screen, MSG_CHARKEYDOWN, 'r', 0, nullptr);
            vscreen.Draw();
            // The reference is taken only after the key was sent, because another emplace_back in
            // between could move the elements and leave it dangling.
            Moment& moment = moments.emplace_back();
            moment.picture = desktop.PictureOf(*screen->Window());
            for (const Actor* actor : PlaySession::Current()->CurrentScene()->Actors())
                moment.places[actor->Name()] = actor->FirstObject()->GetPlacement();
        };
        EXPECT_TRUE(vision.Play(rules, first));
        noted = nullptr;
        return moments;
    }
    /// Returns the mean colour of a square.
    static Vector3 ColourOf(const platform::Snapshot& picture, int left, int top, int size) {
        Vector3 sum;
        for (int y = top; y < top + size; ++y)
            for (int x = left; x < left + size; ++x) {
                const uint32_t pixel = picture.At(x, y);
                sum += {double(pixel >> 16 & 255), double(pixel >> 8 & 255), double(pixel & 255)};
            }
        return sum /= size * size;
    }
};

TEST_F(AnotherCanvas, AnInsertedSceneIsScaledToTheCanvas) {
    const TemporaryFolder folder;
    const WString file = folder.Path() + u"\\home.vzn";
    Bitmap lake;
    ASSERT_TRUE(lake.Create({.width = 192, .height = 108}));
    // Sixteen stripes, each a little redder and less green than the one before, so that a ground
    // which is shifted or scaled wrongly differs in colour.
    for (int x = 0; x < 192; x += 12) lake.FillRect({double(x), 0, 12, 108}, Colour(x, 255 - x, 90));
    WString picture = folder.Path() + u"\\lake.png";
    ASSERT_TRUE(lake.Save(picture));
    Home(picture).Save(NativePath(file));
    vision.Load(file);
    const std::vector<Moment> home = Watch(0);
    ASSERT_EQ(home.size(), 2u);

    Load({.scenes = {{.name = u"Report"}}});
    const std::vector<Moment> joined = Watch(vision.Merge(file));
    ASSERT_EQ(joined.size(), 2u);
    for (size_t moment = 0; moment < home.size(); ++moment) {
        SCOPED_TRACE(moment);
        for (const auto& [name, was] : home[moment].places) {
            SCOPED_TRACE(name.ToUtf8());
            // Throws if the merge lost or renamed an actor, so the names must stay the same too.
            const Rect& is = joined[moment].places.at(name);
            // Menu reaches from -110 to -10. Scaling alone would put its lower edge at 75 - 10 *
            // Factor, about 71, where it would show in the strip above the scene; so it must end
            // above the canvas instead.
            if (was.y + was.height < 0) {
                EXPECT_LT(is.y + is.height, 1)
                    << "an actor outside of the old canvas must be invisible here, too";
                continue;
            }
            // The width of each letter is a whole number of pixels, so a text can become a little narrower.
            const double most = name == u"Title" ? 3 : 1.01;
            EXPECT_NEAR(is.x, was.x * Factor, most);
            EXPECT_NEAR(is.y, 75 + was.y * Factor, most);
            EXPECT_NEAR(is.width, was.width * Factor, most);
            EXPECT_NEAR(is.height, was.height * Factor, most);
        }
        // A cell of 48 pixels at home becomes 48 * Factor = 20 here, so both squares show the same
        // part of the scene. Forty columns cover the full width, and 22 rows end at 1056 of 1080.
        // The title ends at 270, within the first six rows, where the letters need a wider
        // tolerance.
        constexpr int Cell = 20, CellAtHome = 48, Strip = 75, RowBelowTitle = 6;
        for (int row = 0; row < 22; ++row) {
            for (int column = 0; column < 40; ++column) {
                const Vector3 difference =
                    ColourOf(home[moment].picture, column * CellAtHome, row * CellAtHome, CellAtHome) -
                    ColourOf(joined[moment].picture, column * Cell, Strip + row * Cell, Cell);
                EXPECT_LT(difference.Length(), row < RowBelowTitle ? 50 : 25) << column << ", " << row;
            }
        }
        EXPECT_EQ(joined[moment].picture.At(400, Strip - 2) & 0xFFFFFF, 0x204060u)
            << "the area above the scaled scene shows the background";
    }
}

TEST_F(JoinPresentation, RenamingUpdatesAllReferences) {
    Load(Course());
    const std::vector<std::string> before = Watch();
    for (const char* name : {"Quiz", "End", "Last"}) {
        // RenameScene changes the references but not the chapter itself, which the next line still
        // finds by its old name and then renames. Titles such as "End" are mere text and must
        // stay, as the comparison with `before` shows.
        vision.RenameScene(name, WString("The ") + name);
        vision.FindChapterByName(name)->SetName(WString("The ") + name);
    }
    // Go is named only in the value of the variable Which, so the renaming has to reach the values
    // of variables as well as the commands.
    for (const char* name : {"Check", "Go", "Back"}) vision.RenameScripts(name, WString("My ") + name);
    EXPECT_EQ(Watch(), before);
}

} // namespace
