/*
 * Runs message boxes, the password question, notifications, saving under a chosen name and tool
 * tips with scripted input, and checks the answers, the screen and the text on stderr. A question
 * keeps the caller waiting until it is answered, so the events have to be scripted before the
 * call. To look at an open box, tests install a ClientHandler, whose RunMainLoopPass runs while
 * the box waits. Settings and handlers are global, and fixtures or tests put them back.
 */
#include "engine/display/text/TextLayout.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ToolTipObject.h"
#include "engine/gui/controls/ToolTips.h"
#include "engine/gui/controls/requesters/KeptAnswers.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/PasswordRequester.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/ShowMessageOnce.h"
#include "engine/host/settings/Registry.h"
#include "platform/files/Paths.h"

using namespace ambrel;
namespace key = platform::key;
using testing::ElementsAre;
using namespace std::string_view_literals;

namespace {

class RequesterTest : public GuiTest {
protected:
    // Tests change these global settings, so each one leaves the defaults to the next.
    ~RequesterTest() override { guiSettings = {}; }

    static std::vector<Event> Typed(char16_t character) { return {Event::Text(character)}; }
    static std::vector<Event> ActivateLabelledControl(int x, int y) {
        return {Event::Pointer(EventKind::PointerMove, {x, y}),
                Event::Pointer(EventKind::PointerDown, {x, y}, platform::PointerButton::Left),
                Event::Pointer(EventKind::PointerUp, {x, y}, platform::PointerButton::Left)};
    }
    // Answers count from 0 in the order of the labels, which "||" separates. The 1 makes "No" the
    // default, so Enter returns 1, while the letter after "&" chooses its button directly.
    int Ask(const std::vector<Event>& events, const RequesterOptions& options = {}) {
        desktop.Script(events);
        return RequesterClass().Requester("Save the scene?", 1, "&Yes||&No||&Later", "Question", options);
    }
};

} // namespace

TEST_F(RequesterTest, AnswersKeysAndClicks) {
    EXPECT_EQ(Ask(Typed(u'y')), 0);
    EXPECT_EQ(Ask(Typed(u'l')), 2);
    EXPECT_EQ(Ask(Typed(key::Enter)), 1);
    EXPECT_EQ(Ask({Event::Key(EventKind::KeyUp, key::Escape)}), RequesterClass::Escaped);
    // The screen has 640 x 480 pixels. The window is at (145, 165). Its buttons are 90 wide with a gap of 2,
    // and 30 above the bottom.
    EXPECT_EQ(Ask(ActivateLabelledControl(145 + 2 + 92 + 45, 165 + 130)), 1);
    // The window is 350 wide, and this point is 16 from its right and top edges. Closing it there
    // is told apart from pressing Escape.
    EXPECT_EQ(Ask(ActivateLabelledControl(145 + 350 - 16, 165 + 16)), RequesterClass::Closed);
    EXPECT_EQ(RequesterClass::OpenMessageBoxCount(), 0);
    EXPECT_TRUE(ExclusiveObjects.empty());
}

TEST_F(RequesterTest, MessagesDuringAShowCloseWithoutAnAnswer) {
    using std::chrono::seconds;
    // The waits are in seconds. Only the small player during a show closes the message by itself,
    // after 90 seconds, 30 of which pass before the arrow key. In the other cases the box stays
    // until Escape arrives at 300.
    const struct {
        const HostProfile* host;
        bool inShow;
        int waits;
    } cases[] = {
        {&SmallPlayerProfile, true, 90}, {&SmallPlayerProfile, false, 300}, {&EditorProfile, true, 300}};
    for (const auto& each : cases) {
        // The profile must be set before the limit is asked for: in the editor the same call must
        // not shorten the wait.
        SetHostProfile(*each.host);
        const auto start = clock.Now();
        desktop.ScriptAt(start + seconds(30), Event::Key(EventKind::KeyUp, key::Left));
        desktop.ScriptAt(start + seconds(300), Event::Key(EventKind::KeyUp, key::Escape));
        // A limit of 0 means that the message waits without end.
        const auto limit = each.inShow ? MessageTimeLimitWhilePlaying() : seconds(0);
        EXPECT_EQ(RequesterNotifier().AskWithTimeLimit("Print", "Which printer?", {"PDF"}, limit),
                  Notifier::Cancelled);
        EXPECT_NEAR((clock.Now() - start) / std::chrono::milliseconds(1), each.waits * 1000, 1000);
        clock.Advance(seconds(300)); // time until the remaining key event
        Settle();
    }
}

