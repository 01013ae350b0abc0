#include "editor/menus/FileCommands.h"
#include "editor/import/tests/SlideShowFile.h"
#include "editor/menus/MenuCommand.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/SavedCopy.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/shell/CrashFile.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/presentation/PresentationProperties.h"
#include "engine/presentation/publishing/MentionedFiles.h"
#include "engine/presentation/publishing/Publish.h"
#include "platform/files/Paths.h"
#include "tests/support/Room.h"

#include <filesystem>
#include <sys/inotify.h>
#include <unistd.h>

namespace ambrel {
namespace {

/// Returns a slide show with one empty slide.
std::string SlideShow() {
    using namespace fixture;
    MainStream stream;
    const uint32_t slide = stream.Add(Record(record::SlideContainer, Record(record::SlideAtom, Bytes(24))));
    const uint32_t document = stream.Add(Record(
        record::Document,
        Record(record::DocumentAtom, Values<int32_t>(5760, 4320)) +
            Record(record::SlideList, Record(record::SlidePersist, Values<uint32_t>(slide, 0, 0, 100, 0)))));
    const Bytes user = stream.Finish(document);
    Bytes data = stream.Data();
    data.resize(5000);
    const Bytes file = CompoundDocument({{u"PowerPoint Document", data}, {u"Current User", user}});
    return {file.begin(), file.end()};
}

/// Tests for the commands of the File menu. Message boxes are answered with Escape, as in unattended runs.
class FileCommandsTest : public EditorTest {
protected:
    FileCommandsTest() {
        Start();
        guiSettings.attended = false;
        editor().presentation->AddChapter("Morning");
        editor().presentation->AddChapter("Evening");
        editor().SetPresentationModified(true);
    }

