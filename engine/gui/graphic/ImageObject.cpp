#include "engine/gui/graphic/ImageObject.h"

#include "engine/display/Bank.h"
#include "engine/gui/base/FX.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/StyleTable.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/graphic/Placeholders.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

constexpr double blankSize = 100;

/// The part of an area that a crop leaves.
Rect Cropped(const Rect& area, const Rect& crop) {
    return Rect(area.x + area.width * crop.x, area.y + area.height * crop.y,
                area.width * (crop.width - crop.x), area.height * (crop.height - crop.y));
}

} // namespace

ImageObject::~ImageObject() {
    Uninitialise();
    DropPicture();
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
    case tag::LookWord.id:
        animation_.loop = tag::LookWord.Of(item) & Looping;
        animation_.pingPong = tag::LookWord.Of(item) & Bouncing;
        break;
    case tag::LookValue.id: animation_.rate = 1000 / std::clamp(tag::LookValue.Of(item), 1, 1000); break;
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
    if (!FindPicture()) return false;
    FitOwnBitmap(); // without one, what is too large for a bitmap is there all the same
    if (!Complete()) return false;
    ApplyFilters();
    BuildImage();
    return true;
}

bool ImageObject::FindPicture() {
    Rect natural(COORD_UNSET, COORD_UNSET, blankSize, blankSize);
    if (bank_) {
        if (!bank_->GetItemRect(natural, row_, column_)) return false;
    } else if (HasFile()) {
        picture_ = LoadPicture();
        if (!picture_) return false;
        natural = Rect(0, 0, picture_->GetWidth(), picture_->GetHeight());
    } else if (source_) {
        natural = Rect(0, 0, source_->GetWidth(), source_->GetHeight());
    }
    const Rect missing(COORD_UNSET, COORD_UNSET, IsUnset(GetWidth()) ? natural.width : COORD_UNSET,
                       IsUnset(GetHeight()) ? natural.height : COORD_UNSET);
    GObject::Resize(missing);
    return true;
}

std::shared_ptr<Bitmap> ImageObject::LoadPicture() const {
    const bool takesItsSize = IsUnset(GetWidth()) || IsUnset(GetHeight());
    return VeltroGUI::loadBitmap(name_, true,
                                 takesItsSize || tiled_ || IsKeyed() ? platform::Size{} : largest_);
}

const Bitmap* ImageObject::GetWholePicture() {
    if (GetPicture() && GetPicture()->GetReduction() > 1) {
        // Somebody else may have had it read.
        if (picture_->GetReduction() > 1) VeltroGUI::readWhole(*picture_);
        ApplyFilters();
        builtFrame_ = -1;
    }
    return GetPicture();
}

/// Its actor did not expect to be shown so large, or so.
void ImageObject::ReadFor(const Rect& shown) {
    Rect area;
    if (!GetPicture() || GetPicture()->GetReduction() == 1 || !FindFrame(area)) return;
    if (tiled_ || IsKeyed() || shown.width > area.width || shown.height > area.height) GetWholePicture();
}

bool ImageObject::IsKeyed() const {
    const FX* look = FindFX(STATE_NORMAL);
    return look && look->TestFXFlag(LOOK_SRCKEY);
}

void ImageObject::DropPicture() {
    filtered_.reset();
    reduced_.reset();
    picture_.reset();
}

bool ImageObject::SetBitmap(const WString& fileName) {
    VeltroGUI::freeBitmap(picture_); // a scene may show thousands, one after the other
    DropPicture();
    name_ = fileName;
    picture_ = HasFile() ? LoadPicture() : nullptr;
    bank_ = nullptr;
    sharedBank_.reset();
    ApplyFilters();
    builtFrame_ = -1;
    BuildImage();
    Invalidate();
    return picture_ != nullptr;
}

void ImageObject::ShowBitmap(std::shared_ptr<Bitmap> bitmap) {
    source_ = std::move(bitmap);
    builtFrame_ = -1;
    Invalidate();
}