TEST_F(RequesterTest, ButtonsFitTheirLabelsAndDoNotOverlap) {
    // Registers itself only for its own lifetime, so each requester below is watched by a fresh
    // object whose count starts at 0.
    struct Program : ClientHandler {
        Program() { SetClientHandler(this); }
        ~Program() { SetClientHandler(nullptr); }
        bool RunMainLoopPass() override {
            std::vector<Rect> places;
            // Looks through all objects on every pass and keeps only buttons with an id from 1 to
            // 99 whose window is visible.
            for (const GObject* object : GObject::All()) {
                const GObject* window = object->GetParent();
                if (object->GetType() != ObjectType::Button || !window || !window->IsVisible()) continue;
                if (object->GetId() < 1 || object->GetId() > 99) continue;
                const Rect place{object->GetX(), object->GetY(), object->GetWidth(), object->GetHeight()};
                int width = 0, height = 0;
                // Measures with a size one below the setting. The button must be wider than its
                // label.
                MeasureFormattedText(object->GetText(), width, height, guiSettings.fontName,
                                     guiSettings.fontSize - 1);
                EXPECT_LT(width, place.width) << object->GetText();
                EXPECT_GE(place.x, 0) << object->GetText();
                // Button places are relative to the window. At least 70 pixels must stay free on
                // the right.
                EXPECT_LE(place.x + place.width + 70, window->GetWidth()) << object->GetText();
                EXPECT_GE(window->GetX(), 0);
                // Compares with the buttons already seen in this pass. Each later one must begin
                // to the right of an earlier one or below it, which permits several rows.
                for (const Rect& other : places)
                    EXPECT_TRUE(place.x >= other.x + other.width || place.y >= other.y + other.height)
                        << object->GetText();
                places.push_back(place);
            }
            // Keeps the largest number seen, since passes without the complete box would count
            // fewer.
            most = std::max(most, places.size());
            return true;
        }
        size_t most = 0;
    };
    const std::pair<const char*, size_t> cases[] = {
        {"&Ok", 1},
        {"&Smaller Pictures||&Fewer Pictures||&Cancel", 3},
        {"Yes||Yes to All||No||No to All||Cancel", 5},
        {"HP_LaserJet_400_M401dn||Office_Canon_TS5300_series||PDF||Brother_HL_L2350DW_series||"
         "Epson_ET_2850_Series||Second_floor||Cancel",
         7}};
    for (const auto& [buttons, count] : cases) {
        Program program;
        desktop.Script(Typed(key::Enter));
        RequesterClass().Requester("Which one?", 0, buttons, "Question");
        EXPECT_EQ(program.most, count) << buttons;
    }
}

TEST_F(RequesterTest, LoggingOutClosesAQuestionWithoutAnAnswer) {
    struct Program : ClientHandler {
        Program() { SetClientHandler(this); }
        ~Program() { SetClientHandler(nullptr); }
        // Returning false ends the loop, and the open question then closes as if Escape had been
        // pressed.
        bool RunMainLoopPass() override { return !CloseRequested; }
    } program;
    Event close;
    close.kind = EventKind::EndOfSession;
    EXPECT_EQ(Ask({close}), RequesterClass::Escaped);
    EXPECT_FALSE(ProgramRunning);
    EXPECT_EQ(AskPassword(), WString()) << "no questions are asked while the program ends";
}

TEST_F(RequesterTest, AnEmptyMessageIsNotShown) {
    // No event is scripted, so a box that did open would get no answer here.
    EXPECT_EQ(RequesterClass().Requester({}, 0, "&Ok", {}), 0);
}

