#include "editor/windows/ScriptEditor.h"

#include "assets/Pictures.h"
#include "editor/bars/BarGadgets.h"
#include "editor/bars/SceneScrub.h"
#include "editor/scene/undo/RecordsUndoItem.h"
#include "editor/shell/Playing.h"
#include "editor/windows/OpenWindows.h"
#include "editor/windows/ScriptEvents.h"
#include "editor/windows/ScriptOutput.h"
#include "engine/commands/script/ScriptHost.h"
#include "engine/commands/script/ScriptInterpreter.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/StoredPlacement.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/host/Format.h"
#include "engine/host/UniqueName.h"
#include "engine/host/log/ShowMessageOnce.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"
#include "platform/desktop/Events.h"

namespace ambrel {

namespace {

constexpr char16_t ConsoleName[] = u"Console";
constexpr char16_t ForCommands[] = u"Global";
constexpr char16_t OfScene[] = u"(Scene)";
const Colour Paper(226, 232, 242), Ink(16, 16, 16);

constexpr double Margin = 8, Gap = 4, Top = 34, TextTop = Top + GadgetHeight + 6;
constexpr double ListWidth = 150, Right = Margin + ListWidth + 8;
constexpr double OutputHeight = 130, LineTop = Margin + GadgetHeight,
                 OutputTop = LineTop + Gap + OutputHeight;

bool IsBlank(const WString& text) {
    return text.View().find_first_not_of(u" \t\n") == std::u16string_view::npos;
}

/// Returns the name of a script as it is shown in the list of all scripts.
WString ReadableName(const WString& script) {
    const ScriptEvent event = EventOfScript(script);
    WString name = event.scene;
    for (const WString& part : {event.actor, event.event, event.point})
        if (!part.IsEmpty()) name << (name.IsEmpty() ? u"" : u" \u203A ") << part;
    return PlainTextToMarkup(name);
}

int IndexOf(const std::vector<WString>& names, const WString& name) {
    const auto found = std::ranges::find(names, name);
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

WString NameAt(const std::vector<WString>& names, int index) {
    return index >= 0 && index < static_cast<int>(names.size()) ? names[index] : WString();
}

} // namespace

/// The input field for single statements. The up and down keys show previous lines.
class ScriptEditor::ConsoleLine : public TextObject {
public:
    ~ConsoleLine() override { Uninitialise(); }

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override {
        namespace key = platform::key;
        if (IsEditing() && message == MSG_KEYDOWN && (p1 == key::Up || p1 == key::Down)) {
            SetHandled(true);
            return Recall(p1 == key::Up ? -1 : 1);
        }
        TextObject::OnMess(sender, message, p1, p2, p3);
    }
    WString Take() {
        const WString line = GetText();
        if (!IsBlank(line)) lines_.push_back(line);
        recalled_ = lines_.size();
        SetText({});
        return line;
    }

private:
    void Recall(int step) {
        const size_t line = recalled_ + static_cast<size_t>(step);
        // Do nothing if there is no such line. Before the first line, `line` becomes a very high number,
        // because it is unsigned.
        if (line > lines_.size()) return;
        recalled_ = line;
        SetTextString(line == lines_.size() ? WString() : PlainTextToMarkup(lines_[line]));
        SelectAll();
    }

