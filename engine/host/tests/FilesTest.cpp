/*
 * Checks path names, file search, listing, copying, deletion and temporary files against real
 * files in a scratch folder. Most tests share a fixture that makes show the current and
 * presentation folder and suite the program folder. They create small files, ask for them by
 * backslash paths and compare the result relative to the scratch folder, so that the tables can
 * hold short names. Program folders, search answers, notifier and host profile are shared state:
 * the fixture resets the first three, while a test that changes the profile must set EditorProfile
 * again before it ends.
 */
#include "engine/host/files/Files.h"

#include "engine/host/files/FileContents.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Folders.h"
#include "engine/host/files/PackedFolder.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/log/Notifier.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/host/tests/TempFolder.h"
#include "tests/support/NoThreads.h"
#include "tests/support/OtherUser.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/wait.h>

namespace ambrel {

namespace fs = std::filesystem;

class FilesTest : public TempFolder {
protected:
    // The folder show must exist before it can become the current folder, and the program folders
    // are filled in before InitDefaultSearchFolders, which gets no arguments.
    FilesTest() {
        fs::create_directories(native + "/show");
        SetCurrentFolder(folder + "show");
        ProgramFolders().runPath = folder + "suite\\";
        ProgramFolders().presentationFolder = folder + "show";
        // Answers kept from an earlier test could suppress the questions that the next one counts.
        searchAnswers = {};
        InitDefaultSearchFolders();
    }
    // The notifiers are local variables of the tests and are gone by now, so the pointer to them
    // must not reach the next test.
    ~FilesTest() override { Notifier::Use(nullptr); }

