#include "tools/makebank/Drawing.h"

#include <librsvg/rsvg.h>

#include <algorithm>
#include <fstream>
#include <sstream>

namespace {

constexpr uint32_t OutlineColour = 0xFF101828;
constexpr double PressedOpacity = 0.82;

using Context = std::unique_ptr<cairo_t, Picture::Destroy>;

void Replace(std::string& text, const std::string& from, const std::string& to) {
    for (size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

/// Returns the background colour of a button with a special colour: lighter under the mouse, darker when
/// pressed.
std::string Shade(const std::string& colour, int state) {
    constexpr double factors[] = {1.0, 1.25, 0.7};
    char text[8] = "#";
    for (int i = 1; i < 7; i += 2) {
        const int channel = std::stoi(colour.substr(i, 2), nullptr, 16);
        std::snprintf(text + i, 3, "%02X", std::min(255, static_cast<int>(channel * factors[state])));
    }
    return text;
}

std::string FaceOf(const Cell& cell) {
    return cell.colour.empty() ? cell.palette.faces[cell.state] : Shade(cell.colour, cell.state);
}

/// An SVG file in which "{face}" was replaced by the background colour of the button.
class Svg {
public:
    Svg(const std::string& file, const Cell& cell) : file_(file) {
        std::ifstream in(file);
        if (!in) throw std::runtime_error("cannot read " + file);
        std::stringstream content;
        content << in.rdbuf();
        std::string text = content.str();
        Replace(text, "{face}", FaceOf(cell));
        if (cell.finish == Finish::Sharp) Replace(text, "<svg ", "<svg shape-rendering=\"crispEdges\" ");
        GError* error = nullptr;
        handle_.reset(
            rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error));
        if (!handle_) throw std::runtime_error(file + ": " + error->message);
        if (!rsvg_handle_get_intrinsic_size_in_pixels(handle_.get(), &width_, &height_))
            throw std::runtime_error(file + ": it has no size");
    }

    double Width() const { return width_; }
    double Height() const { return height_; }

    void Draw(cairo_t* context) const {
        const RsvgRectangle area{0, 0, width_, height_};
        GError* error = nullptr;
        if (!rsvg_handle_render_document(handle_.get(), context, &area, &error))
            throw std::runtime_error(file_ + ": " + error->message);
    }

private:
    struct Unref {
        void operator()(RsvgHandle* handle) const { g_object_unref(handle); }
    };
    std::string file_;
    std::unique_ptr<RsvgHandle, Unref> handle_;
    double width_ = 0, height_ = 0;
};

Picture DrawLayer(const Svg& svg, const Cell& cell) {
    Picture layer(cell.width, cell.height);
    const Context context(cairo_create(layer.Surface()));
    if (cell.finish == Finish::Sharp) cairo_set_antialias(context.get(), CAIRO_ANTIALIAS_NONE);
    const double width = svg.Width(), height = svg.Height();
    cairo_translate(context.get(), (cell.width - static_cast<int>(width)) / 2,
                    (cell.height - static_cast<int>(height)) / 2);
    cairo_translate(context.get(), width / 2, height / 2);
    cairo_rotate(context.get(), cell.turns * 1.5707963267948966);
    cairo_scale(context.get(), cell.mirror ? -1 : 1, cell.flip ? -1 : 1);
    cairo_translate(context.get(), -width / 2, -height / 2);
    svg.Draw(context.get());
    return layer;
}

/// Adds a dark outline, so that the picture is visible on any background.
void Outline(Picture& picture) {
    std::vector<uint32_t*> rim;
    const auto isNearDrawing = [&](int atX, int atY) {
        for (int y = std::max(atY - 1, 0); y <= std::min(atY + 1, picture.Height() - 1); ++y)
            for (int x = std::max(atX - 1, 0); x <= std::min(atX + 1, picture.Width() - 1); ++x)
                if (picture.At(x, y) >> 24 >= 128) return true;
        return false;
    };
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x)
            if (picture.At(x, y) >> 24 < 128 && isNearDrawing(x, y)) rim.push_back(&picture.At(x, y));
    for (uint32_t* pixel : rim) *pixel = OutlineColour;
}

void Lay(const Picture& layer, const Picture& on) {
    const Context context(cairo_create(on.Surface()));
    const auto stamp = [&](int x, int y) {
        cairo_set_source_surface(context.get(), layer.Surface(), x, y);
        cairo_paint(context.get());
    };
    cairo_set_operator(context.get(), CAIRO_OPERATOR_DEST_OUT);
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) stamp(x, y);
    cairo_set_operator(context.get(), CAIRO_OPERATOR_OVER);
    stamp(0, 0);
}

} // namespace

