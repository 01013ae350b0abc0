#include "engine/display/Bitmap.h"
#include "engine/display/text/TextPainter.h"
#include "engine/display/text/TextPicture.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/looks/DropShadow.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/graphic/CursorObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

const Colour SelectionColour(0, 200, 0);
constexpr int SelectionAlpha = 160;
const Colour DashLight(230, 230, 230), DashGreen(0, 160, 0);
constexpr int DashLength = 5;

} // namespace

const TextLayout& TextObject::Layout() const {
    const int width = IsUnset(GetWidth()) ? 0 : int(GetWidth()) - 2 * margin_;
    if (!layout_) {
        TextLayout::Options options;
        options.width = width;
        if (fit_ == Fit::WordWrap) options.wrap = boxWidth_;
        options.breaks = breaks_ ? &*breaks_ : nullptr;
        options.password = password_;
        layout_.emplace(document_, options);
    }
    // Align the lines within the width of the object. A text into which viewers type can be wider, because it
    // scrolls.
    layout_->SetAlignmentWidth(document_, field_ ? std::max(width, layout_->Width()) : width);
    return *layout_;
}

int TextObject::TextStartY() const {
    if (!framed_ || editor_.rules.multiline) return margin_ + scrollY_;
    return std::max(margin_, (int(GetHeight()) - Layout().Height() + 1) / 2);
}

GObject& TextObject::DisplayingObject() const {
    GObject* host = GetDisplayingHost();
    return host ? *host : const_cast<TextObject&>(*this);
}

void TextObject::Changed() {
    layout_.reset();
    Repaint();
}

void TextObject::Repaint() {
    picture_.reset();
    stale_ = pictureChanged_ = true;
    Invalidate();
    if (GObject* host = GetDisplayingHost()) host->Invalidate();
}

void TextObject::LookChanged() {
    if (FX* look = FindFX(STATE_NORMAL); look && transparent_) look->SetSrcKey(look->GetBackColour());
    Repaint();
}

void TextObject::Render() {
    Bitmap* bitmap = GetBitmap();
    if (!bitmap || bitmap->IsPurged() || !bitmap->HasSurface()) return;
    const BitmapLock lock(*bitmap);
    UpdateLook();
    Paint(*bitmap, 0, 0);
    stale_ = false;
}

void TextObject::Refresh() {
    Changed();
    Render();
}

int TextObject::TextOverhangHeight() const {
    return autoSizes_ && !field_ ? Layout().TextOverhangHeight() : 0;
}

void TextObject::Paint(Bitmap& bitmap, int x, int y) {
    const int rim = std::max(0, margin_ - 1), beyond = TextOverhangHeight() - rim;
    const ClipGuard clip(
        bitmap, {double(x + rim), double(y - beyond), GetWidth() - 2 * rim, GetHeight() + 2 * beyond});
    PaintSelection(bitmap, x + TextStartX(), y + TextStartY());
    TextPaint paint;
    paint.textureArea = {x, y, x + int(GetWidth()), y + int(GetHeight())};
    const FX* look = GetFX();
    if (useLookColour_ && look) paint.textColour = &look->GetForeColour();
    DrawText(bitmap, x + TextStartX(), y + TextStartY(), document_, Layout(), paint);
}

void TextObject::PaintSelection(Bitmap& bitmap, int x, int y) {
    if (!editing_ || !editor_.HasSelection()) return;
    const auto [first, last] = editor_.Selection();
    const int firstLine = Layout().LineIndexOfPosition(first), lastLine = Layout().LineIndexOfPosition(last);
    for (int line = firstLine; line <= lastLine; line++) {
        const LineLayout& placed = Layout().Lines()[line];
        const int left = line == firstLine ? Layout().CharacterX(document_, first) : placed.x;
        // If a line break is selected, the selection extends a little beyond the text of the line.
        const int right = line == lastLine ? Layout().CharacterX(document_, last)
                                           : Layout().CharacterPositions(document_, line).back() + DashLength;
        const Rect area(x + left, y + placed.y, right - left, placed.height);
        if (area.width <= 0) continue;
        if (animatedSelection_)
            bitmap.DrawDashedRect(area, DashLength, selectionPhase_, DashLight, DashGreen);
        else
            bitmap.FillRect(area, SelectionColour, BLIT_ALPHA, {.alpha = SelectionAlpha});
    }
}

void TextObject::PaintWithBackground(Bitmap& bitmap, int x, int y) {
    const FX* look = FindFX(STATE_NORMAL);
    bitmap.FillRect(Rect(x, y, GetWidth(), GetHeight()), look ? look->GetBackColour() : Colour());
    Paint(bitmap, x, y);
}

