#include "engine/display/Bitmap.h"
#include "engine/display/SmoothStretch.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/base/screen/WholePixels.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/MediaPictures.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/host/Format.h"
#include "engine/host/log/CallTrace.h"

#include <algorithm>

namespace ambrel {

namespace {

bool FitBitmap(std::unique_ptr<Bitmap>& bitmap, int width, int height, int depth) {
    if (bitmap && bitmap->GetWidth() == width && bitmap->GetHeight() == height) return true;
    bitmap = std::make_unique<Bitmap>();
    if (bitmap->Create({.width = width, .height = height, .depth = depth})) return true;
    bitmap.reset();
    return false;
}

} // namespace

void MediaObject::CopyFilmFrame(const platform::MediaFrame& picture) {
    fittedPart_ = {};
    if (!FitBitmap(frame_, picture.width, picture.height, 0)) return;
    constexpr int filmDepth = 32;
    if (frame_->GetPixelFormat().HasSameLayout(PixelFormat::StandardFormatForBits(filmDepth))) {
        CopyPicture(picture, *frame_);
    } else if (FitBitmap(converted_, picture.width, picture.height, filmDepth)) {
        CopyPicture(picture, *converted_);
        frame_->SetPixelOpacityEnabled(converted_->HasPixelOpacity());
        frame_->CopyConverted(*converted_);
    }
}

void MediaObject::DrawPositionCounter() {
    const int64_t hundredths = GetPosition() / (UnitsPerSecond / 100);
    const WString position = Format("|OFFFFFF01|C101010|FX'Tahoma'14:9:4:%03d:%02d:%02d",
                                    hundredths / 6000 % 60, hundredths / 100 % 60, hundredths % 100);
    const Rect area = AreaInTargetBitmap();
    if (Bitmap* target = GetTargetBitmap()) target->Text(area.x + 4, area.y, position);
}

void MediaObject::UpdateFrame() {
    const CallTrace trace("MediaObject::UpdateFrame()", this);
    if (!clip_ || !HasPicture() || stepped_) return;
    const platform::MediaFrame* picture = FindCurrentFrame();
    if (picture && !picture->pixels.empty() && refresh_) CopyFilmFrame(*picture);
    // After a jump to another position, a nearby frame is displayed first. Continue updating until the exact
    // frame has arrived.
    if (picture && !picture->isNearby) refresh_ = false;
}

void MediaObject::RefreshContent() {
    refresh_ = true;
}

/// Returns the frame that the film shows now. If it is a new one, requests that it is drawn.
const platform::MediaFrame* MediaObject::FindCurrentFrame() {
    bool isNew = false;
    const platform::MediaFrame* frame = clip_->CurrentFrame(isNew);
    if (isNew) {
        refresh_ = true;
        Invalidate();
    }
    return frame;
}

/// Creates the picture that is shown if the author has disabled films.
void MediaObject::CreateFilmsOffPicture() {
    const int width = std::max(1, RoundCoordinate(GetWidth()));
    const int height = std::max(1, RoundCoordinate(GetHeight()));
    if (switchedOff_ && switchedOff_->GetWidth() == width && switchedOff_->GetHeight() == height) return;
    if (FitBitmap(switchedOff_, width, height, 0))
        DrawPlaceholderText(*switchedOff_, {"Media Actor", "Films are turned off", "in the preferences"});
}

Bitmap* MediaObject::GetShownPicture(Rect& area) const {
    if (!frame_) return nullptr;
    if (AreFilmsSwitchedOff() && switchedOff_) {
        area = Rect(0, 0, switchedOff_->GetWidth(), switchedOff_->GetHeight());
        return switchedOff_.get();
    }
    area = Rect(0, 0, frame_->GetWidth(), frame_->GetHeight());
    if (cropped_ && HasPicture()) {
        area = Rect(area.width * crop_.x, area.height * crop_.y, area.width * (crop_.width - crop_.x),
                    area.height * (crop_.height - crop_.y));
    }
    return frame_.get();
}

/// Returns the current frame, scaled smoothly to its size on the screen. If a colour is transparent, the
/// frame is not scaled here. Smooth scaling mixes colours, so objects would get a visible edge in the
/// transparent colour.
Bitmap* MediaObject::ScaleToDisplaySize(Bitmap* picture, Rect& area) {
    const Rect shown = RoundToWholePixels(AreaInTargetBitmap());
    const int width = RoundCoordinate(shown.width), height = RoundCoordinate(shown.height);
    // Largest number of pixels that the scaled frame may have. The frame is only larger if the author has
    // zoomed in. It is then returned unscaled to save memory.
    constexpr int64_t MostPixels = 1 << 24;
    const FX* look = GetFX();
    const bool isStretched = !NearlyEqual(area.width, width) || !NearlyEqual(area.height, height);
    if (!HasPicture() || picture != frame_.get() || !isStretched || width < 1 || height < 1 ||
        int64_t{width} * height > MostPixels || (look && look->TestFXFlag(LOOK_SRCKEY))) {
        fitted_.reset();
        return picture;
    }
    const bool isThere =
        fitted_ && fittedPart_ == area && fitted_->GetWidth() == width && fitted_->GetHeight() == height;
    if (!isThere) {
        if (!FitBitmap(fitted_, width, height, 0)) return picture;
        fitted_->SetPixelOpacityEnabled(picture->HasPixelOpacity());
        StretchSmoothly(*fitted_, {}, *picture, area);
        fittedPart_ = area;
    }
    area = Rect(0, 0, width, height);
    return fitted_.get();
}

void MediaObject::Draw() {
    if (TestFlags(FLAGS_INVISIBLE)) return;
    if (NeedsRedraw()) {
        SetNeedsRedraw(false);
        DrawChildren();
    }
    if (playState_ == PlayState::Playing || refresh_) UpdateFrame();
    if (AreFilmsSwitchedOff()) CreateFilmsOffPicture();
    Rect area;
    if (Bitmap* picture = GetShownPicture(area)) {
        if (area.width >= 1 && area.height >= 1) {
            picture = ScaleToDisplaySize(picture, area);
            Blit(picture, area);
        }
        if (showCounter_ && HasPicture()) DrawPositionCounter();
    }
}

void MediaObject::Resize(const Rect& placement) {
    const double width = GetWidth();
    const double height = GetHeight();
    GObject::Resize(placement);
    if (IsShowingPlaceholder() && frame_ &&
        (!NearlyEqual(width, GetWidth()) || !NearlyEqual(height, GetHeight()))) {
        DrawPlaceholder();
    }
}

bool MediaObject::RestoreSurfaces() {
    if (!GObject::RestoreSurfaces()) return false;
    if (frame_ && !frame_->RestoreSurfaces()) return false;
    // Create the scaled frame again, because the pixel format of the display may have changed.
    fitted_.reset();
    if (IsShowingPlaceholder()) DrawPlaceholder();
    if (kind_ == Kind::Sound) ShowBackgroundPicture();
    refresh_ = true;
    return true;
}

} // namespace ambrel
