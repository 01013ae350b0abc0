// Assembles picture banks from drawings.
//
//   makebank DRAWINGS MANIFEST BANK.png    draws the bank that the manifest describes
//   makebank --names NAMES.h MANIFEST...   writes the cells of named pictures for the code
//   makebank --sheet BANK.png SHEET.png    prints a bank with the numbers of its cells
//   makebank --picture DRAWING.svg PICTURE.png [GROUND]
//                                          draws one picture; with a ground (#RRGGBB) that its edges are
//                                          blended with, the rest becomes the transparent colour

#include "Manifest.h"
#include "Picture.h"
#include "Sheet.h"

#include <librsvg/rsvg.h>

#include <fstream>
#include <iostream>
#include <sstream>

namespace {

constexpr uint32_t Magenta = 0xFFFF00FF;
constexpr uint32_t Marker = 0xFFFF0000;
constexpr uint32_t Black = 0xFF000000;
constexpr uint32_t PanelGround = 0xFF1F3B6A;
constexpr const char* Faces[] = {"#2F5B9C", "#3246E6", "#1E3278"};
constexpr uint32_t FacePixels[] = {0xFF2F5B9C, 0xFF3246E6, 0xFF1E3278};
constexpr double PressedOpacity = 0.82;

void Replace(std::string& text, const std::string& from, const std::string& to) {
    for (size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

/// The face of a button that has a colour of its own: lighter under the mouse, darker when pressed.
std::string Shade(const std::string& colour, int state) {
    constexpr double factors[] = {1.0, 1.25, 0.7};
    char text[8] = "#";
    for (int i = 1; i < 7; i += 2) {
        const int channel = std::stoi(colour.substr(i, 2), nullptr, 16);
        std::snprintf(text + i, 3, "%02X", std::min(255, static_cast<int>(channel * factors[state])));
    }
    return text;
}

std::string ReadDrawing(const std::string& file, const Cell& cell) {
    std::ifstream in(file);
    if (!in) throw std::runtime_error("cannot read " + file);
    std::stringstream content;
    content << in.rdbuf();
    std::string svg = content.str();
    Replace(svg, "{face}", cell.colour.empty() ? Faces[cell.state] : Shade(cell.colour, cell.state));
    return svg;
}

/// The drawing alone, centred in a transparent cell; a cell without a size takes the drawing's.
Picture Render(const std::string& file, Cell cell) {
    const std::string svg = ReadDrawing(file, cell);
    GError* error = nullptr;
    const std::unique_ptr<RsvgHandle, decltype(&g_object_unref)> drawing(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error), g_object_unref);
    if (!drawing) throw std::runtime_error(file + ": " + error->message);
    double width = cell.width;
    double height = cell.height;
    rsvg_handle_get_intrinsic_size_in_pixels(drawing.get(), &width, &height);
    if (cell.width == 0) {
        cell.width = static_cast<int>(width);
        cell.height = static_cast<int>(height);
    }

    Picture picture(cell.width, cell.height);
    const std::unique_ptr<cairo_t, Picture::Destroy> context(cairo_create(picture.Surface()));
    if (cell.finish == Finish::Sharp) cairo_set_antialias(context.get(), CAIRO_ANTIALIAS_NONE);
    const bool pressed = cell.finish == Finish::Button && cell.state == 2;
    const int offset = pressed ? 1 : 0;
    cairo_translate(context.get(), (cell.width - static_cast<int>(width)) / 2 + offset,
                    (cell.height - static_cast<int>(height)) / 2 + offset);
    cairo_translate(context.get(), width / 2, height / 2);
    cairo_rotate(context.get(), cell.turns * 1.5707963267948966);
    cairo_scale(context.get(), cell.mirror ? -1 : 1, cell.flip ? -1 : 1);
    cairo_translate(context.get(), -width / 2, -height / 2);
    const RsvgRectangle area{0, 0, width, height};
    cairo_push_group(context.get());
    if (!rsvg_handle_render_document(drawing.get(), context.get(), &area, &error))
        throw std::runtime_error(file + ": " + error->message);
    cairo_pop_group_to_source(context.get());
    cairo_paint_with_alpha(context.get(), pressed ? PressedOpacity : 1.0);
    cairo_surface_flush(picture.Surface());
    return picture;
}

/// `over` is multiplied by its alpha already.
uint32_t Blend(uint32_t over, uint32_t ground) {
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
    case Finish::Plain: return Blend(pixel, Black);
    case Finish::Button: return Blend(pixel, FacePixels[cell.state]);
    case Finish::Keyed: return alpha < 96 ? Magenta : Blend(pixel, PanelGround);
    case Finish::Sharp: return alpha < 128 ? Magenta : Blend(pixel, PanelGround);
    }
    return Magenta;
}

void DrawPicture(const std::string& drawing, const std::string& file, const std::string& ground) {
    Cell cell;
    cell.width = cell.height = 0; // the drawing's own size
    Picture picture = Render(drawing, cell);
    const uint32_t groundPixel = ground.empty() ? Black : Black | std::stoul(ground.substr(1), nullptr, 16);
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x) {
            uint32_t& pixel = picture.At(x, y);
            pixel = !ground.empty() && pixel >> 24 < 96 ? Magenta : Blend(pixel, groundPixel);
        }
    cairo_surface_mark_dirty(picture.Surface());
    picture.Save(file);
}

