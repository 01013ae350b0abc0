#include "editor/bars/CommandsBar.h"
#include "editor/bars/ActorTimes.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/commands/CommandList.h"
#include "editor/bars/commands/CommandMenus.h"
#include "editor/bars/commands/GadgetRow.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/EditorTest.h"
#include "editor/windows/CrossFadeWindow.h"
#include "editor/windows/VariableWindow.h"
#include "editor/windows/Windows.h"
#include "engine/actors/MediaActor.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/host/files/VeltroFile.h"
#include "platform/desktop/Events.h"
#include "tests/support/TestFilm.h"

namespace ambrel {
namespace {

using enum CommandField;
using testing::ElementsAre;
using testing::IsEmpty;

class CommandsBarTest : public EditorTest {
protected:
    CommandsBarTest() {
        Start();
        editor().presentation->AddChapter("Evening");
        EditNewScene("Morning").endRule = EndRule::Never;
        actor = &AddButton({100, 300, 80, 40});
        editor().selection->EditActor(actor);
        bar = editor().bars->commands.get();
        bar->Show();
        bar->SetEvent(CommandsBar::Mouse);
        Pass();
    }

    /// Returns the newest control below this caption.
    GObject& Under(const WString& caption) {
        GObject* found = nullptr;
        for (GObject* text : GObject::All()) {
            if (text->GetParent() != bar || text->GetText() != caption || !text->IsVisible()) continue;
            for (GObject* gadget : GObject::All()) {
                const double below = gadget->GetY() - text->GetY();
                if (gadget->GetParent() == bar && gadget->GetX() == text->GetX() && below > 0 && below < 17)
                    found = gadget;
            }
        }
        if (!found) throw std::runtime_error("no gadget under " + caption.ToUtf8());
        return *found;
    }
    template <class T>
    T& Under(const WString& caption) {
        return dynamic_cast<T&>(Under(caption));
    }
    static bool HasToolTip(const GObject& object, const WString& text) {
        return object.GetToolTip() && object.GetToolTip()->Find(text.View()) != WString::npos;
    }
    void Press(const WString& toolTip) {
        for (GObject* button : bar->GetChildren())
            if (HasToolTip(*button, toolTip)) return Click(*button);
        FAIL() << toolTip.ToUtf8();
    }
    void Select(const WString& caption, const WString& text) {
        auto& list = Under<ComboObject>(caption);
        ASSERT_TRUE(list.SelectText(text)) << text.ToUtf8();
        SendGUIMessage(bar, &list, MSG_SELECTED, list.GetSelectedIndex());
    }
    void Write(const WString& caption, const WString& text) {
        auto& field = Under<TextObject>(caption);
        field.SetText(text);
        SendGUIMessage(bar, &field, MSG_TEXTCHANGED);
    }
    void ChooseCommand(CommandCode code) {
        SendGUIMessage(bar, &Under("Command"), MSG_SELECTED, 1, CommandMenuId(code));
    }

    const Program& ActorProgram(EventCode code = event::LeftDown) {
        return actor->Programs().GetProgram(code);
    }
    std::vector<CommandCode> Codes() {
        std::vector<CommandCode> codes;
        for (const Command& command : ActorProgram()) codes.push_back(command.Code());
        return codes;
    }
    static const ListViewObject& ActionList() {
        for (const GObject* object : GObject::All())
            if (object->GetType() == ObjectType::ListView && object->IsVisible() &&
                dynamic_cast<const CommandList*>(object->GetParent()))
                return static_cast<const ListViewObject&>(*object);
        throw std::runtime_error("no list");
    }

