#include "engine/gui/controls/ScrollBarObject.h"

#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"

namespace ambrel {

ScrollBarObject::ScrollBarObject() : repeat_(*this, 25, 14) {
    SetFlags(FLAG_OWNTEXTONLY);
}

ScrollBarObject::~ScrollBarObject() {
    Uninitialise();
}

bool ScrollBarObject::Create(GObject* parent, const TagList& tags) {
    range_ = {};
    PreparePressableControl(parent, AddAlwaysRedrawTag(tags), style::ScrollBar, ObjectType::ScrollBar);
    if (!IsAlwaysRedrawn() && !MakeControlSurface(*this)) return false;

    const bool horizontal = TestFlags(FLAG_HORIZONTAL);
    const Parts parts = Layout();
    const auto place = [](const Rect& area) {
        return TagList{tag::X(area.x), tag::Y(area.y), tag::Width(area.width), tag::Height(area.height)};
    };
    const auto makeArrow = [&](const Rect& area, ButtonObject::Kind kind, int direction) {
        auto arrow = NewObject<ButtonObject>(
            this, place(area).Add({tag::Compact(true), ButtonObject::KindOf(kind), OwnSurface}));
        controls_.On(arrow, {.pressed = [this, direction] { ScrollOneStep(direction); },
                             .released = [this] { repeat_.Stop(); }});
        return arrow;
    };
    first_ = makeArrow(parts.first, horizontal ? ButtonObject::ArrowLeft : ButtonObject::ArrowUp, -1);
    second_ = makeArrow(parts.second, horizontal ? ButtonObject::ArrowRight : ButtonObject::ArrowDown, 1);
    if (parts.track.width > 0 && parts.track.height > 0) {
        slider_ = NewObject<SliderObject>(
            this, place(parts.track)
                      .Add(range_)
                      .Add({tag::Id(GetId()), horizontal ? tag::Horizontal(true) : tag::Vertical(true)}));
        controls_.On(slider_, {.changing = [this] { Tell(); }, .changed = [this] { Tell(); }});
    }
    return FinishCreation();
}

void ScrollBarObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    if (item.id >= Minimum.id && item.id <= Value.id) range_.Add(item);
    if (item.id == Step.id) step_ = Step.Of(item);
}

ScrollBarObject::Parts ScrollBarObject::Layout() const {
    const double width = GetWidth(), height = GetHeight();
    if (TestFlags(FLAG_HORIZONTAL))
        return {{0, 0, height, height},
                {height, 0, width - 2 * height, height},
                {width - height, 0, height, height}};
    return {{0, 0, width, width}, {0, width, width, height - 2 * width}, {0, height - width, width, width}};
}

void ScrollBarObject::Resize(const Rect& placement) {
    WindowBaseObject::Resize(placement);
    const Parts parts = Layout();
    if (first_) first_->Resize(parts.first);
    if (second_) second_->Resize(parts.second);
    if (slider_) slider_->Resize(parts.track);
}

void ScrollBarObject::ScrollOneStep(int direction) {
    if (!slider_) return;
    slider_->SetValue(slider_->GetValue() + direction * step_);
    repeat_.Start();
    Tell();
}

void ScrollBarObject::Tell() {
    SendGUIMessage(GetParent(), this, MSG_SLIDERMOVING);
}

void ScrollBarObject::TimerProc() {
    repeat_.Tick({first_.get(), second_.get()});
}

std::vector<GObject*> ScrollBarObject::GetControlParts() const {
    return {first_.get(), second_.get(), slider_.get()};
}

} // namespace ambrel
