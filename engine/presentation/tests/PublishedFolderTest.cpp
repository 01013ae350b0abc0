#include "engine/presentation/publishing/PublishedFolder.h"

#include "engine/presentation/tests/PublishTest.h"
#include "platform/files/AppendFile.h"
#include "tests/support/OtherUser.h"

#include <cerrno>
#include <fcntl.h>
#include <fstream>
#include <sys/mount.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace ambrel;

namespace {

/// Tests publishing into a folder that contains an earlier published version and other files.
class PublishedFolderTest : public PublishTest {};

/// Path of a file on a network drive that does not respond. Empty if all drives respond.
std::string fileAway;

bool IsAway(const char* name) {
    if (fileAway.empty() || name != fileAway) return false;
    errno = EIO;
    return true;
}

} // namespace

// These functions replace those of the C library.
extern "C" int stat(const char* name, struct stat* status) noexcept {
    return IsAway(name) ? -1 : fstatat(AT_FDCWD, name, status, 0);
}
extern "C" int access(const char* name, int mode) noexcept {
    return IsAway(name) ? -1 : faccessat(AT_FDCWD, name, mode, 0);
}

TEST_F(PublishedFolderTest, ADiskThatDoesNotRespondCausesNoChanges) {
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    const std::vector<std::string> files = FilesIn("out");
    SavePicture("a/lake.bmp", Colour(9, 9, 9));
    fileAway = native + "/out/Images/lake.bmp";
    EXPECT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Reported);
    EXPECT_THAT(told, ElementsAre(AllOf(HasSubstr(fileAway), HasSubstr("cannot be read"))));
    fileAway.clear();
    EXPECT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_EQ(FilesIn("out"), files);

    Write("scores.txt", Bytes{'1'});
    for (const std::string& away : {native + "/", native + "/scores.txt"}) {
        fileAway = away;
        EXPECT_EQ(presentation.files.PathToWrite("scores.txt"), Name("scores.txt")) << away;
    }
    fileAway.clear();

    // Simulate removing the disk and inserting it again.
    std::filesystem::rename(native, native + "-out");
    EXPECT_TRUE(presentation.files.IsDiskUnavailable());
    EXPECT_EQ(presentation.files.PathToWrite("scores.txt"), Name("scores.txt"));
    std::filesystem::rename(native + "-out", native);
    EXPECT_FALSE(presentation.files.IsDiskUnavailable());
}

/// Simulates a network drive that was mounted in this folder and has lost its connection.
TEST_F(PublishedFolderTest, NothingIsSavedInTheEmptyFolderOfADisconnectedDisk) {
    const std::string disk = native + "/disk";
    const WString file = Name("disk/show.vzn");
    std::filesystem::create_directory(disk);
    const auto mountDisk = [&disk] { return mount("none", disk.c_str(), "tmpfs", 0, "size=1m") == 0; };
    if (!mountDisk()) GTEST_SKIP() << "only root can mount a disk";
    presentation.Save(file, false);
    Vision opened;
    opened.Load(file);
    umount2(disk.c_str(), MNT_DETACH);
    EXPECT_TRUE(opened.files.IsDiskUnavailable());
    EXPECT_THROW(opened.Save(file, false), veltroFileException);
    EXPECT_EQ(platform::AppendEntry(disk + "/names.txt", "Anna", ""), ENOTCONN);
    EXPECT_TRUE(std::filesystem::is_empty(disk));
    ASSERT_TRUE(mountDisk());
    EXPECT_FALSE(opened.files.IsDiskUnavailable());
    EXPECT_NO_THROW(opened.Save(file, false));
    umount2(disk.c_str(), MNT_DETACH);
}

