#include "engine/gui/controls/TextAreaObject.h"

#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/graphic/CursorObject.h"
#include "engine/host/ScopedValue.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr double Rim = 2, Margin = 4, BarSize = 16;

/// Options of the text area that are passed to the text object inside.
constexpr int TextOptions[] = {tag::Font.id,
                               tag::ForeColour.id,
                               tag::BackColour.id,
                               TextObject::Editable.id,
                               TextObject::PlainText.id,
                               TextObject::TabMovesFocus.id,
                               TextObject::MaxCharacters.id};

} // namespace

TextAreaObject::~TextAreaObject() {
    Uninitialise();
}

bool TextAreaObject::Create(GObject* parent, const TagList& tags) {
    textTags_ = {};
    if (!FrameObject::Create(parent, TagList{FrameType(FRM_RECESSED | FRM_FILLED)}.Add(tags))) return false;
    down_ = NewObject<ScrollBarObject>(
        this, {tag::Width(BarSize), tag::Height(GetHeight()), tag::Topmost(true), tag::Hidden(true)});
    along_ = NewObject<ScrollBarObject>(this, {tag::Width(GetWidth()), tag::Height(BarSize),
                                               tag::Horizontal(true), tag::Topmost(true), tag::Hidden(true)});
    textTags_.Add({tag::X(Margin), tag::Y(Margin), tag::Width(GetWidth() - 2 * Margin),
                   tag::Height(GetHeight() - 2 * Margin), tag::Text(GetText()), tag::Boxed(true),
                   tag::BackColour(FindFX(STATE_NORMAL)->GetBackColour()), TextObject::Multiline(true)});
    // Remove the text from this object. Otherwise, it would be displayed as caption of the frame.
    ClearText();
    text_ = NewObject<TextObject>(this, textTags_);
    if (!text_ || !down_ || !along_) return false;
    controls_.On(down_,
                 {.changing = [this] { ScrollTextByBar(COORD_UNSET, -down_->GetSlider()->GetValue()); }});
    controls_.On(along_,
                 {.changing = [this] { ScrollTextByBar(-along_->GetSlider()->GetValue(), COORD_UNSET); }});
    LayoutTextAndScrollBars();
    return true;
}

void TextAreaObject::ParseTag(const TagItem& item) {
    FrameObject::ParseTag(item);
    if (std::ranges::find(TextOptions, item.id) != std::end(TextOptions)) textTags_.Add(item);
}

void TextAreaObject::SetText(const WString& markup) {
    if (!text_) return;
    text_->SetText(markup);
    LayoutTextAndScrollBars();
}

void TextAreaObject::Resize(const Rect& placement) {
    FrameObject::Resize(placement);
    if (text_) LayoutTextAndScrollBars();
}

/// Shows the scroll bars that are necessary. A scroll bar reduces the space for the text. Therefore, one
/// scroll bar can make the other one necessary.
void TextAreaObject::LayoutTextAndScrollBars() {
    const double width = GetWidth() - 2 * Rim, height = GetHeight() - 2 * Rim;
    const double space = 2 * (Margin - Rim);
    const auto lacks = [&](double content, double room, bool bar) {
        return content > room - space - (bar ? BarSize : 0);
    };
    bool down = lacks(text_->ContentHeight(), height, false);
    const bool along = lacks(text_->ContentWidth(), width, down);
    down = lacks(text_->ContentHeight(), height, along);

    const double textWidth = width - (down ? BarSize : 0), textHeight = height - (along ? BarSize : 0);
    text_->Resize({Margin, Margin, COORD_UNSET, textWidth - space, textHeight - space, COORD_UNSET});
    down_->Resize({Rim + textWidth, Rim, COORD_UNSET, BarSize, textHeight, COORD_UNSET});
    along_->Resize({Rim, Rim + textHeight, COORD_UNSET, textWidth, BarSize, COORD_UNSET});
    for (const auto& [bar, needed] : {std::pair{down_.get(), down}, std::pair{along_.get(), along}}) {
        if (needed == bar->IsVisible()) continue;
        bar->SetVisible(needed);
        Invalidate();
    }
    // Do not scroll beyond the end of the text, e.g. after it was replaced by a shorter one. The caret needs
    // some space behind the longest line.
    const double left = text_->GetWidth() - text_->ContentWidth() - CursorObject::LeastSize;
    const double top = text_->GetHeight() - text_->ContentHeight();
    text_->ScrollToPos(std::max(text_->ScrollX(), left), std::max(text_->ScrollY(), top));
    UpdateScrollBars();
}

void TextAreaObject::UpdateScrollBars() {
    if (scrolledByBar_) return; // Do not move the slider while the user is dragging it.
    const auto show = [](ScrollBarObject& bar, double content, double page, double place) {
        constexpr double line = 16;
        bar.SetScrollStep(line);
        if (!bar.GetSlider()) return;
        bar.GetSlider()->SetRange(0, std::max(content, page), page);
        bar.GetSlider()->SetValue(place);
    };
    show(*down_, text_->ContentHeight(), text_->GetHeight(), -text_->ScrollY());
    show(*along_, text_->ContentWidth(), text_->GetWidth(), -text_->ScrollX());
}

void TextAreaObject::ScrollTextByBar(double x, double y) {
    const ScopedValue byBar(scrolledByBar_, true);
    text_->ScrollToPos(x, y);
}

void TextAreaObject::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    if (!text_ || sender != text_.get()) return;
    if (message == MSG_TEXTSCROLL) UpdateScrollBars();
    if (message == MSG_TEXTCHANGING) LayoutTextAndScrollBars();
    SendGUIMessage(GetParent(), this, message, p1, p2, p3);
}

} // namespace ambrel
