#include "engine/gui/graphic/ImageObject.h"

#include "engine/display/Bank.h"
#include "engine/display/PixelRows.h"
#include "engine/display/ScaledPicture.h"
#include "engine/display/files/ColourProfile.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/looks/DropShadow.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/base/screen/WholePixels.h"
#include "engine/gui/graphic/Placeholders.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

constexpr double blankSize = 100;

/// Returns the visible part of an area after cropping. Limits the numbers, because damaged files may contain
/// invalid ones.
Rect Cropped(const Rect& area, const Rect& crop) {
    const auto inside = [](double edge) { return std::clamp(edge, 0.0, 1.0); };
    const double left = inside(crop.x), top = inside(crop.y);
    return Rect(area.x + area.width * left, area.y + area.height * top,
                area.width * (inside(crop.width) - left), area.height * (inside(crop.height) - top));
}

/// Returns a pixel of the picture as 0xCCRRGGBB, where CC is the opacity. `area` is the visible part of the
/// picture. `x` and `y` are the position on the screen, as fractions of the object's size.
uint32_t ReadPixel(const Bitmap& picture, const Rect& area, const PictureView& view, double x, double y) {
    if (view.flipX) x = 1 - x;
    if (view.flipY) y = 1 - y;
    const int column = std::clamp(static_cast<int>(area.x + x * area.width), 0, picture.GetWidth() - 1);
    const int line = std::clamp(static_cast<int>(area.y + y * area.height), 0, picture.GetHeight() - 1);
    std::vector<uint32_t> row(picture.GetWidth());
    picture.ReadRow(line, row.data());
    const uint8_t* opacity = picture.GetPixelOpacityRow(line);
    return row[column] | uint32_t{opacity ? opacity[column] : uint8_t{255}} << 24;
}

} // namespace

ImageObject::ImageObject() = default;

ImageObject::~ImageObject() {
    Uninitialise();
    ReleasePicture();
}

void ImageObject::ParseTag(const TagItem& item) {
    switch (item.id) {
    case Source.id: {
        const ImageSource& source = Source.Of(item);
        name_ = source.fileName;
        bank_ = source.bank;
        row_ = source.row;
        column_ = source.column;
        break;
    }
    case Tiled.id: tiled_ = Tiled.Of(item); break;
    case FrameCount.id: animation_.count = FrameCount.Of(item); break;
    case FileName.id: name_ = FileName.Of(item); break;
    case Picture.id: source_ = Picture.Of(item); break;
    case FirstFrame.id: animation_.first = FirstFrame.Of(item); break;
    case RepeatFrame.id: animation_.repeat = RepeatFrame.Of(item); break;
    case LastFrame.id: animation_.last = LastFrame.Of(item); break;
    case KeepContents.id: keepContents_ = KeepContents.Of(item); break;
    case CropArea.id: crop_ = CropArea.Of(item); break;
    case Cropped.id: cropped_ = Cropped.Of(item); break;
    case KeyTolerance.id: filters_.keyTolerance = KeyTolerance.Of(item); break;
    case GreyScale.id: filters_.greyScale = GreyScale.Of(item); break;
    case LargestSize.id: largest_ = LargestSize.Of(item); break;
    default: break;
    }
}

bool ImageObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::Plain, ObjectType::Image);
    direct_ = IsAlwaysRedrawn();
    if (!LoadPictureAndSetSize()) return false;
    // Continue even if this fails, e.g. because the image is too large for a bitmap. The object can be drawn
    // without a bitmap.
    UpdateOwnBitmap();
    if (!FinishCreation()) return false;
    BuildImage();
    return true;
}

bool ImageObject::LoadPictureAndSetSize() {
    Rect natural(COORD_UNSET, COORD_UNSET, blankSize, blankSize);
    if (bank_) {
        if (!bank_->GetItemRect(natural, row_, column_)) return false;
    } else if (HasPictureFile()) {
        LoadPicture();
        if (!picture_) return false;
        if (IsUnset(GetWidth()) || IsUnset(GetHeight())) {
            const platform::Size size = VeltroGUI::pictureSizeInFile(*picture_);
            natural = Rect(0, 0, size.width, size.height);
        }
    } else if (source_) {
        natural = Rect(0, 0, source_->GetWidth(), source_->GetHeight());
    }
    const Rect missing(COORD_UNSET, COORD_UNSET, IsUnset(GetWidth()) ? natural.width : COORD_UNSET,
                       IsUnset(GetHeight()) ? natural.height : COORD_UNSET);
    GObject::Resize(missing);
    return true;
}