TEST_F(PublishedFolderTest, ANewEditionReplacesTheLastOne) {
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    Write("out/Images/guest.png", Bytes{1});
    Write("out/notes.txt", Bytes{1});
    SavePicture("a/lake.bmp", Colour(9, 9, 9)); // the same file with changed contents
    SavePicture("b/sea.png", Colour(0, 9, 0));
    presentation.Scenes()[0]->GetActor(2)->SetFileName(Name("b/sea.png"));
    presentation.Scenes()[0]->programs.Clear();
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    const std::vector<std::string> files = FilesIn("out");
    EXPECT_THAT(files, ElementsAre("Effects/water__2_.png", "Images/guest.png", "Images/lake.bmp",
                                   "Images/sea.png", "notes.txt", "show.vzn"));
    EXPECT_EQ(Read("out/Images/lake.bmp"), Read("a/lake.bmp"));
    EXPECT_FALSE(std::filesystem::exists(native + "/out/Sfx"));

    const Bytes last = Read("out/show.vzn");
    presentation.Scenes()[0]->GetActor(1)->SetFileName(Name("b/gone.png"));
    EXPECT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Reported);
    EXPECT_EQ(Publish(PublishType::MultiFile, "new/folder/show.vzn"), PublishResult::Reported);
    EXPECT_EQ(FilesIn("out"), files);
    EXPECT_EQ(Read("out/show.vzn"), last);
    EXPECT_FALSE(std::filesystem::exists(native + "/new"));
}

TEST_F(PublishedFolderTest, FilesThatOthersAddedOrChangedAreKept) {
    std::filesystem::create_directories(native + "/out/Images");
    SavePicture("out/Images/guest.png", Colour(1, 1, 1));
    presentation.scripts.Set("Guest", ScriptText::Store("Guest", "x = \"guest.png\""));
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    SavePicture("out/Images/lake.png", Colour(2, 2, 2)); // the picture is edited in the published folder
    const Bytes touched = Read("out/Images/lake.png");
    presentation.Scenes()[0]->programs.Clear();
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_THAT(asked, HasSubstr("already a presentation"));
    const std::vector<std::string> files = FilesIn("out");
    EXPECT_THAT(files, ElementsAre("Effects/water__2_.png", "Images/0lake.png", "Images/guest.png",
                                   "Images/lake.bmp", "Images/lake.png", "show.vzn"));
    EXPECT_EQ(Read("out/Images/lake.png"), touched);

    presentation.Save(Name("out/show.vzn")); // somebody edits the published presentation
    answer = 0;
    EXPECT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Cancelled);
    EXPECT_THAT(asked, HasSubstr("changed since"));
    answer = 1;
    std::filesystem::remove(native + "/out/.show.vzn.published");
    presentation.Scenes()[0]->backgroundEffect.Clear();
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_EQ(FilesIn("out"), files) << "without a list of published files, no file may be deleted";

    // The list may come from an untrusted source, so names outside the folder must be ignored.
    Write("precious", Bytes{});
    const std::string list = "0 0 0 ../precious\n0 0 0 " + native + "/precious\n";
    Write("out/.show.vzn.published", Bytes(list.begin(), list.end()));
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_TRUE(std::filesystem::exists(native + "/precious"));
}

TEST_F(PublishedFolderTest, UnreadableFilesAreNotReplaced) {
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/other.vzn"), PublishResult::Done);
    const std::vector<std::string> files = FilesIn("out");
    const auto actor = [this](int number) { return presentation.Scenes()[0]->GetActor(number); };
    actor(2)->SetFileName("@Template");
    presentation.Scenes()[0]->programs.Clear();
    const fixture::OtherUser somebody(native);
    ASSERT_TRUE(somebody.IsReady());
    const struct {
        const char* file;
        mode_t rights, before;
    } cases[] = {{"out", 0300, 0755},
                 {"out/.show.vzn.published", 0200, 0644},
                 {"out/.other.vzn.published", 0200, 0644}};
    for (const auto& [file, rights, before] : cases) {
        const std::string path = native + "/" + file;
        told.clear();
        chmod(path.c_str(), rights);
        EXPECT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Reported) << file;
        EXPECT_THAT(told, ElementsAre(AllOf(HasSubstr(path), HasSubstr("cannot be read"))));
        chmod(path.c_str(), before);
        EXPECT_EQ(FilesIn("out"), files);
    }

    // In the new folder, another user has files with the names of a new picture and of the presentation, and
    // they are not readable.
    std::filesystem::create_directories(native + "/new/Images");
    Write("new/Images/lake.bmp", Bytes{1});
    Write("new/show.vzn", Bytes{2});
    for (const char* file : {"/new/Images/lake.bmp", "/new/show.vzn"}) chmod((native + file).c_str(), 0200);
    answer = 0;
    EXPECT_EQ(Publish(PublishType::MultiFile, "new/show.vzn"), PublishResult::Cancelled);
    EXPECT_THAT(asked, HasSubstr("already a presentation"));
    answer = 1;
    EXPECT_EQ(Publish(PublishType::MultiFile, "new/Show2.vzn"), PublishResult::Done);
    for (const char* file : {"/new/Images/lake.bmp", "/new/show.vzn"}) chmod((native + file).c_str(), 0600);
    EXPECT_EQ(Read("new/Images/lake.bmp"), Bytes{1});
    EXPECT_EQ(Read("new/show.vzn"), Bytes{2});
}

