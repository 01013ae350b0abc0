#include "engine/gui/controls/SliderObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/view/CanvasObject.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Distance of the thumb from the ends of the track, in pixels.
constexpr int Margin = 3;
constexpr int SmallestThumb = 10;
const Colour TrackColour(28, 48, 85);

} // namespace

SliderObject::SliderObject() {
    SetFlags(FLAG_OWNTEXTONLY);
}

SliderObject::~SliderObject() {
    Uninitialise();
}

bool SliderObject::Create(GObject* parent, const TagList& tags) {
    PreparePressableControl(parent, AddAlwaysRedrawTag(tags), style::Slider, ObjectType::Slider);
    if (!IsAlwaysRedrawn() && !MakeControlSurface(*this)) return false;
    if (ruler_) {
        ChangeFXFlags(true, LOOK_SRCKEY);
        canvas_ = NewObject<CanvasObject>(this, {tag::X(0), tag::Y(0), tag::Width(GetWidth()),
                                                 tag::Height(GetHeight()), tag::UseSourceKey(true),
                                                 tag::Z(depth::Ruler), tag::Dead(true)});
        DrawRuler();
    } else {
        SetStandardPictures(*this, ObjectType::Button);
        if (track_) {
            StyleImage picture;
            picture.kind = StyleImage::Picture;
            picture.bitmap = track_;
            SetStateImages(STATE_NORMAL, nullptr);
            FindStateImages(STATE_NORMAL)->images = {picture};
        }
        FX& look = *FindFX(STATE_NORMAL);
        look.SetBackColour(TrackColour);
        look.SetBank(guiSettings.sliderBank, 0, 0);
    }
    StoreValueRange(minimum_, maximum_, page_);
    MakeThumb();
    if (!FinishCreation()) return false;
    SetValue(value_);
    return true;
}

void SliderObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    switch (item.id) {
    case Minimum.id: minimum_ = Minimum.Of(item); break;
    case Maximum.id: maximum_ = Maximum.Of(item); break;
    case Page.id: page_ = Page.Of(item); break;
    case Value.id: value_ = Value.Of(item); break;
    case Track.id: track_ = Track.Of(item); break;
    case Thumb.id: thumb_ = Thumb.Of(item); break;
    case Ruler.id: ruler_ = Ruler.Of(item); break;
    default: break;
    }
}

/// Creates the thumb, unless the caller has chosen an object as thumb. The slider receives all mouse messages
/// of the thumb.
void SliderObject::MakeThumb() {
    if (GObject* thumb = thumb_.Get()) {
        thumb->SetParent(this);
        thumb->SetMessageReceiver(this);
        Rect place(0, Margin, depth::Topmost, COORD_UNSET, thumbSize_, COORD_UNSET);
        if (IsHorizontal())
            place = Rect(Margin, COORD_UNSET, depth::Topmost, thumbSize_, COORD_UNSET, COORD_UNSET);
        thumb->Resize(place);
        return;
    }
    const int across = ruler_ ? 0 : 2;
    const AlignTo thickness{IsHorizontal() ? align::Height : align::Width, this};
    TagList tags{tag::Z(depth::Topmost), tag::Delegate(this),   tag::Id(GetId()),
                 tag::Compact(true),     tag::Align(thickness), OwnSurface};
    if (IsHorizontal())
        tags.Add({tag::X(Margin), tag::Y(across), tag::Width(thumbSize_), tag::Height(-2 * across)});
    else
        tags.Add({tag::X(across), tag::Y(Margin), tag::Width(-2 * across), tag::Height(thumbSize_)});
    ownThumb_ = NewObject<ButtonObject>(this, tags);
    thumb_ = ownThumb_.get();
}

double SliderObject::TrackLength() const {
    return std::max(0.0, (IsHorizontal() ? GetWidth() : GetHeight()) - 2 * Margin);
}

