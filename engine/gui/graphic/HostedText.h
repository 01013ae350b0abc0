#pragma once

#include "engine/gui/base/GObject.h"

#include <optional>

namespace ambrel {

class Bitmap;

/// A text that an ImageObject displays instead of a picture.
class HostedText {
public:
    /// Draws the text directly into the bitmap in which the ImageObject `shown` is displayed. Returns false
    /// if this is impossible. The caller must then use DrawToBitmap().
    virtual bool DrawTextOnTarget(GObject& shown) = 0;
    /// Returns the area in which the text reacts to clicks, even where it is transparent. Coordinates are
    /// fractions of the size of the ImageObject. If the function returns nothing, only the opaque pixels of
    /// the letters react.
    virtual std::optional<Rect> ClickableArea() const { return {}; }
    /// Draws the text into a bitmap.
    virtual void DrawToBitmap(Bitmap& bitmap) = 0;
    /// True if the text has changed since the last call of this function.
    virtual bool HasTextChanged() = 0;
    /// True if the text is opaque at the mouse position.
    virtual bool IsTextUnderMouse() = 0;
    /// Called after the ImageObject that displays the text was moved or resized.
    virtual void HostObjectMoved() = 0;
    virtual GObject& Object() = 0;

protected:
    ~HostedText() = default;
};

} // namespace ambrel