TEST_F(RequesterTest, UnattendedRunsDoNotWaitForAnAnswer) {
    // Nobody is there to answer, so the question goes to stderr as title and message, and the call
    // returns as if it had been cancelled.
    guiSettings.attended = false;
    testing::internal::CaptureStderr();
    EXPECT_EQ(Ask({}), RequesterClass::Escaped);
    EXPECT_EQ(AskPassword(), WString());
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Question: Save the scene?\nEnter password: \n");
}

TEST_F(RequesterTest, AQuestionNotAskedAgainKeepsItsAnswer) {
    RequesterOptions options;
    options.dontShowKey = "RequesterTest";
    const auto ask = [&](const char* buttons, std::optional<Event> answer) {
        // The check box is 145 from the right and 25 from the bottom. The figure increases the window's
        // height to 170.
        std::vector<Event> events = ActivateLabelledControl(145 + 350 - 134, 155 + 170 - 18);
        // With an answer, the events tick the check box first and then answer. Without one nothing
        // is scripted, so the call has to return by itself, from the kept answer or because the
        // run is unattended.
        if (answer) events.push_back(*answer);
        desktop.Script(answer ? events : std::vector<Event>());
        return RequesterClass().Requester("Save the scene?", 0, buttons, "Question", options);
    };
    // An unattended run prints a question that it would have shown and stays silent if an answer
    // is kept. The setting is switched back because ask() with an answer needs an attended run.
    const auto isAskedAgain = [&](const char* buttons) {
        guiSettings.attended = false;
        testing::internal::CaptureStderr();
        ask(buttons, std::nullopt);
        guiSettings.attended = true;
        return !testing::internal::GetCapturedStderr().empty();
    };
    const Event escape = Event::Key(EventKind::KeyUp, key::Escape);
    // Cancel and Escape are no decision to keep when there is a choice. With a single button,
    // Escape is kept too, because only one answer is possible.
    const struct {
        const char* buttons;
        Event event;
        int answer;
        bool isKept;
    } cases[] = {
        {"&Yes||&No", Event::Text(u'y'), 0, true},
        {"&Yes||&No", Event::Text(u'n'), 1, true},
        {"&Yes||&Cancel", Event::Text(u'c'), 1, false},
        {"&Yes||&No", escape, RequesterClass::Escaped, false},
        {"&Ok", Event::Text(u'o'), 0, true},
        {"&Ok", escape, RequesterClass::Escaped, true},
    };
    for (const auto& [buttons, event, answer, isKept] : cases) {
        EXPECT_EQ(ask(buttons, event), answer) << buttons;
        // Both sides are bool: the question must be asked again exactly when its answer was not
        // kept.
        EXPECT_NE(isAskedAgain(buttons), isKept) << buttons << answer;
        if (isKept) {
            // A kept Escape on a single button comes back as that button, number 0, and max()
            // turns the escaped value into it.
            EXPECT_EQ(ask(buttons, std::nullopt), std::max(answer, 0)) << buttons;
        }
        // Otherwise the next case would find this answer and not ask.
        DeleteSavedAnswers();
        EXPECT_TRUE(isAskedAgain(buttons));
    }
    // Older versions stored only that the question is not shown again, but not the answer.
    SetRegistrySectionValue("ShowRequesterAgain", "RequesterTest", "false");
    // Without a stored answer a choice has to be offered again, while a single button leaves
    // nothing to choose.
    EXPECT_TRUE(isAskedAgain("&Yes||&No"));
    EXPECT_FALSE(isAskedAgain("&Ok"));
    DeleteSavedAnswers();
}

TEST_F(RequesterTest, NotificationsAreShownOneByOne) {
    PostNotification({.message = "first"});
    PostNotification({.message = "second"});
    EXPECT_TRUE(HasNotifications());
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(HasNotifications());
        // One Enter for each call: DoNotifications() shows a single notification, so the second is
        // still waiting when the loop comes round.
        desktop.Script(Typed(key::Enter));
        DoNotifications();
    }
    EXPECT_FALSE(HasNotifications());
}

