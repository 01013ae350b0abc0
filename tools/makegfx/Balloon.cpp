#include "tools/makebank/Drawing.h"
#include "tools/makegfx/Makers.h"

#include <cmath>
#include <numbers>

void MakeBalloonAnimation(const std::string& drawing, const std::string& file) {
    constexpr int frames = 12, margin = 10;
    constexpr double widest = 0.11; // largest angle of the swinging balloon, in radians
    constexpr uint32_t frameMarker = 0xFFFF0000, gapMarker = 0xFF00FF00;
    Cell cell;
    cell.width = cell.height = 0; // 0 stands for the size of the drawing
    const Picture balloon = Draw(std::vector{drawing}, cell);
    const int width = balloon.Width() + 2 * margin + 2, height = balloon.Height() + 2 * margin + 2;
    Picture bank(width, frames * height);
    const std::unique_ptr<cairo_t, Picture::Destroy> context(cairo_create(bank.Surface()));
    for (int frame = 0; frame < frames; ++frame) {
        const double phase = 2 * std::numbers::pi * frame / frames;
        cairo_save(context.get());
        // Rotate around a point in the upper third of the picture, so that the basket swings more than the
        // balloon.
        cairo_translate(context.get(), width / 2.0 + 3 * std::sin(phase), frame * height + height * 0.3);
        cairo_rotate(context.get(), widest * std::cos(phase));
        cairo_translate(context.get(), -balloon.Width() / 2.0, margin + 1 - height * 0.3);
        cairo_set_source_surface(context.get(), balloon.Surface(), 0, 0);
        cairo_paint(context.get());
        cairo_restore(context.get());
    }
    // Draw lines around each frame of the animation, so that programs can find the frames. The upper and left
    // lines have another colour than the lower and right ones.
    for (int frame = 0; frame < frames; ++frame) {
        const int top = frame * height, bottom = top + height - 1;
        for (int x = 0; x < width - 1; ++x) bank.At(x, top) = frameMarker;
        for (int y = top; y < bottom; ++y) bank.At(0, y) = frameMarker;
        for (int x = 0; x < width; ++x) bank.At(x, bottom) = gapMarker;
        for (int y = top; y < bottom; ++y) bank.At(width - 1, y) = gapMarker;
    }
    if (cairo_surface_write_to_png(bank.Surface(), file.c_str()) != CAIRO_STATUS_SUCCESS)
        throw std::runtime_error("cannot write " + file);
}