    FileCommands& files() { return *editor().files; }
    void AnswerFile(const std::string& name) { desktop.fileAnswers.push_back({{native + '/' + name}, 0}); }
    /// Returns the first line of each table that the presentation reads.
    static std::string ReadByLoad(const Vision& presentation) {
        std::string found;
        presentation.ForEachProgram([&](const Program& program) {
            for (const Command& command : program) {
                const WString& name = command.Text(CommandField::FileName);
                std::ifstream table(NativePath(presentation.files.Find(name)));
                std::string line;
                std::getline(table, line);
                found += line + ' ';
            }
        });
        return found;
    }
    std::string ReadByLoad(const char* file) {
        Vision saved;
        saved.Load(folder + file, false);
        return ReadByLoad(saved);
    }
    int ScenesIn(const WString& name) {
        Vision saved;
        saved.Load(name, false);
        return saved.GetChapterCount();
    }
};

TEST_F(FileCommandsTest, SaveAsksForANameOnce) {
    AnswerFile("walk.vzn");
    files().SaveButtonHit();
    EXPECT_FALSE(editor().IsModified());
    EXPECT_EQ(files().currentFileName, folder + "walk.vzn");
    EXPECT_EQ(files().RecentFiles().front(), folder + "walk.vzn");
    EXPECT_EQ(ProgramFolders().presentationFolder, folder)
        << "pictures are searched in the folder of the saved file";
    Vision saved;
    saved.Load(folder + "walk.vzn");
    EXPECT_EQ(saved.files.title, u"walk") << "the title follows the file name";

    editor().presentation->AddChapter("Night");
    editor().SetPresentationModified(true);
    files().SaveButtonHit();
    EXPECT_EQ(desktop.fileQuestions.size(), 1u);
    EXPECT_EQ(ScenesIn(folder + "walk.vzn"), 3);

    SetRegistrySectionValue("SavedRequesterPaths", "ABFile", "c:\\elsewhere\\scene.vzn");
    files().SaveAsHit();
    EXPECT_EQ(desktop.fileQuestions.back().name, "walk");
    EXPECT_EQ(desktop.fileQuestions.back().folder, native + "/");
    std::filesystem::create_directory(native + "/walk");
    files().SaveAsHit();
    EXPECT_EQ(desktop.fileQuestions.back().name, "walk.vzn") << "the dialog would open the folder \"walk\"";
    files().SetFilename("Untitled");
    files().SaveAsHit();
    EXPECT_EQ(desktop.fileQuestions.back().name, "Untitled");
}

TEST_F(FileCommandsTest, FileDialogsContinueInTheirFoldersAfterANewPresentationIsSaved) {
    const auto folderOfDialog = [this](const char* requester) {
        FileRequester({.requester = requester});
        return desktop.fileQuestions.back().folder;
    };
    desktop.fileAnswers.push_back({{"/photos/lake.jpg"}, 0});
    folderOfDialog("Image");
    AnswerFile("walk.vzn");
    files().SaveButtonHit();
    EXPECT_EQ(desktop.fileQuestions.back().name, "Untitled");
    EXPECT_EQ(folderOfDialog("Image"), "/photos/");
    EXPECT_EQ(folderOfDialog("Film"), native + "/") << "this dialog was not used before";

    std::filesystem::create_directory(native + "/other");
    Save({.scenes = {{.name = u"A"}}}, "other/other.vzn");
    files().Load(folder + "other\\other.vzn");
    EXPECT_EQ(folderOfDialog("Image"), native + "/other/");
}

TEST_F(FileCommandsTest, RescuedWorkStaysInTheMenuUntilItIsSavedElsewhere) {
    editor().prefs.numberRecentFiles = 0;
    for (const bool hadName : {false, true}) {
        if (hadName) editor().SetPresentationModified(true);
        ASSERT_TRUE(editor().crashFile->Save());
        editor().crashFile->PreserveCrashFile();
        const std::vector<WString> shown = files().RecentFilesInMenu();
        ASSERT_EQ(shown.size(), 1u);
        EXPECT_EQ(files().Load(shown[0]), FileCommands::LoadResult::Loaded);
        EXPECT_EQ(files().HasFileName(), !hadName);
        Save({.scenes = {{.name = u"A"}}}, "other.vzn");
        files().Load(folder + "other.vzn"); // does not save the changes restored after a crash
        files().AddRecentFile(folder + "other.vzn");
        EXPECT_EQ(files().RecentFilesInMenu(), shown);

        files().Load(shown[0]);
        AnswerFile(hadName ? "second.vzn" : "first.vzn");
        files().SaveAsHit();
        EXPECT_THAT(files().RecentFilesInMenu(), testing::IsEmpty());
        EXPECT_TRUE(FileExists(shown[0])) << "the rescued file is not deleted";
    }
}

TEST_F(FileCommandsTest, ACopyInAnotherFolderFindsFilesInParentFolders) {
    for (const char* place : {"shop/flyer", "shop/leaflet", "stick/flyer"})
        std::filesystem::create_directories(native + "/" + place);
    AnswerFile("shop/flyer/flyer.vzn");
    files().SaveButtonHit();
    Write("shop/prices.txt", "4.50");
    Program& birth = editor().presentation->programs.GetProgram(event::Birth);
    const auto load = [&birth]() -> Command& { return *birth.GetCommandPtr(0); };
    birth.AddCommand(command::Load);
    load().Set(CommandField::FileName, WString("..\\prices.txt"));
    const std::pair<const char*, std::string> copies[] = {
        {"shop/leaflet/leaflet.vzn", "..\\prices.txt"},
        {"stick/flyer/flyer.vzn", native + "/shop/prices.txt"}};
    for (const auto& [copy, name] : copies) {
        AnswerFile(copy);
        files().SaveAsHit();
        EXPECT_EQ(load().Text(CommandField::FileName), name) << copy;
    }
    std::filesystem::rename(native + "/shop", native + "/closed");
    EXPECT_EQ(ReadByLoad("stick/flyer/flyer.vzn"), "4.50 ");
}

TEST_F(FileCommandsTest, SavingInAnotherFolderCopiesFilesUsedByCommands) {
    AnswerFile("walk.vzn");
    files().SaveButtonHit();
    std::filesystem::create_directories(native + "/texts");
    std::filesystem::create_directories(native + "/elsewhere");
    Write("texts/quiz.txt", "questions");
    Write("other.txt", "beside it, but nobody reads it");
    Write("Once upon a time...txt", "tale");
    Write("joined/info.html", "of a scene from there");
    Program& birth = editor().presentation->programs.GetProgram(event::Birth);
    for (const WString& name :
         {WString("texts/quiz.txt"), WString("Once upon a time...txt"), folder + "joined\\info.html"})
        birth.GetCommandPtr(birth.AddCommand(command::Load))->Set(CommandField::FileName, name);
    AnswerFile("elsewhere/copy.vzn");
    files().CopyAs();
    EXPECT_EQ(Read("elsewhere/Once upon a time...txt"), "tale");
    EXPECT_EQ(Read("elsewhere/joined/info.html"), "of a scene from there");
    EXPECT_EQ(files().currentFileName, folder + "elsewhere\\copy.vzn");
    EXPECT_EQ(Read("elsewhere/texts/quiz.txt"), "questions");
    EXPECT_FALSE(FileExists(folder + "elsewhere\\other.txt"));

    birth.GetCommandPtr(0)->Set(CommandField::FileName, folder + "other.txt");
    std::filesystem::create_directories(native + "/stick");
    AnswerFile("stick/copy.vzn");
    files().CopyAs();
    EXPECT_TRUE(FileExists(folder + "stick\\other.txt")) << "the original may be missing on another machine";

    std::filesystem::create_directories(native + "/taken/texts");
    Write("taken/texts/quiz.txt", "of somebody else");
    Write("taken/Once upon a time...txt", "tale");
    birth.GetCommandPtr(0)->Set(CommandField::FileName, WString("texts/quiz.txt"));
    Write("stick/texts/quiz.txt", "questions");
    Write("taken/next.vzn", "of somebody else");
    Write("stick/next.vzn", "second part");
    const int next = birth.AddCommand(command::PlayPresentation);
    birth.GetCommandPtr(next)->Set(CommandField::FileName, WString("next.vzn"));
    Write("stick/late.txt", "needed again");
    birth.GetCommandPtr(2)->Set(CommandField::FileName, WString("late.txt"));
    editor().undo->Change("Undo Action",
                          [&] { birth.GetCommandPtr(2)->Set(CommandField::FileName, WString()); });
    AnswerFile("taken/copy.vzn");
    testing::internal::CaptureStderr();
    files().CopyAs();
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::AllOf(testing::HasSubstr("quiz01.txt"), testing::Not(testing::HasSubstr("Once"))));
    EXPECT_EQ(Read("taken/texts/quiz.txt"), "of somebody else");
    EXPECT_EQ(Read("taken/texts/quiz01.txt"), "questions");
    EXPECT_EQ(birth.GetCommandPtr(0)->Text(CommandField::FileName), "texts/quiz01.txt");
    EXPECT_EQ(birth.GetCommandPtr(next)->Text(CommandField::FileName), "next01.vzn");
    Vision copy;
    copy.Load(folder + "taken\\copy.vzn", false);
    WString named;
    copy.ForEachProgram([&named](const Program& program) {
        for (const Command& command : program) named += command.Text(CommandField::FileName);
    });
    EXPECT_THAT(named.ToUtf8(), testing::HasSubstr("texts/quiz01.txt"));
    editor().undo->Undo();
    EXPECT_EQ(editor()
                  .presentation->programs.GetProgram(event::Birth)
                  .GetCommandPtr(0)
                  ->Text(CommandField::FileName),
              "texts/quiz01.txt")
        << "quiz.txt in this folder is another person's file";
    EXPECT_EQ(Read("taken/late.txt"), "needed again");
    AnswerFile("stick/back.vzn");
    files().CopyAs();
    EXPECT_EQ(editor()
                  .presentation->programs.GetProgram(event::Birth)
                  .GetCommandPtr(0)
                  ->Text(CommandField::FileName),
              "texts/quiz.txt")
        << "the original name is free in this folder";
    EXPECT_FALSE(FileExists(folder + "stick\\texts\\quiz01.txt"));
}

/// Even if saving fails, there must never be a copy of the presentation that reads other people's files.
TEST_F(FileCommandsTest, ACopyIsSavedAfterTheFilesThatItReads) {
    Write("list.txt", "mine");
    Write("next.vzn", "second part");
    Write("theirs/list.txt", "theirs");
    Program& birth = editor().presentation->programs.GetProgram(event::Birth);
    const auto name = [&birth](int index) {
        return birth.GetCommandPtr(index)->Text(CommandField::FileName);
    };
    birth.GetCommandPtr(birth.AddCommand(command::Load))->Set(CommandField::FileName, WString("list.txt"));
    birth.GetCommandPtr(birth.AddCommand(command::PlayPresentation))
        ->Set(CommandField::FileName, WString("next.vzn"));
    AnswerFile("walk.vzn");
    files().SaveAsHit();
    editor().SetPresentationModified(true);

    Write("full/list.txt", "theirs");
    AnswerFile("full/walk.vzn");
    testing::internal::CaptureStderr();
    {
        const fixture::Room room(500);
        files().SaveAsHit();
    }
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("could not be saved"));
    EXPECT_TRUE(editor().IsModified());
    EXPECT_EQ(name(0), "list.txt");
    EXPECT_EQ(files().currentFileName, folder + "walk.vzn");

    const int watch = inotify_init1(IN_NONBLOCK);
    inotify_add_watch(watch, (native + "/theirs").c_str(), IN_MOVED_TO);
    AnswerFile("theirs/next.vzn");
    files().SaveAsHit();
    std::vector<std::string> written;
    alignas(inotify_event) char events[4096];
    const ssize_t size = read(watch, events, sizeof(events));
    for (ssize_t at = 0; at < size;) {
        const auto* event = reinterpret_cast<const inotify_event*>(events + at);
        written.emplace_back(event->name);
        at += static_cast<ssize_t>(sizeof(inotify_event) + event->len);
    }
    close(watch);
    EXPECT_THAT(written, testing::ElementsAre("list01.txt", "next01.vzn", "next.vzn"));
    EXPECT_EQ(name(0), "list01.txt");
    EXPECT_EQ(name(1), "next01.vzn");
    EXPECT_EQ(Read("theirs/next01.vzn"), "second part");
    EXPECT_EQ(ScenesIn(folder + "theirs\\next.vzn"), 2);

