#include "engine/gui/controls/requesters/FileWindow.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/LabelObject.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/host/NameSortKey.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Notifier.h"
#include "platform/desktop/Desktop.h"
#include "platform/desktop/Events.h"
#include "platform/files/Paths.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr double Margin = 14;
constexpr double Top = 40, LineHeight = 28, GadgetHeight = 20, ButtonWidth = 84, ButtonHeight = 24;
constexpr double UpWidth = 40, FilterWidth = 200;
constexpr size_t ShownLength = 62; ///< longer folder paths are shortened to this number of characters

WString Shown(const WString& folder) {
    WString name = WithSlashes(folder);
    if (name.Length() > ShownLength) name = u"..." + name.Substring(name.Length() - ShownLength);
    return CaptionStyle + PlainTextToMarkup(name);
}

TagItem SmallFont() {
    return tag::Font(guiSettings.fontName, guiSettings.smallFontSize);
}

GuiPtr<TextObject> MakeLabel(FileWindow* window, double y, GObject* control = nullptr) {
    return NewObject<LabelObject>(window, {tag::X(Margin), tag::Y(y + 3), tag::Dead(!control), SmallFont(),
                                           LabelObject::Control(control)});
}

} // namespace

bool FileWindow::Open() {
    const FX look = ChooseRequesterLook(nullptr);
    const auto font = SmallFont();
    if (!Create(nullptr,
                {tag::Look(&look), tag::X((vscreen.GetScreenWidth() - Width) / 2),
                 tag::Y(alone_ ? -TitleHeight : std::max(0.0, (vscreen.GetScreenHeight() - Height) / 2)),
                 tag::Width(Width), tag::DragBar(!alone_), tag::Height(Height), tag::Z(depth::Requesters),
                 tag::Resizable(false), CloseButton(true),
                 tag::Text(CaptionStyle + PlainTextToMarkup(WString::FromUtf8(question_.title)))}))
        return false;
    const auto button = [&](double x, double y, double width, double height, const char* text) {
        return NewObject<ButtonObject>(
            this, {tag::X(x), tag::Y(y), tag::Width(width), tag::Height(height), tag::Text(text)});
    };
    const bool named = question_.kind != Kind::Folder;
    const double buttonsY = Height - ButtonHeight - 10, nameY = buttonsY - LineHeight - 4;
    const double listY = Top + LineHeight, listEnd = named ? nameY : buttonsY;
    place_ = MakeLabel(this, Top);
    up_ = button(Width - Margin - UpWidth, Top, UpWidth, GadgetHeight, "Up");
    controls_.On(up_, {.released = [this] {
                     if (const WString parent = GetParentFolder(folder_); !parent.IsEmpty())
                         ShowFolder(parent);
                 }});
    list_ = NewObject<ListViewObject>(
        this, {tag::X(Margin), tag::Y(listY), tag::Width(Width - 2 * Margin),
               tag::Height(listEnd - listY - 10), font,
               ListViewObject::Mode(question_.multiple ? ListViewObject::LIST_MULTIPLE
                                                       : ListViewObject::LIST_KEEPSELECTED)});
    controls_.On(list_, {.pressed = [this] { ShowSelectedFileNames(); },
                         .doubleClicked = [this] { OpenFileOrFolder(list_->RowIndexUnderMouse()); }});
    if (named) CreateFileNameField(nameY);
    constexpr const char* Verbs[] = {"Open", "Save", "Choose"};
    accept_ = button(Width - 2 * ButtonWidth - Margin - 8, buttonsY, ButtonWidth, ButtonHeight,
                     Verbs[static_cast<int>(question_.kind)]);
    controls_.On(accept_, {.released = [this] { ConfirmSelection(); }});
    cancel_ = button(Width - ButtonWidth - Margin, buttonsY, ButtonWidth, ButtonHeight, "Cancel");
    controls_.On(cancel_, {.released = [this] { CancelDialog(); }});
    controls_.SetCloseButtonHandler([this] { CancelDialog(); });

    const WString folder = StoredPath(question_.folder);
    ShowFolder(!folder.IsEmpty() && DirExists(folder) ? folder : platform::DocumentsFolder());
    return true;
}

