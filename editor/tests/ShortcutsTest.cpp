#include "editor/shell/Shortcuts.h"

#include "editor/bars/PropertyBars.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/paths/ControlPoints.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Desk.h"
#include "editor/tests/EditorTest.h"
#include "editor/windows/OpenWindows.h"
#include "editor/windows/ReportWindow.h"
#include "editor/windows/Windows.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/files/Files.h"
#include "tests/support/Keyboards.h"

namespace ambrel {
namespace {

namespace key = platform::key;

TEST(ShortcutTableTest, NoKeyIsHiddenByAnother) {
    using S = Shortcut;
    const auto holdsWherever = [](S::Where wide, S::Where narrow) {
        return wide == narrow || wide == S::Everywhere || (wide >= S::InScene && narrow > wide);
    };
    const std::span<const Shortcut> rows = Shortcuts();
    for (size_t i = 0; i < rows.size(); ++i) {
        for (size_t j = 0; j < i; ++j) {
            const Shortcut &row = rows[i], &before = rows[j];
            EXPECT_FALSE(row.kind == before.kind && row.code == before.code &&
                         holdsWherever(before.where, row.where) && (before.modifiers & ~row.modifiers) == 0)
                << before.label << " hides " << row.label;
        }
    }
}

/// On every keyboard layout, a key must execute the command beside which a menu shows it.
TEST(ShortcutTableTest, ShortcutsInMenusWorkOnEveryKeyboardLayout) {
    int named = 0;
    for (const fixture::Keyboard& keyboard : fixture::Keyboards) {
        for (const Shortcut& row : Shortcuts()) {
            const std::string label = row.label, name = label.substr(label.rfind(' ') + 1);
            if (name.size() != 1 || row.kind == Shortcut::WithAlt) continue;
            const bool isLetter = std::isalpha(static_cast<unsigned char>(name[0]));
            const auto character = static_cast<char16_t>(isLetter ? std::tolower(name[0]) : name[0]);
            const auto [typed, shift] =
                fixture::PressOf(keyboard, character, label.find("Shift") != label.npos);
            EXPECT_EQ(HotKeyOf(typed, shift), row.code) << keyboard << ": " << label;
            ++named;
        }
    }
    EXPECT_GT(named, 150);
}

class ShortcutsTest : public EditorTest {
protected:
    ShortcutsTest() {
        Start();
        editor().prefs.useGrid = false;
        EditNewScene(u"Scene");
        first = &AddButton({100, 100, 80, 40});
        second = &AddButton({300, 100, 80, 40});
        editor().selection->EditActor(first);
        editor().undo->FreeUndoList();
    }
    void Hold(std::initializer_list<int> keys, const std::function<void()>& action) {
        for (const int each : keys) desktop.SetKeyDown(each, true);
        action();
        for (const int each : keys) desktop.SetKeyDown(each, false);
    }