/// Loads the picture file. If a colour is transparent, the picture is loaded in its original size and with
/// the colours stored in the file. Otherwise, transparent pixels might no longer have exactly this colour.
void ImageObject::LoadPicture() {
    ownColours_ = HasTransparentColour();
    isLargestSize_ = false;
    picture_ =
        VeltroGUI::loadBitmap(name_, true, tiled_ || ownColours_ ? platform::Size{} : largest_, ownColours_);
}

const Bitmap* ImageObject::GetFullSizePicture() {
    if (picture_ && picture_->GetReductionFactor() > 1) {
        if (!VeltroGUI::reloadLarger(*picture_)) return nullptr;
        DeleteScaledCopies();
    }
    return picture_.get();
}

const Bitmap* ImageObject::GetPictureWithFilters() {
    const Bitmap* picture = GetFullSizePicture();
    if (!picture || (!filters_.greyScale && !filters_.flipX && !filters_.flipY)) return picture;
    const int width = picture->GetWidth(), height = picture->GetHeight();
    const Rect whole(0, 0, width, height);
    const PictureView view{whole,          whole,         width, height, {.greyScale = filters_.greyScale},
                           filters_.flipX, filters_.flipY};
    if (!filteredWhole_) filteredWhole_ = std::make_unique<ScaledPicture>();
    return filteredWhole_->Show(*picture, view, {0, 0, width, height}, 0);
}

platform::Size ImageObject::GetPictureSizeInFile() const {
    PictureView view{};
    const Bitmap* frame = FindCurrentFrame(view);
    if (!frame) return {};
    Vector3 size{view.area.width, view.area.height, 0};
    if (frame->GetReductionFactor() > 1) {
        const platform::Size whole = VeltroGUI::pictureSizeInFile(*frame);
        size *= {whole.width / view.whole.width, whole.height / view.whole.height, 1};
    }
    return {std::max(RoundCoordinate(size.x), 1), std::max(RoundCoordinate(size.y), 1)};
}

std::optional<Colour> ImageObject::GetColourInFile(double x, double y) const {
    PictureView view{};
    const Bitmap* frame = text_ ? nullptr : FindCurrentFrame(view);
    if (!frame) return {};
    Rect area = view.VisiblePictureArea();
    std::shared_ptr<Bitmap> whole;
    if (frame == picture_.get() && (whole = VeltroGUI::loadBitmap(name_, true, {}, true))) {
        const double across = whole->GetWidth() / view.whole.width;
        const double down = whole->GetHeight() / view.whole.height;
        area = {area.x * across, area.y * down, area.width * across, area.height * down};
        frame = whole.get();
    }
    return Colour::FromArgb(0xFF000000 | ReadPixel(*frame, area, view, x, y));
}

/// If the picture was reduced while loading and is now displayed larger, loads it again in a larger size.
void ImageObject::ReloadForDisplaySize(const Rect& shown) {
    PictureView view{};
    if (!picture_ || picture_->GetReductionFactor() == 1 || isLargestSize_ || !FindCurrentFrame(view)) return;
    platform::Size wanted;
    if (!tiled_ && !HasTransparentColour()) {
        const double across = shown.width / view.area.width, down = shown.height / view.area.height;
        if (across <= 1 && down <= 1) return;
        const auto length = [](double exact) { return static_cast<int>(std::min(std::ceil(exact), 1e9)); };
        wanted = {length(view.whole.width * across), length(view.whole.height * down)};
    }
    isLargestSize_ = !VeltroGUI::reloadLarger(*picture_, wanted);
    DeleteScaledCopies();
}

