#include "engine/gui/base/WindowBaseObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/host/Numbers.h"

namespace ambrel {

namespace {

WindowBaseObject::ResizeHandleMaker makeResizeHandle = nullptr;

constexpr const StateTags* Tags[] = {&tag::OfNormal, &tag::OfHighlighted, &tag::OfSelected, &tag::OfDisabled};

/// Returns the number of the default look for a state of a control. `kind` is the number for the normal
/// state. Disabled controls use the same look as normal ones.
constexpr int StyleFor(int state, int kind) {
    return state == STATE_DISABLED ? kind : kind + state;
}

} // namespace

TagList tag::PictureOptionsForStates(Bank* bank, const PictureCell& picture) {
    return {OfNormal.Image(bank, picture.State(STATE_NORMAL)),
            OfHighlighted.Image(bank, picture.State(STATE_HIGHLIGHTED)),
            OfSelected.Image(bank, picture.State(STATE_SELECTED))};
}

void WindowBaseObject::SetResizeHandleMaker(ResizeHandleMaker maker) {
    makeResizeHandle = maker;
}

WindowBaseObject::~WindowBaseObject() {
    Uninitialise();
}

void WindowBaseObject::PreparePressableControl(GObject* parent, const TagList& tags, int styleNumber,
                                               ObjectType type) {
    for (const int state : {STATE_HIGHLIGHTED, STATE_SELECTED}) SetFX(state, FX(styleNumber + state));
    Prepare(parent, tags, styleNumber, type);
}

void WindowBaseObject::ParseWindowBaseTag(const TagItem& item) {
    switch (item.id) {
    case tag::Font.id:
        for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state) {
            FX* look = FindFX(state);
            if (!look) continue;
            look->SetFontName(tag::Font.Of(item).name);
            look->SetFontSize(tag::Font.Of(item).size);
        }
        break;
    case tag::TextPlacement.id: SetTextPlacement(tag::TextPlacement.Of(item)); break;
    case tag::AlphaMap.id:
        if (!FindFX(STATE_NORMAL)) break;
        for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state) {
            SetAlphaMap(state, tag::AlphaMap.Of(item));
        }
        break;
    default:
        for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state) {
            if (ParseStateTag(item, state)) break;
        }
        break;
    }
}

bool WindowBaseObject::ParseStateTag(const TagItem& item, int state) {
    const StateTags& tags = *Tags[state];
    if (item.id == tags.Image.id) {
        StyleImageList& list = GetOrCreateStateImages(state);
        const ImageSource& source = tags.Image.Of(item);
        list = {};
        if (source.bank || !source.fileName.IsEmpty())
            list.images.push_back(ImageFillingControl(source, state));
    } else if (item.id == tags.Font.id) {
        FX& look = GetOrCreateLook(state, StyleFor(state, style::Text));
        look.SetFontName(tags.Font.Of(item).name);
        look.SetFontSize(tags.Font.Of(item).size);
    } else if (item.id == tags.Text.id) {
        if (FX* look = FindFX(state)) look->SetText(tags.Text.Of(item));
    } else if (item.id == tags.Look.id) {
        if (const FX* look = tags.Look.Of(item))
            GetOrCreateLook(state, StyleFor(state, style::Plain)).Merge(*look);
    } else if (item.id == tags.AlphaMap.id) {
        SetAlphaMap(state, tags.AlphaMap.Of(item));
    } else {
        // The base class GObject handles the colours of the normal state.
        return state != STATE_NORMAL && ParseColourTag(item, state);
    }
    return true;
}

bool WindowBaseObject::ParseColourTag(const TagItem& item, int state) {
    const StateTags& tags = *Tags[state];
    if (item.id < tags.ForeColour.id || item.id > tags.Alpha.id || item.id == tags.SourceKey.id + 1)
        return false;
    FX& look = GetOrCreateLook(state, style::Plain);
    if (item.id == tags.Alpha.id) {
        look.SetAlpha(tags.Alpha.Of(item));
        return true;
    }
    const Colour colour = TagKey<Colour>{item.id}.Of(item);
    if (item.id == tags.ForeColour.id)
        look.SetForeColour(colour);
    else if (item.id == tags.BackColour.id)
        look.SetBackColour(colour);
    else if (item.id == tags.SourceKey.id)
        look.SetSrcKey(colour);
    else
        look.SetFrameColour(item.id - tags.FrameColour1.id + 1, colour);
    return true;
}

void WindowBaseObject::SetAlphaMap(int state, const TagAlphaMap& map) {
    FX* look = FindFX(state);
    if (!look) return;
    look->SetAlphaMap(map.fileName);
    look->SetAlphaMapPitch(map.pitch);
}

bool WindowBaseObject::FinishCreation() {
    SetFlags(FLAG_WINDOWBASE);
    if (!GObject::FinishCreation()) return false;
    PostCreate();
    return true;
}

