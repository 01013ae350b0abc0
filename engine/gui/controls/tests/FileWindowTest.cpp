/*
 * Drives the program's own file dialog with scripted events and checks the path that FileRequester
 * returns. Ask makes the desktop answer that it showed no dialog, and hands over the events before
 * the call, because the call returns only when a choice has been made or given up. The fixture
 * fills a temporary folder with a subfolder, two pictures and a text file, which fixes the row
 * numbers the tests use.
 */
#include "engine/gui/controls/requesters/FileWindow.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/host/files/Files.h"

#include <filesystem>
#include <fstream>

using namespace ambrel;
namespace key = platform::key;
namespace fs = std::filesystem;

namespace {

/// Tests the file dialog that replaces a missing dialog of the desktop.
class FileWindowTest : public GuiTest {
protected:
    FileWindowTest() {
        // The destructor sets this global function back to null, so that it does not stay in force
        // for later tests.
        askForFile = AskForFile;
        fs::create_directories(folder / "models");
        // Each stream is a temporary that closes at the end of its statement, so the files are
        // complete before a dialog reads the folder.
        for (const char* name : {"b.png", "A.PNG", "notes.txt"}) std::ofstream(folder / name) << name;
    }
    ~FileWindowTest() override {
        askForFile = nullptr;
        fs::remove_all(folder);
    }

    WString Ask(FileRequest request, const std::vector<Event>& events) {
        request.folder = StoredPath(folder.string() + "/");
        // The first filter is in force at the start. It hides notes.txt, so the rows are 0 for
        // models, 1 for A.PNG and 2 for b.png.
        request.filters = {{"Pictures", "*.png"}, {"All Files", "*.*"}};
        desktop.fileAnswers.push_back({.asked = false});
        desktop.Script(events);
        return FileRequester(request);
    }
    WString InFolder(const char* name) const { return StoredPath((folder / name).string()); }
    // Makes one text event per character. A '\r' in the text acts as Enter and confirms the name.
    static std::vector<Event> Typed(std::u16string_view text) {
        std::vector<Event> events;
        for (const char16_t character : text) events.push_back(Event::Text(character));
        return events;
    }
    /// Returns a double click on a row of the list. The window is at (90, 40).
    static std::vector<Event> DoubleClicked(int row) {
        // Rows are 16 high and the first is met at y 118. Row 2, for example, is clicked at y 150.
        const platform::Point at{200, 40 + 78 + row * 16};
        const auto left = platform::PointerButton::Left;
        return {Event::Pointer(EventKind::PointerMove, at), Event::Pointer(EventKind::PointerDown, at, left),
                Event::Pointer(EventKind::PointerUp, at, left),
                Event::Pointer(EventKind::DoubleClick, at, left),
                Event::Pointer(EventKind::PointerUp, at, left)};
    }

    const fs::path folder = fs::temp_directory_path() / ("ambrel-files-" + std::to_string(getpid()));
};

} // namespace

TEST_F(FileWindowTest, NamesAFileToSave) {
    // The ending comes from the filter. The second call shows that ".." is resolved, so the result
    // does not contain models.
    EXPECT_EQ(Ask({.kind = FileRequest::Save}, Typed(u"new\r")), InFolder("new.png"));
    EXPECT_EQ(Ask({.kind = FileRequest::Save}, Typed(u"models/../new\r")), InFolder("new.png"));
}

TEST_F(FileWindowTest, OpensWhatIsClickedTwice) {
    // Folders come first. Files are sorted by name without regard to case.
    EXPECT_EQ(Ask({}, DoubleClicked(1)), InFolder("A.PNG"));
    EXPECT_EQ(Ask({}, DoubleClicked(2)), InFolder("b.png"));
}

TEST_F(FileWindowTest, ArrowsMoveInTheListAlsoWhileANameIsTyped) {
    // With nothing selected at first, three steps down reach row 2, past the folder and A.PNG.
    std::vector<Event> events(3, Event::Key(EventKind::KeyDown, key::Down));
    events.push_back(Event::Text(key::Enter));
    EXPECT_EQ(Ask({}, events), InFolder("b.png"));
}

