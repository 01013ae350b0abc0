// Draws the picture of the on-screen keyboard from the table of its keys:
//
//   makekeyboard KEYBOARD.png

#include "engine/gui/controls/KeyboardKeys.h"
#include "tools/makebank/Picture.h"

#include <iostream>
#include <numbers>

namespace {

using namespace ambrel;

/// Pixels of the picture for each unit in the table of keys. The keyboard is enlarged on large canvases, and
/// its letters must then be sharp.
constexpr int Fineness = 4;

// Splits a colour written as 0xRRGGBB into the components from 0 to 1 that cairo expects: 0x3A6CB4
// becomes 58/255, 108/255 and 180/255. Red is not masked, so the bits above the lowest 24 must be
// zero.
struct Rgb {
    double red, green, blue;
    explicit constexpr Rgb(int colour)
        : red((colour >> 16) / 255.0), green((colour >> 8 & 255) / 255.0), blue((colour & 255) / 255.0) {}
};
constexpr Rgb Top(0x3A6CB4), Bottom(0x264A83), Light(0x5C8BCC), Dark(0x000D26), Text(0xF5F9FF),
    Soft(0xB9D0F0), Unlit(0x16305C);

// Wraps a cairo context whose state persists between calls: a clip set by Clip() limits all later
// drawing until the next Clip(), while the drawing methods each set their own colour source.
class Painter {
public:
    // The scale lets all other methods take coordinates and font sizes in units of the key table
    // instead of pixels.
    explicit Painter(const Picture& picture) : context_(cairo_create(picture.Surface())) {
        cairo_scale(context_.get(), Fineness, Fineness);
        cairo_select_font_face(context_.get(), "DejaVu Sans", CAIRO_FONT_SLANT_NORMAL,
                               CAIRO_FONT_WEIGHT_NORMAL);
    }

    /// Limits drawing to a rectangle with rounded corners.
    void Clip(double x, double y, double width, double height) {
        constexpr double Radius = 2, Quarter = std::numbers::pi / 2;
        const double left = x + Radius, top = y + Radius;
        const double right = x + width - Radius, bottom = y + height - Radius;
        // cairo_clip() intersects with the existing clip, so without this reset a second key
        // beside the first would have nothing left to draw on.
        cairo_reset_clip(context_.get());
        cairo_new_path(context_.get());
        // Angles grow clockwise because y points down. Each arc is joined to the end of the
        // previous one by a straight line, which forms the edges, so the corners must stay in this
        // order.
        cairo_arc(context_.get(), left, top, Radius, 2 * Quarter, 3 * Quarter);
        cairo_arc(context_.get(), right, top, Radius, 3 * Quarter, 4 * Quarter);
        cairo_arc(context_.get(), right, bottom, Radius, 0, Quarter);
        cairo_arc(context_.get(), left, bottom, Radius, Quarter, 2 * Quarter);
        cairo_clip(context_.get());
    }
    void Fill(const Rgb& colour, double x, double y, double width, double height) {
        Use(colour);
        cairo_rectangle(context_.get(), x, y, width, height);
        cairo_fill(context_.get());
    }
    void Shade(double x, double y, double width, double height) {
        // Both ends have the same x, so the colour changes only from top to bottom.
        cairo_pattern_t* shade = cairo_pattern_create_linear(0, y, 0, y + height);
        cairo_pattern_add_color_stop_rgb(shade, 0, Top.red, Top.green, Top.blue);
        cairo_pattern_add_color_stop_rgb(shade, 1, Bottom.red, Bottom.green, Bottom.blue);
        cairo_set_source(context_.get(), shade);
        // The context holds its own reference to the pattern, so ours can be released before
        // painting.
        cairo_pattern_destroy(shade);
        cairo_rectangle(context_.get(), x, y, width, height);
        cairo_fill(context_.get());
    }
    /// Writes a text whose centre is at x and whose baseline is at y.
    void Write(const std::string& text, const Rgb& colour, double size, double x, double y) {
        cairo_set_font_size(context_.get(), size);
        cairo_text_extents_t extents;
        cairo_text_extents(context_.get(), text.c_str(), &extents);
        Use(colour);
        // Centres the visible ink, which starts x_bearing to the right of the pen. With x = 20, a
        // width of 8 and a bearing of 1, the pen starts at 15 and the ink covers 16 to 24.
        cairo_move_to(context_.get(), x - extents.width / 2 - extents.x_bearing, y);
        cairo_show_text(context_.get(), text.c_str());
    }

private:
    void Use(const Rgb& colour) {
        cairo_set_source_rgb(context_.get(), colour.red, colour.green, colour.blue);
    }