void FileWindow::CreateFileNameField(double y) {
    const auto font = SmallFont();
    constexpr double labelWidth = 46;
    const double nameWidth = Width - 2 * Margin - labelWidth - FilterWidth - 8;
    name_ = NewObject<TextObject>(this, {tag::X(Margin + labelWidth), tag::Y(y), tag::Width(nameWidth),
                                         tag::Height(GadgetHeight), font, TextObject::Editable(true),
                                         TextObject::PlainText(true), TextObject::SelectAllOnEdit(true),
                                         tag::Text(PlainTextToMarkup(WString::FromUtf8(question_.name)))});
    nameLabel_ = MakeLabel(this, y, name_.get());
    nameLabel_->SetText(WString(CaptionStyle) + "Name");
    controls_.On(name_, {.entered = [this] { AcceptTypedName(name_->GetText()); },
                         .takenBack = [this] { CancelDialog(); }});
    // While the user types a name, Up and Down select a file in the list, and Ctrl + A selects all files.
    name_->AddMessHandler(
        [](GObject*, GObject*, int message, MessParam p1, MessParam, void* window) {
            const bool moves = p1 == platform::key::Up || p1 == platform::key::Down;
            auto* files = static_cast<FileWindow*>(window);
            if (message == MSG_KEYDOWN && moves) files->list_->SelectRowByKey(static_cast<int>(p1));
            if (message == MSG_CHARKEYDOWN) files->SelectAll(p1);
        },
        this);
    filter_ = NewObject<ComboObject>(this, {tag::X(Width - Margin - FilterWidth), tag::Y(y),
                                            tag::Width(FilterWidth), tag::Height(GadgetHeight), font,
                                            ComboObject::Editable(false)});
    for (const platform::FileFilter& filter : question_.filters)
        filter_->AddItem(WString::FromUtf8(filter.name));
    filter_->SelectIndex(question_.filter);
    controls_.On(filter_, {.chosen = [this] { ShowFolder(folder_); }});
}

void FileWindow::ShowFolder(const WString& folder) {
    folder_ = WithBackslashes(folder);
    folder_.AddBackslash();
    place_->SetText(Shown(folder_));
    list_->DeleteAllRows();
    std::vector<WString> names;
    for (const FolderEntry& entry : ListFolderEntries(folder_ + "*", TreatAsEmpty))
        if (entry.isFolder && !entry.name.StartsWith(u".")) names.push_back(entry.name);
    std::ranges::sort(names, {}, NameSortKey);
    for (const WString& name : names) list_->AddItem(CaptionStyle + PlainTextToMarkup(name + "/"));
    folders_ = list_->GetRowCount();
    if (question_.kind != Kind::Folder) AddFiles();
    list_->SetTop(0);
}

void FileWindow::OpenFileOrFolder(int row) {
    const WString name = list_->GetItemText(row, 0);
    row < folders_ ? ShowFolder(folder_ + name) : AcceptTypedName(name);
}

std::vector<std::string> FileWindow::ChosenPatterns() const {
    const size_t chosen = std::max(0, filter_->GetSelectedIndex());
    return chosen < question_.filters.size() ? question_.filters[chosen].patterns
                                             : std::vector<std::string>{"*.*"};
}

WString FileWindow::AddMissingExtension(const WString& path) const {
    for (const std::string& pattern : ChosenPatterns()) {
        const WString whole = path + WString::FromUtf8(pattern.substr(1));
        if (pattern.starts_with("*.") && pattern != "*.*" && FileExists(whole)) return whole;
    }
    return path;
}

void FileWindow::AddFiles() {
    std::vector<WString> names;
    for (const std::string& pattern : ChosenPatterns())
        for (const FolderEntry& entry : ListFolderEntries(folder_ + WString::FromUtf8(pattern), TreatAsEmpty))
            if (!entry.isFolder && !entry.name.StartsWith(u".")) names.push_back(entry.name);
    std::ranges::sort(names, {}, NameSortKey);
    names.erase(std::unique(names.begin(), names.end()), names.end());
    for (const WString& name : names) list_->AddItem(CaptionStyle + PlainTextToMarkup(name));
}

void FileWindow::ShowSelectedFileNames() {
    WString names;
    for (const ListViewRow* row : list_->GetSelection()) {
        const int index = list_->RowIndex(row);
        if (index < folders_) continue;
        if (!names.IsEmpty()) names += u", ";
        names += list_->GetItemText(index, 0);
    }
    if (name_ && !names.IsEmpty()) name_->SetText(PlainTextToMarkup(names));
}