TEST_F(FileWindowTest, AddsTheEndingOfANameToOpen) {
    // A file with exactly the typed name exists, yet the picture with the added ending is chosen.
    std::ofstream(folder / "b") << "a program beside its picture";
    EXPECT_EQ(Ask({}, Typed(u"b\r")), InFolder("b.png"));
    // A name with its own ending is taken as it is, even if the filter hides the file.
    EXPECT_EQ(Ask({}, Typed(u"notes.txt\r")), InFolder("notes.txt"));
    // After a message, the name field has the keyboard focus again.
    EXPECT_EQ(Ask({}, Typed(u"zebra\ra\r")).Lowered(), InFolder("a.png").Lowered());
}

TEST_F(FileWindowTest, GoesIntoFolders) {
    std::ofstream(folder / "models" / "car.png");
    // The first double click opens models. There car.png is the only row, so the same events at
    // row 0 then choose it.
    std::vector<Event> events = DoubleClicked(0);
    std::ranges::copy(DoubleClicked(0), std::back_inserter(events));
    EXPECT_EQ(Ask({}, events), InFolder("models/car.png"));
}

TEST_F(FileWindowTest, EscapeChoosesNothingWhereverTheUserWas) {
    // Clicking row 0 first makes Escape arrive after the user was in the list. The second call
    // sends it with no click before.
    const platform::Point row{200, 40 + 78};
    EXPECT_EQ(Ask({}, {Event::Pointer(EventKind::PointerMove, row),
                       Event::Pointer(EventKind::PointerDown, row, platform::PointerButton::Left),
                       Event::Pointer(EventKind::PointerUp, row, platform::PointerButton::Left),
                       Event::Key(EventKind::KeyUp, key::Escape)}),
              WString());
    EXPECT_EQ(Ask({}, {Event::Key(EventKind::KeyUp, key::Escape)}), WString());
}

TEST_F(FileWindowTest, ChoosesSeveralFiles) {
    // Adds row 3, so that the pictures are rows 1 to 3.
    std::ofstream(folder / "c.png") << "c";
    const auto click = [](int row) {
        const platform::Point at{200, 40 + 78 + row * 16};
        return std::vector{Event::Pointer(EventKind::PointerMove, at),
                           Event::Pointer(EventKind::PointerDown, at, platform::PointerButton::Left),
                           Event::Pointer(EventKind::PointerUp, at, platform::PointerButton::Left)};
    };
    const auto joined = [](std::initializer_list<std::vector<Event>> parts) {
        std::vector<Event> events;
        for (const auto& part : parts) events.insert(events.end(), part.begin(), part.end());
        return events;
    };
    const std::vector enter{Event::Text(key::Enter)};
    // The three ways are a click on row 1 and a Shift click on row 3, Control with A, and names
    // typed with commas between them. Control with A must leave out the folder in row 0.
    const std::vector<Event> ways[] = {
        joined({click(1),
                {Event::Key(EventKind::KeyDown, key::Shift)},
                click(3),
                {Event::Key(EventKind::KeyUp, key::Shift)},
                enter}),
        joined({{Event::Key(EventKind::KeyDown, key::Control)},
                {Event::Text(u'a')},
                {Event::Key(EventKind::KeyUp, key::Control)},
                enter}),
        joined({Typed(u"A.PNG, b.png, c.png"), enter}),
    };
    for (const auto& way : ways) {
        // For several files the return value is only their folder, without a slash at the end. The
        // full paths are in SelectedFiles.
        EXPECT_EQ(Ask({.multiple = true}, way), StoredPath(folder.string()));
        EXPECT_THAT(SelectedFiles,
                    testing::ElementsAre(InFolder("A.PNG"), InFolder("b.png"), InFolder("c.png")));
    }
}