    std::unique_ptr<cairo_t, Picture::Destroy> context_;
};

// Chooses the caption by the key's unshifted character: a word for special keys, nothing for the
// space bar, one capital for letters and two characters for the rest.
void WriteCaption(Painter& painter, const KeyboardKey& key) {
    const double middle = key.x + key.width / 2.0;
    const double line = key.y + key.height - 10;
    // Keeps one byte per character, which suits ASCII only, since cairo reads the text as UTF-8.
    const auto letter = [](char16_t unit) { return std::string(1, static_cast<char>(unit)); };
    switch (key.plain) {
    case keyboard::Backspace: return painter.Write("Back", Text, 11, middle, line);
    case keyboard::Tab: return painter.Write("Tab", Text, 11, middle, line);
    case keyboard::Enter: return painter.Write("Enter", Text, 11, middle, line);
    case keyboard::CapsLock: return painter.Write("Caps", Text, 11, middle - 5, line);
    case ' ': return;
    }
    if (key.plain >= 'a' && key.plain <= 'z')
        return painter.Write(letter(key.shifted), Text, 13, middle, line + 1);
    // The plain character goes to the lower left and the shifted one, smaller and softer, to the
    // upper right.
    painter.Write(letter(key.plain), Text, 13, middle - 5, key.y + key.height - 6);
    painter.Write(letter(key.shifted), Soft, 11, middle + 6, key.y + 12);
}

// Builds a raised key from overlapping layers, so the order matters. For a width of 30, Dark
// covers columns 0 to 29, Light 0 to 28 and the shading 1 to 28, which leaves a light left edge
// and a dark right edge; top and bottom work alike.
void DrawKey(Painter& painter, const KeyboardKey& key) {
    painter.Clip(key.x, key.y, key.width, key.height);
    painter.Fill(Dark, key.x, key.y, key.width, key.height);
    painter.Fill(Light, key.x, key.y, key.width - 1, key.height - 1);
    painter.Shade(key.x + 1, key.y + 1, key.width - 2, key.height - 2);
    WriteCaption(painter, key);
    // The light is painted last, over the shading, and is still cut off by the clip of this key.
    if (key.plain == keyboard::CapsLock)
        painter.Fill(Unlit, keyboard::LightX, keyboard::LightY, keyboard::LightWidth, keyboard::LightHeight);
}

} // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::cerr << "makekeyboard: expected KEYBOARD.png\n";
        return 1;
    }
    try {
        // The size in pixels uses the same factor as the scale in Painter, so the whole table fits
        // exactly.
        Picture picture(keyboard::Width * Fineness, keyboard::Height * Fineness);
        Painter painter(picture);
        for (const KeyboardKey& key : keyboard::Keys) DrawKey(painter, key);
        // Save the picture with its transparent background, which Picture::Save() would remove.
        if (cairo_surface_write_to_png(picture.Surface(), arguments[1]) != CAIRO_STATUS_SUCCESS)
            throw std::runtime_error(std::string("cannot write ") + arguments[1]);
    } catch (const std::exception& error) {
        std::cerr << "makekeyboard: " << error.what() << '\n';
        return 1;
    }
}
