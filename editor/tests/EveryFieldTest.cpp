#include "editor/bars/CommandsBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/commands/GadgetRow.h"
#include "editor/menus/CommandTable.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/TitleBar.h"
#include "editor/scene/SceneActors.h"
#include "editor/tests/EditorTest.h"
#include "editor/windows/ScriptEvents.h"
#include "engine/actors/ImageActor.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/controls/ColourButtonObject.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/gui/controls/TabCtrlObject.h"
#include "tests/support/TestFilm.h"

#include <set>
#include <sstream>

namespace ambrel {
namespace {

using platform::Event;
using platform::EventKind;
namespace key = platform::key;

/// Types into every field of all bars and windows that an author can open, and presses keys while each list
/// is open. If a new bar or window is added to the editor, it is tested automatically.
class EveryFieldTest : public EditorTest {
protected:
    EveryFieldTest() {
        UseMonitor({1600, 1000});
        Start();
        guiSettings.attended = false; // messages do not wait for an answer
        editor().files->SetFilename(folder + "fields.vzn");
        editor().presentation->variables.AddVariable("Score", true);
        EditNewScene("Scene");
    }

    void Press(int number, char16_t character = 0) {
        std::vector<Event> events{Event::Key(EventKind::KeyDown, number)};
        if (number <= key::Escape) character = static_cast<char16_t>(number);
        if (character) events.push_back(Event::Text(character));
        events.back().base = character;
        events.push_back(Event::Key(EventKind::KeyUp, number));
        desktop.Script(events);
        Pass();
    }
    void Press(char16_t letter) { Press(int(letter >= u'a' ? letter - u'a' + u'A' : letter), letter); }
    void PressWithControl(char16_t letter) {
        desktop.SetKeyDown(key::Control, true);
        Press(letter);
        desktop.SetKeyDown(key::Control, false);
    }

    /// Presses keys that would change the scene if no field received them.
    void PressEverything() {
        for (const char16_t letter : {u'2', u's', u'p'}) Press(letter);
        for (const int number : {key::Tab, key::Left, key::PageDown}) Press(number);
        for (const char16_t letter : {u'a', u'x', u'v'}) PressWithControl(letter);
    }
    /// Types into the field that has the keyboard focus. Not into long texts, because they would keep the
    /// changes.
    void TypeOn() {
        const auto* field = dynamic_cast<const TextObject*>(GetKeyboardFocus());
        ASSERT_TRUE(field);
        if (field->GetEditor().rules.multiline) return;
        Press(u'1');
        Press(key::Delete);
    }

    /// Returns the presentation as it would be saved, to detect changes.
    std::string State() {
        editor().presentation->files.SetPresentationId(
            {}); // otherwise, the first save creates a random identity
        editor().presentation->Save(folder + "state.vzn");
        std::ostringstream bytes;
        bytes << std::ifstream(native + "/state.vzn", std::ios::binary).rdbuf();
        return bytes.str();
    }

    static bool IsShownIn(const GObject* object, const GObject& panel) {
        for (; object && object != &panel; object = object->GetParent())
            if (!object->IsVisible() || object->TestFlags(FLAG_DISABLED)) return false;
        return object != nullptr;
    }
    template <class T>
    static std::vector<T*> ShownIn(const GObject& panel) {
        std::vector<T*> found;
        for (GObject* object : GObject::All())
            if (auto* gadget = dynamic_cast<T*>(object); gadget && IsShownIn(object, panel))
                found.push_back(gadget);
        return found;
    }
    /// Returns references for a loop over objects, because some may be destroyed during the loop.
    template <class T>
    static std::vector<GuiRef<T>> Refs(const std::vector<T*>& objects) {
        return {objects.begin(), objects.end()};
    }
    /// Returns the visible fields, except those for long texts. These accept changes with each letter, and
    /// use every key.
    static std::vector<TextObject*> Fields(const GObject& panel) {
        std::vector<TextObject*> fields = ShownIn<TextObject>(panel);
        std::erase_if(fields, [](const TextObject* field) {
            return !field->IsEditable() || field->GetDisplayingHost() || field->GetEditor().rules.multiline;
        });
        return fields;
    }
    static std::string NameOf(const GObject& object, const GObject& panel) {
        std::ostringstream name;
        name << ObjectTypeName(panel.GetType()) << " \"" << StripFormatCodes(panel.GetText()).ToUtf8()
             << "\", " << object.ScreenX() - panel.ScreenX() << ", " << object.ScreenY() - panel.ScreenY();
        return name.str();
    }