    std::vector<WString> lines_;
    size_t recalled_ = 0;
};

WString AddCommandScript(Editor& editor) {
    WString name = "Script";
    while (editor.presentation->scripts.Find(name)) MakeUniqueName(name);
    ChangeScript(editor, {}, name);
    return name;
}

void OpenScriptEditor(Editor& editor, const ScriptEvent& event) {
    ScriptEditor* window = FindWindow<ScriptEditor>(editor);
    if (!window) window = OpenWindow<ScriptEditor>(editor);
    if (!window) return;
    SetActivePanel(window);
    window->Edit(event);
}

ScriptEditor::ScriptEditor(Editor& editor) : editor_(editor) {}

ScriptEditor::~ScriptEditor() {
    if (line_) SaveWindowPlacement("ScriptEd", GetPlacement());
    Uninitialise();
}

// --- Creating the window ---

bool ScriptEditor::Init() {
    const double width = std::min(780.0, vscreen.GetScreenWidth() * 0.8);
    const double height = std::min(540.0, vscreen.GetScreenHeight() * 0.75);
    const Rect place =
        LoadWindowPlacement("ScriptEd", Rect(vscreen.GetScreenWidth() - width - 10, 110, width, height));
    const FX look = ChooseRequesterLook(nullptr);
    if (!Create(nullptr, {tag::Look(&look), tag::X(place.x), tag::Y(place.y), tag::Width(place.width),
                          tag::Height(place.height), tag::MinWidth(640), tag::MinHeight(360),
                          tag::Z(depth::ToolWindows), tag::Text("Script Editor"), CloseButton(true),
                          TitleStripDrag(true)}))
        return false;
    controls_.SetCloseButtonHandler([this] { CloseWindow(editor_, this); });
    if (!MakeLists() || !MakeTextFields()) return false;
    constexpr int period = 250;
    GetOrCreateTimer().Start(period);
    return true;
}

bool ScriptEditor::MakeLists() {
    namespace icons = picture::ToolbarIconsBank;
    add_ = MakePictureButton(this, {.x = Margin,
                                    .y = Top,
                                    .picture = icons::Add,
                                    .toolTip = "Add a script for commands to run by name"});
    controls_.On(add_, {.released = [this] { AddScript(); }});
    delete_ = MakePictureButton(this, {.x = Margin + GadgetHeight + Gap,
                                       .y = Top,
                                       .picture = icons::Remove,
                                       .toolTip = "Delete this script"});
    controls_.On(delete_, {.released = [this] {
                     if (!IsHastyPress()) DeleteScript();
                 }});
    run_ =
        MakePictureButton(this, {.x = Right, .y = Top, .picture = icons::Play, .toolTip = "Run this script"});
    controls_.On(run_, {.released = Soon(&ScriptEditor::RunScript)});
    scripts_ = NewObject<ListViewObject>(
        this,
        {tag::X(Margin), tag::Y(TextTop), tag::Width(ListWidth), tag::Height(-(TextTop + OutputTop + 6)),
         tag::Align(align::Height, this), tag::Font(guiSettings.fontName, guiSettings.smallFontSize),
         ListViewObject::Mode(ListViewObject::LIST_KEEPSELECTED | ListViewObject::LIST_KEYBOARD)});
    controls_.On(scripts_, {.pressed = [this] {
                     event_ = EventOfScript(NameAt(choices_.scripts, scripts_->SelectedRowIndex()));
                     UpdateFromPresentation();
                 }});
    if (scripts_)
        scripts_->AddMessHandler(
            [](GObject*, GObject*, int message, MessParam p1, MessParam, void* list) {
                if (message == MSG_KEYDOWN)
                    static_cast<ListViewObject*>(list)->SelectRowByKey(static_cast<int>(p1));
            },
            scripts_.get());

    const struct {
        GuiPtr<ComboObject>& list;
        double width;
        const char* toolTip;
        std::function<void(int index)> choose;
    } lists[] = {
        {scene_, 115, "Scene", [this](int index) { ChooseScene(NameAt(choices_.scenes, index)); }},
        {actor_, 115, "Actor",
         [this](int index) { event_.actor = index > 0 ? NameAt(choices_.actors, index) : WString(); }},
        {eventList_, 95, "Event", [this](int index) { event_.event = NameAt(choices_.events, index); }},
        {point_, 104, "What happens", [this](int index) { event_.point = NameAt(choices_.points, index); }}};
    double x = Right + GadgetHeight + Gap;
    for (const auto& [list, width, toolTip, choose] : lists) {
        if (&list == &actor_) name_ = MakeTextField(this, 0, x, Top, 2 * width);
        list = NewObject<ComboObject>(this, {tag::X(x), tag::Y(Top), tag::Width(width),
                                             tag::Height(GadgetHeight), tag::ToolTip(toolTip),
                                             tag::Font(guiSettings.fontName, guiSettings.smallFontSize),
                                             ComboObject::Editable(false), ComboObject::MaxDropHeight(300)});
        if (!list) return false;
        controls_.On(list, {.chosen = [this, combo = list.get(), choose = choose] {
                         choose(combo->GetSelectedIndex());
                         UpdateFromPresentation();
                     }});
        x += width + Gap;
    }
    controls_.On(name_, {.changed = [this] { RenameScript(name_->GetText()); }});
    return add_ && delete_ && run_ && scripts_ && name_;
}

bool ScriptEditor::MakeTextFields() {
    const TagFont codeFont{"Courier New", 10};
    text_ = NewObject<TextAreaObject>(
        this, {tag::X(Right), tag::Y(TextTop), tag::Width(-(Right + Margin)),
               tag::Height(-(TextTop + OutputTop + 6)), tag::Align(align::Width | align::Height, this),
               tag::ForeColour(Ink), tag::BackColour(Paper), tag::Font(codeFont), TextObject::Editable(true),
               TextObject::PlainText(true)});
    controls_.On(text_, {.changing = [this] { StoreScriptText(); }});
    output_.reset(new ScriptOutput);
    const bool made = output_->Create(
        this, {tag::X(Margin), tag::Y(-OutputTop), tag::Width(-2 * Margin), tag::Height(OutputHeight),
               tag::Align(align::Width | align::Y(Edge::Far, Edge::Near), this), tag::ForeColour(Ink),
               tag::BackColour(Paper), tag::Font(guiSettings.fontName, guiSettings.smallFontSize),
               ListViewObject::NoHighlight(true), ListViewObject::Mode(ListViewObject::LIST_KEYBOARD),
               ListViewObject::SelectionLocked(true)});
    line_.reset(new ConsoleLine);
    controls_.On(line_, {.entered = Soon(&ScriptEditor::RunConsoleLine)});
    if (text_) text_->Field().SetCaretListener(this);
    return text_ && made &&
           line_->Create(this, {tag::X(Margin), tag::Y(-LineTop), tag::Width(-2 * Margin),
                                tag::Height(GadgetHeight),
                                tag::Align(align::Width | align::Y(Edge::Far, Edge::Near), this),
                                tag::Font(codeFont), TextObject::Editable(true),
                                tag::ToolTip("Type a statement and press Enter, or help() for a list")});
}

// --- Lists of scenes, actors and events ---

void ScriptEditor::Edit(const ScriptEvent& event) {
    if (!event.event.IsEmpty()) event_ = event;
    UpdateFromPresentation();
    Show();
    text_->Field().EnterEditFocus();
}

void ScriptEditor::UpdateFromPresentation() {
    if (editor_.presentationLocked) return CloseWindow(editor_, this);
    SelectExistingEvent();
    Choices present = CollectListEntries();
    const WString name = ScriptName();
    if (present != choices_ || name != shownName_) {
        choices_ = std::move(present);
        ShowListEntries();
    }
    const WString* stored = editor_.presentation->scripts.Find(name);
    const WString text = stored ? *stored : WString();
    if (name == shownName_ && text == shownText_) return;
    shownName_ = name;
    shownText_ = text;
    text_->SetText(PlainTextToMarkup(ScriptText::Read(text).body));
}

void ScriptEditor::SelectExistingEvent() {
    Vision& presentation = *editor_.presentation;
    // Keep an existing script selected. It can still be edited, even if its scene or actor was deleted.
    if (presentation.scripts.Find(ScriptName())) return;
    const ScriptEvent atStart{PresentationScripts, {}, u"Birth", {}};
    if (IsCalledByCommands()) event_ = atStart;
    const VisionChapter* scene = presentation.FindChapterByName(event_.scene);
    if (!scene && event_.scene != PresentationScripts) event_ = atStart;
    if (!scene || !scene->FindActorByName(event_.actor)) event_.actor.Clear();

    const Choices choices = CollectListEntries();
    if (IndexOf(choices.events, event_.event) < 0) event_.event = choices.events.front();
    const std::vector<WString> points = CollectListEntries().points;
    if (IndexOf(points, event_.point) < 0) event_.point = points.empty() ? WString() : points.front();
}

WString ScriptEditor::ScriptName() const {
    return IsCalledByCommands() ? event_.event : NameOfScript(event_);
}

ScriptEditor::Choices ScriptEditor::CollectListEntries() const {
    Vision& presentation = *editor_.presentation;
    Choices choices;
    for (const auto& [name, text] : presentation.scripts) choices.scripts.push_back(name);
    choices.scenes.emplace_back(PresentationScripts);
    for (const auto& scene : presentation.Scenes()) choices.scenes.push_back(scene->GetName());
    if (IsCalledByCommands()) {
        choices.scenes.emplace_back(ForCommands);
        return choices;
    }
    int pathPoints = 0;
    if (const VisionChapter* scene = presentation.FindChapterByName(event_.scene)) {
        choices.actors.emplace_back(OfScene);
        for (const Actor* actor : scene->Actors()) choices.actors.push_back(actor->Name());
        const Actor* actor = scene->FindActorByName(event_.actor);
        if (actor && actor->FirstPath()) pathPoints = actor->FirstPath()->GetLastPointIndex() - 1;
    }
    choices.events = ScriptEventNames(!event_.actor.IsEmpty());
    choices.points = ScriptEventVariants(event_.event, pathPoints);
    return choices;
}

void ScriptEditor::ShowListEntries() {
    const struct {
        ComboObject& list;
        const std::vector<WString>& names;
        WString selected;
    } lists[] = {{*scene_, choices_.scenes, IsCalledByCommands() ? WString(ForCommands) : event_.scene},
                 {*actor_, choices_.actors,
                  event_.actor.IsEmpty() && !choices_.actors.empty() ? WString(OfScene) : event_.actor},
                 {*eventList_, choices_.events, IsCalledByCommands() ? WString() : event_.event},
                 {*point_, choices_.points, event_.point}};
    for (const auto& [list, names, selected] : lists) {
        list.DeleteAllRows();
        for (const WString& name : names) list.AddItem(PlainTextToMarkup(name));
        // The selected scene or actor may have been deleted, so it is not in the list. Show its name
        // nevertheless.
        if (!list.SelectIndex(IndexOf(names, selected))) list.SetEditText(PlainTextToMarkup(selected));
        list.SetVisible(!selected.IsEmpty());
    }
    name_->SetVisible(IsCalledByCommands());
    name_->SetText(PlainTextToMarkup(event_.event));

    scripts_->DeleteAllRows();
    for (const WString& script : choices_.scripts) scripts_->AddItem(ReadableName(script));
    const int index = IndexOf(choices_.scripts, ScriptName());
    if (index >= 0) scripts_->SelectRow(index);
    scripts_->MakeVisible(index);
    delete_->SetEnabled(index >= 0);
    run_->SetEnabled(index >= 0);
}

void ScriptEditor::ChooseScene(const WString& name) {
    if (name != ForCommands || !IsCalledByCommands()) event_ = {name, {}, u"Birth", {}};
}

// --- Changing and running scripts ---

void ScriptEditor::AddScript() {
    // Do not add a second empty script, because actions may already run the first one.
    if (IsCalledByCommands() && IsBlank(text_->Field().GetText())) return name_->BeginTyping();
    Edit({{}, {}, AddCommandScript(editor_), {}});
}

void ScriptEditor::DeleteScript() {
    const int runs = editor_.presentation->CountCommandsRunning(ScriptName());
    ChangeScript(editor_, ScriptName(), {});
    UpdateFromPresentation();
    if (runs == 0) return;
    PostNotification({.message = Format("Actions that run this script: %d\n\nThey do nothing now, and are "
                                        "marked in the lists of actions.\nUndo restores the script.",
                                        runs),
                      .title = "Script"});
}

void ScriptEditor::RenameScript(const WString& name) {
    // Refuse names with quotes, because they are reserved for scripts of events. Also refuse names of
    // existing scripts.
    if (IsBlank(name) || name.Find(u'"') != WString::npos || editor_.presentation->scripts.Find(name)) {
        name_->SetText(PlainTextToMarkup(event_.event));
        return;
    }
    ChangeScript(editor_, event_.event, name);
    event_.event = name;
    UpdateFromPresentation();
}

void ScriptEditor::StoreScriptText() {
    ScriptCache& scripts = editor_.presentation->scripts;
    const WString body = text_->Field().GetText();
    const WString* stored = scripts.Find(shownName_);
    if (body == (stored ? ScriptText::Read(*stored).body : WString())) return;
    shownText_.Clear();
    editor_.undo->AddCombinedUndoItem(std::make_unique<ScriptTextUndoItem>(editor_, shownName_),
                                      std::hash<std::u16string_view>()(shownName_.View()),
                                      PointerToMessageParam(this), false);
    if (IsBlank(body) && !IsCalledByCommands())
        scripts.Remove(shownName_);
    else
        scripts.Set(shownName_, shownText_ = ScriptText::Store(shownName_, body));
    editor_.SetPresentationModified(true);
    UpdateFromPresentation();
}

void ScriptEditor::RunScript() {
    ScriptHost& host = ScriptHost::Get();
    ForgetShownMessages();
    const int errors = host.ErrorCount();
    const auto trial = PrepareTestRun();
    WString value;
    const bool isDone =
        editor_.presentation->scripts.RunScript(ScriptName(), value) && host.ErrorCount() == errors;
    // If the author was typing, the click on the button has ended this. Let him continue.
    if (gui.focusAtClick == &text_->Field()) text_->Field().ContinueEditing();
    if (!isDone) return;
    if (value.IsEmpty()) output_->Print("Done. Changes to actors are only visible while the scene plays.");
    PrintValue(value);
}

/// Prepares a test run of a script, which may change actors. When the returned object is deleted, it restores
/// the actors.
std::unique_ptr<SceneScrub> ScriptEditor::PrepareTestRun() const {
    // Set the variable "argument" to an empty text. If a command runs the script, the variable contains a
    // value from the command, but in a test run, there is no command.
    ScriptHost::Get().DefineScriptVariable("argument", {});
    const bool edits =
        editor_.viewMode == ViewMode::Actors && editor_.currentChapter && !editor_.playing->IsPlaying();
    return edits ? std::make_unique<SceneScrub>(editor_) : nullptr;
}

std::function<void()> ScriptEditor::Soon(void (ScriptEditor::*run)()) {
    return [window = GuiRef<ScriptEditor>(this), run] {
        QueueDeferredCall([window, run] {
            if (window) (window.Get()->*run)();
        });
    };
}

void ScriptEditor::RunConsoleLine() {
    WString line = line_->Take();
    output_->BeginOutput();
    output_->Print(u"|B> " + PlainTextToMarkup(line));
    if (line == u"?" || line == u"help") line = "help()";
    const auto trial = PrepareTestRun();
    WString value;
    ScriptInterpreter console(editor_.presentation.get(), ConsoleName, line);
    while (console.ParseStatement(value)) {
    }
    PrintValue(value);
    output_->EndOutput();
    line_->EnterEditFocus();
}

void ScriptEditor::PrintValue(const WString& value) {
    if (value.IsEmpty() || !ScriptHost::Get().LastError().IsEmpty()) return;
    output_->Print(PlainTextToMarkup(value));
}

// --- Messages of the controls ---

void ScriptEditor::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    WindowObject::OnMess(sender, message, p1, p2, p3);
    if (message != MSG_TEXTCURSORMOVED || !line_) return;
    // Show the number of the current line in the title of the window, because error messages of scripts
    // contain line numbers.
    FindFX(STATE_NORMAL)
        ->SetText(Format("Script Editor, Line %d", text_->Field().GetEditor().Caret().line + 1));
    Invalidate();
}

} // namespace ambrel