    std::filesystem::create_directory(native + "/away");
    birth.GetCommandPtr(1)->Set(CommandField::FileName, WString("next.vzn"));
    AnswerFile("away/next.vzn");
    files().SaveAsHit();
    EXPECT_EQ(name(1), "next.vzn") << "the command plays the copy itself";
}

TEST_F(FileCommandsTest, DocumentsOfInsertedScenesAreCopied) {
    std::filesystem::create_directory(native + "/shared");
    AnswerFile("shared/walk.vzn");
    files().SaveButtonHit();
    for (const std::string author : {"shared/here", "ann", "bob", "bob"}) {
        std::filesystem::create_directory(native + "/" + author);
        Write(author + "/prices.txt", author);
        const fixture::Programs reads{{fixture::Birth, {fixture::Execute(u"prices.txt")}}};
        files().Merge(Save({.scenes = {{.name = u"Shop", .programs = reads}}}, author + "/shop.vzn"));
        if (!author.starts_with("shared")) std::filesystem::remove_all(native + "/" + author);
    }
    Pass(); // shows the message about renamed scenes
    std::vector<std::string> found;
    for (const MentionedFile& file : FindMentionedFiles(*editor().presentation)) {
        std::ifstream document(NativePath(file.path));
        std::getline(document, found.emplace_back());
    }
    EXPECT_THAT(found, testing::UnorderedElementsAre("shared/here", "ann", "bob"));
}

TEST_F(FileCommandsTest, InsertingScenesDoesNotMoveExistingTables) {
    std::filesystem::create_directory(native + "/home");
    AnswerFile("home/walk.vzn");
    files().SaveButtonHit();
    const WString table = folder + "club\\members.txt", guests = Save({.scenes = {{.name = u"Guests"}}});
    Program& birth = editor().presentation->programs.GetProgram(event::Birth);
    birth.GetCommandPtr(birth.AddCommand(command::Load))->Set(CommandField::FileName, table);
    for (const char* day : {"Monday", "Tuesday"}) {
        Write("club/members.txt", day);
        files().Merge(guests);
        const Program& now = editor().presentation->programs.GetProgram(event::Birth);
        EXPECT_EQ(now.GetCommandPtr(0)->Text(CommandField::FileName), table) << day;
    }
    Pass();
}

/// Undo must restore the right table for each action, even if the presentation was saved in other folders
/// meanwhile and the tables have other names there.
TEST_F(FileCommandsTest, UndoKeepsTheTableOfEachAction) {
    const auto readList = [](const fixture::Str& name) {
        return fixture::Programs{
            {fixture::Birth, {fixture::Variable(6, u"List", u"", u"(From TextBox)", name)}}};
    };
    const auto read = [this] { return ReadByLoad(*editor().presentation); };
    const auto saveIn = [this](const std::string& place) {
        AnswerFile(place + "/walk" + std::to_string(desktop.fileQuestions.size()) + ".vzn");
        files().SaveAsHit();
    };
    for (const char* person : {"ann", "bob", "cy"}) Write(person + std::string("/list.txt"), person);
    for (const char* person : {"ann", "bob"})
        files().Merge(Save({.scenes = {{.name = u"Shop", .programs = readList(u"list.txt")}}},
                           person + std::string("/shop.vzn")));
    Pass(); // shows the message about renamed scenes
    const std::string expected = read();
    EXPECT_EQ(expected, "ann bob ");
    editor().undo->Change("Undo Name", [&] { editor().presentation->Scenes()[0]->SetName("Noon"); });
    for (const char* place : {"bob", "cy", "ann", "bob", "ann"}) {
        saveIn(place);
        EXPECT_EQ(read(), expected) << place;
    }
    editor().undo->Undo();
    EXPECT_EQ(read(), expected);

    editor().SetPresentationModified(false);
    files().Load(Save({.scenes = {{.name = u"A", .programs = readList(u"list.txt")},
                                  {.name = u"B", .programs = readList(u"list01.txt")}}},
                      "ann/two.vzn"));
    Write("ann/list01.txt", "other");
    EXPECT_EQ(read(), "ann other ");
    Program& deleted = editor().presentation->Scenes()[1]->programs.GetProgram(event::Birth);
    editor().undo->Change("Undo Delete",
                          [&] { deleted.GetCommandPtr(0)->Set(CommandField::FileName, WString()); });
    Write("dan/list.txt", "dan");
    saveIn("dan");
    editor().undo->Undo();
    EXPECT_EQ(read(), "ann other ");
    editor().undo->Redo();
    for (const char* name : {"list.txt", "list01.txt"}) Write(std::string("eve/") + name, "eve");
    saveIn("eve");
    editor().undo->Undo();
    EXPECT_EQ(read(), "ann other ") << "another file has the restored name";

    editor().SetPresentationModified(false);
    Write("prices.txt", "4.50");
    files().Load(Save({.scenes = {{.name = u"A", .programs = readList(u"..\\prices.txt")}}}, "ann/shop.vzn"));
    Program& sold = editor().presentation->Scenes()[0]->programs.GetProgram(event::Birth);
    editor().undo->Change("Undo Delete",
                          [&] { sold.GetCommandPtr(0)->Set(CommandField::FileName, WString()); });
    std::filesystem::create_directories(native + "/far/away");
    saveIn("far/away");
    editor().undo->Undo();
    EXPECT_EQ(read(), "4.50 ") << "the file outside of the folder was not moved";
}

/// A pasted scene brings its own tables, even if there are others in the folder of the copy.
TEST_F(FileCommandsTest, AScenePastedIntoACopyReadsTheResultsOfTheCopy) {
    const auto variable = [](int kind, const fixture::Str& file) {
        return fixture::Variable(kind, u"List", u"", u"(From TextBox)", file);
    };
    enum { Save = 5, Load };
    files().Load(EditorTest::Save(
        {.scenes = {{.name = u"Game", .programs = {{fixture::Birth, {variable(Save, u"best.txt")}}}},
                    {.name = u"End",
                     .programs = {{fixture::Birth,
                                   {variable(Load, u"best.txt"), variable(Load, u"quiz.txt")}}}}}},
        "show.vzn"));
    for (const char* name : {"best.txt", "quiz.txt"}) Write(name, "old");
    const auto choose = [this] {
        editor().scenes->EnterEditChapterView();
        editor().storyboard->SelectThumb(
            editor().storyboard->FindOrCreateThumbnail(editor().presentation->FindChapterByName("End")));
    };
    choose();
    editor().clipboard->Copy();
    editor().storyboard->DeleteSelectedChapter();
    for (const char* name : {"two/best.txt", "two/quiz.txt"}) Write(name, "new");
    AnswerFile("two/show.vzn");
    files().SaveAsHit();
    editor().clipboard->Paste();
    EXPECT_EQ(ReadByLoad(*editor().presentation), "new new old ");
}

