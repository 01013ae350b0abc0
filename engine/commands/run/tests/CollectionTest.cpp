// Tests for a menu that plays several lessons, each in its own folder.

#include "engine/commands/run/tests/Playing.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Folders.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/log/Notifier.h"
#include "engine/presentation/publishing/Publish.h"
#include "platform/files/Paths.h"

#include <filesystem>
#include <fstream>

using namespace ambrel;
using namespace std::literals;
using testing::ElementsAre;

namespace {

constexpr const char* Lessons[] = {"heart", "birds", "old"};

struct Collection : Playing, Notifier {
    const TemporaryFolder home;
    const std::string native = NativePath(home.Path());

    Collection() {
        Notifier::Use(this);
        ReceiveInput();
    }
    ~Collection() override {
        std::filesystem::current_path("/");
        Notifier::Use(nullptr);
    }
    void Tell(const WString&, const WString& text) override { told.push_back(text.ToUtf8()); }
    WString AskPassword() override {
        ++asked;
        return password;
    }

    std::vector<std::string> told;
    WString password; ///< password for published files
    int asked = 0;

    WString Name(const std::string& file) const { return StoredPath(native + "/" + file); }

    /// Creates a menu and lessons whose files all have the same names. Each lesson already has saved points.
    /// Each button of the menu names its lesson in another way.
    void MakeSchool() const {
        using namespace fixture;
        const Str box = u"(From TextBox)";
        const fixture::Command plays[] = {PlayPresentation(u"heart/lesson.vzn"),
                                          {5, 7, [](Out& out) { out.Text(u"").Text(u"Bird").U8(0).U8(0); }},
                                          PlayPresentation(Name("school/old/lesson.vzn").Utf16Text())};
        SceneRecord menu{.name = u"Menu", .endRule = 1};
        fixture::Program& reading = menu.programs[Key('x')];
        for (int i = 0; i < 3; ++i) {
            const Str name = WString(Lessons[i]).Utf16Text();
            fixture::Actor button = Button(name, u"");
            for (Point& point : button.path.points) point.x = ButtonAt(i).x, point.y = ButtonAt(i).y;
            button.programs[Mouse(3)] = {plays[i]};
            menu.actors.push_back(button);
            reading.push_back(fixture::Variable(6, name, u"", box, name + u"/points.txt"));

            const std::string folder = native + "/school/" + Lessons[i];
            std::filesystem::create_directories(folder);
            std::ofstream(folder + "/points.txt") << "\"trial\"\r\n";
            SceneRecord lesson{.name = u"Lesson", .endRule = 1};
            lesson.programs[Birth] = {Trigger(i), fixture::Variable(5, u"Points", u"", box, u"points.txt"),
                                      EndPresentation()};
            fixture::Presentation{.scenes = {lesson}, .variables = {{u"Points", name}}}.Save(folder +
                                                                                             "/lesson.vzn");
        }
        reading.push_back(EndPresentation());
        fixture::Presentation{
            .width = 640, .height = 480, .scenes = {menu}, .variables = {{u"Bird", u"birds/lesson.vzn"}}}
            .Save(native + "/school/menu.vzn");
    }
    static platform::Point ButtonAt(int lesson) { return {100 + 200 * lesson, 100}; }

    void Publish(PublishType type, const char* file, const char* published) const {
        Vision presentation;
        presentation.Load(Name(file));
        PublishSettings settings{.type = type, .fileName = Name(published), .password = password};
        settings.passworded = settings.lockPlay = !password.IsEmpty();
        CreateFolderPath(GetPathFolder(settings.fileName));
        ASSERT_EQ(CreatePackage(settings, presentation), PublishResult::Done) << published;
    }

    /// Presses each button of the menu and then the key that loads the points. Returns the lessons that were
    /// played, and the points.
    std::pair<std::vector<std::string>, std::vector<std::string>> PlayMenu(const char* file) {
        std::vector<std::string> played, points;
        noted = [&played](int64_t lesson) { played.emplace_back(Lessons[lesson]); };
        vision.Load(Name(file));
        const auto began = clock.Now();
        for (int i = 0; i < 3; ++i)
            for (const auto& [kind, after] :
                 {std::pair{EventKind::PointerDown, 0ms}, {EventKind::PointerUp, 100ms}})
                desktop.ScriptAt(began + (i + 1) * 1s + after,
                                 Event::Pointer(kind, ButtonAt(i), platform::PointerButton::Left));
        desktop.ScriptAt(began + 5s, Event::Text(u'x'));
        EXPECT_TRUE(vision.Play(rules));
        noted = nullptr;
        for (const char* lesson : Lessons) points.push_back(Value(WString(lesson).Text()).ToUtf8());
        return {played, points};
    }
};

} // namespace