    Actor* first;
    Actor* second;
};

TEST_F(ShortcutsTest, ArrowsMoveTheSelectedActors) {
    editor().selection->SelectAllActors();
    Type(key::Right);
    EXPECT_EQ(first->FirstObject()->GetX(), 101);
    EXPECT_EQ(second->FirstObject()->GetX(), 301);
    Hold({key::Shift}, [&] { Type(key::Up); });
    EXPECT_EQ(first->FirstObject()->GetY(), 90);
    TypeCharacter(u'%');
    EXPECT_EQ(first->FirstObject()->GetX(), 100) << "the character % has the code of an arrow key";
}

TEST_F(ShortcutsTest, EachSelectedActorMovesByOneInDepth) {
    Actor& locked = AddButton({500, 100, 80, 40});
    locked.positionLocked = true;
    first->FirstPath()->SetPathZ(3);
    second->FirstPath()->SetPathZ(7);
    locked.FirstPath()->SetPathZ(5);
    const auto depths = [&] {
        const auto depth = [](const Actor& actor) { return actor.FirstPath()->GetPosition(1).z; };
        return std::vector{depth(*first), depth(*second), depth(locked)};
    };
    editor().selection->SelectAllActors();
    Hold({key::Control, key::Shift}, [&] { Type(key::Up); });
    EXPECT_THAT(depths(), testing::ElementsAre(4, 8, 5));
    editor().undo->Undo();
    EXPECT_THAT(depths(), testing::ElementsAre(3, 7, 5));
    editor().selection->SelectOnly(locked);
    editor().undo->FreeUndoList();
    Hold({key::Control, key::Shift}, [&] { Type(key::Down); });
    EXPECT_THAT(depths(), testing::ElementsAre(3, 7, 5));
    EXPECT_FALSE(editor().undo->CanUndo());
}

TEST_F(ShortcutsTest, AHeldKeyIsOneUndoStep) {
    using platform::Event;
    using platform::EventKind;
    desktop.Script(std::vector<Event>(5, Event::Key(EventKind::KeyDown, key::Right)));
    Pass();
    desktop.Script(Event::Key(EventKind::KeyUp, key::Right));
    Pass();
    EXPECT_EQ(first->FirstObject()->GetX(), 105);
    editor().undo->Undo();
    EXPECT_EQ(first->FirstObject()->GetX(), 100);
    EXPECT_FALSE(editor().undo->CanUndo());
}

/// On a busy machine, several keys can arrive in one pass of the main loop.
TEST_F(ShortcutsTest, KeysAreHandledInTheirOrder) {
    using platform::Event;
    using platform::EventKind;
    VisionChapter& scene = *editor().currentChapter;
    VisionChapter& next = EditNewScene(u"Next");
    editor().scenes->EditChapter(&scene);
    editor().selection->EditActor(first);
    Hold({key::Control}, [&] {
        desktop.Script({Event::Text(u'x'), Event::Key(EventKind::KeyDown, key::PageDown), Event::Text(u'v')});
        Pass(6);
    });
    EXPECT_EQ(scene.Actors(), std::vector<Actor*>{second});
    EXPECT_EQ(next.Actors().size(), 1u);

    // What a key does may depend on the previous key or click, e.g. because it has opened a scene or selected
    // an actor.
    const Event right = Event::Key(EventKind::KeyDown, key::Right);
    editor().scenes->EnterEditChapterView();
    editor().storyboard->SelectThumb(editor().storyboard->FindOrCreateThumbnail(&scene));
    Pass();
    desktop.Script({Event::Key(EventKind::KeyDown, key::Enter), right});
    Pass(6);
    EXPECT_EQ(editor().currentChapter, &scene);
    EXPECT_EQ(second->FirstObject()->GetX(), 301);

    const Actor& marked = AddButton({100, 300, 80, 40});
    editor().selection->EditActor(second);
    const platform::Point from = OnScreen(80, 280), to = OnScreen(220, 380);
    desktop.Script({Event::Pointer(EventKind::PointerMove, from),
                    Event::Pointer(EventKind::PointerDown, from, PointerButton::Left)});
    Pass();
    desktop.Script({Event::Pointer(EventKind::PointerMove, to),
                    Event::Pointer(EventKind::PointerUp, to, PointerButton::Left), right});
    Pass(6);
    EXPECT_EQ(second->FirstObject()->GetX(), 301);
    EXPECT_EQ(marked.FirstObject()->GetX(), 101);
}

TEST_F(ShortcutsTest, TheZoomHasALowerLimit) {
    ViewObject& view = *editor().view;
    TypeCharacter(u'+');
    EXPECT_NEAR(view.GetScale().x, 1.1, 1e-6);
    TypeCharacter(u'-');
    EXPECT_EQ(view.GetScale().x, 1);
    for (int i = 0; i < 40; ++i) editor().desk->ZoomOut();
    EXPECT_GT(view.GetScale().x, 0.09);
    EXPECT_LE(view.GetScale().x, 0.1001);
}

TEST_F(ShortcutsTest, KeysChangeThePath) {
    StepPath& path = *first->FirstPath();
    const int before = path.PointCount();
    editor().pathView->SetSelectedPoint(1);
    for (const char16_t letter : std::u16string_view(u"2Friends")) TypeCharacter(letter);
    EXPECT_EQ(path.PointCount(), before) << "the author has clicked the button once and types";
    EXPECT_EQ(editor().currentChapter->GetActorCount(), 2);
    editor().bars->OpenPage(Page::Path);
    TypeCharacter(u's');
    TypeCharacter(u'i');
    EXPECT_EQ(path.PointCount(), before + 2);
    TypeCharacter(u'd');
    EXPECT_EQ(path.PointCount(), before + 1);
}

TEST_F(ShortcutsTest, KeysSelectControlPointsOfAllSelectedActors) {
    second->FirstPath()->AppendPoint();
    editor().selection->SelectAllActors();
    const auto points = [&](char16_t character) {
        TypeCharacter(character);
        const auto& records = editor().selection->editActors;
        return std::pair(records[0].GetEditPointIndex(), records[1].GetEditPointIndex());
    };
    EXPECT_EQ(points(u'<'), std::pair(1, 1));
    EXPECT_EQ(points(u'>'), std::pair(2, 3)) << "each path selects its own last control point";
    EXPECT_EQ(points(u'<'), std::pair(1, 1));
    EXPECT_EQ(points(u'.'), std::pair(2, 2));
    EXPECT_EQ(points(u','), std::pair(1, 1));
}

TEST_F(ShortcutsTest, APageStaysOpenFromSceneToScene) {
    const VisionChapter& scene = *editor().currentChapter;
    EditNewScene(u"Next");
    AddButton({100, 100, 80, 40});
    Type(key::PageUp);
    ASSERT_EQ(editor().currentChapter, &scene);
    const double top = editor().view->GetOffset().y;
    for (const PageInfo& page : Pages) {
        const bool isAvailable = first->GetEditMask() & page.editMask;
        if (!isAvailable) continue;
        SCOPED_TRACE(page.name);
        editor().bars->OpenPage(page.page);
        Type(key::PageDown);
        EXPECT_NE(editor().currentChapter, &scene);
        EXPECT_TRUE(editor().bars->IsPageOpen(page.page));
        editor().bars->TogglePage(page.page);
        Pass(60);
        EXPECT_EQ(editor().view->GetOffset().y, top)
            << "the scene is at the same position as without the page";
        Type(key::PageUp);
    }
    // A scene without a button does not have the page for buttons.
    EditNewScene(u"Last").AddActor(ActorTypeCode::Text, u"Text");
    Type(key::PageUp);
    editor().bars->OpenPage(Page::States);
    Type(key::PageDown);
    EXPECT_FALSE(editor().bars->IsPageOpen(Page::States));
}

TEST_F(ShortcutsTest, BacktickHidesTheBarsAndEscapeOpensTheStoryboard) {
    TypeCharacter(u'`');
    EXPECT_FALSE(editor().desk->guiShown);
    EXPECT_FALSE(editor().titleBar->IsVisible());
    EXPECT_TRUE(editor().pathView->IsVisible());
    EditNewScene(u"Next");
    Type(key::PageUp);
    EXPECT_FALSE(editor().objectBar->IsVisible());
    TypeCharacter(key::Escape);
    EXPECT_TRUE(editor().titleBar->IsVisible());
    EXPECT_EQ(editor().viewMode, ViewMode::Storyboard);
    Type(key::F1 + 5); // F6 has no effect, because the storyboard has no list of actors
    const GObject* list = editor().toolButtonsBar->Button(ToolButtonsBar::GotoActor);
    EXPECT_FALSE(static_cast<const ComboObject*>(list)->IsOpen());
}

TEST_F(ShortcutsTest, EscapeClosesTheActiveWindow) {
    OpenReportWindow(editor());
    OpenScriptEditor(editor(), {});
    ASSERT_EQ(editor().windows.size(), 2u);
    const GObject& scripts = *editor().windows.back();
    Click({static_cast<int>(scripts.ScreenX()) + 40, static_cast<int>(scripts.ScreenY()) + 8});
    TypeCharacter(key::Escape);
    ASSERT_EQ(editor().windows.size(), 1u);
    EXPECT_TRUE(FindWindow<ReportWindow>(editor()));
    EXPECT_EQ(editor().viewMode, ViewMode::Actors);
}

TEST_F(ShortcutsTest, EditCommandsApplyToTheTextBeingEdited) {
    using enum MenuCommand;
    OpenScriptEditor(editor(), {{}, {}, AddCommandScript(editor()), {}});
    Pass();
    std::vector<TextObject*> pages;
    for (GObject* object : GObject::All())
        if (auto* text = dynamic_cast<TextObject*>(object);
            text && text->IsEditable() && text->GetEditor().rules.multiline && !text->GetDisplayingHost())
            pages.push_back(text);
    ASSERT_EQ(pages.size(), 1u);
    TextObject& page = *pages[0];
    Click({static_cast<int>(page.ScreenX()) + 20, static_cast<int>(page.ScreenY()) + 10});
    desktop.clipboardText = "a|b; ";
    const auto choose = [this](ToolButtonsBar::Tool tool) { Click(*editor().toolButtonsBar->Button(tool)); };
    choose(ToolButtonsBar::Paste);
    const WString text = page.GetText();
    EXPECT_TRUE(text.Find(u"a|b; ") != WString::npos);
    EXPECT_FALSE(editor().titleBar->IsEntryAvailable(Cut)) << "nothing is selected";
    page.SelectAll();
    Pass();
    choose(ToolButtonsBar::Cut);
    EXPECT_EQ(page.GetText(), u"");
    choose(ToolButtonsBar::Undo);
    EXPECT_EQ(page.GetText(), text);
    EXPECT_EQ(WString::FromUtf8(desktop.clipboardText), text);
    page.SelectAll();
    Pass();
    choose(ToolButtonsBar::Delete);
    EXPECT_EQ(page.GetText(), u"");
    EXPECT_EQ(editor().currentChapter->GetActorCount(), 2);
}

} // namespace
} // namespace ambrel