TEST_F(FileCommandsTest, ACopyInTheSameFolderReadsTheSameSharedTable) {
    const WString table = folder + "club\\members.txt";
    std::filesystem::create_directory(native + "/home");
    Program& birth = editor().presentation->programs.GetProgram(event::Birth);
    birth.GetCommandPtr(birth.AddCommand(command::Load))->Set(CommandField::FileName, table);
    for (const std::string day : {"Monday", "Tuesday"}) {
        Write("club/members.txt", day);
        AnswerFile("home/" + day + ".vzn");
        files().SaveAsHit();
        EXPECT_EQ(birth.GetCommandPtr(0)->Text(CommandField::FileName), table) << day;
    }
}

/// An author carries a copy of his work on a stick. On his own machine, the copy reads the table that other
/// people keep up to date.
TEST_F(FileCommandsTest, TheCopyOfATableIsReadOnlyIfTheOriginalIsMissing) {
    const char *home = "people/anna/walk.vzn", *stick = "media/stick/walk.vzn";
    for (const char* place : {"people/anna", "media/stick"})
        std::filesystem::create_directories(native + '/' + place);
    Write("media/stick/members.txt", "of another club");
    Write("club/members.txt", "Sunday");
    Program& birth = editor().presentation->programs.GetProgram(event::Birth);
    birth.GetCommandPtr(birth.AddCommand(command::Load))
        ->Set(CommandField::FileName, folder + "club\\members.txt");
    for (const auto& [day, copy] :
         {std::pair{"Monday", home}, {"Tuesday", stick}, {"Wednesday", home}, {"Thursday", stick}}) {
        Write("club/members.txt", day);
        std::filesystem::remove(native + '/' + copy);
        AnswerFile(copy);
        files().SaveAsHit();
        Write("club/members.txt", "newer");
        EXPECT_EQ(ReadByLoad(*editor().presentation), "newer ") << day;
        EXPECT_EQ(ReadByLoad(copy), "newer ") << day;
        std::filesystem::rename(native + "/club", native + "/away");
        EXPECT_EQ(ReadByLoad(copy), day + std::string(" "));
        std::filesystem::rename(native + "/away", native + "/club");
    }
    EXPECT_EQ(Read("media/stick/members.txt"), "of another club");

    Vision colleagues;
    colleagues.Load(folder + stick, false);
    std::filesystem::permissions(native + "/club/members.txt", std::filesystem::perms::none);
    constexpr uid_t Colleague = 12345, Same = -1;
    const uid_t before = getuid(); // root can read every file, so act as another user
    if (before == 0) setresuid(Colleague, Same, Same);
    const WString found = colleagues.files.Find(folder + "club\\members.txt");
    if (before == 0) setresuid(before, Same, Same);
    EXPECT_TRUE(found.StartsWith(GetPathFolder(folder + stick).View())) << found;
}

/// The copy is opened on another machine, without the other folders.
TEST_F(FileCommandsTest, AMovedPresentationReadsItsCopyOfATable) {
    std::filesystem::create_directories(native + "/school/lesson");
    Write("school/marks/marks.txt", "Anna");
    Program& birth = editor().presentation->programs.GetProgram(event::Birth);
    birth.GetCommandPtr(birth.AddCommand(command::Load))
        ->Set(CommandField::FileName, folder + "school\\marks\\marks.txt");
    AnswerFile("school/lesson/lesson.vzn");
    files().SaveAsHit();
    Write("school/marks/marks.txt", "Bert");
    EXPECT_EQ(ReadByLoad("school/lesson/lesson.vzn"), "Bert ");
    std::filesystem::rename(native + "/school/lesson", native + "/lesson");
    EXPECT_EQ(ReadByLoad("lesson/lesson.vzn"), "Anna ");
}

/// A presentation with a menu shows the points that its lessons have saved. The lessons are presentations of
/// their own.
TEST_F(FileCommandsTest, ACopyOfAMenuFindsTheResultsOfItsLessons) {
    const auto variable = [](int kind, const fixture::Str& file) {
        return fixture::Variable(kind, u"Points", u"", u"(From TextBox)", file);
    };
    enum { SaveVariable = 5, LoadVariable };
    struct Case {
        const char* place;
        bool hasPoints, isCopiedAlong, comesBack;
    };
    for (const auto& [place, hasPoints, isCopiedAlong, comesBack] : {Case{"played", true, false, false},
                                                                     {"not yet played", false, false, false},
                                                                     {"brought along", true, true, false},
                                                                     {"undone", true, false, true}}) {
        SCOPED_TRACE(place);
        const std::string school = place, copy = school + " copy";
        std::filesystem::create_directories(native + '/' + school + "/heart");
        std::filesystem::create_directories(native + '/' + copy);
        const fixture::Programs saves{{fixture::Birth, {variable(SaveVariable, u"points.txt")}}};
        const WString lesson =
            Save({.scenes = {{.name = u"Heart", .programs = saves}}}, school + "/heart/heart.vzn");
        if (hasPoints) Write(school + "/heart/points.txt", "3");
        const fixture::Programs loads{{fixture::Birth, {variable(LoadVariable, u"heart/points.txt")}}};
        editor().SetPresentationModified(false);
        files().Load(Save({.scenes = {{.name = u"Menu", .programs = loads}}}, school + "/menu.vzn"));
        Vision& menu = *editor().presentation;
        Program& click = menu.programs.GetProgram(event::LeftDown);
        click.GetCommandPtr(click.AddCommand(command::PlayPresentation))
            ->Set(CommandField::FileName, isCopiedAlong ? WString("heart/heart.vzn") : lesson);
        Program& birth = menu.Scenes()[0]->programs.GetProgram(event::Birth);
        if (comesBack)
            editor().undo->Change("Undo Action",
                                  [&] { birth.GetCommandPtr(0)->Set(CommandField::FileName, WString()); });
        AnswerFile(copy + "/menu.vzn");
        files().SaveAsHit();
        if (comesBack) editor().undo->Undo();
        files().SaveButtonHit();
        Write((isCopiedAlong ? copy : school) + "/heart/points.txt", "8");
        menu.programs.Clear();
        EXPECT_EQ(ReadByLoad(menu), "8 ");
        EXPECT_EQ(ReadByLoad((copy + "/menu.vzn").c_str()).substr(0, 2), "8 ");
        EXPECT_EQ(FileExists(folder + WString(copy) + "\\heart\\points.txt"), isCopiedAlong);
        Pass(); // shows the message about presentations that were not copied
    }
}