void ImageObject::SetBank(std::shared_ptr<const Bank> bank, bool alongRow) {
    sharedBank_ = std::move(bank);
    bank_ = sharedBank_.get();
    alongRow_ = alongRow;
    row_ = column_ = 0;
    builtFrame_ = -1;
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
    ApplyFilters();
    FitOwnBitmap();
    BuildImage();
    Invalidate();
}

void ImageObject::ApplyFilters() {
    filtered_.reset();
    reduced_.reset();
    if (!picture_ || filters_ == Filters{}) return;
    auto copy = std::make_unique<Bitmap>();
    if (!copy->CloneFrom(*picture_)) return;

    const FX* look = FindFX(STATE_NORMAL);
    const Colour key = look ? look->GetSrcKey() : Colour();
    const int near = filters_.keyTolerance * 255 / 100;
    const auto isNearKey = [&](const Colour& colour) {
        return std::abs(colour.Red() - key.Red()) < near && std::abs(colour.Green() - key.Green()) < near &&
               std::abs(colour.Blue() - key.Blue()) < near;
    };
    const BitmapLock from(*picture_, true);
    const BitmapLock to(*copy);
    if (!from || !to) return;
    const int width = copy->GetWidth();
    const int height = copy->GetHeight();
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            Colour colour = picture_->GetPixelColour(x, y);
            if (colour == key || isNearKey(colour)) {
                colour = key; // stays transparent, whatever the other filters do
            } else if (filters_.greyScale) {
                const int grey = (colour.Red() + colour.Green() + colour.Blue()) / 3;
                colour = Colour(grey, grey, grey);
            }
            const int toX = filters_.flipX ? width - 1 - x : x, toY = filters_.flipY ? height - 1 - y : y;
            copy->SetPixelColour(toX, toY, colour);
            if (copy->HasCoverage()) copy->GetCoverageRow(toY)[toX] = picture_->GetCoverageRow(y)[x];
        }
    }
    filtered_ = std::move(copy);
}

bool ImageObject::NeedsOwnBitmap() const {
    if (lent_ || !direct_ || IsTemplate() || filters_ != Filters{} || IsLyingBox()) return true;
    const FX* look = FindFX(STATE_NORMAL);
    const bool hasShadow = look && look->TestFXFlag(LOOK_SHADOW), fades = look && look->GetFadeEnabled();
    return text_ ? hasShadow && fades : hasShadow || fades;
}

