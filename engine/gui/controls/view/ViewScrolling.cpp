#include "engine/gui/base/Depths.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/gui/controls/view/ViewObject.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

constexpr int HorizontalId = 1001, VerticalId = 1002;
constexpr int Thickness = 16;
constexpr int Step = 10;

struct ScrollRange {
    double minimum;
    double maximum;
    double page;
};

/// Calculates the range of a scroll bar. It ends one page after the largest offset, because the value of a
/// scroll bar is the start of the visible page.
ScrollRange RangeOf(double stage, double view, double zoom, double least, double greatest) {
    const double shown = zoom * stage;
    if (zoom > 1) {
        greatest = std::max(greatest, shown - view);
        const double page = std::fabs(greatest - least) / zoom;
        return {least, greatest + page, page};
    }
    least = std::min(least, (shown - view) / 2);
    greatest = std::max(greatest, shown - view);
    const double room = greatest - least;
    const double page = room * std::min(view, shown) / (room + std::max(view, shown));
    return {least, greatest + page, page};
}

void ShowRange(ScrollBarObject& bar, const ScrollRange& range, double offset) {
    bar.Show();
    SliderObject* slider = bar.GetSlider();
    if (!slider) return;
    slider->SetRange(range.minimum, range.maximum, range.page);
    slider->SetValue(offset);
}

} // namespace

void ViewObject::MakeScrollers() {
    FX look(style::ScrollBar);
    AddWindowShadow(look);
    const auto make = [&](int id, bool vertical) {
        return NewObject<ScrollBarObject>(
            this, {tag::X(0), tag::Y(0), tag::Width(vertical ? Thickness : 200),
                   tag::Height(vertical ? 200 : Thickness), tag::Z(depth::ViewScrollers),
                   tag::Vertical(vertical), tag::Id(id), tag::UnmappedPosition(true), tag::UnmappedSize(true),
                   tag::HitThroughView(true), tag::Look(&look), tag::Alpha(guiSettings.scrollBarAlpha),
                   OwnSurface, ScrollBarObject::Step(Step), ScrollBarObject::Minimum(0),
                   ScrollBarObject::Maximum(1), tag::Hidden(true)});
    };
    horizontal_ = make(HorizontalId, false);
    controls_.On(horizontal_, {.changing = [this] { ApplyScrollBar(*horizontal_, offset_.x); }});
    vertical_ = make(VerticalId, true);
    controls_.On(vertical_, {.changing = [this] { ApplyScrollBar(*vertical_, offset_.y); }});
}

void ViewObject::PlaceScrollers() {
    if (!horizontal_ || !vertical_) return;
    constexpr int margin = 2 * Thickness;
    horizontal_->Resize({Thickness, GetHeight() - margin, GetWidth() - 70, Thickness});
    vertical_->Resize({GetWidth() - margin, topMargin_ + 20.0, Thickness, GetHeight() - topMargin_ - 60});
}

void ViewObject::SetShowScrollers(bool show) {
    showScrollers_ = show;
    if (show && !horizontal_) {
        MakeScrollers();
        PlaceScrollers();
    }
    if (!show && horizontal_) {
        horizontal_->Hide();
        vertical_->Hide();
    }
    SyncScrollers();
    Invalidate();
}

void ViewObject::SetScrollRange(double left, double top, double right, double bottom) {
    left_ = left;
    top_ = top;
    right_ = right;
    bottom_ = bottom;
}

void ViewObject::SetTopMargin(int pixels) {
    topMargin_ = pixels;
    PlaceScrollers();
    SyncScrollers();
}

Rect ViewObject::GetUncoveredArea() const {
    const double right = vertical_ && vertical_->IsVisible() ? vertical_->GetX() : GetWidth();
    const double bottom = horizontal_ && horizontal_->IsVisible() ? horizontal_->GetY() : GetHeight();
    return {0, double(topMargin_), right, bottom - topMargin_};
}

void ViewObject::SyncScrollers() {
    if (!showScrollers_ || !horizontal_ || !vertical_) return;
    const double stageWidth = vscreen.canvasWidth, stageHeight = vscreen.canvasHeight;
    // The canvas can be moved to the right edge of the view, so that the author reaches actors to its left.
    const double left = std::min(
        {left_, offset_.x, (stageWidth - GetWidth()) / zoom_.x, zoom_.x * stageWidth - GetWidth(), 0.0});
    const double top =
        std::min({top_, offset_.y, -(std::fabs(stageHeight - GetHeight()) / zoom_.y + topMargin_)});
    ShowRange(*horizontal_, RangeOf(stageWidth, GetWidth(), zoom_.x, left, std::max(right_, offset_.x)),
              offset_.x);
    ShowRange(*vertical_, RangeOf(stageHeight, GetHeight(), zoom_.y, top, std::max(bottom_, offset_.y)),
              offset_.y);
}

/// Scrolls the view after the user has moved a scroll bar. Does not update the scroll bar, because its slider
/// must stay under the mouse.
void ViewObject::ApplyScrollBar(const ScrollBarObject& bar, double& offset) {
    CancelMarquee();
    offset = RoundCoordinate(bar.GetSlider()->GetValue());
    ApplyScrollAndZoom();
    NotifyZoomed();
}

} // namespace ambrel