    /// Searches for a file. Returns its path relative to the test's folder, or "none".
    WString Found(WString name, bool mayAsk = false) {
        // SearchForFile replaces name with the path it found, so the relative path may be formed
        // only after it has returned true. A path outside the folder comes back unchanged.
        return SearchForFile(name, mayAsk) ? GetRelativePath(name, folder) : "none";
    }
};

TEST(PathParts, SplitPaths) {
    EXPECT_EQ(GetPathFolder("C:\\dir\\file.txt"), "C:\\dir\\");
    EXPECT_EQ(GetPathFolder("a/b.txt"), "a/");
    EXPECT_EQ(GetPathFolder("C:\\dir\\sub/file.txt"), "C:\\dir\\sub/");
    // A drive without a separator is the whole folder part, so folder and file name still join to
    // the same path.
    EXPECT_EQ(GetPathFolder("C:file"), "C:");
    EXPECT_EQ(GetPathFolder("file"), "");
    // The search for the last dot does not stop at a separator, so a dot in a folder name counts
    // if the file has none.
    EXPECT_EQ(GetPathExtension("C:\\my.dir\\file"), ".dir\\file");
    EXPECT_EQ(GetLastPathPart("C:\\a\\b\\\\"), "b");
    EXPECT_EQ(GetParentFolder("C:\\a\\b\\"), "C:\\a\\");
    // The sum is empty only if both parts are empty.
    EXPECT_EQ(GetLastPathPart("name") + GetParentFolder("name"), "");
    // The folder is matched without regard to case, but it must end where a path part ends:
    // \home\works does not lie in \home\work.
    EXPECT_EQ(GetRelativePath("\\home\\Work\\media\\a.png", "\\home\\work"), "media\\a.png");
    EXPECT_EQ(GetRelativePath("\\home\\works\\a.png", "\\home\\work"), "\\home\\works\\a.png");
}

TEST(PathParts, ShowPathsAsUsersKnowThem) {
    const WString picture("c:\\templates\\Images\\a.png");
    // Both names are on drive c:, yet only the one below templates is turned into a native path.
    EXPECT_EQ(PathOrNameForDisplay(picture).ToUtf8(), NativePath(picture));
    EXPECT_EQ(PathOrNameForDisplay("c:\\holiday\\a.png"), "c:\\holiday\\a.png")
        << "the drive may belong to another machine";
}

// Without access to the folder the system cannot tell whether two paths lead to one file, so the
// names decide. The detour over show\.. must be resolved first, or the second pair would differ.
TEST_F(FilesTest, FilesInUnreadableFoldersAreComparedByName) {
    fs::create_directory(native + "/private");
    {
        // Permissions do not stop root, so the test acts as another user until the end of this
        // block.
        const fixture::OtherUser somebody(native);
        ASSERT_TRUE(somebody.IsReady());
        fs::permissions(native + "/private", fs::perms::none);
        EXPECT_FALSE(IsSameFile(folder + "private\\a", folder + "private\\b"));
        EXPECT_TRUE(IsSameFile(folder + "private\\a", folder + "show\\..\\private\\a"));
    }
    // Gives the rights back so that the folder can be entered and deleted afterwards.
    fs::permissions(native + "/private", fs::perms::owner_all);
}

TEST_F(FilesTest, UnreadableFilesAreNeverEqual) {
    for (const char* file : {"/one.txt", "/other.txt"})
        fs::create_symlink("/proc/self/mem", native + file); // this file cannot be read
    // Both links lead to the same file, so a comparison that took a failed read for the end of the
    // file would call them equal.
    EXPECT_FALSE(HaveSameContents(folder + "one.txt", folder + "other.txt"));
}

TEST_F(FilesTest, FreeNames) {
    Write("clip.wav", "");
    Write("clip1.wav", "");
    Write("Path07.path", "");
    // clip.wav and clip1.wav are taken, so the number goes on to 2. Without a base name, as in the
    // next case, counting starts at 0 with three digits, and a missing folder gives an empty name.
    EXPECT_EQ(MakeUniqueFileName("clip", "wav", folder), folder + "clip2.wav");
    EXPECT_EQ(MakeUniqueFileName("", "wav", folder), folder + "000.wav");
    EXPECT_EQ(MakeUniqueFileName("x", "wav", folder + "none"), "");
    // The digits at the end are read as a number and counted on: 07 becomes 8 and loses its zero.
    // A free name stays as it is.
    EXPECT_EQ(MakeFreeNumberedName(folder + "Path07.path"), folder + "Path8.path");
    EXPECT_EQ(MakeFreeNumberedName(folder + "free.path"), folder + "free.path");
    Write("Report 2025.vzn", "");
    // Here 2025 is kept and _1 is added, whereas the 07 of Path07 was counted on.
    EXPECT_EQ(MakeFreeNumberedName(folder + "Report 2025.vzn"), folder + "Report 2025_1.vzn");

    fs::create_symlink("away", native + "/Link.path"); // the link's target is missing, but may come back
    // The name is taken although it differs in case and the link leads nowhere.
    EXPECT_EQ(MakeFreeNumberedName(folder + "link.path"), folder + "link1.path");
    const fixture::OtherUser somebody(native);
    // Mode 0200 leaves only the right to write, so the file exists but cannot be opened for
    // reading.
    chmod((native + "/clip.wav").c_str(), 0200);
    EXPECT_EQ(MakeUniqueFileName("CLIP", "wav", folder), folder + "CLIP2.wav")
        << "the name of an unreadable file is not free";
}

TEST_F(FilesTest, AnUnreadableFolderDoesNotCountAsEmpty) {
    Write("closed/a.txt", "x");
    const fixture::OtherUser somebody(native);
    ASSERT_TRUE(somebody.IsReady());
    // Mode 0300 lets files be opened by their exact names but forbids listing the folder. The
    // failed listing must be reported, since an empty result would look like a folder without
    // files.
    chmod((native + "/closed").c_str(), 0300);
    EXPECT_THROW(ListFolderEntries(folder + "closed\\*", UnreadableFileThrower(folder)), veltroFileException);
    EXPECT_THROW(FilesInFolderTree(folder, UnreadableFileThrower(folder)), veltroFileException);
    // Packing must fail as a whole and leave no archive that lacks the closed folder.
    EXPECT_FALSE(PackFolder(folder, folder + "all.vzp"));
    EXPECT_FALSE(fs::exists(native + "/all.vzp"));
    chmod((native + "/closed").c_str(), 0700);
    EXPECT_TRUE(FileExists(folder + "closed\\A.TXT")) << "the file is found once its folder can be read";
}

TEST_F(FilesTest, ListsInTheSameOrderEverywhere) {
    for (const char* name : {"list/b.PNG", "list/A.png", "list/c", "list/a.txt", "list/sub/x"})
        Write(name, "12");
    WString names;
    // Joins name, kind and size so that one comparison checks them all: a.txt with its two bytes
    // gives "a.txt 2;", the folder sub gives "sub/0;".
    for (const FolderEntry& entry : ListFolderEntries(folder + "list\\*.*", TreatAsEmpty))
        names += entry.name + (entry.isFolder ? "/" : " ") + WString(static_cast<int32_t>(entry.size)) + ";";
    // The pattern *.* also matches c and sub, which have no dot.
    EXPECT_EQ(names, "A.png 2;a.txt 2;b.PNG 2;c 2;sub/0;");
    // The question mark stands for one character and case is ignored, so A.png and b.PNG match.
    EXPECT_EQ(ListFolderEntries(folder + "list\\?.png", TreatAsEmpty).size(), 2u);
    // TreatAsEmpty turns the missing folder into an empty list.
    EXPECT_TRUE(ListFolderEntries(folder + "none\\*", TreatAsEmpty).empty());
}

TEST_F(FilesTest, DeletesOnlyTheGivenFolder) {
    Write("tree/a/b", "");
    Write("other/keep", "");
    fs::create_symlink(native + "/other", native + "/tree/link");
    fs::create_symlink(native + "/other", native + "/link");
    // An empty name, the roots and a path that leads back to a root must do nothing, just like a
    // missing folder.
    for (const char* name : {"", "\\", "c:\\", "c:\\..", "none"}) DeleteFolderTree(name);
    DeleteFolderTree(folder);
    // Neither the scratch folder itself, nor a link to a folder, nor a plain file may be taken for
    // a tree to delete; other\keep has to outlive all three calls.
    DeleteFolderTree(folder + "link");
    DeleteFolderTree(folder + "other\\keep");
    EXPECT_TRUE(FileExists(folder + "other\\keep"));
    // The tree contains a link to other. Only the link may go: if the deletion followed it, keep
    // would be lost.
    DeleteFolderTree(folder + "tree\\");
    EXPECT_FALSE(DirExists(folder + "tree"));
    EXPECT_TRUE(FileExists(folder + "other\\keep"));
}

TEST_F(FilesTest, CopiesFilesCompletelyOrNotAtAll) {
    Write("a", std::string(3'000'000, 'x'));
    Write("b", "old");
    EXPECT_TRUE(CopyFileOverwrite(folder + "a", folder + "b"));
    EXPECT_EQ(GetFileSize64(folder + "b"), 3'000'000);
    // A source that is missing or is a folder must be noticed before the target is emptied, so b
    // still has its 3,000,000 bytes afterwards.
    EXPECT_FALSE(CopyFileOverwrite(folder + "none", folder + "b"));
    EXPECT_FALSE(CopyFileOverwrite(folder, folder + "b"));
    EXPECT_EQ(GetFileSize64(folder + "b"), 3'000'000);
    // The size -1 tells a missing file from an empty one, which has 0.
    EXPECT_EQ(GetFileSize64(folder + "none"), -1);
    EXPECT_TRUE(CreateFolderPath(folder + "x\\y\\z\\"));
    // b is a file, so no folder can be created below it.
    EXPECT_FALSE(CreateFolderPath(folder + "b\\y"));
}

TEST_F(FilesTest, RenamingReplacesNothing) {
    Write("a", "first");
    Write("b", "second");
    // The refused renaming must also leave a in place, since the next one needs it.
    EXPECT_FALSE(RenameFile(folder + "a", folder + "b"));
    EXPECT_EQ(Read("b"), "second");
    EXPECT_TRUE(RenameFile(folder + "a", folder + "c"));
    EXPECT_EQ(Read("c"), "first");
}

TEST_F(FilesTest, TemporaryFilesAreDeleted) {
    const WString file = MakeTempFileName();
    const WString made = MakeTempFolder();
    EXPECT_TRUE(FileExists(file));
    // The beginning amb is what the clean-up of abandoned files further down relies on.
    EXPECT_TRUE(GetPathFileName(file).StartsWith(u"amb"));
    EXPECT_TRUE(CreateFolderPath(made + "\\media"));
    // The added .png makes a name that MakeTempFileName never returned; it must be deleted because
    // it begins with a temporary name. On Linux, \proc\self\maps is a readable source that needs
    // no preparation.
    EXPECT_TRUE(CopyFileOverwrite("\\proc\\self\\maps", file + ".png"));
    DeleteTempFiles();
    EXPECT_FALSE(FileExists(file));
    EXPECT_FALSE(DirExists(made));
    EXPECT_FALSE(FileExists(file + ".png"));

    // Temporary files of a killed program are deleted at the next start.
    const pid_t killed = fork();
    // The child ends at once, without exit handlers that belong to the test program.
    if (killed == 0) _exit(0);
    // Until it has been waited for, an ended child still counts as a process, and its files would
    // seem to be in use.
    waitpid(killed, nullptr, 0);
    const WString start = GetTempFolder() + "amb" + WString(killed);
    // The name holds the process number after amb. Whatever follows .tmp does not matter, so files
    // derived from a temporary name are deleted as well.
    const WString left[] = {start + "-a1B2c3.tmp", start + "-a1B2c3.tmp.jpg", start + "-a1B2c3.tmp000.png"};
    // These two must stay: the first lacks .tmp, the second belongs to this process, which is
    // still running.
    const WString others[] = {start + "-a1B2c3.txt", MakeTempFileName()};
    for (const WString& name : left) ASSERT_TRUE(CopyFileOverwrite("\\proc\\self\\maps", name));
    ASSERT_TRUE(CopyFileOverwrite("\\proc\\self\\maps", others[0]));
    DeleteAbandonedTempFiles();
    for (const WString& name : left) EXPECT_TRUE(IsNameFree(name)) << name;
    for (const WString& name : others) EXPECT_TRUE(DeleteFileForced(name)) << name;
}

TEST_F(FilesTest, CleanUpServicesKeepUsedTemporaryFolders) {
    const TemporaryFolder unpacked(folder);
    const std::string path = NativePath(unpacked.Path());
    // The lock of flock belongs to the opened folder and not to the process, so a second
    // descriptor competes with the first even within one program. LOCK_NB makes the attempt fail
    // at once instead of waiting.
    const int cleaner = open(path.c_str(), O_RDONLY | O_DIRECTORY);
    EXPECT_NE(flock(cleaner, LOCK_EX | LOCK_NB), 0);
    close(cleaner);

    const std::string file = path + "/images/a.png";
    std::filesystem::create_directory(path + "/images");
    std::ofstream(file) << "x";
    // The first value is the time of the last access, the second that of the last change; both are
    // 1000 seconds after the start of 1970.
    constexpr timespec LongAgo[] = {{1000, 0}, {1000, 0}};
    utimensat(AT_FDCWD, file.c_str(), LongAgo, 0);
    // The file lies in a subfolder, so marking has to reach the whole tree. It may renew only the
    // time of access.
    platform::MarkFilesAsUsed(path);
    struct stat status;
    stat(file.c_str(), &status);
    EXPECT_GT(status.st_atim.tv_sec, 1000);
    EXPECT_EQ(status.st_mtim.tv_sec, 1000) << "the date of the last change stays";

    const fixture::NoThreads noThreads;
    // The temporary object lives until the end of the full expression, so its folder still exists
    // when DirExists looks for it.
    EXPECT_TRUE(DirExists(TemporaryFolder(folder).Path()))
        << "a temporary folder is created even without threads";
}

TEST_F(FilesTest, FindsMediaOfOtherMachines) {
    for (const char* name :
         {"show/Images/Photo.PNG", "show/other/tune.wav", "show/a.jpg", "show/sky.png", "show/0/1.png",
          "suite/gfx/Alphas/fx/ring.png", "show/images/star.png", "suite/Templates/Images/dawn.png",
          "show/images/02_sea.png", "show/images/_sea.png", "show/images/7.png"})
        Write(name, "x");
    // Each pair holds the name asked for and the path expected. Another extension may stand in, so
    // a.raw gives a.jpg. Leading digits may be dropped, so 0123sky.png gives sky.png, but 123.png
    // would leave no name and gives none. The full name goes first: 02_sea.bmp finds 02_sea.png
    // and not _sea.png. A ::MEMORY: name is no file and comes back unchanged.
    const std::pair<const char*, const char*> cases[] = {
        {"C:\\Old\\pics\\PHOTO.png", "show\\images\\PHOTO.png"},
        {"D:\\tune.wav", "show\\other\\tune.wav"},
        {"..\\SHOW/images/photo.png", "..\\show/images/photo.png"},
        {"a.raw", "a.jpg"},
        {"0123sky.png", "sky.png"},
        {"123.png", "none"},
        {"7.bmp", "show\\images\\7.png"},
        {"02_sea.bmp", "show\\images\\02_sea.png"},
        {"c:\\lost\\ring.png", "suite\\gfx\\alphas\\FX\\ring.png"},
        {"c:\\lost\\star.bmp", "show\\images\\star.png"},
        {"\\opt\\Ambrel\\Templates\\Images\\dawn.png", "suite\\Templates\\Images\\dawn.png"},
        {"c:\\templates\\Images\\dawn.png", "none"}, // templates of the author, not of the program
        {"c:\\lost\\nowhere.png", "none"},
        {"c:\\lost\\", "none"},
        {"", "none"},
        {"::RESOURCE:0", "none"},
        {"::MEMORY:5", "::MEMORY:5"},
    };
    for (const auto& [name, found] : cases) {
        const WString file = Found(name);
        // Compared in lower case because the parts of a result may be spelt as in the request or
        // as on the disk.
        EXPECT_EQ(file.Lowered(), WString(found).Lowered()) << name;
        // Most results are relative to the scratch folder, but ..\show/images/photo.png is
        // relative to the current folder show, hence the two attempts.
        if (!file.StartsWith(u"::") && file != "none") {
            EXPECT_TRUE(FileExists(folder + file) || FileExists(file)) << file;
        }
    }
}

TEST_F(FilesTest, DoesNotMistakeFilesWithTheSameName) {
    for (const char* name : {"show/images/1.png", "show/2.png", "suite/gfx/textures/2.png"}) Write(name, "x");
    // Announcing the names shows which of them are ambiguous: 1.png is needed from three folders,
    // so the bare name proves nothing.
    for (const char* name : {"c:\\spring\\1.png", "c:\\summer\\1.png", "c:\\old\\images\\1.PNG",
                             "c:\\old/Textures/2.png", "c:\\old\\2.png", "c:\\old\\3.png"})
        AnnounceNeededFile(name);
    EXPECT_EQ(Found("c:\\spring\\1.png"), "none");
    // The last folder decides between equal names: images matches show\images, and Textures below
    // matches suite\gfx\textures.
    EXPECT_EQ(Found("c:\\old\\images\\1.png"), "show\\images\\1.png");
    EXPECT_EQ(Found("c:\\old/Textures/2.png").Lowered(), "suite\\gfx\\textures\\2.png");
    Write("show/3.png", "x");
    EXPECT_EQ(Found("c:\\old\\3.png"), "show\\3.png") << "only one file has this name";
    // Photographs from different cameras often have the same names.
    for (const char* name : {"show/images/IMG_2.jpg", "show/images/IMG_1.png"}) {
        Write(name, "x");
        // These are the presentation's own photographs, announced with the full paths at which
        // they exist.
        AnnounceNeededFile(folder + WithBackslashes(name));
    }
    // The photographs on the stick share folder and base name with the announced ones but are
    // other files. IMG_1 must be refused even though only a .png exists, since a different
    // extension does not make the name distinct.
    constexpr const char* onStick[] = {"c:\\stick\\images\\IMG_2.jpg", "c:\\stick\\images\\IMG_1.jpg"};
    for (const char* name : onStick) EXPECT_EQ(Found(name), "none") << name;
    EXPECT_EQ(Found("IMG_2.jpg"), "show\\images\\IMG_2.jpg") << "a name without a folder, as in scripts";
    EXPECT_EQ(Found("IMG_1.jpg"), "show\\images\\IMG_1.png");
    SetHostProfile(SoloPlayerProfile);
    EXPECT_EQ(Found("c:\\spring\\1.png"), "show\\images\\1.png") << "players guess instead of asking";
    for (const char* name : onStick) EXPECT_NE(Found(name), "none") << name;
    SetHostProfile(EditorProfile);
}

TEST_F(FilesTest, SearchesNamesWithoutFoldersInThePresentationsFolders) {
    for (const char* name : {"pictures/1.png", "pictures/2.png", "show/images/2.png", "pictures/3.png"})
        Write(name, "x");
    // Announcing one file adds its folder to the search, so 3.png is found there although it was
    // never announced.
    AnnounceNeededFile(folder + "pictures\\1.png");
    EXPECT_EQ(Found("3.png"), "pictures\\3.png");
    EXPECT_EQ(Found("3.bmp"), "pictures\\3.png");
    EXPECT_EQ(Found("2.png"), "show\\images\\2.png") << "the presentation's folders are searched last";
    // A name with any folder, even a relative one, does not profit from the added folder.
    for (const char* name : {"c:\\old\\3.png", "old\\3.png", "c:\\3.png"})
        EXPECT_EQ(Found(name), "none") << name;
}

TEST_F(FilesTest, FindsPublishedFilesByTheirOriginalNames) {
    for (const char* name :
         {"1.png", "2.png", "02.png", "cat1.bnk.png", "h_tte.png", "sea.png", "02_sea.png"})
        Write(std::string("show/images/") + name, "x");
    // Each pair holds an original name and the file it was published as. gone.png is not created,
    // so its entry leads nowhere.
    const std::pair<const char*, const char*> names[] = {
        {"2.bmp", "2.png"},       {"cat1.gif", "cat1.bnk.png"}, {"a\\h\u00fctte.tga", "h_tte.png"},
        {"big\\2.png", "02.png"}, {"small\\2.png", "1.png"},    {"a\\1.png", "gone.png"}};
    for (const auto& [home, file] : names)
        ProgramFolders().originalNames.Add(WString::FromUtf8(home), folder + "show\\images\\" + file);
    const struct {
        const char* name;
        const char* found;
        // The original name outranks the file's present name: 2.png gives 02.png, although a file
        // 2.png exists, because that one was 2.bmp. Case is ignored for the umlaut, too. A member
        // that is left out is false, so the last two cases alone are limited to players.
        bool onlyInPlayers = false;
    } cases[] = {{"2.bmp", "2.png"},
                 {"2.png", "02.png"}, // the first of two similar names
                 {"small/2.PNG", "1.png"},
                 {"CAT1.gif", "cat1.bnk.png"},
                 {"H\u00dcTTE.tga", "h_tte.png"},
                 {"1.png", "1.png"}, // found by searching similar names
                 {"c:\\work\\small\\2.png", "1.png", true},
                 {"c:\\work\\cat1.gif", "cat1.bnk.png", true}};
    for (const HostProfile* host : {&EditorProfile, &SoloPlayerProfile}) {
        SetHostProfile(*host);
        for (const auto& [name, found, onlyInPlayers] : cases) {
            if (onlyInPlayers && host->IsEditor())
                continue; // the editor asks the author for these files instead
            EXPECT_EQ(Found(WString::FromUtf8(name)).Lowered(), WString("show\\images\\") + found)
                << host->name << ": " << name;
        }
    }
    SetHostProfile(SoloPlayerProfile);
    // The table above lets a player accept cat1.bnk.png for c:\work\cat1.gif. Once the name has
    // been announced with its own folder, this guess is no longer allowed.
    AnnounceNeededFile("c:\\anna\\cat1.gif");
    EXPECT_EQ(Found("c:\\anna\\cat1.gif"), "none")
        << "a missing picture is not replaced by one of another presentation";
    SetHostProfile(EditorProfile);
}

TEST_F(FilesTest, TheUserCanSearchForMissingFiles) {
    struct : Notifier {
        int asked = 0;
        // The number of the pressed button: 0 leads to the choice of a file, 2 passes over this
        // file, 3 ends the questions for all further files, and 4 cancels.
        int answer = 0;
        WString file;
        int Ask(const WString&, const WString&, const std::vector<WString>& buttons) override {
            EXPECT_EQ(buttons.size(), 5u);
            ++asked;
            return answer;
        }
        WString AskForMissingFile(const WString&, const WString&) override { return file; }
    } user;
    Notifier::Use(&user);
    Write("new/lost.png", "");
    Write("new/second.png", "");
    user.file = folder + "new\\lost.png";
    EXPECT_EQ(Found("c:\\x\\lost.png", true), "new\\lost.png");
    EXPECT_EQ(Found("c:\\x\\second.png", true), "new\\second.png")
        << "the folder chosen by the user is searched, too";
    EXPECT_EQ(user.asked, 1);
    // Forgets the folder that the user chose, so the next search can succeed only by the
    // remembered answer.
    InitDefaultSearchFolders();
    EXPECT_EQ(Found("c:\\x\\lost.png", true), "new\\lost.png") << "the user's choice is remembered";
    EXPECT_EQ(user.asked, 1);
    ProgramFolders().presentationFolder = folder + "other";
    user.answer = 2;
    EXPECT_EQ(Found("c:\\x\\lost.png", true), "none") << "the choice applies only to this presentation";
    EXPECT_EQ(user.asked, 2);
    user.answer = 4;
    EXPECT_EQ(Found("gone.png", true), "none");
    // With this flag the same button 4 throws instead of returning none.
    searchAnswers.cancelThrows = true;
    EXPECT_THROW(Found("gone.png", true), veltroCancelException);
    user.answer = 3;
    // The operands may be evaluated in either order; whichever comes first asks, and the other
    // finds the questions switched off.
    EXPECT_EQ(Found("gone.png", true) + Found("gone too.png", true), "nonenone");
    // The answers 0, 2, 4, 4 with the exception, and 3 make five questions.
    EXPECT_EQ(user.asked, 5);
    SetHostProfile(SoloPlayerProfile);
    // Removes the effect of answer 3, so that the silence that follows is due to the player's
    // profile alone.
    searchAnswers = {};
    EXPECT_EQ(Found("gone.png", true), "none");
    EXPECT_EQ(user.asked, 5);
    SetHostProfile(EditorProfile);
}

TEST(FileSearch, AMemoryStickIsRecognisedForOtherUsers) {
    // Each row holds the stored path, the folder of the presentation and the path expected. The
    // stick's name must be the same in both and follow \media or \run\media and one user folder;
    // then the beginning is exchanged. Another stick, a missing stick name or a path below \home
    // gives an empty result.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"\\media\\anna\\BLUE\\films\\lake.mp4", "\\media\\ben\\BLUE\\shows",
         "\\media\\ben\\BLUE\\films\\lake.mp4"},
        {"\\media\\anna\\BLUE\\lake.mp4", "\\run\\media\\ben\\BLUE", "\\run\\media\\ben\\BLUE\\lake.mp4"},
        {"\\media\\anna\\BLUE\\lake.mp4", "\\media\\ben\\RED\\shows", ""},
        {"\\media\\anna\\lake.mp4", "\\media\\ben\\BLUE", ""},
        {"\\home\\anna\\BLUE\\lake.mp4", "\\media\\ben\\BLUE", ""},
        {"\\media\\anna\\BLUE\\lake.mp4", "\\home\\ben\\BLUE", ""}};
    for (const auto& [name, folder, found] : cases)
        EXPECT_EQ(PathOnRemovableDisk(name, folder), found) << name;
}

