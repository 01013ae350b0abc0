/*
 * Builds the editor's context menu, shows it at the mouse position and then performs the chosen
 * entry. The constructor creates the complete tree of menus first. Each entry that is added stores
 * a function in one shared list, and its number is its position in that list, across all submenus.
 * Running the menu waits for the choice, releases the menus, and calls the function with the
 * chosen number. Which submenus appear depends on whether an actor is selected and whether a point
 * on its path was given.
 */
#include "editor/shell/ContextMenu.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/StateBar.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/bars/commands/CommandMenus.h"
#include "editor/menus/CommandActions.h"
#include "editor/menus/TitleBar.h"
#include "editor/scene/ActorConversions.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/ControlPoints.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/paths/PathValues.h"
#include "editor/scene/paths/TweenNames.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Desk.h"
#include "editor/shell/FeatureFlags.h"
#include "editor/shell/Shortcuts.h"
#include "editor/windows/Windows.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/menus/MenuObject.h"
#include "engine/host/files/FileTypes.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/VisionChapter.h"
#include "platform/desktop/Desktop.h"

#include <functional>
#include <map>
#include <span>
#include <string_view>

namespace ambrel {

namespace {

namespace icons = picture::MenuItemBank;

// One event that the author can choose. The same rows fill the "Events" and the "Script Events"
// menus, so both show the events in the same order.
struct EventRow {
    const char* text;
    EditedEvent kind;
    /// Name of this event in the script editor. Null if no script can run for it.
    const char* script;
};
// The menu actions keep references to these rows and run after the functions that built the menus
// have returned. Therefore, the rows must exist permanently and must not become a local variable.
constexpr EventRow EventRows[] = {
    {"Segment Event", CommandsBar::Point, "Control Point"},
    {"Mouse Event", CommandsBar::Mouse, "Mouse"},
    {"Key Event", CommandsBar::Key, nullptr},
    {"Media Event", CommandsBar::Media, "Media"},
    {"Birth Event", CommandsBar::ActorBirth, "Birth"},
    {"Death Event", CommandsBar::ActorDeath, "Death"},
    {"Collision Event", CommandsBar::Collision, nullptr},
    {"TextChanged Event", CommandsBar::TextChanged, "Text"},
};

struct FormatRow {
    const char* text;
    // File extension without the dot. FormatsMenu() puts the dot in front when it looks up the
    // file type.
    const char* extension;
};
constexpr FormatRow FormatRows[] = {
    {"BMP...", "bmp"}, {"PNG...", "png"}, {"JPEG", "jpg"}, {"TIF", "tif"}, {"WBMP...", "wbmp"},
};

// The object must exist until the chosen action has finished, because most actions use its members
// through `this`.
class ContextMenu {
public:
    ContextMenu(Editor& editor, int point);
    void Run();

private:
    using Action = std::function<void()>;

    // Creates an empty menu that belongs to this object. The first call creates the main menu,
    // which Run() opens. Menus from later calls are only reachable once Hang() has attached them.
    MenuObject& AddMenu();
    // Adds an entry and stores the function that Run() calls if it is chosen. The caller can use
    // the returned button to get the entry's number, e.g. to disable or tick it.
    MenuButtonObject& Add(MenuObject& menu, MenuEntry entry, Action action);
    /// Adds a command of the main menu to the context menu. If `text` is null, the entry has the same text as
    /// in the main menu.
    MenuButtonObject& AddCommand(MenuObject& menu, MenuCommand command, const char* text = nullptr,
                                 char16_t letter = 0);
    // Adds one entry for each row, with the text of the main menu. A row without text becomes a
    // separator.
    void AddCommands(MenuObject& menu, std::span<const MenuRow> rows);
    void AddSeparator(MenuObject& menu) { menu.AddItem({.kind = MenuEntry::Separator}); }
    /// Adds an entry to `menu` that opens `subMenu`.
    void Hang(MenuObject& menu, const char* text, MenuObject& subMenu, MenuIcon icon = {});

