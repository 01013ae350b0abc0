#include "engine/gui/base/screen/Screen.h"

#include "engine/display/Bank.h"
#include "engine/display/Bitmap.h"
#include "engine/display/SmoothStretch.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/HostProfile.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {

std::vector<Rect> Around(const Rect& inner, const Rect& whole) {
    const double right = inner.x + inner.width, bottom = inner.y + inner.height;
    return {{0, 0, whole.width, inner.y},
            {0, bottom, whole.width, whole.height - bottom},
            {0, inner.y, inner.x, inner.height},
            {right, inner.y, whole.width - right, inner.height}};
}

} // namespace

bool Screen::IsFrameUnchanged() const {
    const bool moving = effect_ && playback.playing > 0 && !playback.paused;
    return !NeedsRedraw() && !moving && !frameRecorder && shownDebugText_[0] == DebugText[0] &&
           shownDebugText_[1] == DebugText[1];
}

void Screen::Draw() {
    const CallTrace trace("Screen::Draw()", this);
    if (IsFrameUnchanged()) return;
    // Mark the screen as drawn before drawing, because objects may request another frame meanwhile.
    SetNeedsRedraw(false);
    Bitmap* bitmap = GetBitmap();
    if (!bitmap || GetChildren().empty()) return;

    DrawCanvasSurroundings(*bitmap);
    if (frameRecorder)
        Record(*bitmap);
    else
        DrawObjects();
    DrawDebugText(*bitmap);
    DrawMousePointer();
    ShowFrame();
}

void Screen::DrawArea(const Rect& area) {
    const ClipGuard clip(*GetBitmap(), area);
    Draw();
}

void Screen::DrawObjects() {
    for (size_t i = 0; i < GetChildren().size(); ++i) GetChildren()[i]->Draw();
}

/// Draws the background around the canvas. If the editor does not show a scene, the background covers the
/// whole screen.
void Screen::DrawCanvasSurroundings(Bitmap& bitmap) {
    const bool isEditor = Host().IsEditor();
    static Bank* const bank = isEditor ? LoadSkinBank(u"BackBank.png") : nullptr;
    std::vector<Rect> areas{ScreenBitmapArea()};
    if (vscreen.sceneEditing || !isEditor) {
        Rect canvas, cut;
        vscreen.GetVisibleArea(canvas, cut);
        areas = Around(canvas, ScreenBitmapArea());
    }
    // In full screen, the players draw black borders around a presentation, because the desktop may add
    // further borders, which are always black.
    const bool isBlack = !isEditor && CoversMonitor() && playback.playing > 0;
    for (const Rect& area : areas) {
        if (area.width <= 0 || area.height <= 0) continue;
        if (!bank || !ShowBackdrop || !PreferBackdrop || !bank->TileItem(bitmap, 0, 0, area))
            bitmap.FillRect(area, isBlack ? Colour() : GetBackgroundColour());
    }
}

void Screen::Record(Bitmap& bitmap) {
    const GuiRef<> progress = frameRecorder->ProgressBar();
    if (progress) progress->SetFlags(FLAG_SUPPRESSED);
    DrawObjects();
    if (progress) progress->ClearFlags(FLAG_SUPPRESSED);
    Rect canvas, cut;
    vscreen.GetVisibleArea(canvas, cut);
    bool written;
    {
        const ClipGuard clip(bitmap, canvas);
        written = frameRecorder->AddFrame(bitmap);
    }
    if (!written) {
        LogPrintfLn("writeavi failed, exiting record mode.");
        frameRecorder = nullptr;
    } else if (progress) {
        // Draw the background again, so that it covers objects outside of the canvas.
        if (playback.wholeWindow) DrawCanvasSurroundings(bitmap);
        progress->Draw();
    }
}

void Screen::DrawDebugText(Bitmap& bitmap) {
    constexpr size_t ShortText = 40;
    const bool tall = DebugText[0].Length() > ShortText;
    const Rect boxes[] = {tall ? Rect(8, 38, 280, 660) : Rect(8, 8, 100, 35), Rect(298, 8, 250, 600)};
    for (int i = 0; i < 2; ++i) {
        shownDebugText_[i] = DebugText[i];
        if (DebugText[i].IsEmpty()) continue;
        const ClipGuard clip(bitmap, ScreenBitmapArea());
        bitmap.FillRect(boxes[i], Colour());
        bitmap.Text(static_cast<int>(boxes[i].x) + 2, static_cast<int>(boxes[i].y) + 2, DebugText[i],
                    u"Tahoma", 9);
    }
}

/// True if the current frame should be shown on the screen while a movie is recorded. Showing all frames
/// would slow down recording.
bool Screen::IsPreviewFrameDue() {
    // Use the real time, because the program's own clock follows the movie during recording.
    using Clock = std::chrono::steady_clock;
    const Clock::time_point now = Clock::now();
    if (now - watched_ < std::chrono::milliseconds(100)) return false;
    watched_ = now;
    return true;
}