TEST_F(FilesTest, TheUserIsToldWhichFilesHeMayNotRead) {
    struct : Notifier {
        std::string question;
        int Ask(const WString&, const WString& text, const std::vector<WString>&) override {
            question = text.ToUtf8();
            // Passes over the file, so each search ends with none and leaves its question behind.
            return 2;
        }
    } user;
    Notifier::Use(&user);
    Write("lost/open.png", "");
    Write("lost/closed.png", "");
    Write("private/lake.png", "");
    using std::filesystem::perms;
    std::filesystem::permissions(native, perms::all);
    std::filesystem::permissions(native + "/lost/closed.png", perms::none);
    std::filesystem::permissions(native + "/private", perms::none);
    // The id -1 tells setresuid to leave that id unchanged.
    constexpr uid_t Somebody = 12345, Same = -1;
    const uid_t before = getuid(); // root can read every file, so act as another user
    // Only the real user id changes, by which access() judges. The effective id stays root, so the
    // old id can be set again below.
    if (before == 0) setresuid(Somebody, Same, Same);
    for (const auto& [name, isForbidden] :
         {std::pair("lost\\gone.png", false), {"lost\\closed.png", true}, {"private\\lake.png", true}}) {
        EXPECT_EQ(Found(folder + name, true), "none");
        // The hint must appear for a closed file and for a file in a closed folder, but not for
        // one that is simply missing.
        EXPECT_EQ(user.question.find("may not read") != std::string::npos, isForbidden) << user.question;
    }
    if (before == 0) setresuid(before, Same, Same);
    std::filesystem::permissions(native + "/private", perms::owner_all);
}

TEST(FileTypes, DependOnTheLastExtension) {
    // Only the part after the last dot counts, without regard to case. A name without a dot, such
    // as png, has no extension, and .wave is not taken for .wav.
    EXPECT_TRUE(IsImageExtension("archive.tar.GIF"));
    EXPECT_TRUE(IsImageExtension("photo.webp"));
    EXPECT_TRUE(IsImageExtension("photo.jfif"));
    EXPECT_FALSE(IsImageExtension(""));
    EXPECT_FALSE(IsImageExtension("png"));
    EXPECT_FALSE(IsWaveExtension("a.wave"));
    EXPECT_TRUE(Is3DModelExtension("a.3DS"));
}

} // namespace ambrel