    /// Chooses a command from the Edit menu by two clicks, as an author does.
    void ChooseFromEditMenu(MenuCommand command) {
        const MenuObject& menu = editor().titleBar->GetMenu(Menu::Edit);
        Click(*menu.GetOwnerButton());
        Click(*menu.GetItemButton(static_cast<int>(command)));
    }
    /// Uses keys and menu commands that normally change the scene. They must only change the text that is
    /// being edited.
    void EditByKeysAndMenu() {
        using enum MenuCommand;
        for (const char16_t letter : {u'z', u'a', u'c', u'x', u'v'}) PressWithControl(letter);
        for (const int number : {key::Left, key::Right, key::Delete}) Press(number);
        PressWithControl(u'a');
        for (const MenuCommand command : {Copy, Cut, Paste, Delete}) {
            ChooseFromEditMenu(command);
            EXPECT_TRUE(GetKeyboardFocus() && GetKeyboardFocus()->IsEditing());
        }
    }

    void Write(const GObject& panel, size_t field, char16_t character) {
        Click(*Fields(panel).at(field));
        EXPECT_TRUE(Fields(panel).at(field)->IsEditing()) << "a click does not start editing";
        Press(character);
    }

    void TryField(const GObject& panel, size_t field) {
        const bool isNumber = Fields(panel)[field]->GetEditor().rules.numeric;
        const char16_t contents[] = {isNumber ? u'3' : u'k', isNumber ? u'4' : u'm'};
        const WString shown = Fields(panel)[field]->GetText();
        const std::string before = State();
        Write(panel, field, contents[0]);
        Press(key::Escape);
        EXPECT_EQ(Fields(panel).at(field)->GetText(), shown) << "after Escape";
        EXPECT_TRUE(State() == before) << "Escape has changed the presentation";

        std::string states[2];
        // Repeat the changes, because the first round may create variables, which stay.
        for (int round = 0; round < 2; ++round)
            for (int i = 0; i < 2; ++i) {
                Write(panel, field, contents[i]);
                Press(key::Enter);
                states[i] = State();
            }
        const struct {
            const char* name;
            std::function<void()> end;
        } endings[] = {
            {"Tab",
             [&] {
                 Press(key::Tab);
                 TypeOn();
                 Press(key::Escape);
             }},
            {"a click elsewhere",
             [&] {
                 Click({1200, 8});
             }},
            {"Ctrl + S",
             [&] {
                 PressWithControl(u's');
                 EXPECT_FALSE(editor().IsModified());
                 Press(u'1');
                 Press(key::Escape);
             }},
            {"closing",
             [&] {
                 editor().ConfirmExit();
                 Press(key::Escape);
             }},
        };
        int i = 0;
        for (const auto& [name, end] : endings) {
            Write(panel, field, contents[i]);
            end();
            EXPECT_TRUE(State() == states[i]) << name << " does not do the same as Enter";
            i = 1 - i;
        }

        const std::string present = State();
        Write(panel, field, contents[i]);
        EditByKeysAndMenu();
        Press(key::Escape);
        EXPECT_TRUE(State() == present) << "a key or menu command has changed the scene";
    }

    /// Clicks the title of a window, which selects no gadget, and presses keys. They must not change the
    /// scene.
    void TryTitle(const GObject& window) {
        const std::string before = State();
        Click({static_cast<int>(window.ScreenX()) + 30, static_cast<int>(window.ScreenY()) + 8});
        PressEverything();
        Press(key::Delete);
        EXPECT_TRUE(State() == before);
    }

    /// Clicks through all number fields without changing them.
    void LookAtNumbers(const GObject& panel) {
        for (size_t i = 0; i < Fields(panel).size(); ++i) {
            if (!Fields(panel)[i]->GetEditor().rules.numeric) continue;
            SCOPED_TRACE(NameOf(*Fields(panel)[i], panel));
            const std::string before = State();
            Click(*Fields(panel)[i]);
            Press(key::Tab);
            Press(key::Enter);
            EXPECT_TRUE(State() == before);
            ++lookedAt_;
        }
    }

