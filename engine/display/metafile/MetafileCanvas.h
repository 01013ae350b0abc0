#pragma once

#include "engine/display/metafile/ShapeFill.h"

#include <cstdint>
#include <span>
#include <variant>
#include <vector>

namespace ambrel {

struct MetafilePen {
    bool visible = true;
    double width = 0; ///< line width in logical units; at least one pixel is drawn
    Colour colour;
};

struct MetafileBrush {
    enum Hatch { Plain = -1, Across, Down, Falling, Rising, Cross, DiagonalCross };
    bool visible = true;
    int hatch = Plain;
    Colour colour{255, 255, 255};
};

struct MetafileFont {
    /// Font size in logical units. If it is positive, it is the height of the whole line. If it is negative,
    /// it is the height of the letters, without the space above them.
    double height = 12;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strike = false;
    WString face;
    double angle = 0; ///< direction of the text line in tenths of a degree, anticlockwise
};

using MetafileObject = std::variant<std::monostate, MetafilePen, MetafileBrush, MetafileFont>;

/// Draws the shapes, texts and pictures of a vector drawing (metafile). The drawing consists of commands,
/// some of which change settings such as the pen. These settings are kept in `state`. All coordinates are in
/// logical units.
class MetafileCanvas {
public:
    /// Draws into `area` of the bitmap. `device` is the part of the drawing that is shown in this area.
    MetafileCanvas(Bitmap& bitmap, const Rect& area, const Rect& device);

    struct State {
        /// Coordinates of the drawing are converted in two steps. First, they are rotated, scaled and moved:
        ///
        ///     x' = xx * x + xy * y + dx
        ///     y' = yx * x + yy * y + dy
        ///
        /// Then the area given by `windowOrigin` and `windowExtent` is scaled to the area given by
        /// `viewportOrigin` and `viewportExtent`.
        double xx = 1, xy = 0, yx = 0, yy = 1, dx = 0, dy = 0;
        ShapePoint windowOrigin, windowExtent{1, 1}, viewportOrigin, viewportExtent{1, 1};
        MetafilePen pen;
        MetafileBrush brush;
        MetafileFont font;
        Colour textColour{0, 0, 0};
        Colour backColour{255, 255, 255};
        bool opaqueText = true;
        bool winding = false;
        uint32_t textAlign = 0;
        ShapePoint position;
        PixelRect clip;
    };
    State state;

    void Save() { saved_.push_back(state); }
    /// Restores settings stored by Save. If `level` is positive, 1 means the settings stored first. If it is
    /// negative, -1 means those stored last.
    void Restore(int level);

    /// Stores a pen, brush or font under the lowest free number.
    void Create(MetafileObject object);
    void StoreObjectAt(size_t index, MetafileObject object);
    void Select(size_t index);
    void Select(const MetafileObject& object);
    void Delete(size_t index);

    /// Fills the closed figures of the shape and draws the outline of all figures.
    void Draw(const Shape& shape);
    void FillShape(const Shape& shape);
    void Outline(const Shape& shape);
    void FillRect(const Rect& area, const Colour& colour);
    void LimitDrawingToArea(const Rect& area);
    /// Draws a text. Changes the current drawing position if `state.textAlign` requires it.
    void DrawText(ShapePoint at, const WString& text);
    /// Draws a device-independent bitmap. `source` is an area of this bitmap in pixels, measured from the top
    /// left corner. If it is empty, the whole bitmap is drawn.
    void DrawPicture(const Rect& dest, const Rect& source, std::span<const uint8_t> picture,
                     std::span<const uint8_t> pixels, uint32_t operation);

    ShapePoint LogicalToPixels(ShapePoint logical) const;

private:
    Rect LogicalAreaToPixels(const Rect& logical) const;
    Shape LogicalToPixels(const Shape& shape) const;
    ShapePoint PixelsPerLogicalUnit() const;
    double Scale() const { return PixelsPerLogicalUnit().y; }
    void DrawTransformedText(ShapePoint at, const Rect& box, ShapePoint stretch, const WString& markup,
                             int points);
    void FillSpans(const Shape& pixels, bool winding, const Colour& colour, int hatch);

    Bitmap& bitmap_;
    const Rect area_;
    const Rect device_;
    std::vector<State> saved_;
    std::vector<MetafileObject> objects_;
};

} // namespace ambrel