TEST_F(Collection, EachButtonPlaysItsOwnLessonWhereverTheyAre) {
    const auto own = ElementsAre("heart", "birds", "old"), tried = ElementsAre("trial", "trial", "trial");
    MakeSchool();
    EXPECT_THAT(PlayMenu("school/menu.vzn"), testing::Pair(own, tried));

    vision.Save(Name("school/menu.vzn")); // saves the menu without changes
    std::filesystem::create_directory(native + "/stick");
    std::filesystem::rename(native + "/school", native + "/stick/copy");
    EXPECT_THAT(PlayMenu("stick/copy/menu.vzn"), testing::Pair(own, tried));

    // Publish the menu. It copies the lessons to the right places as single files.
    for (const auto& [type, menu] : {std::pair{PublishType::MultiFile, "folder/menu.vzn"},
                                     {PublishType::SingleFile, "single/menu.vzp"}}) {
        SCOPED_TRACE(menu);
        const std::string folder = std::string(menu).substr(0, 7);
        told.clear();
        Publish(type, "stick/copy/menu.vzn", menu);
        EXPECT_THAT(told, ElementsAre(testing::AllOf(
                              testing::HasSubstr(":\nheart/lesson.vzp\nold/lesson.vzp\nbirds/lesson.vzp\n"),
                              testing::Not(testing::HasSubstr("tables beside the published file")))));
        for (const std::string lesson : Lessons)
            Publish(PublishType::SingleFile, ("stick/copy/" + lesson + "/lesson.vzn").c_str(),
                    (folder + lesson + "/lesson.vzp").c_str());
    }
    std::filesystem::remove_all(native + "/stick");
    for (const char* menu : {"folder/menu.vzn", "single/menu.vzp"})
        EXPECT_THAT(PlayMenu(menu), testing::Pair(own, ElementsAre("heart", "birds", "old"))) << menu;
}

/// Tests this for each way of publishing the lesson.
TEST_F(Collection, ALessonCanReturnToItsStartPageRepeatedly) {
    using namespace fixture;
    const ScopedValue runPath(ProgramFolders().runPath, Name(""));
    std::filesystem::create_directory(native + "/data");
    std::ofstream(NativePath(Name("data/") + WString(platform::ModuleFileName(u"SoloRunner.exe")))) << "\x7F"
                                                                                                       "ELF";
    const auto page = [](int number, const char16_t* next, bool ends) {
        SceneRecord scene{.name = u"A", .endRule = 0};
        scene.programs[Birth] = {Trigger(number), fixture::PlayPresentation(next, false, ends)};
        return fixture::Presentation{.fileName = u"start", .scenes = {scene}};
    };
    password = u"Secret";
    for (const bool ends : {true, false}) {
        page(1, u"heart.vzn", ends).Save(native + "/start.vzn");
        for (const auto& [type, file] : {std::pair{PublishType::SingleFile, "start.vzp"},
                                         {PublishType::ExeFile, "start"},
                                         {PublishType::ExeFile, "start program"},
                                         {PublishType::CdMenu, "menu.vzn"}}) {
            SCOPED_TRACE(file + (ends ? ""s : ", which waits"s));
            std::filesystem::remove_all(native + "/out");
            Publish(type, "start.vzn", ("out/"s + file).c_str());
            page(2, u"start.vzn", true).Save(native + "/out/heart.vzn");
            told.clear();
            asked = 0;
            std::string way;
            noted = [&way](int64_t number) {
                PlaySession& session = *PlaySession::Current();
                if ((way += std::to_string(number)).size() == 40) session.Stop();
                EXPECT_LE(session.Depth(), 3);
                const WString found = session.presentation.files.Find(u"start.vzn");
                EXPECT_TRUE(number == 1 || IsPresentationExtension(found))
                    << "actions must be able to play the file";
            };
            vision.Load(Name("out/"s + file));
            EXPECT_TRUE(vision.Play(rules));
            EXPECT_EQ(way.size(), 40u) << way;
            EXPECT_EQ(asked, 1);
            EXPECT_THAT(told, testing::IsEmpty());
        }
    }
}