bool ImageObject::FitOwnBitmap() {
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

const Bitmap* ImageObject::FindFrame(Rect& area) const {
    const Bitmap* bitmap = nullptr;
    if (bank_) {
        bitmap = bank_->GetBitmap();
        if (!bank_->GetItemRect(area, FrameRow(), FrameColumn())) return nullptr;
    } else {
        bitmap = GetPicture() ? GetPicture() : source_.get();
        if (bitmap) area = Rect(0, 0, bitmap->GetWidth(), bitmap->GetHeight());
    }
    if (!bitmap) return nullptr;
    if (cropped_ && (bank_ || GetPicture())) area = ambrel::Cropped(area, crop_);
    return area.width > 0 && area.height > 0 ? bitmap : nullptr;
}

/// Whether the object was made for a photograph that lay on its side then and stands upright now.
bool ImageObject::IsLyingBox() const {
    if (!picture_ || !picture_->LiesInFile() || GetWidth() < 1 || GetHeight() < 1) return false;
    constexpr double Near = 0.02;
    const double upright = double(picture_->GetWidth()) / picture_->GetHeight();
    const double ratio = GetWidth() / GetHeight() * upright;
    return std::abs(ratio - 1) < Near && std::abs(upright - 1) > Near;
}

const Bitmap* ImageObject::Reduced(const Bitmap* frame, Rect& area, const Rect& shown) {
    const int width = RoundCoordinate(shown.width), height = RoundCoordinate(shown.height);
    // Averages would no longer match the colour key.
    if (!frame->IsMuchLarger(area, width, height) || width < 1 || height < 1 || IsKeyed() || bank_ ||
        frame != GetPicture()) {
        reduced_.reset();
        return frame;
    }
    if (!reduced_ || reducedPart_ != area || reduced_->GetWidth() != width ||
        reduced_->GetHeight() != height) {
        if (!isSteady_) {
            builtFrame_ = -1;
            Invalidate();
            return frame;
        }
        reduced_ = frame->Reduced(area, width, height);
        if (!reduced_) return frame;
        reducedPart_ = area;
    }
    area = Rect(0, 0, width, height);
    return reduced_.get();
}

void ImageObject::BuildImage() {
    Bitmap* bitmap = GetBitmap();
    if (!bitmap || bitmap->IsPurged() || GetWidth() < 1 || GetHeight() < 1) return;
    if (text_) {
        if (text_->HasChanged() || builtFrame_ != frame_) text_->PaintOnto(*bitmap);
        builtFrame_ = frame_;
        return;
    }
    builtFrame_ = frame_;
    if (IsTemplate()) {
        DrawTemplate(*bitmap);
        return;
    }
    Rect whole(0, 0, GetWidth(), GetHeight());
    ReadFor(whole);
    Rect area;
    const Bitmap* frame = FindFrame(area);
    if (!frame) return;
    bitmap->SetCoverage(false);
    bitmap->SetCoverage(frame->HasCoverage() || IsLyingBox());
    if (tiled_) {
        bitmap->TileRect(*frame, area, whole);
    } else {
        if (IsLyingBox()) {
            const double scale = std::min(whole.width / area.width, whole.height / area.height);
            const double width = std::round(area.width * scale), height = std::round(area.height * scale);
            whole = Rect(std::floor((whole.width - width) / 2), std::floor((whole.height - height) / 2),
                         width, height);
        }
        frame = Reduced(frame, area, whole);
        bitmap->Blit(*frame, area, whole);
    }
}

Bitmap* ImageObject::LendBitmap() {
    lent_ = true;
    if (!FitOwnBitmap()) return nullptr;
    if (builtFrame_ != frame_ || source_ || text_) BuildImage();
    return GetBitmap();
}

std::unique_ptr<Bitmap> ImageObject::CopyFrame() const {
    BitmapSettings size;
    if (!bank_ || !bank_->GetDimensions(FrameRow(), FrameColumn(), size.width, size.height)) return nullptr;
    auto frame = std::make_unique<Bitmap>();
    const bool copied = frame->Create(size) && bank_->CopyItem(*frame, FrameRow(), FrameColumn());
    return copied ? std::move(frame) : nullptr;
}

void ImageObject::DrawTemplate(Bitmap& bitmap) {
    constexpr int cell = 6;
    bitmap.SetCoverage(false);
    bitmap.FillChequered(Rect(0, 0, GetWidth(), GetHeight()), cell, cell, Colour(0, 0, 128), Colour(0, 0, 0));
    std::vector<WString> lines(1);
    for (const char16_t unit : GetText().View()) {
        if (unit == u'\n')
            lines.emplace_back();
        else
            lines.back() += unit;
    }
    WString text = "|CFFFFFF";
    for (const WString& line : FitPlaceholder(lines, bitmap)) text << line << u'\n';
    bitmap.Text(4, 4, text, "Tahoma", 14);
}

void ImageObject::Draw() {
    if (TestFlags(FLAGS_INVISIBLE) || (!FitOwnBitmap() && !text_)) return;
    const bool isFirst = drawnWidth_ == 0;
    isSteady_ = isFirst || (drawnWidth_ == GetWidth() && drawnHeight_ == GetHeight());
    drawnWidth_ = GetWidth();
    drawnHeight_ = GetHeight();
    const bool isText = text_ && text_->DrawOnTarget(*this);
    if ((!isText || lent_) && GetBitmap() && (builtFrame_ != frame_ || source_ || text_)) {
        BuildImage();
        MarkRedraw(true); // children lie on the picture
    }
    if (GetBitmap() && !isText) return GObject::Draw();
    if (NeedsRedraw()) {
        MarkRedraw(false);
        DrawChildren();
    }
    ReadFor(ShownArea());
    Rect area;
    const Bitmap* frame = isText ? nullptr : FindFrame(area);
    if (!frame || tiled_) return;
    frame = Reduced(frame, area, ShownArea());
    Blit(const_cast<Bitmap*>(frame), area);
}

void ImageObject::Show() {
    if (text_) text_->Object().Show();
    GObject::Show();
}

void ImageObject::Hide() {
    if (text_) text_->Object().Hide();
    GObject::Hide();
}

void ImageObject::Resize(const Rect& placement) {
    const double width = GetWidth();
    const double height = GetHeight();
    GObject::Resize(placement);
    if (text_) text_->HostMoved();
    if (NearlyEqual(width, GetWidth()) && NearlyEqual(height, GetHeight())) return;
    builtFrame_ = -1;
    isSteady_ = drawnWidth_ == 0;
    if (!text_) BuildImage(); // texts are seldom drawn from a picture
}

void ImageObject::LookChanged() {
    // The look holds the colour that the tolerance works around.
    if (filters_.keyTolerance != 0) ApplyFilters();
    builtFrame_ = -1;
    FitOwnBitmap();
    if (!text_) BuildImage();
    Invalidate();
}

bool ImageObject::ContainsPoint(double x, double y) const {
    const std::optional<Rect> place = text_ ? text_->ClickPlace() : std::nullopt;
    const GObject* parent = GetParent();
    if (!place || !parent || GObject::ContainsPoint(x, y)) return GObject::ContainsPoint(x, y);
    double left = GetX() + place->x * GetWidth(), top = GetY() + place->y * GetHeight();
    double width = place->width * GetWidth(), height = place->height * GetHeight();
    parent->MapPoint(left, top, Mapping::Position);
    parent->MapPoint(width, height, Mapping::Size);
    return left <= x && x < left + width && top <= y && y < top + height;
}

bool ImageObject::HitTest(int message, double x, double y) {
    if (text_ && text_->ClickPlace()) return true;
    if (!text_) return GObject::HitTest(message, x, y);
    return !TestFlags(FLAG_PIXELHIT) || text_->CoversMouse();
}

void ImageObject::ImagesReloaded() {
    GObject::ImagesReloaded();
    ApplyFilters();
    builtFrame_ = -1;
    Invalidate();
}

bool ImageObject::RestoreSurfaces() {
    if (!GObject::RestoreSurfaces()) return false;
    ApplyFilters();
    builtFrame_ = -1;
    return true;
}

void ImageObject::DestroySurfaces() {
    GObject::DestroySurfaces();
    filtered_.reset();
}

void ImageObject::SetPurgeState(bool purge) {
    if (text_) text_->Object().SetPurgeState(purge);
    if (purge) {
        DropPicture();
        lent_ = false;
    } else if (!picture_ && !bank_ && HasFile()) {
        picture_ = LoadPicture();
        ApplyFilters();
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

Bitmap* ImageObject::SeenPicture(Rect& area) const {
    return GetBitmap() ? GObject::SeenPicture(area) : const_cast<Bitmap*>(FindFrame(area));
}

QuickPress ImageObject::SecondPress() {
    return text_ && text_->Object().IsVisible() ? text_->Object().SecondPress() : QuickPress::Press;
}

void ImageObject::OnMess(GObject*, int message, MessParam p1, MessParam p2, MessParam) {
    if (text_ && text_->Object().IsVisible()) text_->Object().OnMess(this, message, p1, p2, ToParam(this));
    struct Reaction {
        int message;
        int state;
        uint64_t button;
        bool pressed;
    };
    constexpr Reaction reactions[] = {
        {MSG_MBUTTON1DOWN, STATE_CURRENT, FLAG_BUTTON1, true},
        {MSG_MBUTTON1UP, STATE_HIGHLIGHTED, FLAG_BUTTON1, false},
        {MSG_MBUTTON3DOWN, STATE_SELECTED, FLAG_BUTTON3, true},
        {MSG_MBUTTON3UP, STATE_HIGHLIGHTED, FLAG_BUTTON3, false},
    };
    for (const Reaction& reaction : reactions) {
        if (reaction.message != message) continue;
        if (reaction.state != STATE_CURRENT) SetState(reaction.state);
        ChangeFlags(reaction.pressed, reaction.button);
        SendGUIMessage(GetParent(), this, reaction.pressed ? MSG_PRESSED : MSG_RELEASED);
    }
}

} // namespace ambrel