void WindowBaseObject::Enable() {
    GObject::Enable();
    for (GObject* part : GetControlParts())
        if (part) part->Enable();
}

void WindowBaseObject::Disable() {
    GObject::Disable();
    for (GObject* part : GetControlParts())
        if (part) part->Disable();
}

void WindowBaseObject::PostCreate() {
    FX* look = FindFX(STATE_NORMAL);
    if (look && !TestFlags(FLAG_OWNTEXTONLY) && !GetText().IsEmpty()) look->SetText(GetText());
    if (!TestFlags(FLAG_RESIZABLE) || !makeResizeHandle) return;
    resizeHandle_ = makeResizeHandle(*this, {tag::X(0), tag::Y(0), tag::Width(0), tag::Height(0),
                                             tag::Align(align::Width | align::Height, this)});
}

bool WindowBaseObject::SetToolTip(const WString& text) {
    const bool describesPages = text.StartsWith(u"|TOOLTIP:");
    toolTip_ = describesPages ? text : u"|C101010" + text;
    return true;
}

StyleImageList& WindowBaseObject::GetOrCreateStateImages(int state) {
    auto& list = stateImages_.at(state);
    return list ? *list : list.emplace();
}

void WindowBaseObject::SetStateImages(int state, const std::vector<StyleImage>* typeImages) {
    GetOrCreateStateImages(state).typeImages = typeImages;
}

StyleImageList* WindowBaseObject::FindStateImages(int state) {
    const bool known = state >= STATE_NORMAL && state <= STATE_DISABLED && stateImages_[state];
    return known ? &*stateImages_[state] : nullptr;
}

StyleImageList* WindowBaseObject::GetImagesForState(int state) {
    StyleImageList* list = FindStateImages(state);
    if (!list && state == STATE_SELECTED) list = FindStateImages(STATE_HIGHLIGHTED);
    return list ? list : FindStateImages(STATE_NORMAL);
}

StyleImage WindowBaseObject::ImageFillingControl(const ImageSource& source, int state) const {
    StyleImage image;
    image.kind = StyleImage::Picture;
    image.fileName = source.fileName;
    image.bank = source.bank;
    image.row = source.row;
    image.column = source.column;
    image.look = FindFX(state);
    return image;
}

bool WindowBaseObject::AddStateImage(int state, Bank* bank, int row, int column) {
    StyleImageList* list = GetImagesForState(state);
    if (!list) return false;
    list->images = {ImageFillingControl({bank, row, column}, state)};
    return true;
}

void WindowBaseObject::SetColourScheme(const Colour& base) {
    if (FX* look = FindFX(STATE_NORMAL)) {
        look->SetBackColour(base);
        look->SetFrameColour4(base.Scaled(1.5));
        look->SetFrameColour2(base.Scaled(0.3f));
        look->SetFrameColour3(base.Scaled(0.5));
    }
    for (const int state : {STATE_HIGHLIGHTED, STATE_SELECTED}) {
        FX* look = FindFX(state);
        if (!look) continue;
        look->SetBackColour(base.Scaled(1.2f));
        look->SetFrameColour4(base.Scaled(1.6f));
        look->SetFrameColour2(base.Scaled(0.5));
        look->SetFrameColour3(base.Scaled(0.7f));
    }
}

bool WindowBaseObject::UpdateHoverState(int message, int over, int away) {
    if (message == MSG_MOUSEENTER) {
        SetState(over);
        AddMessageListener(this, MSG_MOUSEEXIT);
    } else if (message == MSG_MOUSEEXIT) {
        SetState(away);
        RemoveMessageListener(this, MSG_MOUSEEXIT);
    } else {
        return false;
    }
    return true;
}

bool WindowBaseObject::IsMouseOver() const {
    const Vector3 point = GlobalToLocal(mouse.x, mouse.y);
    const Rect area = ZoomedAreaInParent();
    const auto within = [](double value, int margin, double extent) {
        const double end = margin + extent;
        return RoundCoordinate(value) >= -margin && (value < end || NearlyEqual(value, end));
    };
    return within(point.x, hoverMarginX_, area.width) && within(point.y, hoverMarginY_, area.height);
}

void WindowBaseObject::Draw() {
    if (TestFlags(FLAGS_INVISIBLE)) return;
    if (NeedsRedraw() || IsAlwaysRedrawn()) {
        const FX* look = GetFX();
        const auto draw = [&] {
            UpdateLook();
            if (look && !look->GetText().IsEmpty()) DrawLook();
        };
        if (GetBitmap() && Background() && background_->HasPixelOpacity()) {
            GetBitmap()->DrawWithTransparency(draw);
        } else {
            if (GetBitmap()) GetBitmap()->SetPixelOpacityEnabled(false);
            draw();
        }
        SetNeedsRedraw(true);
    }
    GObject::Draw();
}

