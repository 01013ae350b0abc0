#include "engine/actors/TextActor.h"
#include "engine/commands/run/tests/Playing.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/TemporaryFolder.h"

using namespace ambrel;

namespace {

/// Scenes that lead to each other in every way, and whose scripts and variables have a part in it.
struct Join : Playing {
    std::vector<std::string> seen;

    static std::pair<std::u16string, std::u16string> Script(const std::u16string& name,
                                                            const char16_t* text) {
        const std::u16string owner = name.starts_with(u'"') ? name : u"\"Global\".\"" + name + u"\"";
        return {name, u"ABFunction " + owner + u"\n" + text};
    }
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
    /// What the viewer meets, beginning with a scene.
    std::vector<std::string> Watch(int first = 0) {
        seen.clear();
        noted = [this](int64_t trigger) {
            if (trigger == 9) return;
            WString line = WString(static_cast<int32_t>(trigger));
            for (const char* name : {"Title", "Mark"})
                line << u" " << static_cast<TextActor*>(FindPlayingActor(name))->GetTextObject()->GetText();
            seen.push_back((line << u" " << Value(u"Answer")).ToUtf8());
        };
        EXPECT_TRUE(vision.Play(rules, first));
        noted = nullptr;
        return seen;
    }
};

TEST_F(Join, ScenesDoInOtherPresentationsWhatTheyDidInTheirs) {
    const TemporaryFolder folder;
    const WString file = folder.Path() + u"\\course.vzn";
    Course().Save(NativePath(file));
    vision.Load(file);
    const std::vector<std::string> before = Watch();
    EXPECT_THAT(before,
                testing::ElementsAre("1 checked - 4", "3 quiz 2 marked 4", "2 End - 4", "4 Last - 4"));
    std::vector<std::unique_ptr<Vision>> copies;
    for (int i = 0; i < vision.GetChapterCount(); ++i) {
        vision.SaveScene(file + WString(i), i);
        copies.push_back(vision.MakePresentationOf(std::make_unique<VisionChapter>(*vision.Scenes()[i])));
    }

    vision.Reset();
    for (size_t i = 0; i < copies.size(); ++i) vision.Merge(file + WString(static_cast<int32_t>(i)));
    EXPECT_EQ(Watch(), before) << "saved one by one";
    vision.Reset();
    for (const auto& copy : copies) vision.Join(*copy, nullptr);
    EXPECT_EQ(Watch(), before) << "copied one by one";

    fixture::Presentation other = Course();
    other.variables.clear();
    for (auto& [name, text] : other.scripts) text += u"\npres.stop()";
    Load(other);
    EXPECT_EQ(Watch(vision.Merge(file)), before) << "beside others of the same names";
    EXPECT_EQ(Watch(vision.Merge(file)), before) << "twice";
}

TEST_F(Join, ANewNameReachesWhoeverUsesTheOldOne) {
    Load(Course());
    const std::vector<std::string> before = Watch();
    for (const char* name : {"Quiz", "End", "Last"}) {
        vision.RenameScene(name, WString("The ") + name);
        vision.FindChapterByName(name)->SetName(WString("The ") + name);
    }
    for (const char* name : {"Check", "Go", "Back"}) vision.RenameScripts(name, WString("My ") + name);
    EXPECT_EQ(Watch(), before);
}

} // namespace