/// Where each cell's corner pixel lies, and the size of the picture that holds them.
struct Layout {
    std::vector<std::pair<int, int>> corners;
    int width = 0;
    int height = 0;
};

Layout Arrange(const Manifest& manifest) {
    Layout layout;
    int x = 0;
    int y = 0;
    int row = 0;
    int rowHeight = 1; // a row without a picture is a single line
    for (const Cell& cell : manifest.cells) {
        for (; row < cell.row; ++row) {
            y += rowHeight;
            rowHeight = 1;
            x = 0;
        }
        layout.corners.emplace_back(x, y);
        if (cell.column == 0) rowHeight = cell.height + 2;
        x += cell.width + 2;
        layout.width = std::max(layout.width, x);
    }
    layout.height = y + rowHeight;
    // One spare column right of a short row would be read as a corner: keep two or none.
    for (const auto& corner : layout.corners) {
        const size_t index = &corner - layout.corners.data();
        if (corner.first + manifest.cells[index].width + 2 == layout.width - 1) ++layout.width;
    }
    return layout;
}

void DrawBank(const std::string& drawings, const std::string& manifestFile, const std::string& bankFile) {
    const Manifest manifest = Manifest::Read(manifestFile);
    const Layout layout = Arrange(manifest);
    Picture bank(layout.width, layout.height);
    for (int y = 0; y < layout.height; ++y)
        for (int x = 0; x < layout.width; ++x) bank.At(x, y) = Black;
    for (size_t i = 0; i < manifest.cells.size(); ++i) {
        const Cell& cell = manifest.cells[i];
        const auto [left, top] = layout.corners[i];
        for (int x = 0; x <= cell.width; ++x) bank.At(left + x, top) = Marker;
        for (int y = 0; y <= cell.height; ++y) bank.At(left, top + y) = Marker;
        Picture picture = cell.drawing.empty() ? Picture(cell.width, cell.height)
                                               : Render(drawings + "/" + cell.drawing + ".svg", cell);
        for (int y = 0; y < cell.height; ++y)
            for (int x = 0; x < cell.width; ++x) bank.At(left + 1 + x, top + 1 + y) = Finished(picture.At(x, y), cell);
    }
    cairo_surface_mark_dirty(bank.Surface());
    bank.Save(bankFile);
}

std::string CamelCase(const std::string& name) {
    std::string result;
    bool start = true;
    for (char c : name) {
        if (c == '-') start = true;
        else {
            result += start ? static_cast<char>(std::toupper(c)) : c;
            start = false;
        }
    }
    return result;
}

void WriteNames(const std::string& header, const std::vector<std::string>& manifests) {
    std::ofstream out(header);
    out << "#pragma once\n\n// Written by makebank from the manifests in assets/banks.\n\n"
           "namespace ambrel {\n\n/// A cell of a picture bank; the highlighted and pressed states follow it.\n"
           "struct PictureCell {\n    int row;\n    int column;\n};\n\nnamespace picture {\n";
    for (const std::string& file : manifests) {
        const Manifest manifest = Manifest::Read(file);
        out << "\nnamespace " << manifest.bank << " {\n";
        for (const Cell& cell : manifest.cells)
            if (!cell.name.empty())
                out << "inline constexpr PictureCell " << CamelCase(cell.name) << "{" << cell.row << ", " << cell.column
                    << "};\n";
        out << "} // namespace " << manifest.bank << "\n";
    }
    out << "\n} // namespace picture\n} // namespace ambrel\n";
    if (!out.flush()) throw std::runtime_error("cannot write " + header);
}

} // namespace

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    try {
        if (words.size() >= 3 && words[0] == "--names") WriteNames(words[1], {words.begin() + 2, words.end()});
        else if (words.size() == 3 && words[0] == "--sheet") PrintContactSheet(words[1], words[2]);
        else if (words.size() >= 3 && words[0] == "--picture")
            DrawPicture(words[1], words[2], words.size() > 3 ? words[3] : "");
        else if (words.size() == 3) DrawBank(words[0], words[1], words[2]);
        else throw std::runtime_error("expected DRAWINGS MANIFEST BANK.png");
    } catch (const std::exception& error) {
        std::cerr << "makebank: " << (words.size() > 1 ? words[1] + ": " : "") << error.what() << '\n';
        return 1;
    }
}