bool ImageObject::HasTransparentColour() const {
    const FX* look = FindFX(STATE_NORMAL);
    return look && look->TestFXFlag(LOOK_SRCKEY);
}

void ImageObject::DeleteScaledCopies() {
    scaled_.reset();
    filteredWhole_.reset();
    builtFrame_ = -1;
}

void ImageObject::ReleasePicture() {
    DeleteScaledCopies();
    picture_.reset();
}

bool ImageObject::SetBitmap(const WString& fileName) {
    // Free the old picture completely, because a scene may show thousands of pictures one after the other.
    VeltroGUI::freeBitmap(picture_);
    ReleasePicture();
    name_ = fileName;
    if (HasPictureFile()) LoadPicture();
    bank_ = nullptr;
    sharedBank_.reset();
    BuildImage();
    Invalidate();
    return picture_ != nullptr;
}

void ImageObject::SetUnloadedPicture(const WString& fileName) {
    SetPurgeState(true);
    name_ = fileName;
}

void ImageObject::ShowBitmap(std::shared_ptr<Bitmap> bitmap) {
    source_ = std::move(bitmap);
    DeleteScaledCopies();
    Invalidate();
}

void ImageObject::SetBank(std::shared_ptr<const Bank> bank, bool alongRow) {
    sharedBank_ = std::move(bank);
    bank_ = sharedBank_.get();
    alongRow_ = alongRow;
    row_ = column_ = 0;
    DeleteScaledCopies();
    BuildImage();
    Invalidate();
}

void ImageObject::SetCrop(bool on, const Rect& crop) {
    if (cropped_ == on && crop_ == crop) return;
    const bool visible = on || cropped_;
    cropped_ = on;
    crop_ = crop;
    if (!visible) return;
    builtFrame_ = -1;
    Invalidate();
}

void ImageObject::ChangeFilters(const Filters& filters) {
    if (filters_ == filters) return;
    filters_ = filters;
    UpdateOwnBitmap();
    BuildImage();
    Invalidate();
}

bool ImageObject::NeedsOwnBitmap() const {
    return lent_ || !direct_ || IsPictureMissing();
}

bool ImageObject::UpdateOwnBitmap() {
    const bool needed = NeedsOwnBitmap();
    if (needed == (GetBitmap() != nullptr)) return true;
    builtFrame_ = -1;
    if (!needed) {
        GObject::SetBitmap(nullptr);
        return true;
    }
    auto bitmap = std::make_shared<Bitmap>();
    BitmapSettings settings;
    settings.width = std::max(1, RoundCoordinate(GetWidth()));
    settings.height = std::max(1, RoundCoordinate(GetHeight()));
    if (keepContents_) settings.flags = BITMAP_PERSISTENT;
    if (!bitmap->Create(settings)) return false;
    GObject::SetBitmap(std::move(bitmap));
    return true;
}

const Bitmap* ImageObject::FindCurrentFrame(PictureView& view) const {
    const Bitmap* bitmap = nullptr;
    if (bank_) {
        bitmap = bank_->GetBitmap();
        if (!bank_->GetItemRect(view.whole, FrameRow(), FrameColumn())) return nullptr;
    } else {
        bitmap = picture_ ? picture_.get() : source_.get();
        if (bitmap) view.whole = Rect(0, 0, bitmap->GetWidth(), bitmap->GetHeight());
    }
    if (!bitmap) return nullptr;
    const bool isFile = picture_ && !bank_;
    view.area = cropped_ && (bank_ || isFile) ? ambrel::Cropped(view.whole, crop_) : view.whole;
    if (HasTransparentColour()) {
        // Round the transparent colour like the colours of the picture, by converting it to the pixel format
        // of the display and back. Otherwise, the colours could differ slightly.
        const uint32_t key = bitmap->ColourToPixel(FindFX(STATE_NORMAL)->GetSrcKey());
        ReadRow(bitmap->GetPixelFormat(), reinterpret_cast<const uint8_t*>(&key), &view.filter.key, 1);
        view.filter.keyReach = std::max(isFile ? filters_.keyTolerance * 255 / 100 : 0, 1);
    }
    if (isFile) view.filter.greyScale = filters_.greyScale;
    view.flipX = filters_.flipX;
    view.flipY = filters_.flipY;
    return view.area.width > 0 && view.area.height > 0 ? bitmap : nullptr;
}

