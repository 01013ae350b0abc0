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

/// One element of a control's face.
struct StyleImage {
    enum Kind {
        Frame = 1,
        GradientFrame = 2,
        Picture = 3,
        ArrowUp = 6,
        ArrowDown = 7,
        ArrowLeft = 8,
        ArrowRight = 9
    };

    int kind = 0;
    /// In pixels, or as fractions of the object where the flags below say so.
    Rect placement{0, 0, 1, 1};
    bool relativeX = true;
    bool relativeY = true;
    bool relativeWidth = true;
    bool relativeHeight = true;

    /// A picture comes from the first of these that is there.
    std::shared_ptr<Bitmap> bitmap;
    WString fileName;
    Bank* bank = nullptr;
    int row = 0;
    int column = 0;
    /// Pixels of this colour are left out, whatever the object's look says.
    std::optional<Colour> key;

    /// For frames and arrows; not owned. The first element of a face takes the look of the object instead.
    const FX* look = nullptr;

    /// Pictures are drawn with the mode and its parameters, frames and arrows with the look.
    void Draw(Bitmap& target, const Rect& area, uint32_t mode, const BlitParams& params,
              const FX* ownLook) const;

private:
    void DrawPicture(Bitmap& target, const Rect& place, uint32_t mode, const BlitParams& params) const;
    void DrawArrow(Bitmap& target, const Rect& area, const Colour& colour, uint32_t mode,
                   const BlitParams& params) const;
};

/// The face of a control in one state: its own elements, or those that all controls of its type share.
struct StyleImageList {
    /// Owned by the style table.
    const std::vector<StyleImage>* typeImages = nullptr;
    std::vector<StyleImage> images;

    /// Draws onto the object's bitmap, or onto its target at the object's place. The picture that the look
    /// names for the background takes the place of the shared elements.
    void Draw(GObject& object, const Bitmap* background) const;
};

} // namespace ambrel