TEST_F(PublishedFolderTest, AnEditionIsReplacedCompletelyOrNotAtAll) {
    const auto write = [](const std::string& folder, const char* text) {
        for (const char* name : {"Images/a.png", "Other/data.txt", "show.vzn"}) {
            std::filesystem::create_directories((std::filesystem::path(folder) / name).parent_path());
            std::ofstream(std::filesystem::path(folder) / name) << text;
        }
    };
    const auto text = [this](const std::string& name) {
        const Bytes bytes = Read("out/" + name);
        return std::string(bytes.begin(), bytes.end());
    };
    const std::string list = native + "/out/.show.vzn.published";
    {
        PublishedFolder folder(Name("out/show.vzn"));
        write(NativePath(folder.TemporaryBuildFolder()), "old");
        folder.MoveFilesIntoPlace();
    }
    const std::string oldList = text(".show.vzn.published");
    {
        PublishedFolder folder(Name("out/show.vzn"));
        write(NativePath(folder.TemporaryBuildFolder()), "new one");
        std::filesystem::remove(native + "/out/show.vzn");
        std::filesystem::create_directory(native + "/out/show.vzn"); // a folder cannot be replaced by a file
        EXPECT_THROW(folder.MoveFilesIntoPlace(), veltroFileException);
    }
    EXPECT_EQ(text("Images/a.png"), "old");
    EXPECT_EQ(text("Other/data.txt"), "old");
    EXPECT_EQ(text(".show.vzn.published"), oldList);
    std::filesystem::remove(native + "/out/show.vzn");
    {
        PublishedFolder folder(Name("out/show.vzn"));
        write(NativePath(folder.TemporaryBuildFolder()), "new one");
        folder.MoveFilesIntoPlace();
    }
    EXPECT_EQ(text("Images/a.png"), "new one");

    // Simulate that the program was killed while it replaced a published version. Some files are old and some
    // are new, but all belong to the published presentation.
    const std::string bothLists = oldList + text(".show.vzn.published");
    std::ofstream(native + "/out/Images/a.png") << "old";
    std::ofstream(list) << bothLists;
    PublishedFolder folder(Name("out/show.vzn"));
    for (const char* name : {"Images/a.png", "Other/data.txt", "show.vzn"})
        EXPECT_FALSE(folder.IsNameTaken(name));
}

