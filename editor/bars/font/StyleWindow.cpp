#include "editor/bars/font/StyleWindow.h"

#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/controls/requesters/RequesterParts.h"

namespace ambrel {

bool StyleWindow::Init(const StyleWindowRow& row, double z, Listener listener) {
    row_ = row;
    listener_ = std::move(listener);
    const FX look = ChooseRequesterLook(nullptr);
    if (!Create(nullptr, {tag::Look(&look), tag::X(row.place.x), tag::Y(row.place.y),
                          tag::Width(row.place.width), tag::Height(row.place.height), tag::Z(z),
                          tag::Text(row.title), tag::Hidden(true), tag::Resizable(false), CloseButton(true)}))
        return false;
    AddMessageListener(this, MSG_MBUTTON1DOWN);
    controls_.SetCloseButtonHandler([this] { Close(); });
    constexpr double line = 34, labelWidth = 14, spinWidth = 46, gap = 10;
    double x = gap;
    for (const StyleNumber& number : row.numbers) {
        const double labelX = x;
        if (*number.label) x += labelWidth;
        spins_.push_back(MakeSpin(this, {.x = x,
                                         .y = line,
                                         .width = spinWidth,
                                         .minimum = number.minimum,
                                         .maximum = number.maximum,
                                         .toolTip = number.toolTip,
                                         .hasMenu = false}));
        if (!spins_.back()) return false;
        if (*number.label)
            labels_.push_back(MakeLabel(this, labelX, line, number.label, spins_.back().get()));
        controls_.On(spins_.back(), {.changed = [this, attribute = number.attribute] { Tell(attribute); }});
        x += spinWidth + gap;
    }
    if (row.colour.attribute) {
        colour_ = MakeColourButton(this, x, line, 45, "Color");
        if (!colour_) return false;
        const auto tell = [this] { Tell(row_.colour.attribute); };
        controls_.On(colour_, {.changing = tell, .changed = tell});
    }
    static const TextStyle plain;
    for (size_t i = 0; i < spins_.size(); ++i) spins_[i]->ShowUnlimitedValue(row.numbers[i].get(plain));
    if (colour_) colour_->SetColour(row.colour.start);
    return true;
}

void StyleWindow::Open() {
    open_ = true;
    if (!IsVisible()) Show();
    MoveWindowToFront();
}

void StyleWindow::Close() {
    open_ = false;
    Hide();
}

void StyleWindow::ShowValues(const TextStyle& style) {
    if (row_.on && !(style.*row_.on)) return;
    for (size_t i = 0; i < spins_.size(); ++i) {
        const StyleNumber& number = row_.numbers[i];
        if (number.attribute == GI_OUTLINE_WIDTH)
            spins_[i]->SetRange(number.minimum, LargestOutlineWidth(style.font->Size()), 1);
        spins_[i]->ShowUnlimitedValue(number.get(style));
    }
    if (colour_) colour_->SetColour(style.*row_.colour.colour);
}

void StyleWindow::CopySettingsTo(TextStyle& style) const {
    for (size_t i = 0; i < spins_.size(); ++i)
        row_.numbers[i].set(style, static_cast<int>(spins_[i]->GetValue()));
    if (colour_) style.*row_.colour.colour = colour_->GetColour();
}

void StyleWindow::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    WindowObject::OnMess(sender, message, p1, p2, p3);
    if (message == MSG_MBUTTON1DOWN && GOver && (GOver == this || GOver->IsDescendantOf(this)))
        MoveWindowToFront();
}

} // namespace ambrel
