/*
 * Checks when a presentation may change files or start programs without asking, and how long an
 * answer lasts. The fixture is itself the Notifier: it counts the questions, keeps the text of the
 * last one and returns the answer a test has chosen. Each ActingPresentation names the
 * presentation that acts while the object lives, and they can be nested. Answers go with the
 * contents of a presentation and outlive these objects, so tests write different contents whenever
 * they need a fresh question.
 */
#include "engine/host/settings/Permission.h"

#include "engine/host/Sha256.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/host/settings/Registry.h"
#include "engine/host/tests/TempFolder.h"

namespace ambrel {

class PermissionTest : public TempFolder, protected Notifier {
protected:
    PermissionTest() {
        // The old value is already in home_ by now, since members are initialized before the body
        // of the constructor runs.
        setenv("HOME", (native + "/home").c_str(), 1);
        for (const char* place : {"home/Downloads", "home/show/data"})
            std::filesystem::create_directories(native + "/" + place);
        MakeRegistryRoot(MakerKey);
        SetLogFile(folder + "a.log");
        SetHostProfile(FullPlayerProfile);
        Notifier::Use(this);
    }
    ~PermissionTest() override {
        // The Notifier in use must not be this object once it is gone.
        Notifier::Use(nullptr);
        SetHostProfile(EditorProfile);
        setenv("HOME", home_.c_str(), 1);
    }
    int Ask(const WString&, const WString& text, const std::vector<WString>&) override {
        question = text.ToUtf8();
        ++asked;
        return answer;
    }
    // Writes a presentation and returns its path. The contents matter more than the name, because
    // a copy shares the permission of its original.
    WString Show(const std::string& name, const std::string& contents) const {
        Write(name, contents);
        return folder + WString(name);
    }