    MenuObject& NewMenu();
    MenuObject& EventsMenu();
    MenuObject& ScriptEventsMenu();
    MenuObject& PathsMenu();
    MenuObject& TweensMenu();
    MenuObject& EditMenu();
    void AddTextItems(MenuObject& menu, TextObject& text);
    MenuObject& ViewMenu();
    MenuObject& PropertiesMenu();
    /// Creates the menu with all conversions of the selected actor. Returns null if there are none.
    MenuObject* ToolsMenu();
    /// Creates the menu with all formats into which the picture file can be converted. Returns null if there
    /// are none.
    MenuObject* FormatsMenu(const WString& fileName);

    // Gets the record of the selected actor anew on each call. The actions call this too, so they
    // work with the record that is current when they run, not with one from the time when the menu
    // was built.
    EditActorInfo& Record() { return editor_.selection->Current(); }
    static MenuIcon Icon(const PictureCell& cell) { return {guiSettings.menuItemBank, cell}; }

    Editor& editor_;
    // Index of the point on the actor's path for which the menu was opened. If it is negative, the
    // menus for events, paths and tools are left out.
    const int point_;
    /// The selected actor. Null if no actor is selected.
    Actor* const actor_;
    // Keeps all menus alive while the main menu is open, because submenus are attached as plain
    // pointers. Adding a menu can move the pointers in this vector but not the menus themselves,
    // so references to menus stay valid.
    std::vector<GuiPtr<MenuObject>> menus_;
    /// The functions of the menu entries. The entry with the number 1 has the first function.
    std::vector<Action> actions_;
};

ContextMenu::ContextMenu(Editor& editor, int point)
    : editor_(editor), point_(point), actor_(editor.selection->CurrentActor()) {
    MenuObject& menu = AddMenu();
    AddCommands(menu, MenuRowsOf(Menu::Play));
    AddSeparator(menu);
    Hang(menu, "New", NewMenu());
    // EventsMenu(), ScriptEventsMenu(), PathsMenu() and ToolsMenu() use the actor or its path
    // without checking for null. They may only be called if this is true.
    const bool onPath = actor_ && point_ >= 0 && Record().GetStepPath();
    if (onPath) {
        Hang(menu, "Events", EventsMenu());
        if (IsFeatureEnabled(Feature::ScriptWindow)) Hang(menu, "Script Events", ScriptEventsMenu());
        Hang(menu, "Paths", PathsMenu());
    }
    // The submenu is an argument, so it is filled before Hang() adds the entry that opens it. The
    // entries inside therefore have lower numbers than the entry that leads to them.
    if (actor_) Hang(menu, "Edit", EditMenu());
    Hang(menu, "View", ViewMenu());
    Hang(menu, "Properties", PropertiesMenu());
    if (MenuObject* tools = onPath ? ToolsMenu() : nullptr) Hang(menu, "Tools", *tools);
}

void ContextMenu::Run() {
    const uint32_t code = menus_.front()->DoMenu(static_cast<int>(mouse.x), static_cast<int>(mouse.y));
    // The actions do not use any menu objects, so the menus can be released before the chosen
    // action runs.
    menus_.clear();
    // The upper 16 bits contain the number of the entry. For example, 0x00030000 gives 3, which
    // calls actions_[2]. The number 0 belongs to no entry, so nothing happens then.
    const size_t chosen = code >> 16;
    // The actions were made for `actor_` but also use the current record. If another actor has
    // become the current one in the meantime, the two would not match, so the choice is ignored.
    if (chosen > 0 && chosen <= actions_.size() && Record().actor == actor_) actions_[chosen - 1]();
}

// --- Adding menu entries ---

MenuObject& ContextMenu::AddMenu() {
    menus_.push_back(NewObject<MenuObject>(nullptr));
    return *menus_.back();
}

MenuButtonObject& ContextMenu::Add(MenuObject& menu, MenuEntry entry, Action action) {
    actions_.push_back(std::move(action));
    // The number is taken after the function was added, so the first entry gets 1 and 0 stays
    // free. Do not add to `actions_` anywhere else without an entry, or the numbers of the entries
    // and functions no longer match.
    entry.id = static_cast<int>(actions_.size());
    // Entries without a picture get an empty one, so that they reserve the same space as the
    // others.
    if (!entry.icon.NeedsIconSpace()) entry.icon = MenuIcon::EmptyIcon(guiSettings.menuItemBank);
    menu.AddItem(entry);
    return *menu.GetItemButton(entry.id);
}

MenuButtonObject& ContextMenu::AddCommand(MenuObject& menu, MenuCommand command, const char* text,
                                          char16_t letter) {
    // The command must have a row in the main menu, because the result of the search is used
    // without a check for null. `letter` only has an effect together with `text`.
    MenuEntry entry = MenuEntryOf(*FindMenuRow(command));
    if (text) {
        entry.text = text;
        entry.hotKey = letter;
    }
    return Add(menu, std::move(entry), [this, command] {
        // End editing of a text first. Otherwise, commands such as Delete would apply to the letters and not
        // to the actor.
        EndTextEditing(editor_);
        QueueMenuCommand(editor_, command);
    });
}

void ContextMenu::AddCommands(MenuObject& menu, std::span<const MenuRow> rows) {
    for (const MenuRow& row : rows) {
        if (row.text)
            AddCommand(menu, row.command);
        else
            AddSeparator(menu);
    }
}

void ContextMenu::Hang(MenuObject& menu, const char* text, MenuObject& subMenu, MenuIcon icon) {
    Add(menu, {.text = text, .icon = std::move(icon)}, [] {});
    // Add() has just stored an empty function for this entry, so the size of the list is the
    // number of the entry. No other entry may be added between these two lines.
    menu.AttachSubMenu(static_cast<int>(actions_.size()), &subMenu);
}

// --- Submenus of the context menu ---

MenuObject& ContextMenu::NewMenu() {
    MenuObject& menu = AddMenu();
    AddCommand(menu, MenuCommand::AddScene, "|US|ucene...", u's');
    AddCommands(menu, MenuRowsOf(Menu::Scene));
    // Leave out the first entry of the Insert menu. It inserts a scene, and the context menu already contains
    // it.
    AddCommands(menu, MenuRowsOf(Menu::Insert).subspan(1));
    return menu;
}

MenuObject& ContextMenu::EventsMenu() {
    MenuObject& menu = AddMenu();
    for (const EventRow& row : EventRows) {
        // `row` is captured by reference, which refers to the permanent table and not to the loop
        // variable.
        MenuButtonObject& item = Add(menu, {.text = row.text, .icon = Icon(icons::Event)}, [this, &row] {
            editor_.desk->ReshowGUI();
            editor_.bars->OpenPage(Page::Actions);
            editor_.bars->commands->SetEvent(row.kind);
        });
        // The entry stays visible and keeps its number, but it is disabled.
        if (row.kind == CommandsBar::Collision) menu.DisableItem(item.GetId());
    }
    return menu;
}

MenuObject& ContextMenu::ScriptEventsMenu() {
    MenuObject& menu = AddMenu();
    for (const EventRow& row : EventRows) {
        const MenuButtonObject& item =
            Add(menu, {.text = row.text, .icon = Icon(icons::Event)}, [this, &row] {
                // Only the event of a control point needs to say which point is meant. For all
                // other events, this text is empty.
                const WString point =
                    row.kind == CommandsBar::Point ? WString(Record().GetControlPointIndex()) : WString();
                OpenScriptEditor(editor_,
                                 {editor_.currentChapter->GetName(), actor_->Name(), row.script, point});
            });
        if (!row.script) menu.DisableItem(item.GetId());
    }
    return menu;
}

MenuObject& ContextMenu::PathsMenu() {
    MenuObject& menu = AddMenu();
    const StepPath& path = *Record().GetStepPath();
    const int edited = Record().GetControlPointIndex(), last = path.GetLastPointIndex();
    // True for points between the two ends of the path. If the last index is 3, these are the
    // points 1 and 2. Only they can be deleted or have tweens.
    const bool inside = edited > 0 && edited < last;
    Add(menu, {.text = "Reverse", .icon = Icon(icons::Flip)}, [this] { editor_.points->ReversePath(); });
    Add(menu,
        {.text = "Snapshot Point", .icon = {LoadSkinBank(u"PathBank.png"), picture::PathBank::Snapshot}},
        [this] {
            // The undo step must store the path before it changes. The `PathChange` object then
            // lives until the end of the function, so it encloses the whole change.
            editor_.undo->StorePathBeforeChange();
            const PathChange change(editor_, *actor_);
            Record().GetStepPath()->SetSnapshotPathPoint(Record().GetEditPointIndex());
        });
    if (path.PointCount() < ControlPoints::MaxControlPoints) {
        // Only the text of the entry depends on this, the action is the same. If the last index is
        // 3, the points 2 and 3 offer to add a segment, and the points 0 and 1 offer to split one.
        const bool atEnd = edited >= last - 1;
        Add(menu, {.text = atEnd ? "Add Segment (After)" : "Split Segment", .icon = Icon(icons::AddSegment)},
            [this] { editor_.points->AddControlPoint(false, true); });
    }
    if (inside && path.PointCount() > Spline::MinPoints)
        Add(menu, {.text = "Delete Point", .icon = Icon(icons::DeleteSegment)},
            [this] { editor_.points->DeleteControlPoint(); });
    if (inside) {
        AddSeparator(menu);
        Add(menu, {.text = "Edit Tweens...", .icon = Icon(icons::PathOptions)},
            [this] { editor_.bars->state->EditTweenLocks(); });
        Hang(menu, "Tweens", TweensMenu());
    }
    return menu;
}

MenuObject& ContextMenu::TweensMenu() {
    constexpr char TickMeaning[] =
        "Ticked: this value changes gradually between other points\nNot ticked: it is set at this point";
    MenuObject& menu = AddMenu();
    const PointEvent& event = *Record().GetControlPointEvent();
    const bool atEnd = point_ == 0 || point_ == Record().GetStepPath()->GetLastPointIndex();
    // Each bit stands for one value of the actor, and bit number i belongs to TweenNames[i].
    // Values whose bit is missing here get no entry.
    const uint32_t mask = atEnd ? property::Position : actor_->GetStateMask();
    for (size_t i = 0; i < std::size(TweenNames); ++i) {
        // For example, the entry with i = 2 has the bit 4.
        const uint32_t bit = 1u << i;
        if (!(mask & bit)) continue;
        const MenuButtonObject& item =
            Add(menu, {.text = TweenNames[i], .toolTip = TickMeaning}, [this, bit] {
                editor_.undo->StorePathBeforeChange();
                const PathChange change(editor_, *actor_);
                // Switches only this value and leaves the others as they are. If `keyed` is 5 and
                // the bit is 4, it becomes 1, and choosing the entry again restores 5. The path
                // must be recalculated afterwards.
                Record().GetControlPointEvent()->keyed ^= bit;
                RecalculatePath(*Record().GetStepPath());
            });
        // The tick has the opposite meaning of the bit: a set bit means that the value is set at
        // this point, so the entry has no tick.
        menu.SetTickItem(item.GetId(), !(event.keyed & bit), guiSettings.menuItemBank);
    }
    return menu;
}

MenuObject& ContextMenu::EditMenu() {
    MenuObject& menu = AddMenu();
    // Only a text actor may be cast to TextActor, so the type is checked first. For other actors,
    // `text` is null and the entries for texts are left out.
    TextObject* text = actor_->TypeCode() == ActorTypeCode::Text
                           ? static_cast<TextActor*>(actor_)->GetTextObject()
                           : nullptr;
    const bool isTyping = text && text->IsEditing();
    const auto add = [&](MenuCommand command, const char* name, char16_t letter) {
        const MenuButtonObject& item = AddCommand(menu, command, name, letter);
        // While the author types, the commands for the whole actor are disabled, and
        // AddTextItems() adds commands for the letters instead.
        if (isTyping || !editor_.titleBar->IsEntryAvailable(command)) menu.DisableItem(item.GetId());
    };
    add(MenuCommand::Cut, "Cu|Ut|u Actor", u't');
    add(MenuCommand::Copy, "Copy Actor", u'c');
    add(MenuCommand::Delete, "Delete Actor", u'd');
    AddSeparator(menu);
    add(MenuCommand::Paste, "Paste Actor", u'p');
    AddSeparator(menu);
    if (isTyping) {
        AddTextItems(menu, *text);
        return menu;
    }
    if (text) {
        Add(menu, {.text = "Edit Text", .icon = Icon(icons::Text)}, [text] { text->EnterEditFocus(); });
        AddSeparator(menu);
    }
    AddCommand(menu, MenuCommand::SelectAll, "Select All", u'a');
    AddCommand(menu, MenuCommand::SelectNone, "Select None", u'n');
    return menu;
}

void ContextMenu::AddTextItems(MenuObject& menu, TextObject& text) {
    const auto add = [&](const char* name, const PictureCell& icon, char16_t letter, const char* shortcut,
                         void (*action)(TextObject&)) {
        // The action runs after this function has returned. It refers to the text object itself
        // and has its own copy of the function pointer, so it needs no local variables.
        Add(menu, {.text = name, .icon = Icon(icon), .hotKey = letter, .shortcut = shortcut},
            [&text, action] {
                text.EnterEditFocus();
                action(text);
            });
    };
    const bool selected = text.GetEditor().HasSelection();
    const bool pasteable = platform::Desktop::Current().GetClipboard().HasClipboardText();
    if (selected) {
        add("Cut Text", icons::Cut, u't', "Shift + DEL", [](TextObject& t) { t.CutToClipboard(); });
        add("Copy Text", icons::Copy, u'c', "Ctrl + C", [](TextObject& t) { t.CopyToClipboard(); });
        add("Delete Text", icons::Delete, u'd', "DEL", [](TextObject& t) { t.DeleteSelection(); });
    }
    if (pasteable)
        add("Paste Text", icons::Paste, u'p', "Ctrl + V", [](TextObject& t) { t.PasteFromClipboard(); });
    // Without a selection and without text in the clipboard, nothing was added above, so a
    // separator would have nothing to separate.
    if (selected || pasteable) AddSeparator(menu);
    add("Select |UA|ull Text", icons::SelectAll, u'a', "Ctrl + A", [](TextObject& t) { t.SelectAll(); });
    add("Select |UN|uo Text", icons::SelectNone, u'n', "Ctrl + N", [](TextObject& t) { t.ClearSelection(); });
}

MenuObject& ContextMenu::ViewMenu() {
    MenuObject& menu = AddMenu();
    // The text says what the entry will do, so it is the opposite of the present state. The menu
    // is built anew each time it opens, so the text is up to date.
    Add(menu,
        {.text = editor_.desk->guiShown ? "Hide ToolBars" : "Show ToolBars",
         .icon = Icon(icons::Show),
         .shortcut = "`"},
        [this] { editor_.desk->ToggleToolBars(); });
    if (!actor_) return menu;
    const Selection& selection = *editor_.selection;
    const auto add = [&](MenuCommand command, const char* text) {
        Add(menu, {.text = text, .icon = Icon(icons::Show), .shortcut = ShortcutLabel(command)},
            [this, command] { QueueMenuCommand(editor_, command); });
    };
    add(MenuCommand::ShowOnlySelected,
        selection.showOnlySelected ? "Show All Actors" : "Hide Unselected Actors");
    add(MenuCommand::ShowSelectedPaths,
        selection.showSelectedPaths ? "Show All Paths" : "Show Paths of Selected Actors");
    return menu;
}

MenuObject& ContextMenu::PropertiesMenu() {
    MenuObject& menu = AddMenu();
    AddCommand(menu, MenuCommand::ShowPresentationProperties, "Presentation Properties");
    AddCommand(menu, MenuCommand::ShowSceneProperties, "Scene Properties");
    if (!actor_) return menu;
    AddCommand(menu, MenuCommand::ShowActorProperties, "Actor Properties");
    AddSeparator(menu);
    // The property pages of the actor. The key is the text of the menu entry, so that they are sorted.
    std::map<std::string_view, Page> pages;
    // A page is offered if its mask shares at least one bit with the mask of the actor. If two
    // pages had the same menu text, the later one would replace the earlier one.
    for (const PageInfo& page : Pages)
        if (actor_->GetEditMask() & page.editMask) pages[page.menuText] = page.page;
    for (const auto& [text, page] : pages) {
        // The page is copied into the action, because the map no longer exists when the action
        // runs.
        Add(menu, {.text = text.data(), .icon = Icon(icons::Preferences)}, [this, page = page] {
            editor_.desk->ReshowGUI();
            editor_.bars->OpenPage(page);
        });
    }
    return menu;
}

MenuObject* ContextMenu::ToolsMenu() {
    // Comparing the number of actions before and after shows whether the menu has got any entries.
    // If not, it is never attached and is released together with the others.
    const size_t before = actions_.size();
    MenuObject& menu = AddMenu();
    const auto add = [&](const char* text, const PictureCell& icon, void (*action)(Editor&)) {
        // A null text means that the actor has no such tool, so no entry is added.
        if (text) Add(menu, {.text = text, .icon = Icon(icon)}, [this, action] { action(editor_); });
    };
    const ActorTools& tools = ToolsFor(actor_);
    add(tools.change, icons::NewSheet, [](Editor& e) { e.actors->ChangeActor(); });
    add(tools.copyLooks, icons::Open, [](Editor& e) { e.actors->TemplateActor(); });
    if (IsVisibleOnCanvas(*actor_)) {
        add(tools.save, icons::Save, [](Editor& e) { e.conversions->SaveActorAsImage(); });
        if (tools.name) {
            add("Convert to Image Actor...", icons::Image,
                [](Editor& e) { e.conversions->ConvertActorToImageActor({}, false); });
            add("Clone as Image Actor...", icons::Image,
                [](Editor& e) { e.conversions->ConvertActorToImageActor({}, true); });
        }
        if (actor_->TypeCode() == ActorTypeCode::Media) {
            add("Convert Media to Frames...", icons::Image,
                [](Editor& e) { e.conversions->SaveMediaFrames(); });
            add("Convert Media to Anim...", icons::Image,
                [](Editor& e) { e.conversions->ConvertMediaToAnim(); });
        }
    }
    if (actor_->TypeCode() == ActorTypeCode::Image)
        if (MenuObject* formats = FormatsMenu(actor_->GetFileName()))
            Hang(menu, "Convert Image Format", *formats, Icon(icons::Image));
    return actions_.size() > before ? &menu : nullptr;
}

MenuObject* ContextMenu::FormatsMenu(const WString& fileName) {
    const size_t before = actions_.size();
    MenuObject& menu = AddMenu();
    const FileKind* present = FindFileKind(fileName);
    for (const FormatRow& row : FormatRows) {
        // Leaves out the format that the file already has. The names of the file types are
        // compared and not the extensions, so different extensions of one type count as equal. If
        // the type of the file is unknown, no format is left out here. Each extension in the table
        // must be a known type, because the result is used without a check.
        if (present && WString(present->name) == FindFileKind(WString(".") + row.extension)->name) continue;
        if (!editor_.conversions->CanConvertFormat(row.extension)) continue;
        Add(menu, {.text = row.text, .icon = Icon(icons::Image)},
            [this, &row] { editor_.conversions->ConvertActorImageFormat(row.extension); });
    }
    return actions_.size() > before ? &menu : nullptr;
}

} // namespace

void ShowContextMenu(Editor& editor, int point) {
    // Tells the timeline about the selection before the menu is built and waits for a choice.
    SendGUIMessage(editor.bars->timeLine.get(), nullptr, MSG_SELECTION);
    ContextMenu(editor, point).Run();
}

} // namespace ambrel
