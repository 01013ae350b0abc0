#pragma once

#include "engine/gui/base/GObject.h"

#include <optional>

namespace ambrel {

class Bitmap;

/// A text that an image shows in place of a picture.
class HostedText {
public:
    /// Paints the text where the image lies, its edges blended with what is there. False where only a bitmap
    /// of the image will do.
    virtual bool DrawOnTarget(GObject& shown) = 0;
    /// The place that takes all clicks, transparent or not. One unit is the image's own size, which may be
    /// less. Nothing where the image decides.
    virtual std::optional<Rect> ClickPlace() const { return {}; }
    /// Fills such a bitmap.
    virtual void PaintOnto(Bitmap& bitmap) = 0;
    /// Whether the text looks other than when this was asked last.
    virtual bool HasChanged() = 0;
    /// Whether the text hides what lies below the mouse.
    virtual bool CoversMouse() = 0;
    /// The image is at another place, or has another size.
    virtual void HostMoved() = 0;
    virtual GObject& Object() = 0;

protected:
    ~HostedText() = default;
};

} // namespace ambrel