const Bitmap* ImageObject::ScaleCurrentFrame(const Rect& shown, const PixelRect& seen, Rect& from) const {
    PictureView view{};
    const Bitmap* frame = FindCurrentFrame(view);
    if (!frame) return nullptr;
    from = view.area;
    view.width = RoundCoordinate(shown.width);
    view.height = RoundCoordinate(shown.height);
    if (seen.IsEmpty() || view.CanDrawPictureUnchanged()) return frame;
    if (!scaled_) {
        scaled_ = std::make_unique<ScaledPicture>();
        if (view.filter.keyReach > 0 && view.area == view.whole)
            scaled_->SetReducedCopy(
                VeltroGUI::takePreloadedReducedCopy(*frame, view.width, view.height, view.filter), view);
    }
    // Do not use the old scaled copy, because other code may have changed the bitmap.
    if (frame == source_.get() && !direct_) scaled_->ResetAfterPictureChange();
    const Bitmap* scaled = scaled_->Show(*frame, view, seen, FrameStartTime);
    if (!scaled) return frame;
    from = Rect(-scaled_->Part().left, -scaled_->Part().top, view.width, view.height);
    return scaled;
}

/// Returns the visible part of the image in pixels. Also includes invisible parts if their shadow is visible.
PixelRect ImageObject::VisiblePixels(const Rect& shown) const {
    const Bitmap* target = GetTargetBitmap();
    if (!target) return {};
    const PixelRect clip = target->GetClipPixels();
    const int x = static_cast<int>(shown.x), y = static_cast<int>(shown.y);
    PixelRect seen{clip.left - x, clip.top - y, clip.right - x, clip.bottom - y};
    if (const FX* look = FindFX(STATE_NORMAL); look && look->TestFXFlag(LOOK_SHADOW)) {
        const Vector3 offset = ShadowOffset(*this);
        const int across = static_cast<int>(std::abs(offset.x)), down = static_cast<int>(std::abs(offset.y));
        seen = {seen.left - across, seen.top - down, seen.right + across, seen.bottom + down};
    }
    return seen.Intersected({0, 0, static_cast<int>(shown.width), static_cast<int>(shown.height)});
}

const Bitmap* ImageObject::ScaleFrameForTarget(Rect& from) const {
    const Rect shown = RoundToWholePixels(AreaInTargetBitmap());
    return GetTargetBitmap() ? ScaleCurrentFrame(shown, VisiblePixels(shown), from) : nullptr;
}

void ImageObject::BuildImage() {
    Bitmap* bitmap = GetBitmap();
    if (!bitmap || bitmap->IsPurged() || GetWidth() < 1 || GetHeight() < 1) return;
    if (text_) {
        if (text_->HasTextChanged() || builtFrame_ != frame_) text_->DrawToBitmap(*bitmap);
        builtFrame_ = frame_;
        return;
    }
    builtFrame_ = frame_;
    if (IsPictureMissing()) {
        DrawMissingPictureText(*bitmap);
        return;
    }
    const Rect whole(0, 0, GetWidth(), GetHeight());
    ReloadForDisplaySize(whole);
    PictureView view{};
    if (!FindCurrentFrame(view)) return;
    const Rect shown = tiled_ ? Rect(0, 0, view.area.width, view.area.height) : whole;
    const PixelRect all{0, 0, RoundCoordinate(shown.width), RoundCoordinate(shown.height)};
    Rect from;
    const Bitmap* frame = ScaleCurrentFrame(shown, all, from);
    if (!frame) return;
    bitmap->SetPixelOpacityEnabled(false);
    bitmap->SetPixelOpacityEnabled(frame->HasPixelOpacity());
    if (tiled_)
        bitmap->TileRect(*frame, from, whole);
    else
        bitmap->Blit(*frame, from, whole);
    if (scaled_ && !scaled_->IsScalingFinished()) {
        builtFrame_ = -1;
        Invalidate();
    }
}

