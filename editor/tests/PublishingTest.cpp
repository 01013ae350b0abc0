#include "editor/publish/Publishing.h"
#include "editor/menus/FileCommands.h"
#include "editor/publish/DiscLayout.h"
#include "editor/publish/Editions.h"
#include "editor/publish/Templates.h"
#include "editor/publish/WebSlides.h"
#include "editor/shell/Playing.h"
#include "editor/tests/EditorTest.h"
#include "editor/windows/Windows.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/presentation/publishing/Publish.h"
#include "engine/presentation/publishing/PublishedFolder.h"
#include "platform/Unicode.h"
#include "tests/support/FakePrograms.h"
#include "tests/support/Room.h"

namespace ambrel {
namespace {

using testing::HasSubstr;
using testing::Not;

class PublishingTest : public EditorTest {
protected:
    PublishingTest() : runPath_(ProgramFolders().runPath) {
        ProgramFolders().runPath = StoredPath(AMBREL_SUITE "/");
    }
    ~PublishingTest() override { ProgramFolders().runPath = runPath_; }

    std::set<std::string> Files(const std::string& below) const {
        std::set<std::string> names;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(native + "/" + below)) {
            if (entry.is_regular_file()) names.insert(std::filesystem::relative(entry, native + "/" + below));
        }
        return names;
    }

private:
    const WString runPath_;
};

TEST_F(PublishingTest, WebSlidesLinkEveryScene) {
    fixture::Presentation show{.width = 400, .height = 300};
    for (const char16_t* name : {u"Ä & B", u"../up", u".._up"}) show.scenes.push_back({.name = name});
    Start(Save(show));
    for (const auto& scene : editor().presentation->Scenes()) scene->backgroundColour = Colour(255, 0, 0);
    ASSERT_EQ(CreateWebSlides(editor(), folder + "site"), PublishResult::Done);

    EXPECT_THAT(Files("site"), testing::IsSupersetOf({"Index.htm", "index.html", "Ä & B.htm", "Ä & B.jpg",
                                                      "Ä & BThumb.jpg", "_.._up.htm"}))
        << "scene names with ../ must not lead out of the folder";
    EXPECT_EQ(Files("site").size(), 2u + 3 + 3 * 3 + 1)
        << "index pages, arrows, three files for each scene, list of files";
    const std::string first = Read("site/Ä & B.htm");
    EXPECT_THAT(first, HasSubstr("bgcolor=\"#FF0000\""));
    EXPECT_THAT(first, HasSubstr("src=\"%C3%84%20%26%20B.jpg\" width=\"400\" height=\"300\""));
    EXPECT_THAT(first, HasSubstr("WebArrowRight"));
    EXPECT_THAT(first, Not(HasSubstr("WebArrowLeft")));
    EXPECT_THAT(Read("site/Index.htm"), HasSubstr("&#196; &#38; B"));

    Bitmap picture;
    ASSERT_TRUE(picture.Load(folder + u"site\\Ä & B.jpg", true));
    EXPECT_EQ(picture.GetWidth(), 400);
    const BitmapLock lock(picture);
    EXPECT_GT(picture.GetPixelColour(200, 150).Red(), 240);
}

TEST_F(PublishingTest, WebSlidesShowActorsThatStayOnLikeThePlayedScenes) {
    using enum Actor::Persistence;
    constexpr int Size = 50, Width = 10 * Size;
    Start();
    int green = 0; // every picture has a different colour
    const auto square = [&](const char* name, int column, Actor::Persistence persistence = None) {
        Bitmap picture;
        picture.Create({.width = Size, .height = Size});
        picture.FillRect({0, 0, Size, Size}, Colour(0, green += 25, 0));
        WString file = folder + name + ".bmp";
        EXPECT_TRUE(picture.Save(file));
        fixture::Actor actor = fixture::Image(WString(name).Utf16Text(), file.Utf16Text());
        for (fixture::Point& point : actor.path.points)
            point = {.x = Size * (column + 0.5), .y = Size / 2, .width = Size, .height = Size};
        actor.persistence = static_cast<int>(persistence);
        actor.untilScene = u"B";
        return actor;
    };
    fixture::SceneRecord first{.name = u"A", .endRule = 0}, second{.name = u"B", .endRule = 0},
        third = second;
    first.actors = {square("band", 0, Always),        square("footer", 1, UntilScene),
                    square("covered", 2, Always),     square("help", 3, Always),
                    square("panel", 4, Always),       square("hint", 5, Always),
                    square("boat", 6, UntilPathEnds), square("own", 7),
                    square("late", 8, Always),        square("gone", 9, Always)};
    first.actors[4].programs[fixture::Birth] = {fixture::Hide(u"panel")};
    first.programs[fixture::Birth] = {fixture::Hide(u"help")};
    first.actors[8].programs[fixture::Birth] = {fixture::Hide(u"late"), fixture::Wait(u"late", 0.2),
                                                fixture::Show(u"late")};
    second.actors = {square("cover", 2)};
    second.programs[fixture::Birth] = {fixture::Hide(u"gone")};
    third.name = u"C";
    third.programs[fixture::Birth] = {fixture::Hide(u"hint")};
    editor().files->Load(Save({.width = Width, .height = Size, .scenes = {first, second, third}}));

    std::map<WString, Bitmap> played;
    app->whilePlaying = [&](const PlaySession& session) {
        Bitmap& picture = played[session.CurrentScene()->GetName()];
        if (picture.GetWidth() == 0 && picture.Create({.width = Width, .height = Size}))
            editor().view->DrawCanvasOnto(picture);
    };
    editor().playing->Play();
    ASSERT_EQ(CreateWebSlides(editor(), folder + "site"), PublishResult::Done);
    for (const char* name : {"B", "C"}) {
        Bitmap slide;
        ASSERT_TRUE(slide.Load(folder + "site\\" + name + ".jpg", true));
        const BitmapLock lock(slide), playedLock(played[name]);
        for (int x = Size / 2; x < Width; x += Size)
            EXPECT_NEAR(slide.GetPixelColour(x, 25).Green(), played[name].GetPixelColour(x, 25).Green(), 5)
                << name << x;
    }
}

TEST_F(PublishingTest, MissingPicturesAreRequestedBeforePublishing) {
    Start();
    const fixture::Actor lake = fixture::Image(u"Lake", MakePicture("lake.bmp").Utf16Text());
    editor().requests.load =
        Save({.width = 400,
              .height = 300,
              .scenes = {{.name = u"A", .actors = {lake}}, {.name = u"B", .actors = {lake}}}});
    Pass();
    std::filesystem::create_directory(native + "/moved");
    std::filesystem::rename(native + "/lake.bmp", native + "/moved/lake.bmp");
    VeltroGUI::remAllLoadBitmaps();
    struct Author : Notifier {
        std::vector<std::string> questions;
        int goesOn = 1;
        WString file;
        int Ask(const WString& title, const WString& text, const std::vector<WString>&) override {
            questions.push_back((title + ": " + text).ToUtf8());
            constexpr int Yes = 0, No = 2;
            return title != "File Search" ? goesOn : file.IsEmpty() ? No : Yes;
        }
        WString AskForMissingFile(const WString&, const WString&) override { return file; }
    } author;
    Notifier& usual = Notifier::Current();
    Notifier::Use(&author);
    EXPECT_EQ(CreateWebSlides(editor(), folder + "site"), PublishResult::Cancelled);
    EXPECT_THAT(author.questions.back(), HasSubstr("lake.bmp"));
    EXPECT_FALSE(DirExists(folder + "site"));
    author.goesOn = 0;
    EXPECT_EQ(CreateWebSlides(editor(), folder + "site"), PublishResult::Done)
        << "the missing picture is replaced by a placeholder";
    author.questions.clear();
    author.file = folder + "moved\\lake.bmp";
    EXPECT_FALSE(editor().IsModified());
    EXPECT_EQ(CreateWebSlides(editor(), folder + "site"), PublishResult::Done);
    EXPECT_TRUE(editor().IsModified()) << "the new place of the picture must be saved";
    EXPECT_EQ(author.questions.size(), 1u) << "the picture is requested once for both scenes";
    Notifier::Use(&usual);
    for (const char* page : {"A", "B"}) {
        Bitmap slide;
        ASSERT_TRUE(slide.Load(folder + "site\\" + page + ".jpg", true));
        const BitmapLock lock(slide);
        EXPECT_NEAR(slide.GetPixelColour(20, 10).Red(), 200, 10) << page;
        EXPECT_NEAR(slide.GetPixelColour(20, 10).Blue(), 0, 10) << page;
    }
}

/// Scenes may have the same names as photographs in the folder. Names that differ only in upper and lower
/// case must not collide on other systems.
TEST_F(PublishingTest, PublishingWebSlidesReplacesOnlyPublishedFiles) {
    std::u16string faces = u"x";
    for (int i = 0; i < 60; ++i) faces += u"\U0001F600";
    fixture::Presentation show{.width = 400, .height = 300};
    for (const std::u16string& name : std::initializer_list<std::u16string>{
             u"Lake", u"Übersicht", u"übersicht", u"PhotoThumb", u"Photo", u"webarrowleft", u"Index", faces})
        show.scenes.push_back({.name = name});
    Start(Save(show));
    std::filesystem::create_directory(native + "/site");
    std::ofstream(native + "/site/lake.jpg") << "a photograph";
    const auto publish = [this] {
        EXPECT_EQ(CreateWebSlides(editor(), folder + "site"), PublishResult::Done);
        std::set<WString> names;
        for (const std::string& file : Files("site")) {
            EXPECT_TRUE(platform::IsUtf8(file)) << file;
            names.insert(PublishedFolder::Key(WString::FromUtf8(file)));
        }
        EXPECT_EQ(Read("site/lake.jpg"), "a photograph");
        return names;
    };
    const size_t others = 1 + 2 + 3 + 1; // photograph, index pages, arrows, list of published files
    EXPECT_EQ(publish().size(), others + 3 * 8);
    std::ofstream(native + "/site/Photo.htm", std::ios::app) << "edited";
    editor().presentation->DeleteChapter(7);
    editor().presentation->DeleteChapter(4); // deletes the scene "Photo"
    EXPECT_EQ(publish().size(), others + 3 * 6 + 1) << "a page edited by the author is not deleted";

    // Older web pages have no list of published files.
    const std::set<std::string> last = Files("site");
    std::filesystem::remove(native + "/site/.Index.htm.published");
    publish();
    EXPECT_EQ(Files("site"), last);

    std::ofstream(native + "/site/index.html") << "a page of somebody else";
    Answer(platform::key::Escape);
    EXPECT_EQ(CreateWebSlides(editor(), folder + "site"), PublishResult::Cancelled);
    EXPECT_EQ(Files("site"), last);
    EXPECT_EQ(Read("site/index.html"), "a page of somebody else");
}

TEST_F(PublishingTest, TheFileMenuLeadsToTheOriginal) {
    const WString original = Save({.scenes = {{.name = u"A"}}}), edition = folder + "edition.vzn";
    Start(original);
    SetSourceOfPublishedFile(edition, original);
    Save({.scenes = {{.name = u"A"}}}, "edition.vzn");
    for (const bool isFirst : {true, false}) {
        ShowSourceOfPublishedCopy(edition);
        EXPECT_EQ(HasNotifications(), isFirst);
        if (isFirst) Answer(platform::key::Enter);
        Pass();
    }
    editor().requests.load = edition;
    Pass();
    EXPECT_EQ(editor().files->currentFileName, edition);
    EXPECT_THAT(editor().files->RecentFiles(), testing::ElementsAre(original));
}

TEST_F(PublishingTest, TheWindowSuggestsTheLastPublishedName) {
    Start(Save({.scenes = {{.name = u"A"}}}));
    editor().presentation->files.SetPresentationId("0123456789abcdef");
    const auto enter = [this](int seconds) {
        desktop.ScriptAt(clock.Now() + std::chrono::seconds(seconds),
                         platform::Event::Text(platform::key::Enter));
    };
    std::filesystem::create_directory(native + "/shop");
    const struct {
        PublishType type;
        const char *first, *last, *file;
    } cases[] = {{PublishType::SingleFile, "show.vzp", "shop\\final.vzp", "shop/final.vzp"},
                 {PublishType::CdMenu, "show disc", "shop\\disc", "shop/disc/data/menu.vzn"},
                 {PublishType::WebSlides, "show web", "shop\\web", "shop/web/index.html"}};
    for (const auto& [type, first, last, file] : cases) {
        for (const char* name : {first, last}) {
            // The first Enter closes the window, the others the messages. Publishing may take long.
            for (const int seconds : {1, 300, 600}) enter(seconds);
            PublishPresentation(editor(), type);
            EXPECT_EQ(LastPublishedName(editor(), type), folder + name);
            SetLastPublishedName(editor(), type, folder + last);
        }
        EXPECT_TRUE(std::filesystem::exists(native + "/" + file)) << file;
    }
    std::filesystem::remove_all(native + "/shop");
    PublishSettings settings{.type = PublishType::SingleFile};
    enter(1);
    EXPECT_TRUE(RunPublishWindow(editor(), settings));
    EXPECT_EQ(settings.fileName, folder + "show.vzp") << "the last folder no longer exists";
}

TEST_F(PublishingTest, TheWindowShowsWhatProtectionMeans) {
    Start(Save({.scenes = {{.name = u"A"}}}));
    ASSERT_TRUE(MakeRegistryRoot(MakerKey));
    SetRegistryValue("Passworded", "true");
    for (const auto& [type, passworded, lockPlay] : {std::tuple{PublishType::SingleFile, true, false},
                                                     {PublishType::ExeFile, true, true},
                                                     {PublishType::WebSlides, false, false},
                                                     {PublishType::SingleFile, true, false}}) {
        SCOPED_TRACE(OutputFormatOf(type).name);
        PublishSettings settings{.type = type, .password = "balloon"};
        desktop.ScriptAt(clock.Now() + std::chrono::seconds(1), platform::Event::Text(platform::key::Enter));
        ASSERT_TRUE(RunPublishWindow(editor(), settings));
        EXPECT_EQ(settings.passworded, passworded);
        EXPECT_EQ(settings.lockPlay, lockPlay);
    }
}

TEST_F(PublishingTest, ACopiedPresentationIsNotPublishedOverTheOriginal) {
    Start(Save({.scenes = {{.name = u"A"}}}, "first.vzn"));
    constexpr PublishType Type = PublishType::SingleFile;
    WString& open = editor().files->currentFileName;
    editor().presentation->files.SetPresentationId("0123456789abcdef");
    SetLastPublishedName(editor(), Type, folder + "first.vzp");
    const auto name = [this](const char* file) { return native + "/" + file; };
    // Copy the file as with a file manager. Both files have the same identity.
    std::filesystem::copy_file(name("first.vzn"), name("second.vzn"));
    open = folder + "second.vzn";
    EXPECT_EQ(LastPublishedName(editor(), Type), "");
    SetLastPublishedName(editor(), Type, folder + "second.vzp");
    open = folder + "first.vzn";
    EXPECT_EQ(LastPublishedName(editor(), Type), folder + "first.vzp");
    std::filesystem::rename(name("second.vzn"), name("third.vzn"));
    open = folder + "third.vzn";
    EXPECT_EQ(LastPublishedName(editor(), Type), folder + "second.vzp") << "the renamed file is no copy";
}

TEST_F(PublishingTest, AMenuThatPlaysPresentationsFromVariablesMayShowModels) {
    Start();
    Vision& menu = *editor().presentation;
    menu.programs.GetProgram(event::LeftUp).AddCommand(command::PlayPresentation);
    EXPECT_TRUE(MayShowThreedModels(menu));
}

TEST_F(PublishingTest, ADiscContainsEverythingNeededToPlayIt) {
    Start();
    for (const bool passworded : {false, true}) {
        const std::string disc = passworded ? "locked disc" : "open disc";
        const auto write = [&] {
            DiscLayout layout(*editor().presentation,
                              {.type = PublishType::CdMenu,
                               .fileName = folder + WString(disc) + "\\data\\menu.vzn",
                               .passworded = passworded});
            EXPECT_TRUE(layout.MissingFiles().empty());
            EXPECT_TRUE(layout.ConfirmReplacingFiles());
            Answer(platform::key::Enter);
            layout.Write();
        };
        write();
        const std::set<std::string> files = Files(disc);
        {
            const fixture::Room room(1'000'000); // simulates a disk with too little space for the players
            write();
        }
        EXPECT_EQ(Files(disc), files) << "the players from the last time are kept";
        EXPECT_THAT(files, testing::IsSupersetOf({"AmbrelPlay", "StartLayer", "DiscStart", "autorun.sh"}));
        for (const auto& entry : std::filesystem::recursive_directory_iterator(AMBREL_SUITE "/PlugIns")) {
            if (entry.path().extension() != ".so") continue;
            const std::string plugIn = std::filesystem::relative(entry, AMBREL_SUITE).string();
            EXPECT_EQ(files.contains(plugIn), passworded) << plugIn;
        }
        const std::string place = native + "/" + disc;
        EXPECT_EQ(access((place + "/AmbrelPlay").c_str(), X_OK), 0);

        std::filesystem::create_directory(place + "/data");
        Save({.width = 640, .height = 480, .scenes = {{.name = u"A", .endRule = 0}}},
             disc + "/data/menu.vzn");
        const std::string guest =
            " env -i PATH=/usr/bin:/bin HOME=/none AMBREL_UNATTENDED=1 SDL_VIDEODRIVER=dummy ";
        EXPECT_EQ(std::system(("cd / &&" + guest + "'" + place + "/autorun.sh'").c_str()), 0);
        // Some memory sticks do not allow running programs. Some folders for temporary files do not either.
        const std::string home = "HOME='" + native + "/guest'";
        for (const std::string& others :
             {std::string(), "TMPDIR=/proc " + home, "TMPDIR=/proc XDG_CACHE_HOME=/proc " + home})
            EXPECT_EQ(std::system(("mkdir -p '" + native + "/guest'; chmod -R a-x+X '" + place + "';" +
                                   guest + others + " sh '" + place + "/DiscStart'")
                                      .c_str()),
                      0)
                << others;
        EXPECT_FALSE(std::filesystem::exists(native + "/guest/.cache") &&
                     !std::filesystem::is_empty(native + "/guest/.cache"))
            << "temporary files are deleted";
        EXPECT_NE(
            std::system(
                ("rm '" + place + "/data/menu.vzn';" + guest + "sh '" + place + "/DiscStart' 2>&1").c_str()),
            0);
    }
}

TEST_F(PublishingTest, ADiscThatCannotPlayShowsTheReason) {
    for (const char* file : {"DiscStart", "DiscStart.inf", "StartLayer"})
        std::filesystem::copy(AMBREL_SUITE "/data/" + std::string(file), native);
    const FakePrograms desktop(native + "/bin");
    desktop.Add("zenity", "echo \"$@\" > '" + native + "/told'");
    // The first case has no player. The last one has another processor.
    const std::array<const char*, 3> cases[] = {
        {"", "", "AmbrelPlay is missing"},
        {"echo \"version 'GLIBC_2.34' not found\" >&2; exit 1", "", "too old"},
        {"exit 126", "", "lets no program start"},
        {"exit 126", "riscv64", "wrong kind of processor for the presentation: riscv64 instead of"}};
    for (const auto& [player, processor, reason] : cases) {
        if (*processor) desktop.Add("uname", "echo " + std::string(processor));
        if (*player) {
            std::ofstream(native + "/AmbrelPlay") << "#!/bin/sh\n" << player << "\n";
            std::filesystem::permissions(native + "/AmbrelPlay", std::filesystem::perms::owner_all);
        }
        EXPECT_NE(std::system(("cd '" + native +
                               "' && TMPDIR=/proc XDG_CACHE_HOME=/proc HOME=/proc sh "
                               "./DiscStart 2>/dev/null")
                                  .c_str()),
                  0);
        EXPECT_THAT(Read("told"), HasSubstr(reason));
    }
}

TEST_F(PublishingTest, ThePlayerOfADiscEndsWithItsStartScript) {
    for (const char* file : {"DiscStart", "DiscStart.inf", "StartLayer"})
        std::filesystem::copy(AMBREL_SUITE "/data/" + std::string(file), native);
    std::ofstream(native + "/AmbrelPlay") << "#!/bin/sh\n[ \"$1\" != --help ] || exit 0\n"
                                             "echo $$ > \"$PLACE/player\"\nexec sleep 1000\n";
    for (const char* rights : {"+x", "a-x"}) { // runs the player on the disc, or a temporary copy of it
        std::ofstream(native + "/try")
            << "export PLACE='" << native << "'; cd \"$PLACE\"; rm -f player; chmod " << rights
            << " AmbrelPlay\n"
               "sh ./DiscStart & starter=$!\n"
               "until [ -s player ]; do sleep 0.05; done\n"
               "kill $starter; wait $starter; ! kill -0 $(cat player) 2>/dev/null";
        // Stop waiting if a player does not start or end.
        EXPECT_EQ(std::system(("timeout 100 sh '" + native + "/try'").c_str()), 0) << rights;
    }
}

TEST_F(PublishingTest, NewTemplatesAreNumbered) {
    const WString first = NewTemplateName();
    EXPECT_TRUE(first.EndsWith(u"Template000.vzn"));
    DiskFile file(first, VeltroFile::Writing);
    file.Close();
    EXPECT_EQ(GetPathFileName(NewTemplateName()), "Template001.vzn");
    EXPECT_THAT(FindTemplates(), testing::Contains(first));

    std::vector<WString> titles;
    for (const char* title : {"Title and text", "Title"})
        DiskFile(GetPathFolder(first) + title + ".vzn", VeltroFile::Writing).Close();
    for (const WString& file : FindTemplates())
        if (GetPathFolder(file) == GetPathFolder(first)) titles.push_back(GetPathFileName(file));
    EXPECT_THAT(titles, testing::ElementsAre("Template000.vzn", "Title.vzn", "Title and text.vzn"));
}

} // namespace
} // namespace ambrel