/// The free name must also differ from names that the presentation used in its earlier folders.
TEST_F(FileCommandsTest, ACopiedTableGetsAFreeName) {
    for (const char* name : {"closed/list01.txt", "mine/list.txt", "theirs/list.txt"}) Write(name, name);
    std::filesystem::create_directory(native + "/away");
    const auto saveIn = [this](const std::string& place) {
        AnswerFile(place + "/walk.vzn");
        files().SaveAsHit();
    };
    saveIn("closed");
    saveIn("away");
    files().NewButtonHit();
    editor().presentation->AddChapter("Noon");
    Program& birth = editor().presentation->programs.GetProgram(event::Birth);
    birth.GetCommandPtr(birth.AddCommand(command::Load))->Set(CommandField::FileName, WString("list.txt"));
    saveIn("mine");
    saveIn("theirs");
    EXPECT_EQ(birth.GetCommandPtr(0)->Text(CommandField::FileName), "list01.txt");
}

TEST_F(FileCommandsTest, TheAuthorIsToldWhichFilesWereOnARemovedStick) {
    std::filesystem::create_directories(native + "/stick");
    AnswerFile("stick/walk.vzn");
    files().SaveButtonHit();
    Write("stick/texts/quiz.txt", "questions");
    Write("stick/night.png", "x");
    Program& birth = editor().presentation->programs.GetProgram(event::Birth);
    birth.GetCommandPtr(birth.AddCommand(command::Load))
        ->Set(CommandField::FileName, WString("texts/quiz.txt"));
    for (const auto kind : {command::Load, command::Save})
        birth.GetCommandPtr(birth.AddCommand(kind))->Set(CommandField::FileName, WString("best.txt"));
    editor().presentation->scripts.Set(u"Look",
                                       ScriptText::Store(u"Look", u"\"Lake\".change(\"night.png\")"));
    const auto copyTo = [this](const std::string& copy) {
        AnswerFile(copy);
        testing::internal::CaptureStderr();
        files().CopyAs();
        return testing::internal::GetCapturedStderr();
    };
    std::filesystem::rename(native + "/stick", native + "/renamed");
    EXPECT_EQ(copyTo("renamed/walk2.vzn").find("cannot be reached"), std::string::npos)
        << "the folder was only renamed";
    files().SetFilename(folder + "stick\\walk.vzn");
    std::filesystem::create_directories(native + "/home");
    EXPECT_THAT(copyTo("home/walk.vzn"),
                testing::AllOf(testing::HasSubstr("cannot be reached"), testing::HasSubstr("texts/quiz.txt"),
                               testing::HasSubstr("night.png"),
                               testing::Not(testing::HasSubstr("best.txt"))));
}

/// Before the next save, the author frees some space or chooses another disk.
TEST_F(FileCommandsTest, FilesThatCouldNotBeCopiedAreCopiedWithTheNextSave) {
    Write("quiz.txt", std::string(2'000'000, '?'));
    Program& birth = editor().presentation->programs.GetProgram(event::Birth);
    birth.GetCommandPtr(birth.AddCommand(command::Load))->Set(CommandField::FileName, WString("quiz.txt"));
    AnswerFile("walk.vzn");
    files().SaveButtonHit();
    const auto saveAs = [this](const std::string& folder) {
        std::filesystem::create_directory(native + "/" + folder);
        AnswerFile(folder + "/walk.vzn");
        files().SaveAsHit();
        return FileExists(this->folder + folder + "\\quiz.txt");
    };
    for (const char* full : {"first", "second"}) {
        const fixture::Room room(1'000'000);
        testing::internal::CaptureStderr();
        EXPECT_FALSE(saveAs(full));
        EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("quiz.txt"));
    }
    files().SaveButtonHit();
    EXPECT_TRUE(FileExists(folder + "second\\quiz.txt"));
    {
        const fixture::Room room(1'000'000);
        EXPECT_FALSE(saveAs("third"));
    }
    EXPECT_TRUE(saveAs("fourth"));
    EXPECT_FALSE(FileExists(folder + "third\\quiz.txt"));
}

TEST_F(FileCommandsTest, FilesNeededAfterUndoAreCopiedWithTheNextSave) {
    Write("quiz.txt", std::string(2'000'000, '?'));
    for (const bool isPasted : {false, true}) {
        const std::string place = isPasted ? "pasted" : "undone";
        std::filesystem::create_directory(native + "/" + place);
        editor().SetPresentationModified(false);
        files().NewButtonHit();
        EditNewScene(u"Quiz");
        AnswerFile(place + ".vzn");
        files().SaveAsHit();
        Actor& button = AddButton({100, 100, 80, 40});
        Program& click = button.Programs().GetProgram(event::LeftDown);
        click.GetCommandPtr(click.AddCommand(command::Load))
            ->Set(CommandField::FileName, folder + "quiz.txt");
        editor().selection->EditActor(&button);
        editor().clipboard->Copy();
        editor().actors->EditActorDelete();
        AnswerFile(place + "/quiz.vzn");
        files().SaveAsHit();
        {
            const fixture::Room room(1'000'000);
            testing::internal::CaptureStderr();
            isPasted ? editor().clipboard->Paste() : editor().undo->Undo();
            EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("quiz.txt"));
        }
        files().SaveButtonHit();
        EXPECT_TRUE(FileExists(folder + WString(place) + "\\quiz.txt"));
    }
}

TEST_F(FileCommandsTest, TheAuthorIsToldThatPicturesAreNotCopied) {
    Write("lake.png", "x");
    ASSERT_TRUE(CreateFolderPath("c:\\templates\\Images"));
    std::ofstream(NativePath("c:\\templates\\Images\\lake.png")) << "x";
    std::filesystem::create_directory(native + "/away");
    const std::tuple<fixture::Str, const char*, WString> cases[] = {
        {u"lake.png", "copy.vzn", {}},
        {u"lake.png", "away/copy.vzn", folder},
        {u"c:\\templates\\Images\\lake.png", "card.vzn", "c:\\templates\\"}};
    for (const auto& [picture, copy, left] : cases) {
        files().Load(Save({.scenes = {{.name = u"A", .actors = {fixture::Image(u"Lake", picture)}}}}));
        AnswerFile(copy);
        testing::internal::CaptureStderr();
        files().SaveAsHit();
        Pass();
        const std::string told = testing::internal::GetCapturedStderr();
        EXPECT_EQ(told.find("films were not copied") != told.npos, !left.IsEmpty()) << copy << told;
        EXPECT_THAT(told, testing::HasSubstr(PathForDisplay(left).ToUtf8()));
    }
}

