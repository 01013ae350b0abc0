#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <memory>
#include <optional>
#include <vector>

namespace ambrel {

struct BlitParams;
class Bank;
class Bitmap;
class FX;
class GObject;
class ScaledPicture;

/// One of the elements from which the background of a control is drawn: a frame, a picture or an arrow.
struct StyleImage {
    enum Kind { Frame = 1, Picture, ArrowUp, ArrowDown, ArrowLeft, ArrowRight };

    int kind = 0;
    /// Area of the element. Some of its numbers can be fractions of the control's size instead of pixels. The
    /// flags below determine which.
    Rect placement{0, 0, 1, 1};
    bool relativeX = true;
    bool relativeY = true;
    bool relativeWidth = true;
    bool relativeHeight = true;

    /// Where a picture comes from: a bitmap, a file or a picture bank. The first of these members that is set
    /// is used.
    std::shared_ptr<Bitmap> bitmap;
    WString fileName;
    Bank* bank = nullptr;
    int row = 0;
    int column = 0;
    /// Pixels of this colour are transparent. Replaces the transparent colour of the control.
    std::optional<Colour> key;

    /// Colours of a frame or an arrow. Not owned. The first element of a control uses the control's own
    /// colours instead.
    const FX* look = nullptr;

    /// Draws the element. `area` is the area of the whole control. `mode` and `params` contain the settings
    /// for drawing pictures and arrows, `ownLook` the colours of frames and arrows.
    void Draw(Bitmap& target, const Rect& area, uint32_t mode, const BlitParams& params,
              const FX* ownLook) const;

private:
    void DrawPicture(Bitmap& target, const Rect& place, uint32_t mode, const BlitParams& params) const;
    void DrawArrow(Bitmap& target, const Rect& area, const Colour& colour, uint32_t mode,
                   const BlitParams& params) const;
};

/// Elements from which the background of a control in one state is drawn. If `images` is empty, the default
/// elements for this type of control are used.
struct StyleImageList {
    /// Elements shared by all controls of this type. The style table owns them.
    const std::vector<StyleImage>* typeImages = nullptr;
    std::vector<StyleImage> images;

    /// Draws the background of a control into the control's bitmap. If the control has no bitmap, draws into
    /// the bitmap in which the control is displayed. `background` is the control's background picture, or
    /// null if it has none. `scaled` keeps a copy of it in the size of the control.
    void Draw(GObject& object, const Bitmap* background, ScaledPicture& scaled) const;
};

} // namespace ambrel