double SliderObject::ThumbStart() const {
    return thumb_ ? PositionAlongTrack({thumb_->GetX(), thumb_->GetY(), 0}) : Margin;
}

double SliderObject::ThumbLength() const {
    return thumb_ ? PositionAlongTrack({thumb_->GetWidth(), thumb_->GetHeight(), 0}) : 0;
}

double SliderObject::Span() const {
    return std::fabs(maximum_ - minimum_);
}

double SliderObject::Clamped(double value) const {
    if (value < minimum_ && !NearlyEqual(value, minimum_)) return minimum_;
    if (value > maximum_ && !NearlyEqual(value, maximum_)) return maximum_;
    return value;
}

void SliderObject::StoreValueRange(double minimum, double maximum, double page) {
    const double extent = std::fabs(maximum - minimum);
    if (ruler_ || (page < 0 && !NearlyEqual(page, 0))) page = 1;
    page_ = std::min(page, extent);
    minimum_ = minimum;
    maximum_ = ruler_ ? maximum : maximum - page_;

    const int track = static_cast<int>(TrackLength());
    const int wanted = static_cast<int>(TrackLength() * page_ / std::max(extent, 1.0));
    thumbSize_ = std::min(std::max(wanted, SmallestThumb), track);
    if (ruler_) thumbSize_ = SmallestThumb;
}

void SliderObject::SetRange(double minimum, double maximum, double page) {
    StoreValueRange(minimum, maximum, page);
    const int length =
        NearlyEqual(maximum_, minimum_) && !ruler_ ? static_cast<int>(TrackLength()) : thumbSize_;
    if (thumb_) {
        Rect size;
        (IsHorizontal() ? size.width : size.height) = length;
        thumb_->Resize(size);
    }
    DrawRuler();
    SetValue(value_);
}

void SliderObject::SetValue(double value) {
    value_ = Clamped(value);
    const double span = Span();
    const double share = NearlyEqual(span, 0) ? 0 : std::fabs(value_ - minimum_) / span;
    MoveThumb(std::max(std::trunc(share * ThumbTravelDistance()) + Margin, static_cast<double>(Margin)));
}

void SliderObject::MoveThumb(double start) {
    if (!thumb_) return;
    if (IsHorizontal())
        thumb_->SetPosition(start, COORD_UNSET);
    else
        thumb_->SetPosition(COORD_UNSET, start);
}

double SliderObject::ValueAtThumbStart(double start) const {
    const double travel = ThumbTravelDistance();
    return travel > 0 ? (start - Margin) / travel * Span() + minimum_ : minimum_;
}

void SliderObject::Tell(int message, MessParam p2) {
    SendGUIMessage(GetParent(), this, message, static_cast<MessParam>(value_), p2);
}

void SliderObject::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    // True if the mouse has entered or left the slider. The thumb ignores this while it is dragged, so that
    // it stays highlighted.
    const bool hovers = message == MSG_MOUSEENTER || message == MSG_MOUSEEXIT;
    if (thumb_ && !(hovers && IsDragging())) thumb_->OnMess(sender, message, p1, p2, p3);

    switch (message) {
    case MSG_MBUTTON1DOWN: Press(p2); break;
    case MSG_MOUSEMOVE: Drag(p2); break;
    case MSG_INTELLIWHEEL: HandleMouseWheel(p2); break;
    case MSG_SELECTED:
        SetValue(value_);
        SendGUIMessage(this, this, MSG_SLIDERMOVED, static_cast<MessParam>(value_));
        break;
    case MSG_UPDATEOBJECT: DrawRuler(); break;
    default: break;
    }
}

