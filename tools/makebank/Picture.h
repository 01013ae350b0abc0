#pragma once

#include <cairo.h>

#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>

/// A picture in memory. Pixels are 0xAARRGGBB, with colours multiplied by alpha.
class Picture {
public:
    Picture(int width, int height)
        : Picture(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height)) {}

    static Picture Load(const std::string& file) {
        Picture loaded(cairo_image_surface_create_from_png(file.c_str()));
        Picture copy(loaded.Width(), loaded.Height());
        const std::unique_ptr<cairo_t, Destroy> context(cairo_create(copy.Surface()));
        cairo_set_source_surface(context.get(), loaded.Surface(), 0, 0);
        cairo_paint(context.get());
        return copy;
    }

    int Width() const { return cairo_image_surface_get_width(Surface()); }
    int Height() const { return cairo_image_surface_get_height(Surface()); }
    cairo_surface_t* Surface() const { return surface_.get(); }

    uint32_t& At(int x, int y) {
        unsigned char* row =
            cairo_image_surface_get_data(Surface()) + y * cairo_image_surface_get_stride(Surface());
        return reinterpret_cast<uint32_t*>(row)[x];
    }

    /// Saves the picture with 24 bits per pixel.
    void Save(const std::string& file) {
        const std::unique_ptr<cairo_surface_t, Destroy> opaque(cairo_image_surface_create_for_data(
            cairo_image_surface_get_data(Surface()), CAIRO_FORMAT_RGB24, Width(), Height(),
            cairo_image_surface_get_stride(Surface())));
        if (cairo_surface_write_to_png(opaque.get(), file.c_str()) != CAIRO_STATUS_SUCCESS)
            throw std::runtime_error("cannot write " + file);
    }

    struct Destroy {
        void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
        void operator()(cairo_t* context) const { cairo_destroy(context); }
    };

private:
    explicit Picture(cairo_surface_t* surface) : surface_(surface) {
        if (cairo_surface_status(surface) != CAIRO_STATUS_SUCCESS)
            throw std::runtime_error(cairo_status_to_string(cairo_surface_status(surface)));
    }

    std::unique_ptr<cairo_surface_t, Destroy> surface_;
};