TEST_F(PublishedFolderTest, NewEditionsUseDocumentsThatWereChangedInThePublishedFolder) {
    const auto write = [this](const char* file, std::string_view text) {
        Write(file, Bytes(text.begin(), text.end()));
    };
    using namespace fixture;
    SceneRecord scene{.name = u"A"};
    scene.programs[Birth] = {fixture::Variable(6, u"price", u"", u"(From TextBox)", u"prices.txt")};
    write("prices.txt", "149.90");
    presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    for (const char* price : {"155", "159.90"}) {
        write("out/Other/prices.txt", price);
        ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
        EXPECT_THAT(FilesIn("out"), ElementsAre("Other/prices.txt", "show.vzn"));
        const Bytes kept = Read("out/Other/prices.txt");
        EXPECT_EQ(std::string(kept.begin(), kept.end()), price);
    }
    // The author copies the changed prices to the original file. Others then change the published file again.
    write("prices.txt", "159.90");
    for (const char* price : {"159.90", "165"}) {
        write("out/Other/prices.txt", price);
        ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
        EXPECT_THAT(FilesIn("out"), ElementsAre("Other/prices.txt", "show.vzn")) << price;
    }
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/board.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("Other/prices.txt", "board.vzn", "show.vzn"))
        << "both presentations use the changed prices";
    EXPECT_THAT(told, ElementsAre());

    write("prices.txt", "139.90 79.50"); // the author's file has changed, too
    for (int edition = 0; edition < 2; ++edition) {
        told.clear();
        ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
        EXPECT_EQ(FilesIn("out/Other"), std::vector<std::string>{"prices.txt"});
        const Bytes kept = Read("out/Other/prices.txt");
        EXPECT_EQ(std::string(kept.begin(), kept.end()), "165");
        EXPECT_THAT(told, ElementsAre(AllOf(HasSubstr("prices.txt"),
                                            HasSubstr("To use your own file, copy it there."))));
    }
}

/// Somebody has opened the published presentation and saved it under another name in the same folder.
TEST_F(PublishedFolderTest, FilesThatAnotherPresentationMayNeedAreKept) {
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    Vision work;
    work.Load(Name("out/show.vzn"));
    work.Scenes()[0]->GetActor(2)->SetFileName("@Template");
    work.Scenes()[0]->programs.Clear();
    work.Save(Name("out/work.vzn"));
    for (const int actor : {0, 1, 2}) presentation.Scenes()[0]->GetActor(actor)->SetFileName("@Template");
    presentation.Scenes()[0]->programs.Clear();
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("Effects/water__2_.png", "Images/lake.bmp", "Images/lake.png",
                                            "Sfx/hum.wav", "show.vzn", "work.vzn"))
        << "scripts may put the names of these files together from parts";
}

/// The other presentation may spell file names differently. It names only its 3D models, not their textures.
TEST_F(PublishedFolderTest, FilesNamedByAnotherPresentationAreKept) {
    const auto publish = [this](std::initializer_list<const char*> files) {
        PublishedFolder folder(Name("out/show.vzn"));
        for (const char* name : files) {
            const std::filesystem::path file = NativePath(folder.TemporaryBuildFolder()) + name;
            std::filesystem::create_directories(file.parent_path());
            std::ofstream(file) << name;
        }
        folder.MoveFilesIntoPlace();
    };
    publish({"show.vzn", "Images/Lake.png", "Images/sea.png", "Threed/lwo/car/car.lwo",
             "Threed/lwo/car/maps/skin.png"});
    using namespace fixture;
    const SceneRecord scene{.name = u"A",
                            .actors = {Image(u"Lake", u"images\\LAKE.png"),
                                       Image(u"Elsewhere", u"photos\\Images\\sea.png"),
                                       Threed(u"Car", u"Threed\\lwo\\car\\car.lwo")}};
    Write("out/work.vzn", fixture::Presentation{.scenes = {scene}});
    {
        const PublishedFolder next(Name("out/show.vzn"));
        EXPECT_TRUE(next.IsNameTaken("Images\\Lake.png", Name("a/lake.bmp")))
            << "the other presentation uses a different picture with this name";
        EXPECT_FALSE(next.IsNameTaken("Images\\sea.png", Name("a/lake.bmp")));
    }
    publish({"show.vzn"});
    EXPECT_THAT(FilesIn("out"), ElementsAre("Images/Lake.png", "Threed/lwo/car/car.lwo",
                                            "Threed/lwo/car/maps/skin.png", "show.vzn", "work.vzn"));

    publish({"show.vzn", "Images/far.png", "Images/sea.png"});
    Write("out/work.vzn",
          fixture::Presentation{
              .scenes = {{.name = u"A", .actors = {Image(u"Far", Path("out/Images/far.png"))}}}});
    publish({"show.vzn", "Images/sea.png"});
    EXPECT_TRUE(FileExists(Name("out/Images/far.png")))
        << "the other presentation names this file by its absolute path";
    // The contents of this system file are shorter than its stated size, as if another program were just
    // writing the file.
    std::filesystem::create_symlink("/sys/kernel/mm/transparent_hugepage/enabled",
                                    native + "/out/locked.vzn");
    publish({"show.vzn"});
    EXPECT_TRUE(FileExists(Name("out/Images/sea.png")))
        << "a presentation that cannot be read now may use the picture";
}