TEST_F(FileCommandsTest, TheAuthorIsToldThatPicturesOfInsertedScenesAreNotCopied) {
    Write("ben/lake.png", "x");
    Save({.scenes = {{.name = u"A", .actors = {fixture::Image(u"Lake", u"lake.png")}}}}, "ben/work.vzn");
    std::filesystem::create_directory(native + "/anna");
    const std::pair<const char*, bool> cases[] = {
        {"ben/show.vzn", false}, {"anna/show.vzn", true}, {"", true}};
    for (const auto& [show, isLeft] : cases) {
        editor().SetPresentationModified(false);
        files().NewButtonHit();
        editor().presentation->AddChapter("Noon");
        if (*show) {
            AnswerFile(show);
            files().SaveAsHit();
        }
        testing::internal::CaptureStderr();
        files().Merge(folder + "ben\\work.vzn");
        Pass();
        const std::string told = testing::internal::GetCapturedStderr();
        EXPECT_EQ(told.find("films were not copied") != told.npos, isLeft) << show << told;
    }
}

/// The sounds and pictures may be in different folders of the disc.
TEST_F(FileCommandsTest, TheAuthorIsToldThatPicturesStayOnADisc) {
    Vision& presentation = *editor().presentation;
    Program& birth = presentation.programs.GetProgram(event::Birth);
    birth.GetCommandPtr(birth.AddCommand(command::PlaySound))
        ->Set(CommandField::FileName, WString("\\media\\anna\\BLUE\\sounds\\gong.wav"));
    presentation.files.SetPresentationFolder("\\media\\anna\\BLUE\\shows\\");
    for (const auto& [copy, isLeft] :
         {std::pair{"c:\\copy.vzn", true}, {"\\media\\anna\\BLUE\\copy.vzn", false}}) {
        testing::internal::CaptureStderr();
        ShowUncopiedMedia(presentation, copy);
        Pass();
        const std::string told = testing::internal::GetCapturedStderr();
        EXPECT_EQ(told.find("films were not copied") != told.npos, isLeft) << copy << told;
    }
}

TEST_F(FileCommandsTest, TheAuthorIsToldOnceThatASoundIsInTheTemporaryFolder) {
    Write("temporary/gong.wav", "sound");
    setenv("TMPDIR", (native + "/temporary").c_str(), 1);
    Program& birth = editor().presentation->programs.GetProgram(event::Birth);
    birth.GetCommandPtr(birth.AddCommand(command::PlaySound))
        ->Set(CommandField::FileName, folder + "temporary\\gong.wav");
    const auto isToldAfterSaving = [this](const std::string& newName) {
        testing::internal::CaptureStderr();
        if (newName.empty()) {
            files().SaveButtonHit();
        } else {
            AnswerFile(newName);
            files().SaveAsHit();
        }
        Pass();
        return testing::internal::GetCapturedStderr().find("gong.wav") != std::string::npos;
    };
    EXPECT_FALSE(isToldAfterSaving("temporary/show.vzn")) << "the presentation is there, too";
    EXPECT_TRUE(isToldAfterSaving("show.vzn"));
    EXPECT_FALSE(isToldAfterSaving(""));
    Write("gong.wav", "another sound");
    EXPECT_TRUE(isToldAfterSaving("copy.vzn"));
    Write("gong.wav", "sound");
    EXPECT_FALSE(isToldAfterSaving("complete.vzn"));
    std::filesystem::remove(native + "/gong.wav");
    files().SetFilename(folder + "typed.vzn");
    EditNewScene(u"Typing");
    editor().objectBar->TextButtonHit();
    EXPECT_FALSE(isToldAfterSaving("")) << "while the author types";
    testing::internal::CaptureStderr();
    files().CheckLoseChanges();
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("gong.wav"));
    std::filesystem::remove(native + "/temporary/gong.wav");
    EXPECT_FALSE(isToldAfterSaving("late.vzn")) << "the sound is already lost";
    unsetenv("TMPDIR");
}

TEST_F(FileCommandsTest, ACopyUnderAnotherNameGetsItsOwnIdentity) {
    const auto identity = [this] { return editor().presentation->files.PresentationId(); };
    EXPECT_TRUE(identity().IsEmpty());
    AnswerFile("walk.vzn");
    files().SaveButtonHit();
    const WString first = identity();
    EXPECT_FALSE(first.IsEmpty());
    files().SaveButtonHit();
    std::filesystem::remove(native + "/walk.vzn");
    AnswerFile("walk.vzn");
    files().SaveAsHit();
    EXPECT_EQ(identity(), first);
    testing::internal::CaptureStderr();
    AnswerFile("nowhere/copy.vzn");
    files().CopyAs();
    testing::internal::GetCapturedStderr();
    EXPECT_EQ(identity(), first);
    AnswerFile("copy.vzn");
    files().CopyAs();
    EXPECT_NE(identity(), first);
    Vision saved;
    saved.Load(folder + "walk.vzn");
    EXPECT_EQ(saved.files.PresentationId(), first);
}

/// An author changes something, or copies it, then saves in another folder. Then he uses Undo, Redo or Paste
/// there.
TEST_F(FileCommandsTest, UndoAndPasteInACopyDoNotWriteFilesOfTheOriginal) {
    enum What { Action, Button, Scene };
    enum How { Undo, Redo, Paste };
    const WString result = folder + "one\\best.txt", other = folder + "one\\other.txt";
    const auto saveIn = [this](const std::string& place) {
        std::filesystem::remove_all(native + '/' + place);
        std::filesystem::create_directory(native + '/' + place);
        AnswerFile(place + "/show.vzn");
        files().SaveAsHit();
        ASSERT_EQ(files().currentFileName, folder + WString(place) + "\\show.vzn");
    };
    const auto begin = [&] {
        editor().SetPresentationModified(false);
        files().NewButtonHit();
        EditNewScene(u"Intro");
        saveIn("one");
    };
    const auto act = [&](What what, How how, const std::function<void()>& goElsewhere) {
        Actor& button = AddButton({100, 100, 80, 40});
        const auto save = [&](const WString& name) {
            Program& click = button.Programs().GetProgram(event::LeftDown);
            if (click.IsEmpty()) click.AddCommand(command::Save);
            click.GetCommandPtr(0)->Set(CommandField::FileName, name);
        };
        save(result);
        if (what == Scene) editor().scenes->EnterEditChapterView();
        if (what == Button) editor().selection->EditActor(&button);
        if (what == Action) {
            editor().undo->Change("Undo Action", [&] { save(other); });
        } else {
            editor().clipboard->Copy();
            if (how == Redo) editor().clipboard->Paste();
            if (how == Undo && what == Scene) {
                editor().scenes->AddChapterButton(NewScene::Blank);
                editor().scenes->EnterEditChapterView();
                editor().storyboard->SelectThumb(editor().storyboard->FindOrCreateThumbnail(
                    editor().presentation->FindChapterByName("Intro")));
                editor().storyboard->DeleteSelectedChapter();
            }
            if (how == Undo && what == Button) editor().actors->EditActorDelete();
        }
        if (how == Redo) editor().undo->Undo();
        goElsewhere();
        how == Undo   ? editor().undo->Undo()
        : how == Redo ? editor().undo->Redo()
                      : editor().clipboard->Paste();
    };
    const auto written = [this] {
        std::set<std::string> names;
        editor().presentation->ForEachProgram([&names](const Program& program) {
            for (const Command& command : program)
                names.insert(command.Text(CommandField::FileName).ToUtf8());
        });
        return names;
    };
    for (const What what : {Action, Button, Scene}) {
        for (const How how : {Undo, Redo, Paste}) {
            if (what == Action && how == Paste) continue; // actions are copied with their actor
            SCOPED_TRACE(std::to_string(what) + ' ' + std::to_string(how));
            const WString& expected = what == Action && how == Redo ? other : result;
            begin();
            act(what, how, [&] { saveIn("two"), saveIn("three"); });
            EXPECT_THAT(written(), testing::ElementsAre(GetPathFileName(expected).ToUtf8()));
            // If the author names the result file of the original after saving the copy, the copy uses this
            // file.
            begin();
            saveIn("two");
            act(what, how, [] {});
            EXPECT_THAT(written(), testing::ElementsAre(expected.ToUtf8()));
        }
    }
}

