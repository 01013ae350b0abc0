#include "engine/gui/controls/ProgressBarObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/host/Format.h"
#include "platform/desktop/Events.h"

#include <algorithm>

namespace ambrel {

namespace {
const Colour StartColour(122, 151, 224), EndColour(0, 53, 97);
}

ProgressBarObject::~ProgressBarObject() {
    RemoveKeyboardFocus(this);
    Uninitialise();
}

bool ProgressBarObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::ProgressBar, ObjectType::ProgressBar);
    if (!MakeControlSurface(*this)) return false;
    SetFlags(FLAG_OWNTEXTONLY);
    if (!FinishCreation()) return false;
    if (window_)
        AddProgressWindowParts();
    else
        bar_ = Rect(4, 4, GetWidth() - 8, GetHeight() - 8);
    Update();
    return true;
}

void ProgressBarObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    if (item.id == Window.id) window_ = Window.Of(item);
    if (item.id == WindowWithoutCancel.id) {
        window_ = WindowWithoutCancel.Of(item);
        hasCancel_ = !window_;
    }
}

void ProgressBarObject::AddProgressWindowParts() {
    const double width = GetWidth(), height = GetHeight();
    const TagList font{tag::Font(guiSettings.fontName, guiSettings.smallFontSize)};
    dragBar_ = NewObject<DragBarObject>(this, {tag::X(0), tag::Y(0), tag::Width(0), tag::Height(0),
                                               tag::Z(depth::BehindGadgets),
                                               tag::Align(align::Width | align::Height, this)});
    const auto makeFrame = [this](const Rect& area) {
        return NewObject<FrameObject>(this, {tag::X(area.x), tag::Y(area.y), tag::Width(area.width),
                                             tag::Height(area.height), tag::Dead(true),
                                             FrameObject::FrameType(FRM_RECESSED)});
    };
    grips_[0] = makeFrame({4, 3, width - 8, 2});
    grips_[1] = makeFrame({4, 7, width - 8, 2});
    frame_ = makeFrame({4, 14, width - 8, height - 36});
    bar_ = Rect(5, 15, width - 10, height - 38);

    const double footer = height - 20;
    if (hasCancel_) {
        cancel_ =
            NewObject<ButtonObject>(this, TagList{tag::X(width - 84), tag::Y(footer), tag::Width(80),
                                                  tag::Height(16), tag::Text("Cancel"), tag::Compact(true)}
                                              .Add(font));
        SetFlags(FLAG_TAKESKEYS);
        SetKeyboardFocus(this);
    }
    caption_ = NewObject<TextObject>(
        this, TagList{tag::X(4), tag::Y(footer), tag::Text(GetText()), tag::Dead(true)}.Add(font));
}

void ProgressBarObject::OnMess(GObject* sender, int message, MessParam p1, MessParam, MessParam) {
    if (message == MSG_PRESSED && sender && sender == cancel_.get()) cancelled_ = true;
    const bool isKey = message == MSG_CHARKEYDOWN || message == MSG_KEYUP || message == MSG_CHARKEYUP;
    if (!cancel_ || !isKey || p1 != platform::key::Escape) return;
    SetHandled(true);
    if (message == MSG_KEYUP) cancelled_ = true;
}

double ProgressBarObject::CompletedFraction() const {
    const double steps = static_cast<double>(maximum) - minimum + 1;
    return steps > 0 ? std::clamp(value / steps, 0.0, 1.0) : 0;
}

void ProgressBarObject::Update() {
    if (caption_)
        caption_->SetTextString(GetText() + Format(" ( %d%% )", static_cast<int>(CompletedFraction() * 100)));
    Invalidate();
}

void ProgressBarObject::UpdateLook() {
    Bitmap& bitmap = *GetBitmap();
    const BitmapLock lock(bitmap);
    bitmap.DrawFrame({0, 0, GetWidth(), GetHeight()}, FindFX(STATE_NORMAL)->GetFrameStyle());
    const int filled = static_cast<int>(bar_.width * CompletedFraction());
    const auto blend = [filled](int start, int end, int column) {
        return start + (end - start) * column / filled;
    };
    for (int column = 1; column <= filled; ++column) {
        const Colour colour(blend(StartColour.Red(), EndColour.Red(), column),
                            blend(StartColour.Green(), EndColour.Green(), column),
                            blend(StartColour.Blue(), EndColour.Blue(), column));
        bitmap.FillSpanY({bar_.x + column - 1, bar_.y, 1, bar_.height}, colour);
    }
}

} // namespace ambrel