Bitmap* ImageObject::GetShownBitmap() {
    lent_ = true;
    if (!UpdateOwnBitmap()) return nullptr;
    if (builtFrame_ != frame_ || source_ || text_) BuildImage();
    return GetBitmap();
}

std::unique_ptr<Bitmap> ImageObject::CopyPictureBankItem() const {
    BitmapSettings size;
    if (!bank_ || !bank_->GetDimensions(FrameRow(), FrameColumn(), size.width, size.height)) return nullptr;
    auto frame = std::make_unique<Bitmap>();
    const bool copied = frame->Create(size) && bank_->CopyItem(*frame, FrameRow(), FrameColumn());
    return copied ? std::move(frame) : nullptr;
}

void ImageObject::DrawMissingPictureText(Bitmap& bitmap) {
    constexpr int cell = 6;
    bitmap.SetPixelOpacityEnabled(false);
    bitmap.FillChequered(Rect(0, 0, GetWidth(), GetHeight()), cell, cell, Colour(0, 0, 128), Colour(0, 0, 0));
    std::vector<WString> lines(1);
    for (const char16_t unit : GetText().View()) {
        if (unit == u'\n')
            lines.emplace_back();
        else
            lines.back() += unit;
    }
    WString text = "|CFFFFFF";
    for (const WString& line : WrapPlaceholderText(lines, bitmap)) text << line << u'\n';
    bitmap.Text(4, 4, text, "Tahoma", 14);
}

void ImageObject::Draw() {
    if (TestFlags(FLAGS_INVISIBLE) || (!UpdateOwnBitmap() && !text_)) return;
    const bool isText = text_ && text_->DrawTextOnTarget(*this);
    if ((!isText || lent_) && GetBitmap() && (builtFrame_ != frame_ || source_ || text_)) {
        BuildImage();
        // The child objects are in front of the picture, so draw them again, too.
        SetNeedsRedraw(true);
    }
    if (GetBitmap() && !isText) return GObject::Draw();
    if (NeedsRedraw()) {
        SetNeedsRedraw(false);
        DrawChildren();
    }
    if (isText || tiled_) return;
    const Rect shown = RoundToWholePixels(AreaInTargetBitmap());
    if (!VisiblePixels(shown).IsEmpty()) ReloadForDisplaySize(shown);
    Rect from;
    if (const Bitmap* frame = ScaleFrameForTarget(from)) Blit(const_cast<Bitmap*>(frame), from);
    if (scaled_ && !scaled_->IsScalingFinished()) Invalidate();
}

void ImageObject::Show() {
    if (text_) text_->Object().Show();
    GObject::Show();
}

void ImageObject::Hide() {
    if (text_) text_->Object().Hide();
    GObject::Hide();
    // Free the scaled copy, because a scene may contain hundreds of photographs.
    scaled_.reset();
}

void ImageObject::Resize(const Rect& placement) {
    const double width = GetWidth();
    const double height = GetHeight();
    GObject::Resize(placement);
    if (text_) text_->HostObjectMoved();
    if (NearlyEqual(width, GetWidth()) && NearlyEqual(height, GetHeight())) return;
    builtFrame_ = -1;
    // If the object displays a text, it usually does not need a bitmap.
    if (!text_) BuildImage();
}

void ImageObject::LookChanged() {
    if (picture_ && ownColours_ != HasTransparentColour() && HasDifferentFileColours(name_)) {
        DeleteScaledCopies();
        LoadPicture();
    }
    builtFrame_ = -1;
    UpdateOwnBitmap();
    if (!text_) BuildImage();
    Invalidate();
}

bool ImageObject::ContainsPoint(double x, double y) const {
    const std::optional<Rect> place = text_ ? text_->ClickableArea() : std::nullopt;
    const GObject* parent = GetParent();
    if (!place || !parent || GObject::ContainsPoint(x, y)) return GObject::ContainsPoint(x, y);
    double left = GetX() + place->x * GetWidth(), top = GetY() + place->y * GetHeight();
    double width = place->width * GetWidth(), height = place->height * GetHeight();
    parent->MapPoint(left, top, Mapping::Position);
    parent->MapPoint(width, height, Mapping::Size);
    return left <= x && x < left + width && top <= y && y < top + height;
}

