#include "engine/gui/base/GObject.h"

#include "engine/display/Bitmap.h"
#include "engine/display/PixelRows.h"
#include "engine/display/SmoothStretch.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/looks/DropShadow.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/screen/WholePixels.h"
#include "engine/host/log/CallTrace.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Draws the shadow of a window, tool bar, menu or scroll bar: three rows below and three columns to the
/// right of it, which get lighter.
void DrawSoftShadow(Bitmap& target, const Rect& area, const Colour& colour, int alpha) {
    const double right = area.x + area.width - 1;
    const double bottom = area.y + area.height - 1;
    const Rect steps[][2] = {
        {{area.x + 3, bottom + 1, area.width - 2, 1}, {right + 1, area.y + 3, 1, area.height - 3}},
        {{area.x + 5, bottom + 2, area.width - 4, 1}, {right + 2, area.y + 5, 1, area.height - 3}},
        {{area.x + 5, bottom + 3, area.width - 5, 1}, {right + 3, area.y + 5, 1, area.height - 4}},
    };
    const uint32_t mode = alpha ? BLIT_ALPHA : BLIT_COPY;
    for (const auto& [row, column] : steps) {
        target.FillRect(row, colour, mode, {.alpha = alpha});
        target.FillRect(column, colour, mode, {.alpha = alpha});
        alpha = static_cast<int>(alpha * 0.6f);
    }
}

} // namespace

void GObject::Invalidate() {
    for (GObject* object = this; object && !object->TestFlags(FLAGS_INVISIBLE);
         object = object->parent_.Get()) {
        object->redraw_ = true;
    }
}

void GObject::InvalidateTree() {
    Invalidate();
    for (GObject* child : children_) {
        if (!child->TestFlags(FLAG_HIDDEN | FLAG_SUPPRESSED)) child->InvalidateTree();
    }
}

void GObject::Show() {
    UpdateSurfacePosition();
    ClearFlags(FLAG_HIDDEN);
    InvalidateTree();
}

void GObject::Hide() {
    if (GObject* parent = parent_.Get(); parent && IsVisible()) parent->Invalidate();
    SetFlags(FLAG_HIDDEN);
}

void GObject::SetVisible(bool visible) {
    if (visible == IsVisible()) return;
    visible ? Show() : Hide();
}

void GObject::SetBitmap(std::shared_ptr<Bitmap> bitmap) {
    const bool wasSurface = bitmap_ != nullptr;
    bitmap_ = std::move(bitmap);
    if (wasSurface == (bitmap_ != nullptr)) return;
    for (GObject* child : children_) child->UpdateSurfacePosition();
}

void GObject::Draw() {
    const CallTrace trace("GObject::Draw()", this);
    if (TestFlags(FLAGS_INVISIBLE)) return;
    if (redraw_) {
        redraw_ = false;
        DrawChildren();
    }
    Blit();
}

void GObject::DrawChildren() {
    if (TestFlags(FLAGS_INVISIBLE)) return;
    // Use an index instead of an iterator, because drawing a child can add or remove children.
    for (size_t i = 0; i < children_.size(); ++i) {
        if (!children_[i]->TestFlags(FLAGS_INVISIBLE)) children_[i]->Draw();
    }
}

void GObject::Blit(Bitmap* source, const Rect& sourceArea) {
    Bitmap* target = GetTargetBitmap();
    if (!source) source = bitmap_.get();
    if (TestFlags(FLAGS_INVISIBLE) || !target) return;

    Rect from = sourceArea;
    if (NearlyEqual(from.width, 0) && NearlyEqual(from.height, 0)) {
        from = Rect(0, 0, placement_.width, placement_.height);
    }
    Rect to = AreaInTargetBitmap();
    const Rect pixels = RoundToWholePixels(to);
    to.width = pixels.width;
    to.height = pixels.height;

    // Do not draw an empty area, because a bitmap function would draw the whole bitmap instead.
    if (RoundCoordinate(to.width) < 1 || RoundCoordinate(to.height) < 1) return;

    // Options for drawing the picture. An opacity (`alpha`) of 0 means opaque here. With any other number,
    // even 255, the picture is blended.
    BlitParams params;
    uint32_t mode = BLIT_COPY;
    const FX* look = GetFX();
    params.alpha = look && look->GetAlpha() ? look->GetAlpha() : state_ == STATE_DISABLED ? 128 : 0;
    if (params.alpha) mode |= BLIT_ALPHA;
    if (look) {
        params.srcKey = look->GetSrcKey();
        if (look->TestFXFlag(LOOK_SRCKEY)) mode |= BLIT_SRCKEY;
    }

    const bool isSolid = !source || (!source->HasPixelOpacity() && !(mode & BLIT_SRCKEY));
    if (source) source = DrawFadeStep(*source, from);
    if (const FX* normal = FindFX(STATE_NORMAL); normal && normal->TestFXFlag(LOOK_SHADOW)) {
        const bool isWindow =
            type_ == ObjectType::Window || type_ == ObjectType::ToolBar || type_ == ObjectType::Menu;
        if (isSolid && (isWindow || type_ == ObjectType::ScrollBar)) {
            if (!isWindow || WindowShadowOption)
                DrawSoftShadow(*target, to, normal->GetShadowColour(), normal->GetShadowAlpha());
        } else if (!isWindow || WindowShadowOption) {
            DrawObjectShadow(*target, *this, to, params.alpha, isSolid,
                             [&](const Rect& area, const Colour& colour, int alpha) {
                                 BlitParams shadow = params;
                                 shadow.shadowColour = colour;
                                 shadow.shadowAlpha = alpha;
                                 DrawShadow(*target, source, from, area, mode, shadow);
                             });
        }
    }
    if (!source) return;
    to.x = RoundCoordinate(to.x);
    to.y = RoundCoordinate(to.y);
    const bool isScaled = from.width != to.width || from.height != to.height;
    if (isScaled && mode == BLIT_COPY && !source->HasPixelOpacity())
        // E.g. a button in a reduced scene. Its caption would be hard to read otherwise.
        StretchSmoothly(*target, to, *source, from);
    else
        target->Blit(*source, from, to, mode, params);
}