Picture Draw(const std::vector<std::string>& files, const Cell& wanted) {
    Cell cell = wanted;
    if (cell.width == 0) {
        const Svg first(files.front(), cell);
        cell.width = static_cast<int>(first.Width());
        cell.height = static_cast<int>(first.Height());
    }
    Picture drawn(cell.width, cell.height);
    for (const std::string& file : files) Lay(DrawLayer(Svg(file, cell), cell), drawn);
    if (cell.outlined) Outline(drawn);
    return drawn;
}

Picture Draw(const std::string& folder, const Cell& cell) {
    const auto fileOf = [&](const std::string& name) { return folder + "/" + name + ".svg"; };
    if (cell.drawing.empty()) return Picture(cell.width, cell.height);
    std::vector<std::string> files;
    std::istringstream names(cell.drawing);
    for (std::string name; std::getline(names, name, '+');) files.push_back(fileOf(name));
    Picture sign = Draw(files, cell);
    const bool isPressed = cell.state == 2 && (cell.finish == Finish::Button || !cell.ground.empty());
    if (!isPressed && cell.ground.empty()) return sign;

    Picture drawn(cell.width, cell.height);
    const Context context(cairo_create(drawn.Surface()));
    if (!cell.ground.empty()) {
        // Copy the cell without its rotation and mirroring, to draw the background. The light on the
        // background always comes from the upper left.
        Cell place = cell;
        place.mirror = place.flip = false;
        place.turns = 0;
        const Picture ground = DrawLayer(Svg(fileOf(cell.ground), place), place);
        cairo_set_source_surface(context.get(), ground.Surface(), 0, 0);
        cairo_paint(context.get());
    }
    cairo_set_source_surface(context.get(), sign.Surface(), isPressed, isPressed);
    cairo_paint_with_alpha(context.get(), isPressed ? PressedOpacity : 1.0);
    return drawn;
}

uint32_t ParseColour(const std::string& colour) {
    return Black | static_cast<uint32_t>(std::stoul(colour.substr(1), nullptr, 16));
}

uint32_t BlendPixels(uint32_t over, uint32_t ground) {
    const uint32_t rest = 255 - (over >> 24);
    uint32_t result = Black;
    for (int shift = 0; shift < 24; shift += 8) {
        const uint32_t channel = (over >> shift & 0xFF) + ((ground >> shift & 0xFF) * rest + 127) / 255;
        result |= std::min(channel, 255u) << shift;
    }
    return result;
}

uint32_t Finished(uint32_t pixel, const Cell& cell) {
    const uint32_t alpha = pixel >> 24;
    switch (cell.finish) {
    case Finish::Plain: return BlendPixels(pixel, Black);
    case Finish::Button:
        return cell.bare && cell.state == 0 && alpha < 96 ? Magenta
                                                          : BlendPixels(pixel, ParseColour(FaceOf(cell)));
    case Finish::Keyed: return alpha < 96 ? Magenta : BlendPixels(pixel, ParseColour(cell.palette.panel));
    case Finish::Sharp: return alpha < 128 ? Magenta : BlendPixels(pixel, ParseColour(cell.palette.panel));
    }
    return Magenta;
}