/// Returns how to draw the text. If the background has the transparent colour of `look`, the text is drawn
/// without a background.
TextPicture::Options TextObject::TextPictureOptions(const FX& look) const {
    const FX* own = FindFX(STATE_NORMAL);
    const bool isOpen = look.TestFXFlag(LOOK_SRCKEY) && own && look.GetSrcKey() == own->GetBackColour();
    return {.overhang = TextOverhangHeight(),
            .hasBackground = !isOpen,
            .hasObjectTexture = document_.HasObjectTexture()};
}

TextPicture TextObject::MakePicture(const TextPicture::Options& options) {
    const auto paint = [this, options](Bitmap& bitmap, int x, int y) {
        options.hasBackground ? PaintWithBackground(bitmap, x, y) : Paint(bitmap, x, y);
    };
    return TextPicture(int(GetWidth()), int(GetHeight()), paint, options);
}

/// Draws the letters directly into the target bitmap, so that their edges blend with the existing picture.
/// With a separate bitmap and a transparent colour, every letter would have a rim in that colour.
bool TextObject::DrawTextOnTarget(GObject& shown) {
    Bitmap* target = shown.GetTargetBitmap();
    FX* look = shown.GetFX();
    if (!target || !look) return false;
    const bool fades = look->GetFadeEnabled(), hasShadow = look->TestFXFlag(LOOK_SHADOW);
    const Rect area = shown.AreaInTargetBitmap();
    int alpha = look->GetAlpha();
    if (alpha == 0) alpha = shown.GetState() == STATE_DISABLED ? 128 : 255;

    const TextPicture::Options options = TextPictureOptions(*look);
    // The picture in the letters may change at any time. So draw the text in each frame, but only while a
    // presentation plays. Otherwise, the program would draw without pause.
    if (options.hasObjectTexture && playback.playing > 0) shown.Invalidate();
    const bool isAsDrawn = !fades && alpha == 255 && NearlyEqual(area.width, GetWidth()) &&
                           NearlyEqual(area.height, GetHeight());
    if ((!isAsDrawn || hasShadow) && (!picture_ || picture_->GetDrawingOptions() != options))
        picture_.emplace(MakePicture(options));
    if (fades) {
        DrawTextDuringFade(shown, *target, area, alpha);
        return true;
    }
    if (hasShadow) {
        DrawObjectShadow(*target, shown, area, alpha, options.hasBackground,
                         [&](const Rect& below, const Colour& colour, int darkness) {
                             picture_->DrawTextShadowOnto(*target, below, colour, darkness);
                         });
    }
    const int x = RoundCoordinate(area.x), y = RoundCoordinate(area.y);
    if (isAsDrawn)
        options.hasBackground ? PaintWithBackground(*target, x, y) : Paint(*target, x, y);
    else
        picture_->DrawTextOnto(*target, area, alpha);
    return true;
}

/// Draws a text that is fading in or out. Only the letters and their shadow fade, not the space between them.
void TextObject::DrawTextDuringFade(GObject& shown, Bitmap& target, const Rect& area, int alpha) {
    const Rect whole(0, 0, std::max(RoundCoordinate(area.width), 1),
                     std::max(RoundCoordinate(area.height), 1));
    Bitmap letters;
    if (!letters.Create({.width = int(whole.width), .height = int(whole.height)}))
        return picture_->DrawTextOnto(target, area, alpha);
    letters.SetPixelOpacityEnabled(true);
    picture_->DrawTextOnto(letters, whole, 255);
    // Ignore the transparent colour. Otherwise, letters in this colour would be invisible. Then restore the
    // whole look with its ChangeCount(). Otherwise, the text would be drawn again and again.
    FX& look = *shown.FindFX(STATE_NORMAL);
    const FX before = look;
    look.ClearFXFlag(LOOK_SRCKEY);
    shown.Blit(&letters, whole);
    look = before;
}

void TextObject::Draw() {
    if (TestFlags(FLAGS_INVISIBLE) || GetDisplayingHost()) return;
    if (!framed_) {
        DrawTextOnTarget(*this);
        SetNeedsRedraw(false);
        DrawChildren();
        return;
    }
    if (stale_ || NeedsRedraw()) Render();
    GObject::Draw();
}

void TextObject::DrawToBitmap(Bitmap& bitmap) {
    const Rect whole(0, 0, bitmap.GetWidth(), bitmap.GetHeight());
    const FX* look = FindFX(STATE_NORMAL);
    bitmap.FillRect(whole, look ? look->GetBackColour() : Colour());
    MakePicture({.overhang = TextOverhangHeight()}).DrawTextOnto(bitmap, whole, 255);
}

