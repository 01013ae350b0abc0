#include "editor/windows/FormWindow.h"

#include "editor/bars/BarGadgets.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/FieldOrder.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/TextAreaObject.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/host/files/Files.h"
#include "platform/desktop/Events.h"

#include <algorithm>
#include <type_traits>

namespace ambrel {

namespace {

constexpr double Margin = 14, Top = 40, TabHeight = 24, LineHeight = 27, ButtonRow = 40;
constexpr double ButtonWidth = 84, ButtonHeight = 24, BrowseWidth = 26;
constexpr int ListLines = 9, TextLines = 4;
/// Horizontal position of the fields, as a fraction of the window's width. Left of it are the labels.
constexpr double LabelPart = 0.42;

} // namespace

FormWindow::FormWindow(WString title, WString acceptLabel, int width)
    : title_(std::move(title)), acceptLabel_(std::move(acceptLabel)), width_(width) {}

FormWindow::~FormWindow() {
    Uninitialise();
}

// --- Lines of the form ---

void FormWindow::AddPage(const WString& title) {
    pages_.push_back(title);
}

template <class Gadget, class Make, class Store>
void FormWindow::AddControlLine(const WString& label, const void* value, Make make, Store store) {
    lines_.push_back({.page = std::max(0, static_cast<int>(pages_.size()) - 1),
                      .label = label,
                      .value = value,
                      .make = make,
                      .store = [store](GObject& gadget) { store(static_cast<Gadget&>(gadget)); }});
}

void FormWindow::AddSwitch(const WString& label, bool& value) {
    AddControlLine<CheckBoxObject>(
        {}, &value,
        [label, &value](GObject* parent, double, double y, double) {
            constexpr double besideTick = 5; // empty margin in the picture of the check mark, in pixels
            auto box = NewObject<CheckBoxObject>(
                parent, SmallCheckBoxTags().Add({tag::X(Margin - besideTick), tag::Y(y + 2),
                                                 tag::Font(guiSettings.fontName, guiSettings.fontSize),
                                                 tag::Text(CaptionStyle + label)}));
            box->SetCheckState(value);
            return box;
        },
        [&value](CheckBoxObject& box) { value = box.GetCheckState() != 0; });
}

template <class Number>
void FormWindow::AddNumber(const WString& label, Number& value, double minimum, double maximum) {
    AddControlLine<SpinObject>(
        label, &value,
        [=, &value](GObject* parent, double x, double y, double) {
            auto spin = MakeSpin(parent, {.x = x,
                                          .y = y,
                                          .width = 80,
                                          .minimum = minimum,
                                          .maximum = maximum,
                                          .decimals = std::is_floating_point_v<Number> ? 2 : 0});
            spin->ShowUnlimitedValue(value);
            return spin;
        },
        [&value](SpinObject& spin) { value = static_cast<Number>(spin.GetValue()); });
}
template void FormWindow::AddNumber(const WString&, int&, double, double);
template void FormWindow::AddNumber(const WString&, double&, double, double);

void FormWindow::AddSwitch(const WString& label, bool& value, const WString& numberLabel, int& number,
                           int minimum, int maximum) {
    AddNumber(numberLabel, number, minimum, maximum);
    lines_.back().height = 0;
    AddSwitch(label, value);
}

void FormWindow::AddTextLine(const WString& label, WString& value, TextKind kind) {
    AddControlLine<TextObject>(
        label, &value,
        [=, &value](GObject* parent, double x, double y, double width) {
            TagList tags{tag::X(x),
                         tag::Y(y),
                         tag::Width(width),
                         tag::Height(GadgetHeight),
                         tag::Font(guiSettings.fontName, guiSettings.smallFontSize),
                         TextObject::Editable(true),
                         TextObject::PlainText(true),
                         TextObject::SelectAllOnEdit(true),
                         tag::Text(PlainTextToMarkup(kind == TextKind::File ? WithSlashes(value) : value))};
            if (kind == TextKind::Hidden) tags.Add(TextObject::PasswordCharacter(u'*'));
            return NewObject<TextObject>(parent, tags);
        },
        [kind, &value](TextObject& field) {
            value = kind == TextKind::File ? WithBackslashes(field.GetText()) : field.GetText();
        });
}

void FormWindow::AddText(const WString& label, WString& value) {
    AddTextLine(label, value, TextKind::Plain);
}

void FormWindow::AddLongText(const WString& label, WString& value) {
    AddControlLine<TextAreaObject>(
        label, &value,
        [&value](GObject* parent, double x, double y, double width) {
            return NewObject<TextAreaObject>(
                parent, {tag::X(x), tag::Y(y), tag::Width(width), tag::Height(TextLines * LineHeight - 6),
                         tag::Font(guiSettings.fontName, guiSettings.smallFontSize),
                         TextObject::Editable(true), TextObject::PlainText(true),
                         TextObject::TabMovesFocus(true), tag::Text(PlainTextToMarkup(value))});
        },
        [&value](TextAreaObject& area) { value = area.Field().GetText(); });
    lines_.back().height = TextLines;
}

void FormWindow::AddPassword(const WString& label, WString& value) {
    AddTextLine(label, value, TextKind::Hidden);
}

void FormWindow::AddFile(const WString& label, WString& value, std::function<WString()> browse) {
    AddTextLine(label, value, TextKind::File);
    lines_.back().browse = std::move(browse);
}

void FormWindow::AddChoice(const WString& label, std::vector<WString> choices, int& value) {
    AddControlLine<ComboObject>(
        label, &value,
        [choices = std::move(choices), &value](GObject* parent, double x, double y, double width) {
            auto combo = NewObject<ComboObject>(
                parent,
                {tag::X(x), tag::Y(y), tag::Width(width), tag::Height(GadgetHeight),
                 tag::Font(guiSettings.fontName, guiSettings.smallFontSize), ComboObject::Editable(false)});
            for (const WString& choice : choices) combo->AddItem(PlainTextToMarkup(choice));
            combo->SelectIndex(value);
            return combo;
        },
        [&value](ComboObject& combo) { value = std::max(0, combo.GetSelectedIndex()); });
}

void FormWindow::AddColour(const WString& label, Colour& value) {
    AddControlLine<ColourButtonObject>(
        label, &value,
        [&value](GObject* parent, double x, double y, double) {
            auto button = MakeColourButton(parent, x, y, 40);
            button->SetColour(value);
            return button;
        },
        [&value](ColourButtonObject& button) { value = button.GetColour(); });
}

void FormWindow::AddList(std::vector<WString> rows, std::vector<int>& selected, bool multiple) {
    AddControlLine<ListViewObject>(
        {}, &selected,
        [=, this, rows = std::move(rows), &selected](GObject* parent, double x, double y, double width) {
            const int mode =
                ListViewObject::LIST_KEEPSELECTED * !multiple | ListViewObject::LIST_MULTIPLE * multiple;
            auto list = NewObject<ListViewObject>(
                parent,
                {tag::X(x), tag::Y(y), tag::Width(width), tag::Height(ListLines * LineHeight - 6),
                 tag::Font(guiSettings.fontName, guiSettings.smallFontSize), ListViewObject::Mode(mode)});
            for (const WString& row : rows) list->AddItem(CaptionStyle + PlainTextToMarkup(row), -1);
            for (const int row : selected) list->SelectRow(row);
            controls_.On(list, {.doubleClicked = [this, &list = *list] {
                             list.SelectRow(list.RowIndexUnderMouse());
                             answer_ = true;
                         }});
            return list;
        },
        [&selected](ListViewObject& list) {
            selected.clear();
            for (const ListViewRow* row : list.GetSelection()) selected.push_back(list.RowIndex(row));
            std::ranges::sort(selected);
        });
    lines_.back().height = ListLines;
}

void FormWindow::AddNote(const WString& text) {
    AddControlLine<TextObject>(
        {}, nullptr,
        [text](GObject* parent, double, double y, double) { return MakeLabel(parent, Margin, y, text); },
        [](TextObject&) {});
}

// --- Opening the window and handling messages ---

bool FormWindow::Open() {
    std::vector<int> counts(std::max<size_t>(1, pages_.size()));
    for (const Line& line : lines_) counts[line.page] += line.height;
    const double top = Top + (counts.size() > 1 ? TabHeight + Margin / 2 : 0);
    const double height = top + *std::ranges::max_element(counts) * LineHeight + ButtonRow;
    const FX look = ChooseRequesterLook(nullptr);
    if (!Create(nullptr, {tag::Look(&look), tag::X((vscreen.GetScreenWidth() - width_) / 2),
                          tag::Y(std::max(0.0, (vscreen.GetScreenHeight() - height) / 2)), tag::Width(width_),
                          tag::Height(height), tag::Z(depth::Forms), tag::Text(CaptionStyle + title_),
                          tag::Alpha(guiSettings.requesterAlpha), tag::Resizable(false), CloseButton(true)}))
        return false;
    if (counts.size() > 1) {
        tabs_ = NewObject<TabCtrlObject>(
            this, {tag::X(Margin / 2), tag::Y(Top), tag::Width(width_ - Margin), tag::Height(TabHeight)});
        for (size_t i = 0; i < pages_.size(); ++i) tabs_->AddTab(static_cast<int>(i), pages_[i]);
    }
    std::vector<int> next(counts.size());
    for (Line& line : lines_) {
        MakeControlsOfLine(line, top + next[line.page] * LineHeight);
        next[line.page] += line.height;
    }
    if (tabs_) tabs_->SelectTab(0);

    const auto button = [&](double x, const WString& label) {
        return NewObject<ButtonObject>(this, {tag::X(x), tag::Y(height - ButtonHeight - 10),
                                              tag::Width(ButtonWidth), tag::Height(ButtonHeight),
                                              tag::Text(label)});
    };
    accept_ = button(width_ - 2 * ButtonWidth - Margin - 8, acceptLabel_);
    controls_.On(accept_, {.released = [this] { answer_ = true; }});
    cancel_ = button(width_ - ButtonWidth - Margin, "Cancel");
    controls_.On(cancel_, {.released = [this] { answer_ = false; }});
    controls_.SetCloseButtonHandler([this] { answer_ = false; });
    return accept_ && cancel_;
}

void FormWindow::MakeControlsOfLine(Line& line, double y) {
    constexpr double besideSwitch = 80, itsLabel = 56;
    const double x = line.height == 0       ? width_ - Margin - besideSwitch
                     : line.label.IsEmpty() ? Margin
                                            : width_ * LabelPart;
    const double width = width_ - Margin - x - (line.browse ? BrowseWidth + 4 : 0);
    line.gadget = line.make(this, x, y, width);
    if (!line.toolTip.IsEmpty()) line.gadget->SetToolTip(line.toolTip);
    if (!line.label.IsEmpty())
        line.caption =
            MakeLabel(this, line.height == 0 ? x - itsLabel : Margin, y, line.label, line.gadget.get());
    if (line.browse)
        line.browseButton = MakeTextButton(this, width_ - Margin - BrowseWidth, y, BrowseWidth, "...");
    controls_.On(line.browseButton, {.released = [this, &line] { Browse(line); }});
    if (!tabs_) return;
    for (GObject* object :
         std::initializer_list<GObject*>{line.gadget.get(), line.caption.get(), line.browseButton.get()}) {
        if (object) tabs_->AddTabControl(line.page, object);
    }
}

void FormWindow::EnableControlLine(const void* value, bool enabled) {
    const auto line = std::ranges::find(lines_, value, &Line::value);
    for (GObject* object :
         std::initializer_list<GObject*>{line->gadget.get(), line->caption.get(), line->browseButton.get()}) {
        if (object) object->SetEnabled(enabled);
    }
}

void FormWindow::RefreshControl(const WString& file) {
    const auto line = std::ranges::find(lines_, &file, &Line::value);
    static_cast<TextObject&>(*line->gadget).SetText(PlainTextToMarkup(WithSlashes(file)));
}

void FormWindow::RefreshControl(const bool& on) {
    const auto line = std::ranges::find(lines_, &on, &Line::value);
    static_cast<CheckBoxObject&>(*line->gadget).SetCheckState(on);
}

void FormWindow::StoreFormValues() {
    for (Line& line : lines_) line.store(*line.gadget);
}

bool FormWindow::Run(const std::function<bool()>& check) {
    if (!guiSettings.attended || !Open()) return false;
    const AttentionGuard attention;
    const ModalLoop loop;
    RegisterGObject(this);
    SetKeyboardFocus(this);
    const auto follow = [this] {
        if (!follow_) return;
        StoreFormValues();
        follow_();
    };
    follow();
    MoveCaretToNextField(*this, nullptr, false);
    bool accepted = false;
    while (ProgramRunning) {
        MainLoopPass();
        follow();
        if (!answer_) continue;
        accepted = *answer_;
        answer_.reset();
        if (!accepted) break;
        StoreFormValues();
        if (!check || check()) break;
        accepted = false;
    }
    RemoveKeyboardFocus(this);
    UnregisterGObject(this);
    Hide();
    return accepted;
}

ListViewObject* FormWindow::ShownList() const {
    for (const Line& line : lines_) {
        auto* list = dynamic_cast<ListViewObject*>(line.gadget.get());
        if (list && list->IsVisible()) return list;
    }
    return nullptr;
}

void FormWindow::Browse(Line& line) {
    if (const WString file = line.browse(); !file.IsEmpty())
        static_cast<TextObject&>(*line.gadget).SetText(PlainTextToMarkup(WithSlashes(file)));
}

void FormWindow::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    WindowObject::OnMess(sender, message, p1, p2, p3);
    switch (message) {
    case MSG_KEYUP:
        SetHandled(true);
        if (p1 == platform::key::Escape) answer_ = false;
        break;
    case MSG_CHARKEYDOWN:
        SetHandled(true);
        if (p1 == platform::key::Enter) answer_ = true;
        if (p1 == platform::key::Tab) MoveCaretToNextField(*this, nullptr, false);
        break;
    case MSG_TEXTCHANGED: // p1 is true if the user ended typing with Enter, p2 if he ended it with Escape
        if (p1 || p2) answer_ = p1 != 0;
        break;
    case MSG_KEYDOWN:
        SetHandled(true);
        if (ListViewObject* list = ShownList()) list->SelectRowByKey(static_cast<int>(p1));
        break;
    case MSG_CHARKEYUP: SetHandled(true); break;
    default: break;
    }
}

} // namespace ambrel