TEST_F(FileCommandsTest, FindingAMissingFileChangesThePresentation) {
    struct : Notifier {
        WString file;
        int Ask(const WString&, const WString&, const std::vector<WString>&) override { return 0; }
        WString AskForMissingFile(const WString&, const WString&) override { return file; }
    } author;
    Write("moved/lake.png", "x");
    author.file = folder + "moved\\lake.png";
    Notifier& editors = Notifier::Current();
    Notifier::Use(&author);
    const WString show = Save({.scenes = {{.name = u"A", .actors = {fixture::Image(u"Lake", u"lake.png")}}}});
    EXPECT_EQ(files().Load(show), FileCommands::LoadResult::Loaded);
    EXPECT_TRUE(editor().IsModified());
    files().SaveButtonHit();
    Notifier::Use(&editors);
    EXPECT_EQ(files().Load(show), FileCommands::LoadResult::Loaded);
    EXPECT_FALSE(editor().IsModified());
    EXPECT_EQ(editor().presentation->Scenes()[0]->GetActor(0)->GetFileName(), author.file);
}

TEST_F(FileCommandsTest, SavingDoesNotEndTextEditing) {
    AnswerFile("walk.vzn");
    EditNewScene(u"Scene");
    auto& actor = static_cast<TextActor&>(*editor().actors->AddActor(ActorTypeCode::Text, "Text Actor"));
    actor.GetTextObject()->EnterEditFocus();
    QueueMenuCommand(editor(), MenuCommand::Save);
    Pass();
    EXPECT_FALSE(editor().IsModified());
    EXPECT_TRUE(actor.GetTextObject()->IsEditing());
}

TEST_F(FileCommandsTest, AFailedSaveKeepsTheWorkAndTheOldFile) {
    AnswerFile("walk.vzn");
    files().SaveButtonHit();
    editor().presentation->AddChapter("Night");
    editor().SetPresentationModified(true);
    files().currentFileName = folder + "missing\\walk.vzn";
    testing::internal::CaptureStderr();
    files().SaveButtonHit();
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("could not be saved"));
    EXPECT_TRUE(editor().IsModified());
    EXPECT_EQ(ScenesIn(folder + "walk.vzn"), 2);
}

TEST_F(FileCommandsTest, AnExistingFileIsNotReplacedWithoutConsent) {
    Write("precious.vzn", "something else");
    AnswerFile("precious.vzn");
    files().SaveAsHit();
    EXPECT_EQ(Read("precious.vzn"), "something else");
    EXPECT_TRUE(editor().IsModified());
    EXPECT_FALSE(files().HasFileName());
}

TEST_F(FileCommandsTest, ChangesBySomebodyElseAreNotReplacedWithoutConsent) {
    AnswerFile("walk.vzn");
    files().SaveButtonHit();
    editor().scenes->EditChapter(editor().presentation->FindChapterByName("Evening"));
    EXPECT_FALSE(editor().IsModified()) << "opening a scene does not change the presentation";

    // If another person saves the file with the same contents, it counts as unchanged.
    const std::string own = Read("walk.vzn");
    Write("walk.vzn", own);
    std::filesystem::last_write_time(native + "/walk.vzn", std::filesystem::file_time_type::clock::now());
    editor().presentation->AddChapter("Night");
    editor().SetPresentationModified(true);
    files().SaveButtonHit();
    EXPECT_EQ(ScenesIn(folder + "walk.vzn"), 3);

    Write("walk.vzn", own);
    editor().SetPresentationModified(true);
    files().SaveButtonHit();
    EXPECT_EQ(Read("walk.vzn"), own);
    EXPECT_TRUE(editor().IsModified());

    guiSettings.attended = true;
    Answer(u'a');
    AnswerFile("my walk.vzn");
    files().SaveButtonHit();
    EXPECT_EQ(Read("walk.vzn"), own);
    EXPECT_EQ(ScenesIn(folder + "my walk.vzn"), 3);

    Write("my walk.vzn", own);
    Answer(u'o');
    files().SaveButtonHit();
    EXPECT_EQ(ScenesIn(folder + "my walk.vzn"), 3);

    editor().SetPresentationModified(true);
    EXPECT_TRUE(editor().crashFile->Save());
    Write("my walk.vzn", own);
    ASSERT_EQ(files().Load(editor().crashFile->Name()), FileCommands::LoadResult::Loaded);
    AnswerFile("my walk.vzn");
    Answer(u'c');
    files().SaveButtonHit();
    EXPECT_EQ(ScenesIn(folder + "my walk.vzn"), 2);
    AnswerFile("my walk.vzn");
    Answer(u'o');
    files().SaveButtonHit();
    EXPECT_EQ(ScenesIn(folder + "my walk.vzn"), 3);
}

TEST_F(FileCommandsTest, PresentationsThatCouldNotBeOpenedAreNotSaved) {
    AnswerFile("walk.vzn");
    files().SaveButtonHit();
    editor().SetPresentationModified(true);
    testing::internal::CaptureStderr();
    desktop.fileAnswers.push_back({{NativePath(editor().crashFile->Name())}, 0});
    // The editor must refuse to save in the crash file, because it is deleted when the editor ends.
    files().SaveAsHit();
    EXPECT_TRUE(editor().IsModified());
    editor().presentation->Reset();
    files().SaveButtonHit();
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("no scenes"));
    EXPECT_EQ(ScenesIn(folder + "walk.vzn"), 2);
}

TEST_F(FileCommandsTest, ALockedPresentationIsNotSaved) {
    editor().presentationLocked = true;
    AnswerFile("walk.vzn");
    files().SaveButtonHit();
    files().SaveAsHit();
    files().CopyAs();
    testing::internal::CaptureStderr();
    QueueMenuCommand(editor(), MenuCommand::Save);
    Pass();
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("cannot save a published file"));
    EXPECT_TRUE(desktop.fileQuestions.empty());
    EXPECT_FALSE(std::filesystem::exists(native + "/walk.vzn"));
}