std::unique_ptr<Bitmap> TextObject::CopyPicture() {
    auto picture = std::make_unique<Bitmap>();
    if (!picture->Create({.width = int(GetWidth()), .height = int(GetHeight())})) return nullptr;
    const FX* look = DisplayingObject().FindFX(STATE_NORMAL);
    if (look && !TextPictureOptions(*look).hasBackground)
        picture->DrawWithTransparency([&] { Paint(*picture, 0, 0); });
    else
        PaintWithBackground(*picture, 0, 0);
    return picture;
}

bool TextObject::HasTextChanged() {
    return std::exchange(pictureChanged_, false);
}

bool TextObject::IsTextUnderMouse() {
    const FX* look = DisplayingObject().FindFX(STATE_NORMAL);
    Bitmap pixel;
    if (!look || TextPictureOptions(*look).hasBackground || !pixel.Create({.width = 1, .height = 1}))
        return true;
    const Vector3 point = MouseInTextPixels();
    PaintWithBackground(pixel, -int(std::floor(point.x)), -int(std::floor(point.y)));
    const BitmapLock lock(pixel);
    return pixel.GetPixel(0, 0) != pixel.ColourToPixel(look->GetSrcKey());
}

void TextObject::HostObjectMoved() {
    if (editing_) ShowCaret();
}

void TextObject::AutoSize() {
    Rect old = GetPlacement();
    if (autoSizes_) {
        Rect size = SizeNeededForText();
        if (field_) {
            size.width = std::min(size.width, field_->mostWidth);
            size.height = std::min(size.height, field_->mostHeight);
        }
        if (widthGiven_) size.width = COORD_UNSET;
        if (heightGiven_) size.height = COORD_UNSET;
        Resize(size);
    }
    Repaint();
    if (!resized_) return;
    resized_ = false;
    SendGUIMessage(GetMessageReceiver() ? FinalDelegate() : GetParent(), this, MSG_TEXT_RESIZING, 1,
                   PointerToMessageParam(&old));
    NotifyMainScreen(MSG_TEXT_RESIZING, 1, PointerToMessageParam(&old));
}

void TextObject::SetTextFitMode(Fit fit) {
    if (fit == fit_) return;
    const bool wrapped = fit_ == Fit::WordWrap;
    if (wrapped) {
        const auto seen = [this](TextPosition position) {
            const int line = Layout().LineIndexOfPosition(position);
            return TextPosition{line, position.column - Layout().Lines()[line].first.column};
        };
        const TextPosition caret = seen(editor_.Caret());
        document_ = WithWrappedLinesSplit(document_, Layout());
        setText_.Clear();
        GObject::SetText(document_.PlainText());
        editor_.SetCaret(caret);
    }
    fit_ = fit;
    breaks_.reset();
    const int oldWidth = std::exchange(boxWidth_, fit == Fit::WordWrap ? static_cast<int>(GetWidth()) : 0);
    Changed();
    if (fit == Fit::WordWrap || oldWidth == 0) return;
    resized_ = true;
    AutoSize();
}

void TextObject::SetBoxWidth(int width) {
    if (width == boxWidth_ && breaks_) return; // The width has not changed, so keep the stored line breaks.
    boxWidth_ = std::max(width, 1);
    RewrapText();
}

void TextObject::RewrapText() {
    breaks_.reset();
    Changed();
    ResizeToText();
}

void TextObject::ScaleLetters(double factor) {
    std::vector<TextPosition> breaks;
    for (const LineLayout& line : Layout().Lines())
        if (line.first.column > 0) breaks.push_back(line.first);
    document_.ScaleLetters(factor);
    boxWidth_ = RoundCoordinate(boxWidth_ * factor);
    breaks_ = std::move(breaks);
    setText_.Clear();
    Changed();
    ResetAfterNewText();
}

void TextObject::Resize(const Rect& placement) {
    const double width = GetWidth(), height = GetHeight();
    Rect wanted = placement;
    if (!IsUnset(wanted.width)) wanted.width = std::max(wanted.width, 1.0);
    if (!IsUnset(wanted.height)) wanted.height = std::max(wanted.height, 1.0);
    WindowBaseObject::Resize(wanted);
    if (NearlyEqual(width, GetWidth()) && NearlyEqual(height, GetHeight())) return;
    Repaint();
    // Also resize the image that displays the text, so that the text keeps its scale.
    GObject* host = GetDisplayingHost();
    if (host && (editing_ || resized_) && fit_ != Fit::TextToBox && width > 0 && height > 0) {
        host->Resize({COORD_UNSET, COORD_UNSET, host->GetWidth() * GetWidth() / width,
                      host->GetHeight() * GetHeight() / height});
    }
    if (editing_) ShowCaret();
    NotifyMainScreen(MSG_RESIZE, MessParam(GetWidth()), MessParam(GetHeight()));
}

