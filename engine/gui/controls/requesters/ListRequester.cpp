#include "engine/gui/controls/requesters/ListRequester.h"

#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/LayoutReader.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/gui/graphic/ImageObject.h"
#include "platform/Clock.h"
#include "platform/desktop/Events.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr int FirstButtonId = 100;
const Colour White(255, 255, 255);

/// Id for the next additional control. Controls in different dialog windows never have the same id.
int nextGadgetId = 23456;

bool IsControl(const WString& word) {
    return word == u"checkbox" || word == u"group" || word == u"inputbox" || word == u"label";
}

/// Converts capitals to lower case, and commas and semicolons to blanks, except in quoted texts.
WString NormaliseLayout(const WString& text) {
    WString normal;
    bool quoted = false;
    for (const char16_t character : text.View()) {
        quoted ^= character == u'\'';
        if (quoted)
            normal += character;
        else if (character == u',' || character == u';')
            normal += u' ';
        else
            normal += character >= u'A' && character <= u'Z' ? char16_t(character + 32) : character;
    }
    return normal;
}

} // namespace

// --- Creating the dialog window ---

bool ListRequester::Requester(GObject* owner, const WString& prompt, int defaultButton,
                              const WString& buttons, const WString& title,
                              const ListRequesterOptions& options) {
    owner_ = owner;
    options_ = options;
    default_ = defaultButton;
    labels_ = SplitButtonLabels(buttons);
    if (!OpenWindow(title)) return false;
    controls_.SetCloseButtonHandler([this] {
        if (options_.closesAfterAnswer) CloseLater();
    });
    CreateControlsFromLayout();
    if (options_.showList) AddList();
    AddButtons();
    for (const RequesterPicture& picture : options_.common.pictures) {
        if (picture.bank) pictures_.push_back(NewObject<ImageObject>(this, PictureTags(picture)));
    }
    AddTexts(prompt);
    active_ = true;
    return true;
}

bool ListRequester::OpenWindow(const WString& title) {
    const RequesterOptions& common = options_.common;
    const FX look = ChooseRequesterLook(common.look);
    return Create(nullptr,
                  {tag::X(common.x.value_or((vscreen.GetScreenWidth() - common.width) / 2)),
                   tag::Y(common.y.value_or((vscreen.GetScreenHeight() - common.height) / 2)),
                   tag::Width(common.width), tag::Height(common.height),
                   tag::Text(title.IsEmpty() ? title : CaptionStyle + title),
                   tag::DragBar(options_.draggable), tag::Z(depth::Requesters), tag::Look(&look),
                   tag::Boxed(common.plain), tag::Alpha(common.alpha.value_or(guiSettings.requesterAlpha)),
                   CloseButton(true), tag::Resizable(false), tag::Hidden(true)});
}

GuiPtr<TextObject> ListRequester::MakeText(const Rect& place, const WString& text) {
    return NewObject<TextObject>(this,
                                 {tag::X(place.x), tag::Y(place.y), tag::Width(place.width),
                                  tag::Height(place.height), tag::ForeColour(White), tag::Text(text),
                                  tag::Font(guiSettings.fontName, guiSettings.fontSize), tag::Dead(true)});
}

void ListRequester::AddTexts(const WString& prompt) {
    prompt_ = NewObject<TextObject>(this, {tag::X(15), tag::Y(36), tag::ForeColour(White), tag::Dead(true),
                                           tag::Text(prompt.IsEmpty() ? prompt : CaptionStyle + prompt),
                                           tag::Font(guiSettings.fontName, guiSettings.fontSize)});
    if (!options_.common.help.IsEmpty()) {
        help_ = SplitAtVerticalBars(options_.common.help);
        helpText_ = MakeText(options_.common.helpPlace, help_.front());
    }
    help_.resize(labels_.size());
    if (options_.rowHelpPlace) rowHelpText_ = MakeText(*options_.rowHelpPlace, {});
}