bool FileWindow::SelectAll(MessParam character) {
    const bool isMeant = (character | 0x20) == u'a' && platform::IsHeld(platform::key::Control);
    if (!isMeant || !question_.multiple) return false;
    list_->UnSelectSelected();
    for (int row = folders_; row < list_->GetRowCount(); ++row) list_->SelectRow(row);
    ShowSelectedFileNames();
    return true;
}

void FileWindow::ConfirmSelection() {
    const std::vector<ListViewRow*>& selection = list_->GetSelection();
    const int row = list_->SelectedRowIndex();
    if (question_.kind == Kind::Folder) {
        answer_ =
            platform::FileAnswer{{NativePath(row < 0 ? folder_ : folder_ + list_->GetItemText(row, 0))}};
        return;
    }
    if (row >= 0 && row < folders_) {
        ShowFolder(folder_ + list_->GetItemText(row, 0));
        return;
    }
    if (selection.size() < 2) {
        AcceptTypedName(name_->GetText());
        return;
    }
    platform::FileAnswer answer{.filter = filter_->GetSelectedIndex()};
    for (const ListViewRow* row : selection) {
        const int index = list_->RowIndex(row);
        if (index >= folders_) answer.names.push_back(NativePath(folder_ + list_->GetItemText(index, 0)));
    }
    if (!answer.names.empty()) answer_ = answer;
}

bool FileWindow::AcceptTypedFileList(const WString& typed) {
    platform::FileAnswer answer{.filter = filter_->GetSelectedIndex()};
    constexpr std::u16string_view separator = u", ";
    for (size_t start = 0; start < typed.Length();) {
        const size_t end = std::min(typed.Find(separator, start), typed.Length());
        const WString path = folder_ + typed.Substring(start, end - start);
        if (!FileExists(path)) return false;
        answer.names.push_back(NativePath(path));
        start = end + separator.size();
    }
    if (answer.names.size() < 2) return false;
    answer_ = answer;
    return true;
}

void FileWindow::AcceptTypedName(const WString& typed) {
    if (typed.IsEmpty() || (question_.multiple && AcceptTypedFileList(typed))) return;
    WString name = WithBackslashes(typed);
    if (name.StartsWith(u"~\\")) name = platform::HomeFolder() + name.Substring(2);
    WString path = AbsolutePath(IsAbsolutePath(name) ? name : folder_ + name);
    if (question_.kind == Kind::Open) path = AddMissingExtension(path);
    if (DirExists(path)) {
        ShowFolder(path);
        name_->SetText({});
        name_->BeginTyping();
    } else if (question_.kind == Kind::Open && !FileExists(path)) {
        Notifier::Current().Tell(WString::FromUtf8(question_.title),
                                 "There is no file \"" + GetPathFileName(path) +
                                     "\" here.\nChoose one from the list.");
        name_->BeginTyping();
    } else {
        answer_ = platform::FileAnswer{{NativePath(path)}, filter_->GetSelectedIndex()};
    }
}

platform::FileAnswer FileWindow::Ask() {
    if (!Open()) return {};
    const AttentionGuard attention;
    const ModalLoop loop;
    RegisterGObject(this);
    SetKeyboardFocus(this);
    if (name_) name_->BeginTyping();
    while (!answer_ && ProgramRunning) MainLoopPass();
    if (name_) name_->ExitEditFocus(false);
    RemoveKeyboardFocus(this);
    UnregisterGObject(this);
    Hide();
    return answer_.value_or(platform::FileAnswer{});
}

void FileWindow::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    WindowObject::OnMess(sender, message, p1, p2, p3);
    switch (message) {
    case MSG_KEYUP:
        SetHandled(true);
        if (p1 == platform::key::Escape) CancelDialog();
        break;
    case MSG_CHARKEYDOWN:
        SetHandled(true);
        if (!SelectAll(p1) && p1 == platform::key::Enter) ConfirmSelection();
        break;
    case MSG_KEYDOWN:
        SetHandled(true);
        list_->SelectRowByKey(static_cast<int>(p1));
        break;
    case MSG_CHARKEYUP: SetHandled(true); break;
    default: break;
    }
}

platform::FileAnswer AskForFile(const platform::FileQuestion& question) {
    const GuiPtr<FileWindow> window(new FileWindow(question));
    return window->Ask();
}

} // namespace ambrel