void TextObject::SetInputField(const std::optional<Field>& field) {
    if (field == field_) return;
    field_ = field;
    // Delete the undo history, so that the next viewer cannot undo what this viewer has typed.
    if (!field) history_.Clear();
    if (field && (GetWidth() > field->mostWidth || GetHeight() > field->mostHeight)) AutoSize();
}

std::optional<Rect> TextObject::ClickableArea() const {
    if (!field_) return {};
    const double width = std::max(1.0, field_->width / GetWidth());
    const double height = std::max(1.0, field_->height / GetHeight());
    // The clickable area may be larger than the text. This fraction of the additional space is above the text
    // and to the left of it: 0, 0.5 or 1.
    const double before = static_cast<int>(field_->anchor) * 0.5;
    return Rect((1 - width) * before, (1 - height) * before, width, height);
}

void TextObject::ScrollToPos(double x, double y) {
    if (noScrolling_ && !field_) return;
    if (!IsUnset(x)) scrollX_ = std::min(0, RoundCoordinate(x));
    if (!IsUnset(y)) scrollY_ = std::min(0, RoundCoordinate(y));
    NotifyParent(MSG_TEXTSCROLL, TextStartX(), TextStartY());
    Repaint();
    if (editing_) ShowCaret();
}

bool TextObject::ScrollLineUp() {
    if (scrollY_ == 0) return false;
    const int line = Layout().LineIndexAtY(-scrollY_ - 1);
    ScrollToPos(COORD_UNSET, -Layout().Lines()[line].y);
    return true;
}

bool TextObject::ScrollLineDown() {
    const int visible = int(GetHeight()) - 2 * margin_;
    for (const LineLayout& line : Layout().Lines()) {
        const int bottom = line.y + line.height;
        if (bottom + scrollY_ <= visible) continue;
        ScrollToPos(COORD_UNSET, visible - bottom);
        return true;
    }
    return false;
}

void TextObject::Show() {
    if (!GetDisplayingHost() && GetBitmap()) GetBitmap()->SetPurgeState(false);
    WindowBaseObject::Show();
    Repaint();
}

void TextObject::Hide() {
    if (editing_) {
        const MessageBlock quiet;
        ExitEditFocus(false);
    }
    WindowBaseObject::Hide();
}

void TextObject::SetPurgeState(bool purge) {
    if (purge == TestFlags(FLAG_PURGED)) return;
    if (purge && caret_) caret_->Hide();
    LoadOrFreeTextures(document_, !purge);
    editor_.Reset(); // releases the text style that the editor stores
    WindowBaseObject::SetPurgeState(purge);
    Changed();
}

bool TextObject::RestoreSurfaces() {
    if (!WindowBaseObject::RestoreSurfaces()) return false;
    Changed();
    return true;
}

Vector3 TextObject::MouseInTextPixels() const {
    const GObject& shown = DisplayingObject();
    Vector3 point = shown.GlobalToLocal(mouse.x, mouse.y);
    double width = shown.GetWidth(), height = shown.GetHeight();
    if (const GObject* parent = shown.GetParent(); parent && !shown.TestFlags(FLAG_UNMAPPEDSIZE))
        parent->MapPoint(width, height, Mapping::Size);
    if (width > 0 && height > 0) {
        point.x *= GetWidth() / width;
        point.y *= GetHeight() / height;
    }
    return point;
}

bool TextObject::IsMouseOnText() const {
    const Vector3 point = MouseInTextPixels();
    const Rect place = ClickableArea().value_or(Rect(0, 0, 1, 1));
    const double x = point.x / GetWidth() - place.x, y = point.y / GetHeight() - place.y;
    return x >= 0 && y >= 0 && x < place.width && y < place.height;
}

void TextObject::SetSelectionAnimated(bool animated) {
    if (animatedSelection_ == animated) return;
    animatedSelection_ = animated;
    Repaint();
}

void TextObject::TimerProc() {
    if (!editing_ || !animatedSelection_ || !editor_.HasSelection()) return;
    selectionPhase_ = (selectionPhase_ + 1) % (2 * DashLength);
    Repaint();
}

} // namespace ambrel
