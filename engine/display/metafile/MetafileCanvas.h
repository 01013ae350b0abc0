#pragma once

#include "engine/display/metafile/ShapeFill.h"

#include <cstdint>
#include <span>
#include <variant>
#include <vector>

namespace ambrel {

struct MetafilePen {
    bool visible = true;
    double width = 0; ///< logical; thin ones are one pixel wide
    Colour colour;
};

struct MetafileBrush {
    enum Hatch { Plain = -1, Across, Down, Falling, Rising, Cross, DiagonalCross };
    bool visible = true;
    int hatch = Plain;
    Colour colour{255, 255, 255};
};

struct MetafileFont {
    double height = 12; ///< logical; of the letters when negative, of the whole cell otherwise
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strike = false;
    WString face;
    double angle = 0; ///< of the line, in tenths of a degree against the clock
};

using MetafileObject = std::variant<std::monostate, MetafilePen, MetafileBrush, MetafileFont>;

/// Draws what the records of metafiles ask for: keeps the state they change and turns all they draw into
/// filled shapes. Coordinates are logical ones.
class MetafileCanvas {
public:
    /// `device` is the part of the metafile's own device that fills the area of the bitmap.
    MetafileCanvas(Bitmap& bitmap, const Rect& area, const Rect& device);

    struct State {
        /// x' = xx * x + xy * y + dx, then from the window to the viewport.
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
    /// Negative levels count from the last one saved, positive ones from the first.
    void Restore(int level);

    /// Puts an object into the first free place.
    void Create(MetafileObject object);
    void CreateAt(size_t index, MetafileObject object);
    void Select(size_t index);
    void Select(const MetafileObject& object);
    void Delete(size_t index);

    /// Closed figures are filled and outlined, open ones only outlined.
    void Draw(const Shape& shape);
    void Fill(const Shape& shape);
    void Outline(const Shape& shape);
    void FillRect(const Rect& area, const Colour& colour);
    void ClipTo(const Rect& area);
    /// Moves the position along when the state says so.
    void DrawText(ShapePoint at, const WString& text);
    /// A device-independent bitmap with its header; `source` in its pixels from the top left, empty for all.
    void DrawPicture(const Rect& dest, const Rect& source, std::span<const uint8_t> picture,
                     std::span<const uint8_t> pixels, uint32_t operation);

    ShapePoint ToPixels(ShapePoint logical) const;

private:
    Rect PixelArea(const Rect& logical) const;
    Shape ToPixels(const Shape& shape) const;
    ShapePoint Scales() const;
    double Scale() const { return Scales().y; }
    void DrawMapped(ShapePoint at, const Rect& box, ShapePoint stretch, const WString& markup, int points);
    void FillSpans(const Shape& pixels, bool winding, const Colour& colour, int hatch);

    Bitmap& bitmap_;
    const Rect area_;
    const Rect device_;
    std::vector<State> saved_;
    std::vector<MetafileObject> objects_;
};

} // namespace ambrel