const Bitmap* GObject::ScaledFadeMap(const std::shared_ptr<Bitmap>& map, int width, int height) {
    if (map->GetWidth() == width && map->GetHeight() == height) return map.get();
    if (sizedMap_ && sizedFrom_ == map && sizedMap_->GetWidth() == width && sizedMap_->GetHeight() == height)
        return sizedMap_.get();
    if (!sizedMap_) {
        sizedMap_ = std::make_unique<Bitmap>();
        sizedMap_->Create({.width = width, .height = height, .depth = 8});
    }
    if (!sizedMap_->SetSize(width, height)) return nullptr;
    sizedMap_->Blit(*map);
    sizedFrom_ = map;
    return sizedMap_.get();
}

void GObject::ImagesReloaded() {
    // The grey picture for a cross fade may have changed, so it must be scaled again.
    sizedFrom_.reset();
}

/// Returns the picture `source` with the transparency that it has in the current step of a cross fade.
Bitmap* GObject::DrawFadeStep(Bitmap& source, Rect& from) {
    const FX* look = FindFX(STATE_NORMAL);
    if (!look || !look->GetFadeEnabled() || !look->GetAlphaMapBitmap()) return &source;
    const int width = static_cast<int>(from.width);
    const int height = static_cast<int>(from.height);
    if (width < 1 || height < 1) return &source;
    const Bitmap* map = ScaledFadeMap(look->GetAlphaMapBitmap(), width, height);
    if (!effectBitmap_) {
        effectBitmap_ = std::make_unique<Bitmap>();
        effectBitmap_->Create({.width = width, .height = height, .depth = source.GetBitsPerPixel()});
    }
    if (!map || !effectBitmap_->SetSize(width, height)) return &source;
    // Make all pixels transparent by removing the transparency data and adding it again. Otherwise, parts of
    // an old frame would stay visible where the picture does not cover the bitmap.
    effectBitmap_->SetPixelOpacityEnabled(false);
    effectBitmap_->SetPixelOpacityEnabled(true);
    const Rect area(0, 0, width, height);
    effectBitmap_->Blit(source, from, area);
    const BitmapLock lock(*effectBitmap_), mapLock(const_cast<Bitmap&>(*map));
    if (!lock || !mapLock || !effectBitmap_->HasPixelOpacity()) return &source;

    const bool isHard = look->GetFadeFlags() & FADE_NO_BACKDROP;
    const double position = look->GetFadePosition();
    const int level = isHard ? static_cast<int>(position * 255)
                             : std::clamp(static_cast<int>((1 - position) * 512 - 255), -255, 255);
    for (int y = 0; y < height; ++y)
        FadeOpacityByMap(effectBitmap_->GetPixelOpacityRow(y), map->GetPixelAddress(0, y), width, level,
                         isHard);
    from = area;
    return effectBitmap_.get();
}

/// Draws the shape of the object in the colour of its shadow.
void GObject::DrawShadow(Bitmap& target, Bitmap* source, const Rect& from, const Rect& area, uint32_t mode,
                         const BlitParams& params) {
    const uint32_t key = mode & BLIT_SRCKEY;
    if (source && (key || source->HasPixelOpacity()))
        target.Blit(*source, from, area, key | BLIT_SHADOW | BLIT_ALPHA, params);
    else
        target.FillRect(area, params.shadowColour, params.shadowAlpha < 255 ? BLIT_ALPHA : BLIT_COPY,
                        {.alpha = params.shadowAlpha});
}

ObjectTimer& GObject::GetOrCreateTimer() {
    if (!timer_) timer_ = std::make_unique<ObjectTimer>(*this);
    return *timer_;
}

void ObjectTimer::Start(int period, uint32_t flags) {
    Stop();
    hook_ = VeltroTimer::AttachTimerHook(1000 / std::clamp(period, 1, 1000), flags, ObjectTimerHookProc,
                                         reinterpret_cast<intptr_t>(&owner_));
}

void ObjectTimer::Stop() {
    if (hook_) VeltroTimer::RemoveTimerHook(hook_);
    hook_ = nullptr;
}

void ObjectTimer::SetRate(int period) {
    if (hook_) VeltroTimer::SetTimerHookFrquency(hook_, 1000 / std::clamp(period, 1, 1000));
}

} // namespace ambrel