TEST_F(RequesterTest, TheUserChoosesTheNameOfAnUnnamedPicture) {
    InitialiseControls();
    Bitmap picture;
    picture.Create({.width = 3, .height = 2});
    const std::string path = platform::NativePath(MakeTempFileName().View()) + ".png";
    // The file dialogs take these answers in order: first the path, then an empty one, which
    // stands for cancelling.
    desktop.fileAnswers = {{{path}, 2}, {}};
    WString name;
    EXPECT_TRUE(picture.Save(name));
    EXPECT_EQ(name, WString(platform::StoredPath(path)));
    EXPECT_TRUE(FileExists(name));
    // An empty name is what makes Save() ask for one.
    name.Clear();
    // Goes in front of the empty answer that is still left, so the same path is chosen again and
    // the cancelled dialog comes last.
    desktop.fileAnswers.push_front({{path}, 2});
    // Enter takes the default of the question about the existing file, which must not be to
    // replace it.
    desktop.Script(Typed(key::Enter));
    EXPECT_FALSE(picture.Save(name)) << "an existing file is not replaced";
    DeleteFileForced(WString(platform::StoredPath(path)));
    name.Clear();
    EXPECT_FALSE(picture.Save(name)) << "cancelled";
    ShutDownControls();
    DeleteTempFiles();
}

TEST_F(RequesterTest, TheNotifierAsks) {
    RequesterNotifier notifier;
    desktop.Script(Typed(u'n'));
    EXPECT_EQ(notifier.Ask("Title", "Text", {"&Yes", "&No"}), 1);
    desktop.Script(Event::Key(EventKind::KeyUp, key::Escape));
    EXPECT_EQ(notifier.Ask("Title", "Text", {"&Yes", "&No"}), Notifier::Cancelled);
    notifier.AskForMissingFile("FindFile", "d:\\summer\\lake.png");
    ASSERT_FALSE(desktop.fileQuestions.empty());
    // The title names the caller and the full path, while the suggested name is only the part
    // after the last backslash.
    EXPECT_EQ(desktop.fileQuestions.back().title, "FindFile: d:\\summer\\lake.png");
    EXPECT_EQ(desktop.fileQuestions.back().name, "lake.png");
}

TEST_F(RequesterTest, MessagesMayBeLargerThanTheCanvasThatTheEditorPlays) {
    struct Program : ClientHandler {
        explicit Program(std::function<void()> look) : look(std::move(look)) { SetClientHandler(this); }
        ~Program() { SetClientHandler(nullptr); }
        // The comma runs the look and then returns true, so that the loop goes on.
        bool RunMainLoopPass() override { return look(), true; }
        const std::function<void()> look;
    };
    SetHostProfile(EditorProfile);
    playback.playing = 1;
    vscreen.canvasWidth = vscreen.canvasHeight = 10;
    // The message box covers this place, but the canvas does not.
    const auto colour = [this] { return PixelAt(200, 300); };
    const uint32_t background = colour();
    bool isBoxShown = false;
    {
        // Looks on every pass and remembers whether the colour ever differed, because the box is
        // gone again when Tell() returns.
        const Program program([&] { isBoxShown |= colour() != background; });
        // The delay of one second gives the loop passes in which the box is on the screen.
        desktop.ScriptAt(clock.Now() + std::chrono::seconds(1), Event::Key(EventKind::KeyUp, key::Escape));
        RequesterNotifier().Tell("Play Presentation", "\"lake.vzn\" cannot be found.");
    }
    EXPECT_TRUE(isBoxShown);
    EXPECT_EQ(colour(), background);
    // These are global and would otherwise affect the tests that follow.
    vscreen.canvasWidth = vscreen.canvasHeight = playback.playing = 0;
}