TEST_F(FileCommandsTest, UnsavedWorkIsNotReplacedWithoutConsent) {
    files().NewButtonHit();
    EXPECT_EQ(editor().presentation->GetChapterCount(), 2);
    files().LoadButtonHit("c:\\other.vzn");
    EXPECT_FALSE(editor().requests.load);

    editor().SetPresentationModified(false);
    files().SetFilename("c:\\here.vzn");
    files().NewButtonHit();
    EXPECT_EQ(editor().presentation->GetChapterCount(), 0);
    EXPECT_FALSE(files().HasFileName());
    EXPECT_EQ(files().currentFileName, "Untitled");
}

TEST_F(FileCommandsTest, ANewPresentationHasTheStoredDefaultsAndTheSameAuthor) {
    PresentationProperties properties;
    properties.author = "Ann";
    properties.canvasWidth = 320;
    properties.ignoreSpaceBar = true;
    properties.WritePresentationDefaults();
    properties.canvasWidth = 500;
    properties.comment = "old";
    editor().SetProperties(properties);
    editor().SetPresentationModified(false);
    files().NewButtonHit();
    properties.canvasWidth = 320;
    properties.comment = "";
    EXPECT_EQ(editor().presentation->properties, properties);
    EXPECT_EQ(vscreen.canvasWidth, 320);
}

TEST_F(FileCommandsTest, ASlideShowIsImportedIntoItsOwnFolder) {
    editor().SetPresentationModified(false);
    Write("talk.PPT", SlideShow());
    Write("talk.vzn", "something else");
    files().LoadButtonHit(folder + "talk.PPT");
    Pass();
    EXPECT_EQ(editor().presentation->GetChapterCount(), 1);
    EXPECT_EQ(GetPathFolder(files().currentFileName), folder);
    EXPECT_EQ(Read("talk.vzn"), "something else");

    Write("broken.ppt", "no slides");
    testing::internal::CaptureStderr();
    files().LoadButtonHit(folder + "broken.ppt");
    Pass();
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("Failed to Import"));
    EXPECT_EQ(editor().presentation->GetChapterCount(), 1);

    for (const char* name : {"newer.pptx", "other.odp"}) {
        Write(name, "PK");
        platform::Event drop;
        drop.kind = platform::EventKind::Drop;
        drop.names = {native + "/" + name};
        testing::internal::CaptureStderr();
        desktop.Script({drop});
        Pass();
        EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("save it as .ppt")) << name;
    }

    app.reset();
    Answer(platform::key::Enter);
    Start(folder + "talk.PPT"); // opens the file like a file manager
    EXPECT_EQ(editor().presentation->GetChapterCount(), 1);
}

TEST_F(FileCommandsTest, ActorsOfInsertedScenesStayOnOnlyInTheseScenes) {
    using enum Actor::Persistence;
    const auto staying = [](const char16_t* name, Actor::Persistence how, int count = 0) {
        fixture::Actor actor = fixture::Button(name, name);
        actor.persistence = static_cast<int>(how);
        actor.persistenceCount = count;
        return actor;
    };
    const WString work =
        Save({.scenes = {{.name = u"A",
                          .actors = {staying(u"Logo", Always), staying(u"One", SceneCount, 1),
                                     staying(u"Nine", SceneCount, 9), staying(u"None", None)}},
                         {.name = u"B"}}});
    Vision& presentation = *editor().presentation;
    Actor& own = *presentation.Scenes()[0]->AddActor(ActorTypeCode::Button, "Menu");
    guiSettings.attended = true;
    const auto until = [](const Actor& actor) {
        return actor.persistence == UntilScene ? actor.untilSceneName : WString(int(actor.persistence));
    };
    struct Case {
        const char* place;
        int behind;
        char16_t answer;
        bool isTemplate;
        const char* own;
        std::vector<WString> joined;
    };
    const std::vector<WString> asBefore{"1", "2", "2", "0"}, ending{"B", "2", "B", "0"};
    for (const auto& [place, behind, answer, isTemplate, expected, joined] :
         {Case{"in the middle", 0, 0, false, "1", ending}, Case{"last", 1, u'y', false, "1", ending},
          Case{"last, and alone", 1, u'n', false, "Evening", ending},
          Case{"a template", 1, 0, true, "1", asBefore}}) {
        SCOPED_TRACE(place);
        own.persistence = Always;
        editor().currentChapter = presentation.Scenes()[behind].get();
        if (answer) Answer(answer);
        const int first = files().Merge(work, isTemplate);
        std::vector<WString> found;
        for (const Actor* actor : presentation.Scenes()[first]->Actors()) found.push_back(until(*actor));
        EXPECT_EQ(found, joined);
        EXPECT_EQ(until(own), expected);
        editor().undo->Undo();
        EXPECT_EQ(until(own), "1");
        EXPECT_EQ(presentation.GetChapterCount(), 2) << "undo removes all inserted scenes at once";
    }
}

TEST_F(FileCommandsTest, ASceneCanBeSavedAsItsOwnFile) {
    editor().currentChapter = editor().presentation->FindChapterByName("Evening");
    AnswerFile("evening.vzn");
    files().SaveChapterHit();
    EXPECT_EQ(desktop.fileQuestions.back().name, "Evening");
    Vision saved;
    saved.Load(folder + "evening.vzn", false);
    ASSERT_EQ(saved.GetChapterCount(), 1);
    EXPECT_EQ(saved.Scenes().front()->GetName(), "Evening");
    EXPECT_TRUE(editor().IsModified()) << "the presentation itself is not saved";

    AnswerFile("whole.vzn");
    files().SaveAsHit();
    AnswerFile("whole.vzn");
    files().SaveChapterHit();
    EXPECT_EQ(ScenesIn(folder + "whole.vzn"), 2) << "a single scene must not replace the whole presentation";
}

TEST_F(FileCommandsTest, ScenesOfAPublishedFileCanBeInsertedFromAMultiFile) {
    const auto publish = [this](PublishType type, const char* name) {
        PublishSettings settings{.type = type, .fileName = folder + name};
        ASSERT_EQ(CreatePackage(settings, *editor().presentation), PublishResult::Done);
    };
    const auto load = [this](const char* name) {
        AnswerFile(name);
        testing::internal::CaptureStderr();
        files().LoadChapterHit();
        return testing::internal::GetCapturedStderr();
    };
    publish(PublishType::SingleFile, "walk.vzp");
    EXPECT_THAT(load("walk.vzp"), testing::HasSubstr("publish it as a Multi File"));
    EXPECT_EQ(editor().presentation->GetChapterCount(), 2);

    ASSERT_EQ(files().Load(folder + "walk.vzp"), FileCommands::LoadResult::Loaded);
    publish(PublishType::MultiFile, "open.vzn");
    files().NewButtonHit();
    const int before = editor().presentation->GetChapterCount();
    load("open.vzn");
    EXPECT_EQ(editor().presentation->GetChapterCount(), before + 2);
}

} // namespace
} // namespace ambrel