void ListRequester::AddList() {
    const Rect& place = options_.listPlace;
    list_ = NewObject<ListViewObject>(this, {tag::X(place.x), tag::Y(place.y), tag::Width(place.width),
                                             tag::Height(place.height), tag::ForeColour(White),
                                             ListViewObject::Mode(ListViewObject::LIST_KEEPSELECTED)});
    if (!list_) return;
    list_->SetViewMode(ListViewObject::View::Flow);
    const auto selected = [this] {
        EnableButtonsForSelection();
        Answer(AnswerRow, options_.closesAfterListPress);
    };
    controls_.On(list_, {.pressed = selected, .doubleClicked = [this] { Answer(0, false); }});
}

void ListRequester::AddButtons() {
    const int count = static_cast<int>(labels_.size());
    if (count == 0) return;
    const int x = options_.buttonsX.value_or(10);
    const int y = options_.buttonsY.value_or(static_cast<int>(GetHeight()) - options_.buttonHeight - 8);
    const int room = options_.buttonsWidth.value_or(static_cast<int>(GetWidth()) - 20);
    int width = options_.buttonWidth;
    int gap;
    if (width > 0) {
        gap = (room - count * width) / count;
    } else {
        gap = static_cast<int>(room / (count + (count + 2) * 2 / 3.0));
        width = (room - gap * count) / count;
    }
    for (int i = 0; i < count; ++i) {
        TagList tags{tag::X(x + i * (width + gap) + gap / 2),
                     tag::Y(y),
                     tag::Width(width),
                     tag::Height(options_.buttonHeight),
                     tag::Id(FirstButtonId + i),
                     tag::Text(labels_[i].text)};
        const auto own = options_.common.buttonTags.find(i);
        if (own != options_.common.buttonTags.end()) tags.Add(tag::Include(own->second));
        buttons_.push_back(NewObject<ButtonObject>(this, tags));
        controls_.On(buttons_.back(), {.released = [this, i] { Answer(i, options_.closesAfterAnswer); }});
    }
    EnableButtonsForSelection();
}

// --- Reading the layout of additional controls ---

void ListRequester::CreateControlsFromLayout() {
    LayoutReader reader(NormaliseLayout(options_.layout));
    WString word = reader.ReadWord();
    while (IsControl(word)) {
        GuiPtr<> gadget = CreateControl(word, reader);
        if (!gadget) return;
        const bool hasToolTip = word == u"checkbox" || word == u"inputbox";
        for (word = reader.ReadWord(); !word.IsEmpty() && !IsControl(word); word = reader.ReadWord()) {
            if (hasToolTip && word == u"tooltip") gadget->SetToolTip(reader.ReadText());
        }
        gadgets_.push_back(std::move(gadget));
    }
}

/// Creates an additional control, e.g. a check box if `keyword` is "checkbox". Returns null if the layout
/// does not state its position and size, or the state of a check box.
GuiPtr<> ListRequester::CreateControl(const WString& keyword, LayoutReader& reader) {
    int x, y, z, width, height, checked = 0;
    for (int* number : {&x, &y, &z, &width, &height}) {
        if (!reader.ReadNumber(*number)) return nullptr;
    }
    if (keyword == u"checkbox" && !reader.ReadNumber(checked)) return nullptr;
    TagList tags{tag::X(x),
                 tag::Y(y),
                 tag::Width(width),
                 tag::Height(height),
                 tag::Z(z),
                 tag::Text(reader.ReadText()),
                 tag::Id(nextGadgetId++)};
    if (keyword == u"checkbox")
        return NewObject<CheckBoxObject>(
            this, tags.Add(SmallCheckBoxTags()).Add(CheckBoxObject::CheckState(checked)));
    if (keyword == u"group")
        return NewObject<FrameObject>(this, tags.Add(FrameObject::FrameType(FRM_3DSUNK)));
    if (keyword == u"inputbox") return NewObject<TextObject>(this, tags.Add(TextObject::Editable(true)));
    return NewObject<TextObject>(this, tags);
}

// --- Rows of the list ---

void ListRequester::AddRow(const WString& text, const WString& help) {
    if (list_ && list_->AddItem(text)) rowHelp_.push_back(help);
}