TEST_F(RequesterTest, AMessageThatDoesNotFitTheWindowIsLeftToTheDesktop) {
    WString text = "Files:";
    // With its heading the text has 41 lines, too many for the window.
    for (int i = 0; i < 40; ++i) text += "\nlake.png";
    desktop.Script(Event::Key(EventKind::KeyUp, key::Escape));
    testing::internal::CaptureStderr();
    platform::Window& window = *vscreen.GetScreen()->Window();
    window.EnterFullScreen({800, 600});
    // Static, so that the lambda below can change it without capturing anything.
    static int pauses = 0;
    // Adds 1 when a pause begins and 0 when it ends, so a count of 1 means a single pause.
    AttentionGuard::listener = [](bool begins) { pauses += begins; };
    RequesterNotifier().Tell("Missing", text);
    AttentionGuard::listener = nullptr;
    EXPECT_EQ(pauses, 1) << "a presentation must not go on behind the message";
    // The line breaks of the message become spaces on stderr.
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::StartsWith("Missing: Files: lake.png"));
    EXPECT_TRUE(window.IsFullScreen()) << "it is only left while the message is shown";
}

TEST_F(RequesterTest, TakesAPassword) {
    // Types "Se7" and then the given end. Enter must return what was typed; Escape must discard it
    // and return an empty string.
    const auto ask = [&](std::vector<Event> end) {
        for (const char16_t character : u"Se7"sv) desktop.Script(Event::Text(character));
        desktop.Script(end);
        return AskPassword();
    };
    EXPECT_EQ(ask({Event::Key(EventKind::KeyDown, key::Enter), Event::Text(key::Enter)}), WString("Se7"));
    EXPECT_EQ(ask({Event::Text(key::Escape), Event::Key(EventKind::KeyUp, key::Escape)}), WString());
}

TEST(ButtonLabels, ShowTheirKeys) {
    // The letter after "&" is put between |U and |u, and its lower case becomes the key. A label
    // of blanks stays a label, and an "&" at the end, with no letter to mark, stays in the text.
    const std::vector<ButtonLabel> labels = SplitButtonLabels("&Yes||No &way||  ||R&");
    ASSERT_EQ(labels.size(), 4u);
    EXPECT_EQ(labels[0].text, WString("|UY|ues"));
    EXPECT_EQ(labels[0].key, u'y');
    EXPECT_EQ(labels[1].text, WString("No |Uw|uay"));
    EXPECT_EQ(labels[2].text, WString("  "));
    EXPECT_EQ(labels[3].text, WString("R&"));
    EXPECT_TRUE(SplitButtonLabels({}).empty());
}

TEST(ToolTipPages, AreReadFromADescription) {
    ToolTipObject tip;
    // Quotes are removed even inside a word, so "it's" becomes "its", while a line break within
    // quotes is kept.
    tip.ReadPages("|TOOLTIP: |TITLE: 'Save file' |GOBJECT: 12 |PAGE: it's |PAGE: 'two\nlines'");
    EXPECT_EQ(tip.GetTitle(), WString("Save file"));
    EXPECT_THAT(tip.GetToolTipPages(), ElementsAre(WString("its"), WString("two\nlines")));
    // Reading again replaces the pages but keeps the title if none is given. An empty page ends
    // the list, so "two" is lost.
    tip.ReadPages("|TOOLTIP: |PAGE: one |PAGE: '' |PAGE: two");
    EXPECT_EQ(tip.GetTitle(), WString("Save file"));
    EXPECT_THAT(tip.GetToolTipPages(), ElementsAre(WString("one")));
    // Text directly after |TOOLTIP: makes the description invalid, and the earlier pages go as
    // well.
    tip.ReadPages("|TOOLTIP: word |PAGE: one");
    EXPECT_TRUE(tip.GetToolTipPages().empty());
}

namespace {

class ToolTipTest : public GuiTest {
protected:
    ToolTipTest() {
        VeltroGUI::InitialiseToolTips();
        // The button fills the bottom right corner of the 640 x 480 screen, so its tool tip has to
        // be moved inward to be visible as a whole.
        button = NewObject<ButtonObject>(nullptr, {tag::X(600), tag::Y(440), tag::Width(40), tag::Height(40),
                                                   tag::ToolTip("Save:\nWrites the scene")});
        AppActive = true; // Timers only run while the program is active.
    }
    ~ToolTipTest() override {
        VeltroGUI::CloseToolTips();
        guiSettings = {};
    }
    // A tool tip is recognised by its type and depth, and only while visible, so null means that
    // none is shown.
    const GObject* Tip() {
        const auto shown = std::ranges::find_if(GObject::All(), [](const GObject* object) {
            return object->GetType() == ObjectType::TextEdit && object->IsVisible() &&
                   object->GetZ() == depth::ToolTips;
        });
        return shown == GObject::All().end() ? nullptr : *shown;
    }
    // Advances in steps of 100 ms with a loop pass after each, so that timers run on the way. A
    // rest below 100 is dropped; 1700 gives 17 passes.
    void Rest(int milliseconds) {
        for (int i = 0; i < milliseconds / 100; ++i) {
            clock.Advance(std::chrono::milliseconds(100));
            MainLoopPass();
        }
    }

