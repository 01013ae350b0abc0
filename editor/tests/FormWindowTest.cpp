/*
 * Drives the editor's modal windows with scripted input and checks which values they hand back. A
 * window's Run takes over until the window closes, so a test queues its pointer and key events on
 * the simulated desktop first, then runs the window, then looks at the variables bound to the
 * fields. Enter accepts and Escape cancels. Clicks aim at coordinates worked out from the layout:
 * a window centred on 800 by 600, with 40 above its lines, 27 for a line and 40 below, so a
 * changed layout or an added line moves the targets.
 */
#include "editor/windows/FormWindow.h"
#include "editor/menus/FileCommands.h"
#include "editor/tests/EditorTest.h"
#include "editor/windows/Windows.h"

namespace ambrel {
namespace {

using platform::Event;
using platform::EventKind;

class FormWindowTest : public EditorTest {
protected:
    /// Simulates the events in this order, one per second, while the window is open.
    void Later(const std::vector<Event>& events) {
        // The delay grows before each event, so the events of several calls queued for the same
        // window keep their order: a PressLater takes seconds 1 to 3 and the key after it second
        // 4.
        for (const Event& event : events)
            desktop.ScriptAt(clock.Now() + std::chrono::seconds(++delay_), event);
    }
    // The pointer moves to the place before the button goes down and up there, which makes three
    // events and so three seconds.
    void PressLater(platform::Point at) {
        Later({Event::Pointer(EventKind::PointerMove, at),
               Event::Pointer(EventKind::PointerDown, at, PointerButton::Left),
               Event::Pointer(EventKind::PointerUp, at, PointerButton::Left)});
    }
    // Escape is sent as the release of a key. Enter and typed characters go through Event::Text
    // instead, and the list test sends its arrow keys as KeyDown.
    static Event Key(int key) { return Event::Key(EventKind::KeyUp, key); }

private:
    // Never reset within a test, so a second batch for a later window starts with a longer wait,
    // which does no harm.
    int delay_ = 0;
};

TEST_F(FormWindowTest, ChangesItsValuesOnlyWhenTheUserAccepts) {
    Start();
    bool option = false;
    int number = 7;
    WString text = "a | b";
    // Builds a new form over the same three variables for each run, so whatever a cancelled run
    // leaves in them is what the next one starts with. Without a check, the function is empty.
    const auto run = [&](const std::function<bool()>& check = {}) {
        FormWindow form("Test", "Ok", 380);
        form.AddSwitch("Option", option);
        form.AddNumber("Number", number, 0, 10);
        form.AddText("Text", text);
        return form.Run(check);
    };
    // Three lines give a height of 161, so the top is (600 - 161) / 2 = 219 and the point is (230,
    // 267), on the first line.
    const platform::Point box{(800 - 380) / 2 + 20, (600 - (40 + 3 * 27 + 40)) / 2 + 40 + 8};
    PressLater(box);
    Later({Key(platform::key::Escape)});
    EXPECT_FALSE(run());
    EXPECT_FALSE(option);

    PressLater(box);
    // The first Enter makes the check return false, which must keep the window open. The second
    // finds asked at 2 and closes it.
    Later({Event::Text(platform::key::Enter), Event::Text(platform::key::Enter)});
    int asked = 0;
    EXPECT_TRUE(run([&asked] { return ++asked == 2; })) << "the first answer was refused";
    EXPECT_EQ(asked, 2);
    EXPECT_TRUE(option);
    EXPECT_EQ(number, 7);
    EXPECT_EQ(text, "a | b");
}

TEST_F(FormWindowTest, AWindowOpenedByADoubleClickHasTheKeyboardFocus) {
    Start();
    const platform::Point ground{(800 - 380) / 2 + 20, 300 + 30};
    Click(ground);
    WString title = "old";
    FormWindow form("Test");
    form.AddText("Title", title);
    // The double click is still followed by a release, which reaches the new window before the
    // typing does. The result "a" rather than "olda" shows that the typed character replaces the
    // old text.
    Later({Event::Pointer(EventKind::DoubleClick, ground, PointerButton::Left),
           Event::Pointer(EventKind::PointerUp, ground, PointerButton::Left), Event::Text(u'a'),
           Event::Text(platform::key::Enter)});
    EXPECT_TRUE(form.Run());
    EXPECT_EQ(title, "a");
}

TEST_F(FormWindowTest, TabGoesFromFieldToField) {
    Start();
    WString title, story;
    int number = 7;
    bool option = false;
    FormWindow form("Test");
    form.AddText("Title", title);
    form.AddSwitch("Option", option);
    form.AddLongText("Story", story);
    form.AddNumber("Number", number, 0, 10);
    // The first tab passes over the switch and lands in the long text, where the return becomes a
    // line break. The second tab leads to the number, where 3 replaces 7 and the last return
    // accepts the form.
    constexpr char16_t Typed[] = u"a\tb\rc\t3\r";
    std::vector<Event> keys;
    for (const char16_t character : std::u16string_view(Typed)) keys.push_back(Event::Text(character));
    Later(keys);
    EXPECT_TRUE(form.Run());
    EXPECT_EQ(title, "a");
    EXPECT_EQ(story, "b\nc");
    EXPECT_EQ(number, 3);

    // A single Escape must close the window, even if a field is being edited.
    for (const bool startsWithNumber : {false, true}) {
        FormWindow other("Test");
        if (startsWithNumber) other.AddNumber("Number", number, 0, 10);
        other.AddText("Title", title);
        Later({Event::Text(u'8'), Key(platform::key::Escape)});
        EXPECT_FALSE(other.Run());
    }
    EXPECT_EQ(title, "a");
}

TEST_F(FormWindowTest, AClickOnALabelActivatesItsControl) {
    Start();
    bool option = false;
    int number = 7, choice = 0;
    WString text;
    FormWindow form("Test", "Ok", 380);
    form.AddSwitch("Option", option);
    form.AddNumber("Number", number, 0, 10);
    form.AddChoice("Choice", {"one", "two"}, choice);
    form.AddText("Text", text);
    const auto label = [](int line, int x = 40) {
        return platform::Point{(800 - 380) / 2 + x, (600 - (40 + 4 * 27 + 40)) / 2 + 40 + line * 27 + 8};
    };
    PressLater(label(0));
    PressLater(label(1));
    Later({Event::Text(u'3')});
    PressLater(label(3, 24));
    Later({Event::Text(u'a')});
    PressLater(label(2)); // a click on its label does not open the list
    Later({Event::Text(platform::key::Enter)});
    EXPECT_TRUE(form.Run());
    EXPECT_TRUE(option);
    EXPECT_EQ(number, 3);
    EXPECT_EQ(choice, 0);
    EXPECT_EQ(text, "a");
}

TEST_F(FormWindowTest, LongTextsKeepTheirLineBreaks) {
    Start();
    EditNewScene("Stage");
    AddButton({200, 200, 100, 60});
    Actor& actor = *editor().currentChapter->GetFirstActor();
    editor().selection->EditActor(&actor);
    WString& ofPresentation = editor().presentation->properties.comment;
    ofPresentation = editor().currentChapter->comment = actor.comment = "one\n\ntwo|b";
    // Enter is queued before the window opens. It must accept the window and not land in the
    // comment, where it would add a line break. The result of open is dropped, so a caller that
    // wants it checked wraps the function.
    const auto accept = [this](const auto& open) {
        Later({Event::Text(platform::key::Enter)});
        open(editor());
    };
    accept(HandlePropertiesWindow);
    accept([](Editor& editor) { EXPECT_TRUE(HandleScenePropertiesWindow(editor)); });
    accept(HandleActorPropertiesWindow);
    for (const WString& comment : {ofPresentation, editor().currentChapter->comment, actor.comment})
        EXPECT_EQ(comment, "one\n\ntwo|b");
}

TEST_F(FormWindowTest, ListRowsCanBeChosenByKeysAndDoubleClicks) {
    Start();
    // Returns the chosen row, or -1 if the window was cancelled or the selection isn't exactly one
    // row. Run has to come first, since it fills in the selection. Row 0 is preselected, so the
    // expected 1 and 2 prove a change.
    const auto choose = [this](const std::vector<Event>& events) {
        std::vector<int> selected{0};
        FormWindow form("Test");
        form.AddList({"ant", "bee", "cat"}, selected, false);
        Later(events);
        return form.Run() && selected.size() == 1 ? selected.front() : -1;
    };
    // End goes to row 2 and Up back to row 1.
    EXPECT_EQ(choose({Event::Key(EventKind::KeyDown, platform::key::End),
                      Event::Key(EventKind::KeyDown, platform::key::Up), Event::Text(platform::key::Enter)}),
              1);
    // Rows of the list are 16 high, so the third one is hit at y = 138 + 40 + 32 + 12 = 222. The
    // double click alone must accept, as no Enter follows.
    const platform::Point third{400, (600 - (40 + 9 * 27 + 40)) / 2 + 40 + 2 * 16 + 12};
    EXPECT_EQ(choose({Event::Pointer(EventKind::PointerMove, third),
                      Event::Pointer(EventKind::PointerDown, third, PointerButton::Left),
                      Event::Pointer(EventKind::PointerUp, third, PointerButton::Left),
                      Event::Pointer(EventKind::DoubleClick, third, PointerButton::Left),
                      Event::Pointer(EventKind::PointerUp, third, PointerButton::Left)}),
              2);
}

TEST_F(FormWindowTest, PublishingNeverReplacesTheOpenFile) {
    Start(Save({.width = 640, .height = 480, .scenes = {{.name = u"A"}}}));
    PublishSettings settings{.type = PublishType::MultiFile};
    Later({Event::Text(platform::key::Enter)});
    EXPECT_TRUE(RunPublishWindow(editor(), settings));
    EXPECT_EQ(settings.fileName, folder + "show published\\show.vzn");

    // The second of seven lines, at y = 240, holds the file name.
    PressLater({375, (600 - (40 + 7 * 27 + 40)) / 2 + 40 + 27 + 8});
    const WString name = folder + ".\\show"; // the same file with another spelling
    std::vector<Event> keys;
    for (const char16_t character : name.View()) keys.push_back(Event::Text(character));
    // The first Enter tries to publish, the second one closes the message that this is not possible.
    keys.insert(keys.end(), 2, Event::Text(platform::key::Enter));
    keys.push_back(Key(platform::key::Escape));
    Later(keys);
    EXPECT_FALSE(RunPublishWindow(editor(), settings));
    for (const auto& [type, name] : {std::pair{PublishType::SingleFile, "show.vzp"},
                                     {PublishType::CdMenu, "show disc"},
                                     {PublishType::WebSlides, "show web"},
                                     {PublishType::Template, ""}}) {
        // The name left by the previous round must not survive a change of type: each type
        // proposes its own, and a template has none.
        settings.type = type;
        Later({Event::Text(platform::key::Enter)});
        EXPECT_TRUE(RunPublishWindow(editor(), settings));
        EXPECT_EQ(settings.fileName, *name ? folder + name : WString());
    }

    // A presentation without a file is published in the folder of the last published presentation.
    std::filesystem::create_directory(native + "/shows 2.0");
    // With the current folder set elsewhere, a name resolved against it would differ from the
    // expected one.
    std::filesystem::current_path(native + "/shows 2.0");
    editor().files->SetFilename("Untitled");
    settings.type = PublishType::SingleFile;
    // The template round left the file name empty, so the folder expected here can't be taken from
    // it.
    Later({Event::Text(platform::key::Enter)});
    EXPECT_TRUE(RunPublishWindow(editor(), settings));
    EXPECT_EQ(settings.fileName, folder + "Untitled.vzp");

    // If the author types a name without a folder, the folder of the last published presentation is used, not
    // the current folder.
    PressLater({375, (600 - (40 + 7 * 27 + 40)) / 2 + 40 + 27 + 8});
    std::vector<Event> card;
    for (const char16_t character : std::u16string_view(u"Birthday card\r\r"))
        card.push_back(Event::Text(character));
    // The typed name has neither folder nor extension; both are added, the extension for the
    // single file type still set.
    Later(card);
    EXPECT_TRUE(RunPublishWindow(editor(), settings));
    EXPECT_EQ(settings.fileName, folder + "Birthday card.vzp");
}

/// Web slides are many files. In a folder with photographs, for example, they would lie among these.
TEST_F(FormWindowTest, WebSlidesGetAFolderWithoutOtherFiles) {
    Start(Save({.scenes = {{.name = u"A"}}}));
    for (const auto& [chosen, file, proposed] : {std::tuple{"empty", "", "empty\\"},
                                                 {"photographs", "lake.jpg", "photographs\\show web"},
                                                 {"slides", "Index.htm", "slides\\"}}) {
        std::filesystem::create_directory(native + "/" + chosen);
        // An empty name creates no file, which leaves the first folder empty. A folder that holds
        // Index.htm is used directly, while the one with a photograph gets a subfolder.
        if (*file) std::ofstream(native + "/" + chosen + "/" + file);
        // The answer to the folder question must be waiting before the button is pressed in Run.
        desktop.fileAnswers.push_back({{native + "/" + chosen}, 0});
        PressLater({595, (600 - (40 + 7 * 27 + 40)) / 2 + 40 + 27 + 8}); // the button "..."
        Later({Event::Text(platform::key::Enter)});
        PublishSettings settings{.type = PublishType::WebSlides};
        EXPECT_TRUE(RunPublishWindow(editor(), settings));
        EXPECT_EQ(settings.fileName, folder + proposed);
    }
}

} // namespace
} // namespace ambrel