void SliderObject::Press(MessParam p2) {
    if (IsDragging() || !thumb_) return;
    const double at = PositionAlongTrack(GlobalToLocal(mouse.x, mouse.y));
    const bool onThumb = at >= ThumbStart() && at < ThumbStart() + ThumbLength();
    if (!onThumb && !IsMouseOver()) return;
    const double clicked = ValueAtThumbStart(at - ThumbLength() / 2);
    const bool turnsPage = !ruler_ && !NearlyEqual(page_, 0);
    if (!onThumb && turnsPage) {
        SetValue(clicked > value_ ? value_ + page_ : value_ - page_);
        Tell(MSG_SLIDERMOVED, p2);
        return;
    }
    if (!onThumb) SetValue(clicked);
    grab_ = at - ThumbStart();
    drag_.Begin(*this);
    const GuiRef<> self = this;
    Tell(MSG_PRESSED, p2);
    if (self && !onThumb && !ruler_) Tell(MSG_SLIDERMOVING, p2);
}

void SliderObject::Drag(MessParam p2) {
    if (!IsDragging()) return;
    const double wanted = PositionAlongTrack(GlobalToLocal(mouse.x, mouse.y)) - grab_;
    const double start = std::max<double>(Margin, std::min(wanted, Margin + ThumbTravelDistance()));
    if (RoundCoordinate(start) == RoundCoordinate(ThumbStart())) return;
    MoveThumb(start);
    value_ = Clamped(ValueAtThumbStart(ThumbStart()));
    Tell(MSG_SLIDERMOVING, p2);
}

void SliderObject::EndDrag() {
    const GuiRef<> self = this;
    const auto y = static_cast<MessParam>(mouse.y);
    Tell(MSG_RELEASED, y);
    if (self) Tell(MSG_SLIDERMOVED, y);
}

void SliderObject::HandleMouseWheel(MessParam p2) {
    const double step = (maximum_ - minimum_) * 0.1;
    SetValue(WheelDelta > 0 ? value_ - step : value_ + step);
    Tell(MSG_SLIDERMOVED, p2);
}

std::vector<GObject*> SliderObject::GetControlParts() const {
    return {thumb_.Get()};
}

void SliderObject::Resize(const Rect& placement) {
    WindowBaseObject::Resize(placement);
    if (!thumb_) return; // the object is still being created
    if (canvas_) canvas_->Resize({COORD_UNSET, COORD_UNSET, GetWidth(), GetHeight()});
    SetRange(minimum_, ruler_ ? maximum_ : maximum_ + page_, page_);
}

void SliderObject::RefreshContent() {
    DrawRuler();
    SetValue(value_);
}

/// Draws two lines in the middle with marks above and below. The first and the last mark are longer.
void SliderObject::DrawRuler() {
    Bitmap* bitmap = canvas_ ? canvas_->GetBitmap() : nullptr;
    if (!bitmap) return;
    constexpr int firstMark = 8, closest = 6;
    const FX& look = *FindFX(STATE_NORMAL);
    const Colour& dark = look.GetFrameColour2();
    const Colour& light = look.GetFrameColour4();
    const BitmapLock lock(*bitmap);
    bitmap->FillRect({0, 0, GetWidth(), GetHeight()}, canvas_->FindFX(STATE_NORMAL)->GetSrcKey());

    const int height = static_cast<int>(GetHeight());
    bitmap->FillSpanX({0, height / 2 - 1.0, GetWidth(), 1}, dark);
    bitmap->FillSpanX({0, height / 2 + 0.0, GetWidth(), 1}, light);
    const double room = GetWidth() - 2 * firstMark;
    const double marks = std::min(Span(), room / closest);
    for (int i = 0, last = static_cast<int>(marks); i <= last; ++i) {
        const int x = firstMark + (i ? static_cast<int>(i * room / marks) : 0);
        const double length = i == 0 || i == last ? 4 : 3;
        for (const double top : {0.0, height - length - 1}) {
            bitmap->FillSpanY({x - 1.0, top, 1, length}, dark);
            bitmap->FillSpanY({x + 0.0, top, 1, length}, light);
        }
    }
    canvas_->Invalidate();
}

} // namespace ambrel