    GuiPtr<ButtonObject> button;
};

} // namespace

TEST_F(ToolTipTest, ShowsWhenTheMouseRests) {
    Play({Event::Pointer(EventKind::PointerMove, {620, 460})});
    Rest(200);
    EXPECT_EQ(Tip(), nullptr);
    Rest(1500);
    const GObject* tip = Tip();
    ASSERT_TRUE(tip);
    // Right and bottom edges touch those of the screen, so the tip was shifted just as far as
    // needed.
    EXPECT_EQ(tip->GetX() + tip->GetWidth(), 640);
    EXPECT_EQ(tip->GetY() + tip->GetHeight(), 480);
    Play({Event::Pointer(EventKind::PointerMove, {100, 100})});
    EXPECT_EQ(Tip(), nullptr);
}

TEST_F(ToolTipTest, AMousePressClosesTheToolTip) {
    Play({Event::Pointer(EventKind::PointerMove, {620, 460})});
    Rest(1700);
    ASSERT_TRUE(Tip());
    Play({Event::Pointer(EventKind::PointerDown, {620, 460}, platform::PointerButton::Right)});
    // The pointer still rests on the button for the full time, yet the tool tip must not return
    // after the press.
    Rest(1700);
    EXPECT_EQ(Tip(), nullptr);
}

TEST_F(ToolTipTest, AComboBoxShowsItsToolTipOverAllPartsButNotOverItsList) {
    const auto combo =
        NewObject<ComboObject>(nullptr, {tag::X(100), tag::Y(100), tag::Width(120), tag::Height(20),
                                         tag::ToolTip("Scenes"), ComboObject::Editable(true)});
    combo->AddItem("Lake");
    // The box covers x 100 to 219, so the points lie near its left and right ends.
    for (const platform::Point part : {platform::Point{120, 110}, {210, 110}}) {
        Play({Event::Pointer(EventKind::PointerMove, part)});
        Rest(1700);
        EXPECT_TRUE(Tip());
        combo->OpenDropDownList();
        // Leaving and coming back starts a new rest over the same part, this time with the list
        // open.
        Play({Event::Pointer(EventKind::PointerMove, {400, 300})});
        Play({Event::Pointer(EventKind::PointerMove, part)});
        Rest(1700);
        EXPECT_FALSE(Tip());
        combo->CloseDropDownList();
        Play({Event::Pointer(EventKind::PointerMove, {400, 300})});
    }
}

TEST_F(ToolTipTest, ToolTipsCanBeReducedOrSwitchedOff) {
    // Level 1 shows only the heading, the part before the colon and line break.
    guiSettings.toolTipLevel = 1;
    VeltroGUI::ShowToolTip(*button->GetToolTip());
    ASSERT_TRUE(Tip());
    EXPECT_EQ(Tip()->GetText(), WString("Save"));
    VeltroGUI::ShowToolTip("a || b");
    // A doubled bar is shown as a single one, since single bars begin codes.
    EXPECT_EQ(Tip()->GetText(), WString("a | b"));
    // Hides the tip first, so that finding none below is due to level 0.
    VeltroGUI::HideToolTip();
    guiSettings.toolTipLevel = 0;
    VeltroGUI::ShowToolTip("Save");
    EXPECT_EQ(Tip(), nullptr);
    // Level 0 silences plain texts only; a full description is still shown.
    VeltroGUI::ShowToolTip("|TOOLTIP: |PAGE: Save");
    EXPECT_TRUE(Tip());
}