    Actor* actor = nullptr;
    CommandsBar* bar = nullptr;
};

TEST_F(CommandsBarTest, AButtonLearnsToJumpToAnotherScene) {
    Press("Add a new action");
    ASSERT_THAT(Codes(), ElementsAre(command::Wait));
    EXPECT_EQ(ActorProgram().GetCommandPtr(0)->Text(ActorName), actor->Name());

    ChooseCommand(command::JumpToScene);
    EXPECT_EQ(ActorProgram().GetCommandPtr(0)->Text(SceneName), u"Evening") << "the first one";
    Select("Scene", "Morning");
    const Command& jump = *ActorProgram().GetCommandPtr(0);
    EXPECT_TRUE(jump.Is(command::JumpToScene));
    EXPECT_EQ(jump.Text(SceneName), u"Morning");
    EXPECT_EQ(jump.Number(SceneIndex), 1);
    EXPECT_TRUE(editor().IsModified());
}

TEST_F(CommandsBarTest, TheAuthorHearsThatTheSameInputEndsTheSceneToo) {
    // Ignore the space bar. It is the first key in the list and would cause another question.
    editor().presentation->properties.ignoreSpaceBar = true;
    for (const auto& [rule, event] : {std::pair(EndRule::MouseReleased, CommandsBar::Mouse),
                                      {EndRule::KeyPressed, CommandsBar::Key},
                                      {EndRule::KeyPressed, CommandsBar::SceneKey}}) {
        editor().currentChapter->endRule = rule;
        bar->SetEvent(event);
        Answer(u'n');
        Press("Add a new action");
        EXPECT_EQ(editor().currentChapter->endRule, EndRule::Never);
        Press("Add a new action"); // this time, no question may appear, because it would block the test
    }
}

TEST_F(CommandsBarTest, CommandsAreAddedInsertedMovedAndDeletedAndAllOfItIsTakenBack) {
    Press("Add a new action");
    ChooseCommand(command::NextScene);
    Press("Add a new action");
    EXPECT_THAT(Codes(), ElementsAre(command::NextScene, command::NextScene)) << "of the selected one's kind";
    ChooseCommand(command::EndPresentation);
    Press("Move the current Action up");
    EXPECT_THAT(Codes(), ElementsAre(command::EndPresentation, command::NextScene));
    Press("Move the current Action up");
    Press("Insert a new action");
    ChooseCommand(command::DoNothing);
    EXPECT_THAT(Codes(), ElementsAre(command::DoNothing, command::EndPresentation, command::NextScene));
    Press("Move the current Action down");
    Press("Delete the currently");
    EXPECT_THAT(Codes(), ElementsAre(command::EndPresentation, command::NextScene));
    EXPECT_TRUE(bar->SelectedCommand()->Is(command::NextScene)) << "the one that took its place";

    UndoHistory& undo = *editor().undo;
    undo.Undo();
    EXPECT_THAT(Codes(), ElementsAre(command::EndPresentation, command::DoNothing, command::NextScene));
    undo.Undo();
    EXPECT_THAT(Codes(), ElementsAre(command::DoNothing, command::EndPresentation, command::NextScene));
    while (undo.CanUndo()) undo.Undo();
    EXPECT_THAT(Codes(), IsEmpty());
    while (undo.CanRedo()) undo.Redo();
    EXPECT_THAT(Codes(), ElementsAre(command::EndPresentation, command::NextScene));
}

TEST_F(CommandsBarTest, EveryGadgetOfEveryKindChangesItsCommandForGood) {
    editor().presentation->variables.AddVariable("Score", true);
    Press("Add a new action");
    Program& kept = editor().currentChapter->programs.GetProgram(event::Birth);
    for (const CommandKind& kind : CommandKinds()) {
        if (kind.code == command::Time) continue; // not in the menu
        // Clear the values that the next command would take over from the previous one.
        ChooseCommand(command::DoNothing);
        ChooseCommand(kind.code);
        EXPECT_FALSE(Under<ChoiceButtonObject>("Command").GetChoiceText(CommandMenuId(kind.code)).IsEmpty())
            << kind.menuName.text;
        for (const GObject* gadget : bar->GetChildren())
            EXPECT_TRUE(!gadget->IsVisible() || gadget->GetX() + gadget->GetWidth() <= bar->GetWidth())
                << kind.menuName.text;
        const std::vector<const GadgetRow*> rows = GadgetsOf(kind.code);
        for (const GadgetRow* row : rows) {
            SCOPED_TRACE(std::string(kind.menuName.text) + ": " + row->caption);
            const Command before = *bar->SelectedCommand();
            switch (row->kind) {
            case GadgetRow::Text:
                if (row->isNumber) {
                    Click(Under(row->caption));
                    for (const char16_t letter : std::u16string_view(u"2,x5\r")) TypeCharacter(letter);
                    EXPECT_EQ(bar->SelectedCommand()->Text(row->field), u"2.5");
                    break;
                }
                [[fallthrough]];
            case GadgetRow::CommandLine: Write(row->caption, "abc"); break;
            case GadgetRow::Number: {
                auto& spin = Under<SpinObject>(row->caption);
                spin.SetValue(spin.GetValue() > 0 ? spin.GetValue() - spin.GetMaximum() / 10 : 1, 1);
                if (spin.GetValue() == spin.GetMinimum()) spin.SetValue(2, 1);
                break;
            }
            case GadgetRow::Variables: Select(row->caption, "Score"); break;
            case GadgetRow::Choices: {
                auto& list = Under<ComboObject>(row->caption);
                if (list.GetList().GetRowCount() < 2) continue;
                Select(row->caption, list.GetList().GetItemText(list.GetSelectedIndex() ? 0 : 1, 0));
                break;
            }
            default: continue;
            }
            EXPECT_FALSE(*bar->SelectedCommand() == before);
        }
        kept.InsertCommand(kept.Count(), *bar->SelectedCommand());
    }
    const WString file = folder + u"all.vzn";
    editor().presentation->Save(file);
    guiSettings.attended = false; // do not ask for the missing file "abc"
    Vision reopened;
    reopened.Load(file);
    const Program* loaded = reopened.FindChapterByName("Morning")->programs.FindProgram(event::Birth);
    ASSERT_EQ(loaded->Count(), kept.Count());
    for (int row = 0; row < kept.Count(); ++row)
        EXPECT_EQ(loaded->GetCommandPtr(row)->Description(), kept.GetCommandPtr(row)->Description());
}

TEST_F(CommandsBarTest, ActorsAreOfferedWhatCanActOnThem) {
    Press("Add a new action");
    const int actorMenu = SubmenuIdOfClass(command::ActorClass);
    const MenuObject& menu =
        *Under<ChoiceButtonObject>("Command").GetMenu()->GetItemButton(actorMenu)->GetMenu();
    for (const ActorTypeCode type : {ActorTypeCode::Text, ActorTypeCode::Button, ActorTypeCode::Check}) {
        bar->SelectedCommand()->Set(ActorName, editor().currentChapter->AddActor(type, u"Go")->Name());
        bar->RecordCommandChange();
        for (const CommandKind& kind : CommandKinds()) {
            const GObject* entry = menu.GetItemButton(CommandMenuId(kind.code));
            const bool isOffered = !entry || entry->GetState() != STATE_DISABLED;
            EXPECT_EQ(isOffered, !entry || Command(kind).CanActOn(static_cast<int>(type)))
                << kind.menuName.text;
        }
    }
}

TEST_F(CommandsBarTest, ANewNameMakesAVariable) {
    Press("Add a new action");
    ChooseCommand(command::Add);
    auto& list = Under<ComboObject>("Variable");
    const auto type = [&](const char* text) {
        Click(list);
        for (; *text; ++text) TypeCharacter(static_cast<char16_t>(*text));
    };
    type("My score\r");
    EXPECT_EQ(bar->SelectedCommand()->Text(VariableName), u"My_score");
    const Variable* score = editor().presentation->variables.FindVariableByName("My_score");
    ASSERT_TRUE(score);
    EXPECT_EQ(score->InitialValue(), u"0") << "a text shows it before anybody has scored";
    guiSettings.attended = false; // messages are written to standard error
    for (const std::string name : {"12", "1st"}) {
        testing::internal::CaptureStderr();
        type((name + "\r").c_str());
        Pass();
        EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("begin with a letter"))
            << name;
        EXPECT_EQ(list.GetEditText(), u"My_score") << name;
    }
    guiSettings.attended = true;
    type("My score\r");
    EXPECT_EQ(list.GetEditText(), u"My_score") << "the same one";
    editor().undo->Undo();
    editor().undo->Undo();
    EXPECT_FALSE(editor().presentation->variables.FindVariableByName("My_score"));
}

TEST_F(CommandsBarTest, ANumberWillDoWhereverAVariableIsRead) {
    Press("Add a new action");
    Program& kept = editor().currentChapter->programs.GetProgram(event::Birth);
    int read = 0;
    for (const CommandKind& kind : CommandKinds()) {
        if (kind.code == command::Time) continue; // not in the menu
        ChooseCommand(command::DoNothing);
        ChooseCommand(kind.code);
        for (const GadgetRow* row : GadgetsOf(kind.code)) {
            if (row->kind != GadgetRow::Variables) continue;
            SCOPED_TRACE(std::string(kind.menuName.text) + ": " + row->caption);
            const auto type = [&](std::u16string_view text) {
                Click(Under(row->caption));
                for (const char16_t letter : text) TypeCharacter(letter);
            };
            if (!row->isTarget) {
                type(u"MouseX\r");
                EXPECT_EQ(bar->SelectedCommand()->Text(row->field), u"MouseX") << "built-in variables, too";
                EXPECT_EQ(Under<ComboObject>(row->caption).GetEditText(), u"MouseX");
            }
            const WString before = bar->SelectedCommand()->Text(row->field);
            // If the command changes the variable, a message refuses the number. The message must not wait
            // for an answer.
            guiSettings.attended = !row->isTarget;
            type(u"-12.50\r");
            Pass();
            guiSettings.attended = true;
            EXPECT_EQ(bar->SelectedCommand()->Text(row->field), row->isTarget ? before : WString("-12.5"));
            if (row->isTarget) continue;
            ++read;
            auto& list = Under<ComboObject>(row->caption);
            EXPECT_EQ(list.GetEditText(), u"-12.5");
            EXPECT_FALSE(list.SelectText("-12.5")) << "it is none of the author's variables";
        }
        kept.InsertCommand(kept.Count(), *bar->SelectedCommand());
    }
    EXPECT_GT(read, 15);

    // The variable is also saved.
    const WString file = folder + u"numbers.vzn";
    editor().presentation->Save(file);
    Vision reopened;
    reopened.Load(file);
    const Variable* number = reopened.variables.FindVariableByName("-12.5");
    ASSERT_TRUE(number);
    EXPECT_EQ(number->GetValue(), u"-12.5");
}

TEST_F(CommandsBarTest, ATextThatTakesClicksTakesThemBetweenItsLetters) {
    Actor& word = *editor().currentChapter->AddActor(ActorTypeCode::Text, u"Apple");
    editor().selection->EditActor(&word);
    bar->SetEvent(CommandsBar::Mouse);
    Press("Add a new action");
    EXPECT_FALSE(word.seeThroughMessaging);
    editor().undo->Undo();
    EXPECT_TRUE(word.seeThroughMessaging && word.Programs().GetProgram(event::LeftDown).IsEmpty());
    editor().undo->Redo();
    EXPECT_FALSE(word.seeThroughMessaging);
    word.seeThroughMessaging = true; // simulates that the author has changed this setting
    Press("Add a new action");
    editor().undo->Undo();
    EXPECT_TRUE(word.seeThroughMessaging);
}

TEST_F(CommandsBarTest, AfterLoadingTheBarOpensWhereCommandsAre) {
    actor->Programs().GetProgram(event::RightUp).AddCommand(command::Hide);
    bar->Hide();
    bar->ForgetEvent();
    bar->Show();
    ASSERT_TRUE(bar->SelectedCommand());
    EXPECT_TRUE(bar->SelectedCommand()->Is(command::Hide));
}

TEST_F(CommandsBarTest, AButtonOpensItsMouseWhereNothingElseIsEdited) {
    const auto event = [this] { return Under("Event").FindFX(STATE_NORMAL)->GetText(); };
    Actor& busy = AddButton({300, 300, 80, 40});
    busy.Programs().GetProgram(event::RightUp).AddCommand(command::Wait);
    bar->SetEvent(CommandsBar::SceneBirth);
    editor().selection->EditActor(&busy);
    EXPECT_EQ(event(), u"Actor:Mouse");
    editor().selection->EditActor(actor);
    EXPECT_EQ(event(), u"Actor:Mouse") << "it has no actions yet, and its first one is meant for a click";
    bar->SetEvent(CommandsBar::Point);
    editor().selection->EditActor(&busy);
    EXPECT_EQ(event(), u"Actor:Mouse");
}

TEST_F(CommandsBarTest, ANewActionOfAButtonBelongsToItsClick) {
    const struct {
        const char* name;
        std::vector<EventCode> first, second; ///< events of the two buttons that have actions
        const char16_t* shown;
    } cases[] = {
        {"no actions", {event::LeftUp}, {}, u"Left Down"},
        {"actions when the mouse enters", {event::MouseEnter}, {event::MouseEnter}, u"Left Down"},
        {"actions for two clicks", {event::LeftUp}, {event::LeftDown, event::LeftUp}, u"Left Up"},
        {"actions for another click", {event::LeftDown}, {event::RightUp, event::MouseExit}, u"Right Up"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        Actor &first = AddButton({500, 300, 80, 40}), &second = AddButton({500, 400, 80, 40});
        for (const EventCode code : each.first) first.Programs().GetProgram(code).AddCommand(command::Wait);
        for (const EventCode code : each.second) second.Programs().GetProgram(code).AddCommand(command::Wait);
        editor().selection->EditActor(&first);
        bar->SetEvent(CommandsBar::Mouse);
        editor().selection->EditActor(&second);
        EXPECT_EQ(Under<ComboObject>("Mouse").GetEditText(), each.shown);
    }

    const auto event = [this] { return Under("Event").FindFX(STATE_NORMAL)->GetText(); };
    const platform::Point button = OnScreen(540, 420);
    for (const auto& [shown, caption] :
         {std::pair(CommandsBar::SceneBirth, u"Scene:Birth"), {CommandsBar::PresentationKey, u"Pres:Key"}}) {
        bar->SetEvent(shown);
        Drag(button, {button.x + 20, button.y});
        EXPECT_EQ(event(), caption);
        Click(button);
        EXPECT_EQ(event(), u"Actor:Mouse");
    }
    bar->SetEvent(CommandsBar::ActorBirth);
    Click(button);
    EXPECT_EQ(event(), u"Actor:Birth") << "the author has chosen it for this button";
}

TEST_F(CommandsBarTest, TheFirstActionOfAnActorIsMeantForAClick) {
    const auto eventOf = [this](Actor& edited) {
        editor().selection->EditActor(&edited);
        return Under("Event").FindFX(STATE_NORMAL)->GetText();
    };
    const auto add = [this](ActorTypeCode kind, const WString& content) -> Actor& {
        return *editor().actors->AddActor(kind, content);
    };
    fixture::TestFilm::Write(native + "/sound.wav", {.pictures = 0});
    Actor &candle = add(ActorTypeCode::Image, MakePicture()), &word = add(ActorTypeCode::Text, "Word");
    Actor &flight = add(ActorTypeCode::Text, "Flight"),
          &sound = add(ActorTypeCode::Sound, folder + "sound.wav");
    flight.FirstPath()->GetPointEvent(2)->program.AddCommand(command::Wait);
    bar->Hide();
    bar->ForgetEvent();
    bar->Show();
    EXPECT_EQ(eventOf(candle), u"Actor:Mouse");
    EXPECT_EQ(eventOf(flight), u"Point") << "it has actions there";
    EXPECT_EQ(eventOf(word), u"Actor:Mouse");
    EXPECT_EQ(eventOf(sound), u"Point") << "nobody can click it";
    bar->SetEvent(CommandsBar::Point);
    EXPECT_EQ(eventOf(candle), u"Actor:Mouse");
}

TEST_F(CommandsBarTest, TheEventThatHasActionsIsShown) {
    const auto eventOf = [this](Actor& edited) {
        editor().selection->EditActor(&edited);
        return Under("Event").FindFX(STATE_NORMAL)->GetText();
    };
    Actor& word = *editor().actors->AddActor(ActorTypeCode::Text, "Word");
    Actor& next = AddButton({300, 300, 80, 40});
    word.Programs().GetProgram(event::Birth).AddCommand(command::Wait);
    next.Programs().GetProgram(event::LeftUp).AddCommand(command::Wait);
    editor().selection->EditActor(actor);
    bar->Hide();
    bar->ForgetEvent();
    bar->Show();
    EXPECT_EQ(eventOf(word), u"Actor:Birth");
    EXPECT_EQ(eventOf(next), u"Actor:Mouse");
    Actor &flight = *editor().actors->AddActor(ActorTypeCode::Text, "Flight"),
          &empty = *editor().actors->AddActor(ActorTypeCode::Text, "Empty");
    flight.FirstPath()->GetPointEvent(2)->program.AddCommand(command::Wait);
    bar->SetEvent(CommandsBar::ActorDeath);
    EXPECT_EQ(eventOf(empty), u"Actor:Death") << "the author has chosen it";
    EXPECT_EQ(eventOf(word), u"Actor:Birth");
    EXPECT_EQ(eventOf(next), u"Actor:Mouse");
    EXPECT_EQ(eventOf(flight), u"Point");
    bar->SetEvent(CommandsBar::SceneBirth);
    EXPECT_EQ(eventOf(word), u"Actor:Birth");

    bar->SetEvent(CommandsBar::SceneBirth);
    Press("Add a new action");
    EXPECT_EQ(eventOf(empty), u"Scene:Birth") << "the author adds an action for each actor";
    EXPECT_EQ(eventOf(next), u"Actor:Mouse") << "the next action of a button is meant for its click";
    EXPECT_EQ(eventOf(*actor), u"Actor:Mouse") << "a button without actions";
}

TEST_F(CommandsBarTest, ANewActorBeginsWithTheClick) {
    fixture::TestFilm::Write(native + "/sound.wav", {.pictures = 0});
    editor().currentChapter->programs.GetProgram(event::Birth).AddCommand(command::Wait);
    for (const bool isOpen : {true, false}) {
        for (const auto& [kind, content, expected] :
             {std::tuple(ActorTypeCode::Image, MakePicture(), u"Actor:Mouse"),
              {ActorTypeCode::Sound, folder + "sound.wav", u"Point"}}) {
            bar->SetEvent(CommandsBar::SceneBirth);
            bar->SetVisible(isOpen);
            editor().actors->AddActor(kind, content);
            bar->Show();
            EXPECT_EQ(Under("Event").FindFX(STATE_NORMAL)->GetText(), expected) << isOpen;
        }
    }
}

TEST_F(CommandsBarTest, ANewActionIsLikeTheSelectedOneIfTheActorCanPerformIt) {
    Actor& picture = *editor().actors->AddActor(ActorTypeCode::Image, MakePicture());
    editor().selection->EditActor(&picture);
    bar->SetEvent(CommandsBar::Mouse);
    Program& program = picture.Programs().GetProgram(event::LeftDown);
    for (const auto& [code, added] : {std::pair(command::Hide, command::Hide),
                                      {command::MediaPause, command::Wait},
                                      {command::JumpToScene, command::JumpToScene}}) {
        program.AddCommand(code);
        bar->SetEditCommand(program.Count() - 1);
        Press("Add a new action");
        EXPECT_EQ(program.GetCommandPtr(program.Count() - 1)->Code(), added);
    }
}

TEST_F(CommandsBarTest, WhatIsTypedCountsInPlaceOfAVariable) {
    editor().presentation->variables.AddVariable("Score", true);
    const struct {
        CommandCode code;
        const char *field, *variable;
    } cases[] = {
        {command::ChangeText, "New Text", "From Variable"},
        {command::Set, "Value", "From Variable"},
        {command::Save, "FileName", "FileName from Var"},
        {command::Load, "FileName", "FileName from Var"},
        {command::PlayPresentation, "Presentation", "From Variable"},
        {command::Execute, "Execute", "From Variable"},
    };
    Press("Add a new action");
    for (const auto& [code, field, variable] : cases) {
        SCOPED_TRACE(field);
        ChooseCommand(command::DoNothing);
        ChooseCommand(code);
        Select(variable, "Score");
        Write(field, "abc");
        const auto& list = Under<ComboObject>(variable);
        EXPECT_EQ(list.GetSelectedIndex(), 0) << "none";
    }
    ChooseCommand(command::Wait);
    Select("From Variable", "Score");
    auto& seconds = Under<SpinObject>("Seconds");
    seconds.SetValue(3, 1);
    EXPECT_EQ(bar->SelectedCommand()->Text(VariableName), u"");
}

TEST_F(CommandsBarTest, FilesAreWrittenAsPeopleHereDo) {
    Press("Add a new action");
    ChooseCommand(command::PlayPresentation);
    Write("Presentation", "shows/next one.vzn");
    EXPECT_EQ(ActorProgram().GetCommandPtr(0)->Text(FileName), u"shows\\next one.vzn");
    EXPECT_EQ(Under<TextObject>("Presentation").GetText(), u"shows/next one.vzn");
    ChooseCommand(command::Load);
    bar->SelectedCommand()->Set(FileName, u"\\home\\anna\\scores.txt");
    bar->RecordCommandChange();
    EXPECT_EQ(Under<TextObject>("FileName").GetText(), u"/home/anna/scores.txt");
    Write("FileName", "/home/anna/scores.txt");
    EXPECT_EQ(ActorProgram().GetCommandPtr(0)->Text(FileName), u"\\home\\anna\\scores.txt");
    ChooseCommand(command::Execute);
    Write("Execute", "\"my files/a b.pdf\" -p 3/4");
    EXPECT_EQ(Under<TextObject>("Execute").GetText(), u"\"my files/a b.pdf\" -p 3/4");

    std::ofstream(native + "/Plan f\u00fcr alle.pdf") << "plan";
    editor().presentation->files.SetPresentationFolder(folder);
    Write("Execute", u"Plan f\u00fcr alle.pdf");
    EXPECT_EQ(ActorProgram().GetCommandPtr(0)->Text(Path), u"Plan f\u00fcr alle.pdf") << "without quotes";
    EXPECT_EQ(ActorProgram().GetCommandPtr(0)->Text(Parameters), u"");
}

TEST_F(CommandsBarTest, TheAuthorHearsOfActionsThatWillNotRun) {
    Actor& other = AddButton({300, 300, 80, 40});
    other.SetName("Up and down");
    other.Programs().GetProgram(KeyEventCode('a', true)).AddCommand(command::Wait);
    actor->Programs().GetProgram(KeyEventCode('a', true));
    bar->ShowChangedCommands({ProgramPlace::Owner::Actor, actor->serial, KeyEventCode('a', true)}, 0);
    guiSettings.attended = false; // messages are written to standard error
    testing::internal::CaptureStderr();
    Press("Add a new action");
    Pass();
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("Up and down"));
    guiSettings.attended = true;

    fixture::TestFilm::Write(native + "/film.mkv", {});
    auto& film =
        static_cast<MediaActor&>(*editor().actors->AddActor(ActorTypeCode::Media, folder + "film.mkv"));
    ASSERT_TRUE(film.settings.loop);
    bar->SetEvent(CommandsBar::Media);
    Answer(u'y');
    Press("Add a new action");
    EXPECT_FALSE(film.settings.loop) << "it never finished";
    editor().undo->Undo();
    EXPECT_TRUE(film.settings.loop);
    EXPECT_THAT(film.Programs().GetProgram(event::MediaFinished).Count(), 0);
}

TEST_F(CommandsBarTest, TakingBackAnAddedCommandKeepsWhatWasChangedElsewhere) {
    Press("Add a new action");
    Press("Add a new action");
    bar->SetEditCommand(0);
    Under<SpinObject>("Seconds").SetValue(7, 1);
    Under<SpinObject>("Seconds").SetValue(8, 1);
    UndoHistory& undo = *editor().undo;
    undo.Undo();
    EXPECT_EQ(ActorProgram().Count(), 2);
    EXPECT_EQ(ActorProgram().GetCommandPtr(0)->Real(Amount), 1) << "both steps of the spin at once";
    undo.Redo();
    EXPECT_EQ(ActorProgram().GetCommandPtr(0)->Real(Amount), 8);
}

TEST_F(CommandsBarTest, AnUndoShowsTheEventThatItChanges) {
    Press("Add a new action");
    bar->SetEvent(CommandsBar::SceneBirth);
    Press("Add a new action");
    Press("Add a new action");
    editor().undo->Undo();
    editor().undo->Undo();
    editor().undo->Undo();
    EXPECT_THAT(Codes(), IsEmpty());
    EXPECT_EQ(Under("Event").FindFX(STATE_NORMAL)->GetText(), u"Actor:Mouse");
    editor().undo->Redo();
    editor().undo->Redo();
    EXPECT_EQ(Under("Event").FindFX(STATE_NORMAL)->GetText(), u"Scene:Birth");
}

TEST_F(CommandsBarTest, AnUndoOfTheTimeLineUpdatesTheActions) {
    editor().undo->AddUndoItem(std::make_unique<TimesUndoItem>(editor(), *actor));
    actor->Programs().GetProgram(event::LeftDown).AddCommand(command::Wait);
    bar->FillCommandList();
    EXPECT_EQ(ActionList().GetRowCount(), 1);
    editor().undo->Undo();
    EXPECT_EQ(ActionList().GetRowCount(), 0);
}

TEST_F(CommandsBarTest, AnEventOpensOnTheFirstParameterThatHasCommands) {
    actor->Programs().GetProgram(event::RightUp).AddCommand(command::Wait);
    actor->Programs().GetProgram(event::MouseMove).AddCommand(command::Wait);
    bar->SetEvent(CommandsBar::ActorBirth);
    bar->SetEvent(CommandsBar::Mouse);
    EXPECT_EQ(Under<ComboObject>("Mouse").GetEditText(), u"Right Up");
    bar->SetEvent(CommandsBar::Key);
    EXPECT_EQ(Under<ComboObject>("Key").GetEditText(), u"Space");
    bar->SetEvent(CommandsBar::Point);
    EXPECT_EQ(Under<SpinObject>("Point").GetValue(), editor().selection->Current().GetEditPointIndex());
}

TEST_F(CommandsBarTest, ProgramsOfThePresentationKeepActorsOut) {
    bar->SetEvent(CommandsBar::PresentationMouse);
    Press("Add a new action");
    const Program* program = editor().presentation->programs.FindProgram(event::LeftDown);
    ASSERT_TRUE(program);
    EXPECT_TRUE(program->GetCommandPtr(0)->Is(command::NextScene));
}

TEST_F(CommandsBarTest, TheChosenVariableGoesWhereItWasAskedFor) {
    Press("Add a new action");
    Press("Open the Variable Window");
    Pass();
    VariableWindow* window = nullptr;
    for (GObject* object : GObject::All())
        if (auto* found = dynamic_cast<VariableWindow*>(object)) window = found;
    ASSERT_TRUE(window && window->IsVisible());
    const auto gadget = [window](const WString& text) -> GObject& {
        for (GObject* child : window->GetChildren())
            if (child->GetText() == text || HasToolTip(*child, text)) return *child;
        throw std::runtime_error(text.ToUtf8());
    };
    Click(gadget("Add a new variable"));
    Click(gadget("Add a new variable"));
    auto& name = static_cast<TextObject&>(gadget("Var_02"));
    name.SetText("2 x");
    SendGUIMessage(window, &name, MSG_TEXTCHANGED);
    Click(gadget("Ok"));
    EXPECT_FALSE(window->IsVisible());
    EXPECT_EQ(bar->SelectedCommand()->Text(VariableName), u"V_x");

    // Commands that use the variable get its new name.
    Press("Open the Variable Window");
    name.SetText("V_x");
    auto& list = static_cast<ListViewObject&>(*[&] {
        for (GObject* child : window->GetChildren())
            if (child->GetType() == ObjectType::ListView) return child;
        throw std::runtime_error("no list");
    }());
    list.SelectRow(0);
    name.SetText("Lives");
    SendGUIMessage(window, &name, MSG_TEXTCHANGED);
    EXPECT_EQ(bar->SelectedCommand()->Text(VariableName), u"Lives");

    DoubleClick({static_cast<int>(list.ScreenX()) + 20, static_cast<int>(list.ScreenY()) + 8});
    EXPECT_FALSE(window->IsVisible());
    Press("Open the Variable Window");
    EXPECT_EQ(list.SelectedRowIndex(), -1) << "was chosen for another place";

    // The window must close, because its answer would change the wrong command.
    ASSERT_TRUE(window->IsVisible());
    bar->SetEvent(CommandsBar::Key);
    EXPECT_TRUE(std::ranges::none_of(GObject::All(), [](const GObject* object) {
        return dynamic_cast<const VariableWindow*>(object) && object->IsVisible();
    }));
}

TEST_F(CommandsBarTest, ANameCanBeTypedInTheVariableWindow) {
    Press("Add a new action");
    Variables& variables = editor().presentation->variables;
    const int before = variables.Count();
    const auto click = [this](const WString& text) {
        return [this, text] {
            for (GObject* object : GObject::All())
                if (dynamic_cast<const VariableWindow*>(object->GetParent()) &&
                    (object->GetText() == text || HasToolTip(*object, text)))
                    return Click(*object);
            FAIL() << text.ToUtf8();
        };
    };
    const auto press = [this](int key) {
        return [this, key] {
            using platform::Event;
            desktop.Script({Event::Key(platform::EventKind::KeyDown, key)});
            if (key == platform::key::Enter || key == platform::key::Escape)
                desktop.Script({Event::Text(static_cast<char16_t>(key))});
            desktop.Script({Event::Key(platform::EventKind::KeyUp, key)});
            Pass();
        };
    };
    const auto enter = press(platform::key::Enter);
    const auto type = [this](std::u16string_view text) {
        return [this, text] {
            for (const char16_t character : text) TypeCharacter(character);
        };
    };
    using Steps = std::vector<std::function<void()>>;
    const struct {
        const char* name;
        std::u16string_view typed;
        Steps steps;
        const char16_t* chosen;
        int added;
    } cases[] = {
        {"new name, Enter", u"Score", {enter}, u"Score", 1},
        {"existing name, Ok", u"Score", {click("Ok")}, u"Score", 1},
        {"existing name in small letters, Enter", u"score", {enter}, u"Score", 1},
        {"plus, Enter", u"Lives", {click("Add a new variable"), enter}, u"Lives", 2},
        {"first row, second row",
         u"",
         {press(platform::key::Down), press(platform::key::Down), enter},
         u"Score",
         2},
        {"cancelled", u"Best", {press(platform::key::Escape)}, u"Score", 2},
        {"nothing typed", u"", {enter}, u"Score", 2},
        {"name of a built-in variable in small letters, Enter", u"random", {enter}, u"random", 3},
        {"built-in variable, Enter", u"Random", {enter}, u"Random", 3},
        {"plus, existing name in small letters, Enter twice",
         u"",
         {click("Add a new variable"), type(u"score"), enter, enter},
         u"Score",
         4},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        Press("Open the Variable Window");
        Pass();
        type(each.typed)();
        for (const auto& step : each.steps) step();
        EXPECT_EQ(bar->SelectedCommand()->Text(VariableName), each.chosen);
        EXPECT_EQ(variables.Count(), before + each.added);
        EXPECT_TRUE(ExclusiveObjects.empty()) << "the window is closed";
        EXPECT_FALSE(GetEditedObject()) << "the next keys belong to the scene";
    }

    // This action changes its variable, so the window does not list built-in variables.
    ChooseCommand(command::Add);
    Pass();
    Press("Open the Variable Window");
    Pass();
    type(u"Time")();
    enter();
    const Variable* chosen = variables.FindVariableByName(bar->SelectedCommand()->Text(VariableName));
    EXPECT_TRUE(chosen && !chosen->IsBuiltIn());
}

TEST_F(CommandsBarTest, SpaceAndPPlayAfterAClickInTheList) {
    Press("Add a new action");
    Press("Add a new action");
    const GObject& list = ActionList();
    int plays = 0;
    for (const char16_t key : {u' ', u'p'}) {
        Click({static_cast<int>(list.ScreenX()) + 20, static_cast<int>(list.ScreenY()) + 30});
        bool isPlaying = false;
        app->whilePlaying = [&](PlaySession&) {
            if (std::exchange(isPlaying, true)) return;
            ++plays;
            // The show receives the key, not the list.
            desktop.Script(platform::Event::Key(platform::EventKind::KeyUp, platform::key::Escape));
        };
        TypeCharacter(key);
        desktop.Script(platform::Event::Key(platform::EventKind::KeyDown, platform::key::Delete));
        Pass();
        EXPECT_EQ(Codes().size(), 2u - plays) << "the key deletes the action, not the actor";
    }
    EXPECT_EQ(plays, 2);
}

TEST_F(CommandsBarTest, KeysMarkActionsAndSelectPointsAfterAClickInTheList) {
    using platform::Event;
    namespace key = platform::key;
    Program& program = actor->Programs().GetProgram(event::LeftDown);
    for (const CommandCode code : {command::Wait, command::Hide, command::Show, command::NextScene})
        program.AddCommand(code);
    bar->FillCommandList();
    const GObject& list = ActionList();
    Click({static_cast<int>(list.ScreenX()) + 20, static_cast<int>(list.ScreenY()) + 30});
    ASSERT_TRUE(bar->SelectedCommand()->Is(command::Wait));
    Type(key::Down);
    Type(key::Down);
    EXPECT_TRUE(bar->SelectedCommand()->Is(command::Show));
    desktop.Script(Event::Key(platform::EventKind::KeyDown, key::Delete));
    Event held = Event::Key(platform::EventKind::KeyDown, key::Delete);
    held.repeated = true;
    desktop.Script({held, held});
    Pass();
    EXPECT_THAT(Codes(), ElementsAre(command::Wait, command::Hide, command::NextScene));

    const int last = actor->FirstPath()->GetLastPointIndex();
    actor->FirstPath()->AppendPoint();
    for (const auto& [typed, point] : {std::pair(u'>', last), {u'<', 1}, {u'.', 2}, {u',', 1}}) {
        TypeCharacter(typed);
        EXPECT_EQ(editor().selection->Current().GetEditPointIndex(), point) << static_cast<char>(typed);
    }
    TypeCharacter(u'7');
    EXPECT_EQ(editor().currentChapter->GetActorCount(), 1) << "this key inserts a button";
}

TEST_F(CommandsBarTest, DeleteRemovesAnActionIfTheAuthorHasClickedOnThePageLast) {
    using platform::Event;
    using platform::EventKind;
    // This button is not covered by the list of actions.
    actor = &AddButton({500, 400, 80, 40});
    Program& program = actor->Programs().GetProgram(event::LeftDown);
    for (int i = 0; i < 2; ++i) program.AddCommand(command::NextScene);
    const auto click = [this] { Click(OnScreen(540, 420)); };
    const auto add = [this] { Press("Add a new action"); };
    const auto removeMark = [this] { bar->SetEditCommand(-1); };
    // The click plays the first action of the button, which ends the preview.
    const auto previewAndClick = [this] {
        bool isClicked = false;
        app->whilePlaying = [&](PlaySession&) {
            if (std::exchange(isClicked, true)) return;
            const platform::Point button = OnScreen(540, 420);
            const auto soon = clock.Now() + std::chrono::seconds(1);
            desktop.ScriptAt(soon, Event::Pointer(EventKind::PointerMove, button));
            desktop.ScriptAt(soon, Event::Pointer(EventKind::PointerDown, button, PointerButton::Left));
        };
        Click(*editor().toolButtonsBar->Button(ToolButtonsBar::Preview));
        app->whilePlaying = nullptr;
        desktop.Script(Event::Pointer(EventKind::PointerUp, OnScreen(540, 420), PointerButton::Left));
        Pass();
    };
    const auto changeEffect = [this] {
        ChooseCommand(command::Effect);
        Pass();
        for (const GObject* object : GObject::All())
            if (dynamic_cast<const CrossFadeWindow*>(object))
                return Click(
                    {static_cast<int>(object->ScreenX()) + 40, static_cast<int>(object->ScreenY()) + 8});
    };
    const auto selectAll = [this] { editor().selection->SelectAllActors(); };
    const auto selectOther = [this] { editor().selection->EditNextActor(); };
    const auto clickAction = [this] {
        const GObject& list = ActionList();
        Click({static_cast<int>(list.ScreenX()) + 20, static_cast<int>(list.ScreenY()) + 30});
    };
    const auto selectFromList = [this] {
        desktop.ScriptAt(clock.Now() + std::chrono::seconds(1),
                         Event::Key(EventKind::KeyDown, platform::key::Down));
        Answer(platform::key::Enter);
        ShowActorListWindow(editor());
    };
    enum Removed { AnAction, AnActor, AllActors, Nothing };
    const struct {
        const char* name;
        std::vector<std::function<void()>> steps;
        Removed removed;
    } cases[] = {
        {"the page was only opened", {}, AnActor},
        {"new action", {add}, AnAction},
        {"new action, preview with a click on the button", {add, previewAndClick}, AnAction},
        {"new effect, click in its window", {add, changeEffect}, Nothing},
        {"new effect, click in its window, preview", {add, changeEffect, previewAndClick}, AnAction},
        {"new action, click on its actor", {add, click}, AnActor},
        {"click on the actor, new action", {click, add}, AnAction},
        {"new action, another actor", {add, selectOther}, AnActor},
        {"new action, all actors", {add, selectAll}, AllActors},
        {"click on an action, actors from the list", {clickAction, selectFromList}, AnActor},
        {"no marked action", {add, removeMark}, Nothing},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        editor().selection->EditActor(editor().currentChapter->GetFirstActor());
        editor().selection->EditActor(actor);
        bar->Show();
        for (const auto& step : each.steps) step();
        const int actions = program.Count(), actors = editor().currentChapter->GetActorCount();
        Type(platform::key::Delete);
        const int left = editor().currentChapter->GetActorCount();
        EXPECT_EQ(left, each.removed == AllActors ? 0 : actors - (each.removed == AnActor));
        if (left == actors) {
            EXPECT_EQ(program.Count(), actions - (each.removed == AnAction));
        }
        while (editor().undo->CanUndo()) editor().undo->Undo();
        EXPECT_EQ(editor().currentChapter->GetActorCount(), actors);
    }
}

TEST_F(CommandsBarTest, ShowingACommandLeavesItsMissingActorAlone) {
    Program& program = actor->Programs().GetProgram(event::LeftDown);
    program.GetCommandPtr(program.AddCommand(command::Hide))->Set(ActorName, u"Ball");
    bar->SetEvent(CommandsBar::Mouse);
    EXPECT_EQ(Under<ComboObject>("Actor").GetEditText(), u"Ball");
    EXPECT_EQ(bar->SelectedCommand()->Text(ActorName), u"Ball");
}

TEST_F(CommandsBarTest, ANewEffectWorksAtOnceAndItsPreviewLeavesTheActorAsItWas) {
    Press("Add a new action");
    ChooseCommand(command::Effect);
    Pass();
    const Command& fade = *bar->SelectedCommand();
    EXPECT_TRUE(fade.Flag(Configured));
    EXPECT_EQ(fade.Description(), fade.ConditionText() + u"Button.CrossFade Plain,1,In,1.00");

    CrossFadeWindow* window = nullptr;
    for (GObject* object : GObject::All())
        if (auto* found = dynamic_cast<CrossFadeWindow*>(object)) window = found;
    ASSERT_TRUE(window && window->IsVisible());
    const FX& look = *actor->FirstObject()->FindFX(STATE_NORMAL);
    for (GObject* child : window->GetChildren())
        if (child->GetText() == u"Preview") Click(*child);
    EXPECT_TRUE(look.GetFadeEnabled());
    bar->ToggleFadeWindow();
    EXPECT_FALSE(window->IsVisible());
    ChooseCommand(command::Effect);
    EXPECT_TRUE(window->IsVisible()) << "the author asks for it again";
    ChooseCommand(command::Hide);
    EXPECT_FALSE(window->IsVisible());
    EXPECT_FALSE(look.GetFadeEnabled());
    EXPECT_EQ(look.GetAlphaMapBitmap(), nullptr);
}

TEST_F(CommandsBarTest, AnEffectOnTheLastSceneFadesOut) {
    const WString last = editor().currentChapter->AddActor(ActorTypeCode::LastScene, u"Last Scene")->Name();
    Press("Add a new action");
    ChooseCommand(command::Effect);
    const auto direction = [this] { return bar->SelectedCommand()->Description().EndsWith(u",In,1.00"); };
    EXPECT_TRUE(direction());
    Select("Actor", last);
    EXPECT_FALSE(direction());
    Select("Actor", actor->Name());
    EXPECT_TRUE(direction());
    Select("Actor", last);
    ChooseCommand(command::Wait);
    ChooseCommand(command::Effect);
    EXPECT_FALSE(direction());
}

TEST_F(CommandsBarTest, AConditionComparesWithAValueOrAnotherVariable) {
    editor().presentation->variables.AddVariable("Score", true);
    Press("Add a new action");
    SendGUIMessage(bar, &Under("Condition"), MSG_SELECTED, 1, CommandMenuId(3, 3));
    const Command& command = *bar->SelectedCommand();
    EXPECT_EQ(command.conditionMode, ConditionMode::If);
    EXPECT_FALSE(command.expression.rightIsVariable);
    for (GObject* child : bar->GetChildren())
        if (child->GetText() == u"Compare to Variable") {
            Click(*child);
            break;
        }
    EXPECT_TRUE(command.expression.rightIsVariable);
    EXPECT_EQ(command.expression.right, u"Score");

    const WString longName = "Points_of_everybody_who_took_part_this_year";
    ChooseCommand(command::PlaySound);
    Command& changed = *bar->SelectedCommand();
    changed.expression.left = changed.expression.right = longName;
    changed.Set(FileName, u"\\home\\anna\\" + longName + u".wav");
    bar->RecordCommandChange();
    int shortened = 0;
    for (GObject* child : bar->GetChildren()) {
        const FX* look = child->FindFX(STATE_NORMAL);
        if (!look || !child->IsVisible() || look->GetText().Find(u"Points") == WString::npos) continue;
        EXPECT_LE(look->GetTextWidth(), child->GetWidth()) << look->GetText();
        ++shortened;
    }
    EXPECT_EQ(shortened, 3);
    SendGUIMessage(bar, &Under("Condition"), MSG_SELECTED, 1, CommandMenuId(0, 0));
    EXPECT_EQ(command.conditionMode, ConditionMode::None);
}

TEST_F(CommandsBarTest, WithoutAnActorNothingCanBeChanged) {
    Press("Add a new action");
    editor().selection->EditActor(nullptr);
    bar->ShowValues();
    EXPECT_EQ(bar->SelectedCommand(), nullptr);
    Press("Add a new action");
    EXPECT_EQ(ActorProgram().Count(), 1);
    editor().selection->EditActor(actor);
    bar->ShowValues();
    EXPECT_TRUE(bar->SelectedCommand());
}

TEST_F(CommandsBarTest, AScriptThatIsTooLongToBeSavedStaysOutside) {
    const auto rows = GadgetsOf(command::RunScript);
    const auto browse = std::ranges::find(rows, GadgetRow::Browse, &GadgetRow::kind);
    const auto choose = [&](size_t length) {
        EditorTest::Write("quiz.js", std::string(length, ' '));
        desktop.fileAnswers.push_back({{native + "/quiz.js"}, 0});
        Answer(platform::key::Enter);
        WString name;
        return (*browse)->ask(editor(), name);
    };
    EXPECT_FALSE(choose(VeltroFile::LongestString));
    EXPECT_TRUE(choose(1000));
    const ScriptCache& scripts = editor().presentation->scripts;
    EXPECT_EQ(std::distance(scripts.begin(), scripts.end()), 1);
}

TEST_F(CommandsBarTest, AnImportedScriptComesAndGoesWithItsAction) {
    Press("Add a new action");
    ChooseCommand(command::RunScript);
    EditorTest::Write("quiz.js", "points = 3");
    desktop.fileAnswers.push_back({{native + "/quiz.js"}, 0});
    clock.Advance(std::chrono::seconds(1));
    Pass();
    Press("Import a Java Script");
    const auto expect = [this](const WString& name) {
        EXPECT_EQ(ActorProgram().GetCommandPtr(0)->Text(CommandField::ScriptName), name);
        EXPECT_EQ(editor().presentation->scripts.Find("quiz") != nullptr, name == u"quiz");
    };
    expect(u"quiz");
    editor().undo->Undo();
    expect(u"");
    editor().undo->Redo();
    expect(u"quiz");
}

TEST(CommandLineTest, SplitsAtTheFirstBlankOutsideQuotes) {
    constexpr struct {
        const char* line;
        const char* file;
        const char* parameters;
    } cases[] = {{"", "", ""},
                 {"a.txt", "a.txt", ""},
                 {"run me twice", "run", "me twice"},
                 {R"("C:\my files\a.txt" one "two")", R"(C:\my files\a.txt)", R"(one "two")"}};
    for (const auto& [line, file, parameters] : cases) {
        WString foundFile, foundParameters;
        SplitCommandLine(line, foundFile, foundParameters);
        EXPECT_EQ(foundFile, WString(file)) << line;
        EXPECT_EQ(foundParameters, WString(parameters)) << line;
    }
}

} // namespace
} // namespace ambrel