void ListRequester::AddRow(GuiPtr<> object, const WString& help) {
    if (list_ && list_->AddItem(std::move(object))) rowHelp_.push_back(help);
}

// --- While the dialog window is open ---

void ListRequester::Show() {
    WindowObject::Show();
    openedAt_ = platform::Clock::Current().CurrentMilliseconds();
    SetKeyboardFocus(this);
    AddMessageListener(this, MSG_MOUSEMOVE);
    if (options_.captures) RegisterGObject(this);
}

void ListRequester::Hide() {
    const bool shown = IsVisible();
    WindowObject::Hide();
    if (!shown) return;
    RemoveKeyboardFocus(this);
    RemoveMessageListener(this, MSG_MOUSEMOVE);
    UnregisterGObject(this);
}

void ListRequester::UpdateToolTipText() {
    const auto show = [](const GuiPtr<TextObject>& text, const WString& help) {
        if (text) text->SetTextString(help);
    };
    const auto over =
        std::ranges::find_if(buttons_, [](const auto& button) { return GOver == button.get(); });
    const int row = list_ ? list_->RowIndexUnderMouse() : -1;
    const bool isRow = over == buttons_.end() && row >= 0 && row < static_cast<int>(rowHelp_.size());
    WString help = over != buttons_.end() ? help_[over - buttons_.begin()] : WString();
    if (isRow && !rowHelpText_) help = rowHelp_[row];
    show(helpText_, help);
    show(rowHelpText_, isRow ? rowHelp_[row] : WString());
}

void ListRequester::EnableButtonsForSelection() {
    for (const int index : options_.rowButtons) {
        if (ButtonObject* button = GetButton(index)) button->SetEnabled(SelectedRowIndex() >= 0);
    }
}

void ListRequester::Answer(int answer, bool closes, MessParam p3) {
    if (closes) CloseLater();
    SendGUIMessage(owner_.Get(), this, MSG_CUSTOM1, answer, SelectedRowIndex(), p3);
    if (options_.answered) options_.answered(answer);
}

void ListRequester::CloseLater() {
    closing_ = true;
    PostGUIMessage(this, this, MSG_CUSTOM5);
}

void ListRequester::Close() {
    // True if the dialog window closes itself. If its owner has already hidden it, `closed` is not called.
    const bool isNews = IsVisible();
    active_ = false;
    Hide();
    SendGUIMessage(owner_.Get(), this, MSG_CUSTOM5);
    if (isNews && options_.closed) options_.closed();
}

void ListRequester::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    if (!active_) return;
    WindowObject::OnMess(sender, message, p1, p2, p3);
    if (std::ranges::any_of(gadgets_,
                            [sender](const auto& gadget) { return sender && gadget.get() == sender; })) {
        SendGUIMessage(owner_.Get(), sender, message, p1, p2, p3);
        return;
    }
    switch (message) {
    case MSG_MOUSEMOVE: UpdateToolTipText(); break;
    case MSG_KEYDOWN:
        SetHandled(true);
        if (list_) list_->SelectRowByKey(static_cast<int>(p1));
        break;
    case MSG_CHARKEYUP: SetHandled(true); break;
    case MSG_KEYUP:
        SetHandled(true);
        if (p1 == platform::key::Escape) Answer(AnswerEscape, options_.closesAfterAnswer, p3);
        break;
    case MSG_CHARKEYDOWN:
        SetHandled(true);
        if (IsAnswerToBox(static_cast<char16_t>(p1), p2, openedAt_)) Character(static_cast<char16_t>(p1), p3);
        break;
    case MSG_CUSTOM5:
        if (closing_) Close();
        break;
    default: break;
    }
}

void ListRequester::Character(char16_t character, MessParam p3) {
    if (character == platform::key::Enter) Answer(default_, options_.closesAfterAnswer, p3);
    for (size_t i = 0; i < labels_.size(); ++i) {
        const bool enabled = buttons_[i]->GetState() != STATE_DISABLED;
        if (enabled && labels_[i].key && labels_[i].key == character)
            Answer(static_cast<int>(i), options_.closesAfterAnswer, p3);
    }
}

} // namespace ambrel