void WindowBaseObject::UpdateLook() {
    if (const StyleImageList* images = GetImagesForState(GetState()))
        images->Draw(*this, Background(), scaledBackground_);
}

const Bitmap* WindowBaseObject::Background() {
    const FX* look = GetFX();
    const WString name = look ? look->GetAlphaMap() : WString();
    if (name != backgroundName_) {
        backgroundName_ = name;
        background_ = name.IsEmpty() ? nullptr : VeltroGUI::loadBitmap(name);
        scaledBackground_.ResetAfterPictureChange();
    }
    return background_.get();
}

void WindowBaseObject::ImagesReloaded() {
    GObject::ImagesReloaded();
    // Clear the file name, so that the background picture is loaded again.
    backgroundName_.Clear();
    Invalidate();
}

namespace {

/// Removes formatting codes for colours, outlines, shadows and smooth letters from a text.
WString Uncoloured(const WString& text) {
    WString plain;
    for (size_t i = 0; i < text.Length();) {
        size_t code = 0;
        if (text[i] == u'|') {
            switch (text[i + 1]) {
            // This formatting code displays a vertical bar, so keep it.
            case u'|':
                plain += u"||";
                i += 2;
                continue;
            case u'A': code = 2; break;
            case u'C': code = 8; break;
            case u'O': code = 10; break;
            // In this code, the colour comes after two numbers, which may be negative.
            case u'S':
                code = 12 + (text[i + 2] == u'-') + (text[i + 4] == u'-' || text[i + 5] == u'-');
                break;
            default: break;
            }
        }
        if (!code) plain += text[i];
        i += code ? code : 1;
    }
    return plain;
}

/// Returns the average of two colours. Used for the text of disabled controls.
Colour Between(const Colour& a, const Colour& b) {
    return Colour((a.Red() + b.Red()) / 2, (a.Green() + b.Green()) / 2, (a.Blue() + b.Blue()) / 2);
}

WString ColourCode(const Colour& colour) {
    return u"|C" + IntToHexString(colour.argb & 0xFFFFFF, 6);
}

} // namespace

void WindowBaseObject::DrawLook() {
    const bool outside = textPlacement_ & TEXT_OUTSIDE;
    Bitmap* bitmap = outside ? nullptr : GetBitmap();
    Rect area(0, 0, GetWidth(), GetHeight());
    if (!bitmap) {
        bitmap = GetTargetBitmap();
        area = AreaInTargetBitmap();
        if (!outside) area = {std::trunc(area.x), std::trunc(area.y), area.width, area.height};
    }
    const FX* look = GetFX();
    if (!bitmap || !look) return;

    const double width = look->GetTextWidth(), height = look->GetTextHeight();
    const double freeX = area.width - width, freeY = area.height - height;
    // Number of pixel rows below the capital letters. They contain the shadow and the lower parts of letters
    // such as "g". These rows are ignored when the text is centred vertically.
    constexpr int Tails = 3;
    const double middle = (freeY + Tails) / 2;
    // Distance in pixels between a control and a text next to it.
    constexpr int Gap = 5;
    Vector3 at;
    switch (textPlacement_ & ~TEXT_OUTSIDE) {
    // The text offset is added below. If the text is to the left of the control, subtract it twice here, so
    // that it increases the distance from the control.
    case TEXT_LEFT: at = {outside ? -width - Gap - 2 * look->GetTextOffsetX() : 0, middle, 0}; break;
    case TEXT_RIGHT: at = {outside ? area.width + Gap : freeX, middle, 0}; break;
    case TEXT_TOP: at = {freeX / 2, outside ? -height - Gap : 0, 0}; break;
    case TEXT_TOPLEFT: at = {0, outside ? -height : 0, 0}; break;
    case TEXT_BOTTOM: at = {freeX / 2, outside ? area.height + Gap : freeY, 0}; break;
    case TEXT_CENTRE: at = {freeX / 2, middle, 0}; break;
    default: return;
    }
    const int x = static_cast<int>(area.x + at.x + look->GetTextOffsetX());
    const int y = static_cast<int>(area.y + at.y + look->GetTextOffsetY());
    const auto draw = [&](int dx, int dy, const WString& text) {
        bitmap->Text(x + dx, y + dy, text, look->GetFontName(), look->GetFontSize());
    };
    if (GetState() != STATE_DISABLED) {
        draw(0, 0, look->GetText());
        return;
    }
    const WString plain = Uncoloured(look->GetText());
    draw(1, 1, ColourCode(look->GetFrameColour2()) + plain);
    draw(0, 0, ColourCode(Between(look->GetForeColour(), look->GetThirdFrameColour())) + plain);
}

} // namespace ambrel