bool ImageObject::HitTest(int message, double x, double y) {
    if (text_ && text_->ClickableArea()) return true;
    if (!text_ && GetBitmap()) return GObject::HitTest(message, x, y);
    if (!TestFlags(FLAG_PIXELHIT)) return true;
    if (text_) return text_->IsTextUnderMouse();
    // Read the original picture. The scaled copy for drawing may have another size, because the canvas can be
    // scaled to the window, and scaling takes too long to do it twice per frame.
    PictureView view{};
    const Bitmap* frame = FindCurrentFrame(view);
    if (!frame || frame->HasLostPixels()) return true;
    if (view.filter.keyReach == 0 && !frame->HasPixelOpacity()) return true; // nothing is transparent
    const Rect shown = ZoomedAreaInParent();
    // A pixel on the screen stands for several pixels of a large photograph. A few transparent ones are
    // invisible there, e.g. white dots on a white cup, and must not let the mouse through.
    constexpr int Samples = 4; // in each direction
    int visible = 0;
    for (int i = 0; i < Samples * Samples; ++i) {
        const double across = (x + (i % Samples + 0.5) / Samples) / shown.width;
        const double down = (y + (i / Samples + 0.5) / Samples) / shown.height;
        uint32_t pixel = ReadPixel(*frame, view.VisiblePictureArea(), view, across, down);
        view.filter.Apply(&pixel, 1);
        if (pixel >> 24 >= 128) ++visible;
    }
    return 2 * visible >= Samples * Samples;
}

void ImageObject::ImagesReloaded() {
    GObject::ImagesReloaded();
    isLargestSize_ = false;
    DeleteScaledCopies();
    Invalidate();
}

bool ImageObject::RestoreSurfaces() {
    if (!GObject::RestoreSurfaces()) return false;
    DeleteScaledCopies();
    return true;
}

void ImageObject::DestroySurfaces() {
    GObject::DestroySurfaces();
    DeleteScaledCopies();
}

void ImageObject::SetPurgeState(bool purge) {
    if (text_) text_->Object().SetPurgeState(purge);
    if (purge) {
        ReleasePicture();
        lent_ = false;
    } else if (!picture_ && !bank_ && HasPictureFile()) {
        LoadPicture();
    }
    GObject::SetPurgeState(purge);
    builtFrame_ = -1;
}

bool ImageObject::Purged() const {
    return TestFlags(FLAG_PURGED);
}

int ImageObject::CalcMemUsage() const {
    int sum = GObject::CalcMemUsage() + static_cast<int>(sizeof(ImageObject) - sizeof(GObject));
    for (const Bitmap* bitmap : {static_cast<const Bitmap*>(GetBitmap()), GetPicture()}) {
        if (bitmap) sum += bitmap->CalcMemUsage();
    }
    return sum;
}

QuickPress ImageObject::MessagesOnDoubleClick() {
    return text_ && text_->Object().IsVisible() ? text_->Object().MessagesOnDoubleClick() : QuickPress::Press;
}

void ImageObject::OnMess(GObject*, int message, MessParam p1, MessParam p2, MessParam) {
    if (text_ && text_->Object().IsVisible())
        text_->Object().OnMess(this, message, p1, p2, PointerToMessageParam(this));
    struct Reaction {
        int message;
        int state;
        int told;
    };
    constexpr Reaction reactions[] = {
        {MSG_MBUTTON1DOWN, STATE_CURRENT, MSG_PRESSED},
        {MSG_MBUTTON1UP, STATE_HIGHLIGHTED, MSG_RELEASED},
        {MSG_MBUTTON3DOWN, STATE_SELECTED, MSG_PRESSED},
        {MSG_MBUTTON3UP, STATE_HIGHLIGHTED, MSG_RELEASED},
    };
    for (const Reaction& reaction : reactions) {
        if (reaction.message != message) continue;
        if (reaction.state != STATE_CURRENT) SetState(reaction.state);
        SendGUIMessage(GetParent(), this, reaction.told);
    }
}

} // namespace ambrel