    static constexpr int Refuse = 0, Allow = 1;
    int answer = Allow;
    int asked = 0;
    std::string question;

private:
    // The check for null is needed because a string cannot be made from a null pointer.
    const std::string home_ = getenv("HOME") ? getenv("HOME") : "/";
};

TEST_F(PermissionTest, OnlyOwnFilesMayBeChangedWithoutAQuestion) {
    // A file is the presentation's own if it lies in its folder or below, once parent steps and
    // links are resolved, and is not hidden. The last three rows show folders that are too general
    // to be owned: the home folder, Downloads and a folder that contains the home folder.
    const struct {
        const char* ownFolder;
        const char* file;
        bool isOwn;
    } cases[] = {
        {"home/show", "home/show/scores.txt", true},
        {"home/show", "home/show/data/new.txt", true},
        {"home/show", "home/show/../letter.txt", false},
        {"home/show", "home/showroom.txt", false},
        {"home/show", "home/show/.profile", false},
        {"home/show", "home/show/link.txt", false},
        {"home", "home/scores.txt", false},
        {"home/Downloads", "home/Downloads/scores.txt", false},
        {".", "home/scores.txt", false},
    };
    Write("home/letter.txt", "Dear");
    std::filesystem::create_symlink(native + "/home/letter.txt", native + "/home/show/link.txt");
    answer = Cancelled;
    int number = 0;
    for (const auto& [ownFolder, file, isOwn] : cases) {
        // Use a new file, about which the user has not been asked yet.
        const std::string name = "show" + std::to_string(++number) + ".vzn";
        const ActingPresentation acting(Show(name, native + name), folder + WString(ownFolder) + "\\");
        asked = 0;
        EXPECT_EQ(MayChangeFile(folder + WString(file)), isOwn) << ownFolder << " " << file;
        EXPECT_EQ(asked, isOwn ? 0 : 1) << ownFolder << " " << file;
    }
}

TEST_F(PermissionTest, FilesInTheSecondOwnFolderMayBeChanged) {
    const ActingPresentation acting(Show("quiz.vzn", native), folder + "home\\show\\", "c:\\quiz 1\\");
    EXPECT_TRUE(MayChangeFile("c:\\quiz 1\\scores.txt"));
    EXPECT_TRUE(MayChangeFile(folder + "home\\show\\scores.txt"));
    EXPECT_EQ(asked, 0);
    // The neighbouring folder differs in one character and leads to a question. The answer is
    // Allow here, so the count tells the difference and not the result.
    MayChangeFile("c:\\quiz 2\\scores.txt");
    EXPECT_EQ(asked, 1);
}

TEST_F(PermissionTest, ALessonInAFolderOfItsMenuMaySaveInTheMenusFolder) {
    const WString home = folder + "home\\show\\", points = home + "points.txt";
    answer = Cancelled;
    const ActingPresentation menu(Show("home/show/menu.vzn", native), home);
    // The menu stays in force while the lesson acts. A lesson below the menu's folder may write
    // there too, but one outside it may not.
    for (const auto& [lesson, isBelow] :
         {std::pair{"home/show/data/lesson.vzn", true}, {"home/quiz.vzn", false}}) {
        const ActingPresentation acting(Show(lesson, native + lesson),
                                        GetPathFolder(folder + WString(lesson)));
        asked = 0;
        EXPECT_EQ(MayChangeFile(points), isBelow);
        // This comes before the program is tried, because that asks a question of its own.
        EXPECT_EQ(asked, isBelow ? 0 : 1);
        EXPECT_FALSE(MayStartProgram("sh")) << "programs are asked about for each presentation";
    }
}

TEST_F(PermissionTest, TheAnswerAppliesUntilThePresentationChanges) {
    const WString show = Show("quiz.vzn", native);
    {
        const ActingPresentation acting(show, folder);
        EXPECT_TRUE(MayStartProgram("sh -c ls"));
        EXPECT_NE(question.find("quiz.vzn"), std::string::npos);
        EXPECT_NE(question.find("sh -c ls"), std::string::npos);
        EXPECT_TRUE(MayStartProgram("another"));
        EXPECT_TRUE(MayChangeFile(folder + "home\\letter.txt"));
        // One yes covers other programs and ordinary files as well.
        EXPECT_EQ(asked, 1);
        answer = Refuse;
        EXPECT_FALSE(MayChangeFile(folder + "home\\.profile")) << "hidden files are asked about one by one";
        EXPECT_EQ(asked, 2);
    }
    {
        const ActingPresentation copy(Show("copy.vzn", native), folder);
        // The contents are those of quiz.vzn, so the earlier yes applies although the answer would
        // now be Refuse.
        EXPECT_TRUE(MayStartProgram("sh"));
        EXPECT_EQ(asked, 2);
        const ActingPresentation changed(Show("quiz.vzn", native + "!"), folder);
        EXPECT_FALSE(MayStartProgram("sh"));
        EXPECT_EQ(asked, 3) << "a changed presentation needs a new answer, even if an allowed one plays it";
    }
    {
        const WString own = Show("home/show/turned.vzn", native + "?");
        const ActingPresentation turned(own, folder + "home\\show\\");
        // It lies in its own folder, so it may even change itself, and the next lines show what
        // that could be used for.
        EXPECT_TRUE(MayChangeFile(own));
        Show("home/show/turned.vzn", native);
        EXPECT_FALSE(MayStartProgram("sh"))
            << "changing into a copy of an allowed presentation gives no permission";
        EXPECT_EQ(asked, 4);
        answer = Allow;
        const ActingPresentation gone(folder + "gone.vzn", folder);
        EXPECT_FALSE(MayStartProgram("sh")) << "an unreadable presentation is never allowed";
    }
    const std::string log = Read("a.log");
    EXPECT_NE(log.find("may start a program: sh -c ls"), std::string::npos);
    EXPECT_NE(log.find("The presentation was not allowed to start a program: sh"), std::string::npos);
    // The yes is also written to the settings, not just kept in memory.
    EXPECT_NE(Read("config/ambrel/settings").find("=true"), std::string::npos);
}

TEST_F(PermissionTest, TheProgramItselfIsNeverChanged) {
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    for (const HostProfile* profile : {&FullPlayerProfile, &SoloPlayerProfile}) {
        SetHostProfile(*profile);
        EXPECT_FALSE(MayChangeFile(WString(platform::StoredPath(program))));
    }
    // The answer would have been Allow, but the question is not even put.
    EXPECT_EQ(asked, 0);
}

TEST_F(PermissionTest, OnlyRefusedProgramsAreStoredForTheNextTime) {
    Write("home/letter.txt", "Dear");
    answer = Refuse;
    // The order of the rows matters: the program comes last because its stored refusal stays in
    // the settings, where the earlier rows expect to find none. The first file exists and the
    // second does not, which changes the wording of the question.
    const struct {
        bool (*asks)(const WString& what);
        WString what;
        const char* wish;
        bool isStored;
    } cases[] = {{MayChangeFile, folder + "home\\letter.txt", "wants to change a file:", false},
                 {MayChangeFile, folder + "home\\lines.txt", "wants to save data in a new file:", false},
                 {MayStartProgram, "sh", "wants to start a program:", true}};
    for (const auto& [asks, what, wish, isStored] : cases) {
        const ActingPresentation acting(Show("guests.vzn", native + wish), folder + "home\\show\\");
        asked = 0;
        for (int time = 0; time < 2; ++time) EXPECT_FALSE(asks(what)) << wish;
        EXPECT_EQ(asked, 1) << "the refusal applies until the program ends";
        EXPECT_NE(question.find(wish), std::string::npos) << question;
        EXPECT_EQ(Read("config/ambrel/settings").find("=false") != std::string::npos, isStored) << wish;
    }
}

TEST_F(PermissionTest, SmallPlayersNeverAsk) {
    SetHostProfile(SmallPlayerProfile);
    EXPECT_TRUE(MayStartProgram("sh"));
    EXPECT_TRUE(MayChangeFile(folder + "home\\.profile"));
    EXPECT_EQ(asked, 0);
    // What is allowed without a question still leaves a trace in the log.
    EXPECT_NE(Read("a.log").find("home/.profile"), std::string::npos);
}

TEST_F(PermissionTest, CalculatesStandardCheckSums) {
    // The lengths are chosen around the 64-byte blocks of SHA-256. 1 << 20 fills whole blocks, and
    // 63 leaves room for the first padding byte but not for the length, which needs another block.
    const std::pair<std::string, const char*> cases[] = {
        {"", "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855"},
        {"abc", "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"},
        {std::string(1'000'000, 'a'), "cdc76e5c9914fb9281a1c7e284d73e67f1809a48a497200e046d39ccc7112cd0"},
        {std::string(1 << 20, 'a'), "9bc1b2a288b26af7257a36277ae3816a7d4f16e89c1e7e77d0a5c48bad62b360"},
        {std::string(63, 'a'), "7d3e74a05d7db15bce4ad9ec0658ea98e3f06eeecf16b4c6fff2da457ddc2f34"},
    };
    for (const auto& [contents, sum] : cases) {
        Write("a", contents);
        EXPECT_EQ(Sha256OfFile(native + "/a"), sum) << contents.size();
    }
    // A file that cannot be read gives an empty text, which differs from the sum of an empty file.
    EXPECT_EQ(Sha256OfFile(native + "/none"), "");
}

} // namespace ambrel