/// By default, the author publishes into the folder that contains the original files.
TEST_F(PublishedFolderTest, TheAuthorsOwnFilesInTheFolderAreNotReplaced) {
    const Bytes work = Read("show.vzn");
    presentation.files.title = "show";
    Write("out/show", Bytes{1});
    answer = 2; // the answer "Rename"
    desktop.fileAnswers = {{{native + "/show.vzn"}, 0}, {{native + "/out/new show"}, 0}};
    ASSERT_EQ(Publish(PublishType::ExeFile, "out/show"), PublishResult::Done);
    EXPECT_THAT(told, testing::Contains(HasSubstr("must not replace the presentation")));
    EXPECT_EQ(Read("show.vzn"), work);
    EXPECT_THAT(FilesIn("out"), ElementsAre("new show", "show"));
    answer = 1;

    std::filesystem::create_directories(native + "/Images");
    SavePicture("Images/lake.png", Colour(1, 1, 1));
    const Bytes own = Read("Images/lake.png");
    Actor& actor = *presentation.Scenes()[0]->GetActor(2);
    actor.SetFileName(Name("Images/lake.png"));
    ASSERT_EQ(Publish(PublishType::MultiFile, "show published.vzn"), PublishResult::Done);
    actor.SetFileName(Name("b/lake.png"));
    ASSERT_EQ(Publish(PublishType::MultiFile, "show published.vzn"), PublishResult::Done);
    EXPECT_EQ(Read("Images/lake.png"), own);
    // Two published presentations may share a folder, and files that are equal in both.
    const size_t files = FilesIn("Images").size();
    ASSERT_EQ(Publish(PublishType::MultiFile, "second.vzn"), PublishResult::Done);
    EXPECT_EQ(FilesIn("Images").size(), files);
    actor.SetFileName("@Template");
    presentation.Scenes()[0]->programs.Clear();
    ASSERT_EQ(Publish(PublishType::MultiFile, "second.vzn"), PublishResult::Done);
    EXPECT_EQ(FilesIn("Images").size(), files);
    ExpectCompletePackage("show published.vzn");
}

TEST_F(PublishedFolderTest, UsersWhoShareAFolderMayReplacePublishedFiles) {
    const mode_t mask = umask(022);
    std::filesystem::create_directory(native + "/out");
    const auto rights = [this](const char* name) {
        return static_cast<mode_t>(std::filesystem::status(native + name).permissions());
    };
    const struct {
        mode_t folder, file, edition;
    } cases[] = {
        {0755, 0644, 0755}, {0775, 0664, 0775}, {0777, 0664, 0775}, {01775, 0644, 0755}, {01777, 0644, 0755}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.folder);
        chmod((native + "/out").c_str(), c.folder);
        presentation.Save(Name("out/work.vzn"));
        EXPECT_EQ(rights("/out/work.vzn"), c.file);
        ASSERT_EQ(Publish(PublishType::MultiFile, "out/edition/show.vzn"), PublishResult::Done);
        EXPECT_EQ(rights("/out/edition"), c.edition);
        EXPECT_EQ(rights("/out/edition/show.vzn"), c.file);
        EXPECT_EQ(rights("/out/edition/Images"), c.edition);
        std::filesystem::remove_all(native + "/out/edition");
        std::filesystem::remove(native + "/out/work.vzn");
    }
    umask(mask);
}
