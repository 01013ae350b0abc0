#include "editor/menus/TitleBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/BarLook.h"
#include "editor/bars/MiniBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/CommandActions.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/menus/ViewSwitches.h"
#include "editor/scene/storyboard/ShortName.h"
#include "editor/shell/Desk.h"
#include "editor/shell/Shortcuts.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/settings/PropertySet.h"

#include <algorithm>

namespace ambrel {

namespace {

using enum MenuCommand;

constexpr const char* Titles[] = {"|UF|uile", "|UE|udit",   "|UV|uiew",  "|UI|unsert",
                                  "|UP|ulay", "|UL|uayout", "|UT|uools", "|UH|uelp"};
static_assert(std::size(Titles) == TitleCount);

/// Returns the underlined letter in lower case, or 0 if there is none.
char16_t UnderlinedLetter(const WString& text) {
    const size_t mark = text.Find(u"|U");
    return mark == WString::npos ? u'\0' : text.Substring(mark + 2, 1).Lowered()[0];
}

/// A text that shows the name of the presentation. It only reacts to mouse movement, to show its tool tip.
/// The bar behind it receives the clicks.
class TitleText : public TextObject {
public:
    bool HitTest(int message, double x, double y) override {
        return message == MSG_MOUSEMOVE && TextObject::HitTest(message, x, y);
    }
};

} // namespace

MenuEntry MenuEntryOf(const MenuRow& row) {
    return {.id = static_cast<int>(row.command),
            .text = row.text,
            .icon = {guiSettings.menuItemBank, row.picture},
            .hotKey = row.letter ? row.letter : UnderlinedLetter(row.text),
            .shortcut = ShortcutLabel(row.command)};
}

bool TitleBar::Init() {
    const FX look = ToolBarStyle(picture::ToolbarBank::TitleBar);
    constexpr double height = 24;
    if (!Create(nullptr, ToolBarOptions(look, height, nullptr))) return false;
    title_.reset(new TitleText);
    title_->Create(this, {tag::Text(name_), tag::ToolTip(name_),
                          tag::Font(guiSettings.fontName, guiSettings.smallFontSize), tag::Dead(false)});
    MakeMenuButtons();
    for (int menu = 0; menu < MenuCount; ++menu) FillMenu(static_cast<Menu>(menu));
    for (int menu = 0; menu < MenuCount; ++menu)
        for (const MenuRow& row : MenuRowsOf(static_cast<Menu>(menu)))
            if (row.opens) menus_[menu]->AttachSubMenu(static_cast<int>(row.command), &GetMenu(*row.opens));
    for (int i = 0; i < TitleCount; ++i) {
        titles_[i]->AttachMenu(menus_[i].get());
        titles_[i]->LinkNext(titles_[(i + 1) % TitleCount].get());
    }

    UpdateWindowButtons();
    UpdateViewMenuChecks(editor_);
    editor_.desk->barList.push_back(this);
    return true;
}

void TitleBar::MakeMenuButtons() {
    for (int i = 0; i < TitleCount; ++i) {
        constexpr double width = 50, height = 20, gap = 3;
        titles_[i] = NewObject<MenuButtonObject>(
            this, {tag::X(13 + i * (width + gap)), tag::Y(2), tag::Width(width), tag::Height(height),
                   tag::Text(WString(CaptionStyle) + Titles[i]),
                   tag::Font(guiSettings.fontName, guiSettings.fontSize), tag::SourceKey(0, 0, 0),
                   tag::Boxed(true), tag::HotKey(UnderlinedLetter(Titles[i]))});
        controls_.On(titles_[i], {.menuUsed = [this](int entry) { ExecuteMenuEntry(entry); }});
        // Clicking on a menu must not end text editing, because menu entries may apply to the text.
        AllowClickWhileEditing(titles_[i].get());
    }
}

void TitleBar::FillMenu(Menu menu) {
    GuiPtr<MenuObject>& made = menus_[static_cast<size_t>(menu)];
    made = NewObject<MenuObject>(nullptr);
    for (const MenuRow& row : MenuRowsOf(menu)) {
        if (row.needs && !IsFeatureEnabled(*row.needs)) continue;
        MenuEntry entry{.kind = MenuEntry::Separator, .id = static_cast<int>(row.command)};
        if (row.text) entry = MenuEntryOf(row);
        // Entries with a submenu show an arrow instead of a key.
        if (row.opens) entry.shortcut.Clear();
        made->AddItem(entry);
    }
}

void TitleBar::SetTitle(const WString& name, const WString& path) {
    name_ = name;
    ShortenTitleToFit();
    title_->SetToolTip(PlainTextToMarkup(path));
}

/// Shortens the name if there is not enough room next to the menus.
void TitleBar::ShortenTitleToFit() {
    constexpr double gap = 20, windowButtons = 40;
    const double room =
        GetWidth() - titles_.back()->GetX() - titles_.back()->GetWidth() - gap - windowButtons;
    ShowShortenedName(name_, [&](const WString& text) {
        title_->SetText(PlainTextToMarkup(text));
        return title_->ContentWidth() <= room;
    });
}

// --- Availability of menu entries ---

bool TitleBar::IsEntryAvailable(MenuCommand entry) const {
    const MenuRow* row = FindMenuRow(entry);
    if (!row || !IsAvailable(*row, editor_)) return false;
    const auto menu = std::ranges::find_if(
        menus_, [entry](const auto& own) { return own->GetItemButton(static_cast<int>(entry)); });
    if (menu == menus_.end()) return false;
    // If this entry is in a submenu, find the entry that opens the submenu. If that entry is not available,
    // neither is this one.
    const MenuRow* opener = FindSubmenuEntry(static_cast<Menu>(menu - menus_.begin()));
    return !opener || IsEntryAvailable(opener->command);
}

void TitleBar::UpdateAvailableCommands() {
    for (const auto& menu : menus_) {
        for (const auto& item : menu->GetItems()) {
            const MenuRow* row = FindMenuRow(static_cast<MenuCommand>(item->id));
            if (!row || !item->button) continue;
            const bool available = IsAvailable(*row, editor_);
            // If the state is already correct, do not set it again. This would remove the highlight of the
            // entry under the mouse.
            if (available != (item->button->GetState() == STATE_DISABLED)) continue;
            item->Enable(available);
        }
    }
    editor_.toolButtonsBar->UpdateAvailableCommands();
}

void TitleBar::SetCheckMark(MenuCommand entry, bool ticked) {
    const PictureCell& tick = picture::MenuItemBank::Tick;
    for (const auto& menu : menus_)
        menu->SetTickItem(static_cast<int>(entry), ticked, guiSettings.menuItemBank, tick.row, tick.column);
}

// --- Buttons of the window ---

void TitleBar::UpdateWindowButtons() {
    const bool whole = vscreen.IsScreenMode(ScreenMode::Custom) || vscreen.IsScreenMode(ScreenMode::Desktop);
    SetCheckMark(FullScreen, vscreen.IsScreenMode(ScreenMode::Custom));
    const auto make = [&](GuiPtr<ButtonObject>& button, const PictureCell& picture, AlignTo place,
                          std::function<void()> released) {
        constexpr double size = 16;
        if (!button && whole) {
            button = NewObject<ButtonObject>(
                this, TagList{tag::X(-4), tag::Y(4), tag::Width(size), tag::Height(size), tag::Align(place),
                              tag::SourceKey(TransparentControlColour), tag::UseSourceKey(true)}
                          .Add(tag::PictureOptionsForStates(guiSettings.controlBank, picture)));
            controls_.On(button, {.released = std::move(released)});
        }
        if (button) button->SetVisible(whole);
    };
    make(close_, picture::ControlBank::CloseSmall, {align::X(Edge::Far, Edge::Far), this},
         [this] { editor_.requests.exit = true; });
    make(minimise_, picture::ControlBank::MinimiseSmall, {align::X(Edge::Near, Edge::Far), close_.get()},
         [] { vscreen.GetScreen()->Window()->Minimise(); });

    const AlignTo place = whole ? AlignTo{align::X(Edge::Near, Edge::Far), minimise_.get()}
                                : AlignTo{align::X(Edge::Far, Edge::Far), this};
    title_->SetAlignment(-10, 5, title_->GetWidth(), title_->GetHeight(), {place});
}

void TitleBar::Resize(const Rect& placement) {
    ToolBarObject::Resize(placement);
    if (titles_.back()) ShortenTitleToFit();
    if (editor_.bars->mini) editor_.bars->mini->Resize({});
}

// --- Messages of the controls ---

void TitleBar::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    ToolBarObject::OnMess(sender, message, p1, p2, p3);
    if (message != MSG_REQUEST_COMPLETE) return;
    // Save the settings that the user has changed in the super user window.
    PointerFromMessageParam<PropertySet>(p1)->Save();
    InvalidateFeatureFlags();
}

void TitleBar::ExecuteMenuEntry(int entry) {
    const int recent = entry - static_cast<int>(FirstRecentFile);
    const auto& recentFiles = editor_.files->RecentFilesInMenu();
    if (recent < 0)
        QueueMenuCommand(editor_, static_cast<MenuCommand>(entry));
    else if (recent < static_cast<int>(recentFiles.size()))
        QueueDeferredCall([&editor = editor_, name = recentFiles[recent]] {
            EndTextEditing(editor);
            editor.files->LoadButtonHit(name);
        });
}

} // namespace ambrel