    void TryList(ComboObject& list) {
        const std::string before = State();
        Click(list);
        if (!list.IsOpen()) return; // the list is empty
        PressEverything();
        Press(key::Delete);
        EXPECT_TRUE(list.IsOpen());
        Press(key::Escape);
        EXPECT_FALSE(list.IsOpen());
        EXPECT_TRUE(State() == before);
    }

    /// Clicks into a list and presses keys. They must not change the scene.
    void TryRows(const ListViewObject& rows) {
        if (rows.GetRowCount() == 0) return;
        Click({static_cast<int>(rows.ScreenX()) + 20, static_cast<int>(rows.ScreenY()) + 30});
        const std::string before = State();
        PressEverything();
        EXPECT_TRUE(State() == before);
        Press(key::Escape);
    }

    size_t ActorCount() {
        size_t count = 0;
        for (const auto& scene : editor().presentation->Scenes()) count += scene->Actors().size();
        return count;
    }

    /// Tests everything that the bar or window shows and that was not tested yet.
    void TryAll(const GObject& panel) {
        const size_t actors = ActorCount();
        if (panel.GetType() == ObjectType::Window && !panel.GetText().IsEmpty()) {
            SCOPED_TRACE(NameOf(panel, panel));
            TryTitle(panel);
        }
        for (size_t i = 0; i < Fields(panel).size(); ++i) {
            if (!IsNew(*Fields(panel)[i])) continue;
            SCOPED_TRACE(NameOf(*Fields(panel)[i], panel));
            TryField(panel, i);
        }
        for (const auto& list : Refs(ShownIn<ComboObject>(panel))) {
            if (!list || !Fields(*list.Get()).empty() || !IsNew(*list.Get())) continue;
            SCOPED_TRACE(NameOf(*list.Get(), panel));
            TryList(*list.Get());
        }
        for (const auto& rows : Refs(ShownIn<ListViewObject>(panel))) {
            if (!rows || !IsNew(*rows.Get())) continue;
            SCOPED_TRACE(NameOf(*rows.Get(), panel));
            TryRows(*rows.Get());
        }
        EXPECT_EQ(ActorCount(), actors);
    }
    /// Calls `visit` for all visible bars and windows.
    void ForEachPanel(const std::function<void(const GObject&)>& visit) {
        for (const GuiRef<>& panel : Refs(vscreen.GetScreen()->GetChildren()))
            if (panel && panel->IsVisible() && !(panel == editor().view.get())) visit(*panel.Get());
    }
    void TryAllPanels() {
        ForEachPanel([this](const GObject& panel) { TryAll(panel); });
    }
    /// Calls `visit` for each page of properties that the actor has, with the page open.
    void ForEachPage(Actor& actor, const std::function<void()>& visit) {
        editor().selection->SetupEditHooks(actor);
        editor().selection->EditActor(&actor);
        for (const PageInfo& page : Pages) {
            if (!(actor.GetEditMask() & page.editMask)) continue;
            SCOPED_TRACE(page.name);
            editor().bars->OpenPage(page.page);
            Pass();
            visit();
        }
    }
    /// True if the gadget was not tested yet. Remembers references, because a new gadget may get the address
    /// of a deleted one.
    bool IsNew(GObject& gadget) {
        if (std::ranges::find(tried_, &gadget) != tried_.end()) return false;
        tried_.emplace_back(&gadget);
        return true;
    }

    /// Types into the window that waits for an answer, closes it with Escape, and continues with the next
    /// window.
    void TryWaitingWindows(int patience) {
        if (ExclusiveObjects.empty()) {
            if (patience) WhenItWaits(patience - 1);
            return;
        }
        GObject& window = *ExclusiveObjects.back();
        const std::string before = State();
        const auto tabs = ShownIn<TabCtrlObject>(window);
        for (int page = 0; page == 0 || (!tabs.empty() && tabs[0]->SelectTab(page)); ++page) {
            Pass();
            for (size_t i = 0; i < Fields(window).size(); ++i) {
                SCOPED_TRACE(NameOf(*Fields(window)[i], window));
                const bool isNumber = Fields(window)[i]->GetEditor().rules.numeric;
                Write(window, i, isNumber ? u'7' : u'k');
                const WString typed = Fields(window)[i]->GetText();
                Press(key::Tab);
                EXPECT_TRUE(GetKeyboardFocus() && GetKeyboardFocus()->IsEditing());
                EXPECT_TRUE(isNumber || Fields(window)[i]->GetText() == typed);
                EXPECT_TRUE(isNumber ? typed == WString("7") : typed == WString("k"))
                    << "the typed text does not replace the old one";
                ++typedInto_;
            }
        }
        for (const char16_t letter : {u'2', u's'}) Press(letter);
        // Colour windows change the scene while the author tries colours.
        EXPECT_TRUE(State() == before || dynamic_cast<ColourObject*>(&window));
        EXPECT_TRUE(!ExclusiveObjects.empty() && ExclusiveObjects.back() == &window);
        for (int i = 0; i < 3 && !ExclusiveObjects.empty() && ExclusiveObjects.back() == &window; ++i)
            Press(key::Escape);
        WhenItWaits();
    }
    /// Calls TryWaitingWindows in a later pass of the main loop, which may be run by the window itself.
    void WhenItWaits(int patience = 8) {
        QueueDeferredCall([=, this] { QueueDeferredCall([=, this] { TryWaitingWindows(patience); }); });
    }