void Screen::ShowFrame() {
    if (frameRecorder && !IsPreviewFrameDue()) return;
    Rect area = ScreenBitmapArea(), cut;
    // While the editor plays a scene, only the canvas changes, so copy only this area.
    if (Host().IsEditor() && settings_.mode == ScreenMode::Windowed && playback.playing > 0 &&
        !playback.wholeWindow)
        vscreen.GetVisibleArea(area, cut);
    playback.wholeWindow = false;
    // If drawing was limited to an area of the bitmap, copy only this area.
    if (const Bitmap* bitmap = GetBitmap(); bitmap && !bitmap->ClipRect(area)) return;
    CopyToWindow(area);
}

/// Creates a frame in the monitor's full resolution. Returns null if the monitor does not have a higher
/// resolution than the screen's bitmap, or if no picture benefits from it.
Bitmap* Screen::CreateFullResolutionFrame(Bitmap& bitmap) {
    GObject* object = fine_.Get();
    const platform::Area client = window_->ClientArea();
    const platform::Size pixels = window_->SizeInRealPixels();
    Rect part;
    Bitmap* picture = object && object->IsVisible() ? object->GetShownPicture(part) : nullptr;
    if (!picture || client.IsEmpty() || pixels.width <= client.width || !DebugText[0].IsEmpty()) {
        fineFrame_.reset();
        return nullptr;
    }
    if (!fineFrame_ || fineFrame_->GetWidth() != pixels.width || fineFrame_->GetHeight() != pixels.height) {
        fineFrame_ = std::make_unique<Bitmap>();
        if (!fineFrame_->Create({.width = pixels.width, .height = pixels.height})) return nullptr;
    }
    const double scaleX = double(pixels.width) / client.width, scaleY = double(pixels.height) / client.height;
    const auto enlarged = [&](const Rect& area) {
        const double x = std::round(area.x * scaleX), y = std::round(area.y * scaleY);
        return Rect(x, y, std::round((area.x + area.width) * scaleX) - x,
                    std::round((area.y + area.height) * scaleY) - y);
    };
    const Rect place = enlarged(object->AreaInTargetBitmap());
    for (const Rect& area : Around(place, Rect(0, 0, pixels.width, pixels.height)))
        if (area.width > 0 && area.height > 0) fineFrame_->FillRect(area, GetBackgroundColour());
    StretchSmoothly(*fineFrame_, place, *picture, part);

    const auto enlarge = [&](Rect area) {
        if (ClipRectToRect(area, ScreenBitmapArea()))
            StretchSmoothly(*fineFrame_, enlarged(area), bitmap, area);
    };
    constexpr double Shadow = 8;
    const auto& children = GetChildren();
    for (auto child = std::ranges::find(children, object); child != children.end(); ++child) {
        if (*child == object || (*child)->TestFlags(FLAGS_INVISIBLE)) continue;
        const Rect area = (*child)->AreaInTargetBitmap();
        enlarge(Rect(std::floor(area.x), std::floor(area.y), std::ceil(area.width) + Shadow,
                     std::ceil(area.height) + Shadow));
    }
    constexpr double Pointer = 64;
    if (IsPointerDrawn()) enlarge(Rect(mouse.x - Pointer / 2, mouse.y - Pointer / 2, Pointer, Pointer));
    return fineFrame_.get();
}

bool Screen::CopyToWindow(const Rect& area) {
    Bitmap* bitmap = GetBitmap();
    if (!bitmap || !window_) return false;
    const BitmapLock lock(*bitmap);
    if (!lock) return false;
    if (Bitmap* fine = CreateFullResolutionFrame(*bitmap)) {
        const BitmapLock fineLock(*fine);
        lastShown_ = platform::Clock::Current().Now();
        return fineLock && window_->ShowFullResolutionPicture(ToPlatformFrame(*fine));
    }
    const int left = static_cast<int>(std::floor(area.x)), top = static_cast<int>(std::floor(area.y));
    const platform::Area source{left, top, static_cast<int>(std::ceil(area.x + area.width)) - left,
                                static_cast<int>(std::ceil(area.y + area.height)) - top};
    platform::Point target{left, top};
    if (settings_.mode == ScreenMode::Surfaced && !IsUnset(targetRectangle_.x)) {
        target.x += static_cast<int>(targetRectangle_.x);
        target.y += static_cast<int>(targetRectangle_.y);
    }
    const bool shown = window_->ShowFrameArea(ToPlatformFrame(*bitmap), source, target);
    lastShown_ = platform::Clock::Current().Now();
    return shown;
}

} // namespace ambrel