    std::vector<GuiRef<>> tried_;
    int typedInto_ = 0;
    int lookedAt_ = 0;
};

/// Gives an actor extreme values, as large photographs, long films and older files have them.
void GiveStrangeValues(Actor& actor) {
    StepPath& path = *actor.FirstPath();
    const int last = path.GetLastPointIndex();
    path.SetPositionRange(0, last, {123456.789, -123456.789, 3});
    path.SetSizeRange(0, last, {6000.5, 5000.125, 7000});
    path.SetPathTime(12000.004);
    path.SetElasticity(7);
    for (int point = 0; point <= last; ++point) {
        path.SetRotation(point, {100, -100, 99.999});
        path.SetLocalPosition(point, {2000.5, -2000.5, 0});
        for (ActorState& look : path.GetPointEvent(point)->states) {
            look.flags |= ActorState::DropShadow;
            look.shadowOffset = {5000, -5000, 0};
            look.speed = 5000;
            look.crop = {-1, 0.123456, 3, 1};
        }
    }
    path.EvaluateAll();
    if (actor.TypeCode() == ActorTypeCode::Image)
        static_cast<ImageActor&>(actor).settings = {.crop = {true, {-1, 0.123456, 3, 1}},
                                                    .transparentTolerance = 400,
                                                    .startFrame = 500,
                                                    .repeatFrame = 600,
                                                    .endFrame = 700};
}

TEST_F(EveryFieldTest, BarFieldsAcceptAndUndoTyping) {
    fixture::TestFilm::Write(native + "/film.mkv", {});
    fixture::TestFilm::Write(native + "/sound.wav", {.pictures = 0});
    const std::pair<ActorTypeCode, WString> actors[] = {
        {ActorTypeCode::Button, "Button"},           {ActorTypeCode::Text, "Text"},
        {ActorTypeCode::Image, MakePicture()},       {ActorTypeCode::Image, MakeAnimation(6)},
        {ActorTypeCode::Media, folder + "film.mkv"}, {ActorTypeCode::Sound, folder + "sound.wav"},
    };
    for (const auto& [kind, content] : actors) {
        ForEachPage(*editor().currentChapter->AddActor(kind, content), [this] {
            TryAllPanels();
            // Some gadgets and windows only appear when a box is ticked.
            for (const auto& box : Refs(ShownIn<CheckBoxObject>(*vscreen.GetScreen()))) {
                if (!box || !IsNew(*box.Get()) || !IsShownIn(box.Get(), *vscreen.GetScreen())) continue;
                Click(*box.Get());
                TryAllPanels();
            }
        });
    }
}

TEST_F(EveryFieldTest, NumbersOutsideTheLimitsStayUnlessEdited) {
    fixture::TestFilm::Write(native + "/film.mkv", {});
    const std::pair<ActorTypeCode, WString> actors[] = {
        {ActorTypeCode::Button, "Button"},           {ActorTypeCode::Text, "|F'Tahoma'400:|e99|Text"},
        {ActorTypeCode::Image, MakePicture()},       {ActorTypeCode::Image, MakeAnimation(6)},
        {ActorTypeCode::Media, folder + "film.mkv"},
    };
    for (const auto& [kind, content] : actors) {
        Actor& actor = *editor().currentChapter->AddActor(kind, content);
        GiveStrangeValues(actor);
        ForEachPage(actor, [this] { ForEachPanel([this](const GObject& panel) { LookAtNumbers(panel); }); });
    }
    EXPECT_GT(lookedAt_, 50);

    Actor& actor = AddButton({100, 700, 80, 40});
    editor().selection->EditActor(&actor);
    editor().bars->OpenPage(Page::Actions);
    for (const CommandKind& kind : CommandKinds()) {
        SCOPED_TRACE(kind.menuName.text);
        Program& program = actor.Programs().GetProgram(event::LeftDown);
        program.RemoveCommand(0);
        Command& command = *program.GetCommandPtr(program.InsertCommand(0, kind.code));
        for (const GadgetRow* row : GadgetsOf(kind.code)) {
            if (row->kind != GadgetRow::Number) continue;
            row->decimals ? command.Set(row->field, 12345.678) : command.Set(row->field, int64_t{123456});
        }
        editor().bars->commands->SetEvent(CommandsBar::Mouse);
        Pass();
        LookAtNumbers(*editor().bars->commands);
    }
}

TEST_F(EveryFieldTest, ActionFieldsAcceptAndUndoTyping) {
    Actor& actor = AddButton({100, 700, 80, 40});
    editor().selection->EditActor(&actor);
    CommandsBar& bar = *editor().bars->commands;
    editor().bars->OpenPage(Page::Actions);
    std::set<const GadgetRow*> rows; // tested controls, because many commands have the same ones
    for (const CommandKind& kind : CommandKinds()) {
        SCOPED_TRACE(kind.menuName.text);
        const size_t before = rows.size();
        for (const GadgetRow* row : GadgetsOf(kind.code)) rows.insert(row);
        if (rows.size() == before) continue;
        Program& program = actor.Programs().GetProgram(event::LeftDown);
        program.RemoveCommand(0);
        Command& command = *program.GetCommandPtr(program.InsertCommand(0, kind.code));
        command.conditionMode = ConditionMode::If;
        command.conditionKind = ConditionKind::Expression;
        command.expression = {.left = "Score", .right = "1"};
        bar.SetEvent(CommandsBar::Mouse);
        Pass();
        TryAllPanels();
    }
    bar.ChooseVariable({});
    Pass();
    TryAll(*ExclusiveObjects.back());
}

TEST_F(EveryFieldTest, WindowFieldsAcceptAndUndoTyping) {
    OpenScriptEditor(editor(), {{}, {}, AddCommandScript(editor()), {}});
    Pass();
    TryAllPanels();
    editor().presentation->AddChapter("Other");
    editor().scenes->EnterEditChapterView();
    Pass();
    TryAllPanels();
}

TEST_F(EveryFieldTest, KeysInAModalWindowDoNotChangeTheScene) {
    guiSettings.attended = true;
    SetDeferredCallBlocker(nullptr); // also test the message windows
    for (int menu = 0; menu < MenuCount; ++menu) {
        for (const auto& item : editor().titleBar->GetMenu(static_cast<Menu>(menu)).GetItems()) {
            if (!editor().selection->CurrentActor()) {
                EditNewScene("Scene");
                editor().selection->EditActor(&AddButton({100, 700, 80, 40}));
                Pass();
            }
            const auto command = static_cast<MenuCommand>(item->id);
            const MenuRow* row = FindMenuRow(command);
            if (!row || !row->action || command == MenuCommand::Exit || command == MenuCommand::Play ||
                command == MenuCommand::Preview || !editor().titleBar->IsEntryAvailable(command))
                continue;
            SCOPED_TRACE(row->text);
            WhenItWaits();
            QueueMenuCommand(editor(), command);
            Pass(20);
        }
    }
    EXPECT_GT(typedInto_, 20);
}

TEST_F(EveryFieldTest, KeysInAColourWindowDoNotChangeTheScene) {
    guiSettings.attended = true;
    editor().selection->EditActor(&AddButton({100, 700, 80, 40}));
    for (const Page page : {Page::Embellish, Page::States, Page::Font}) {
        editor().bars->OpenPage(page);
        Pass();
        for (ColourButtonObject* button : ShownIn<ColourButtonObject>(*vscreen.GetScreen())) {
            SCOPED_TRACE(NameOf(*button, *button->GetParent()));
            const std::string before = State();
            const int typedInto = typedInto_;
            WhenItWaits();
            Click(*button);
            Pass(20);
            EXPECT_EQ(typedInto_, typedInto + 4);
            EXPECT_TRUE(State() == before);
        }
    }
}

} // namespace
} // namespace ambrel
