/*
 * Compares PngDecoder with libpng, using one benchmark for each PNG file found on disk. The
 * benchmarks are registered during static initialisation, each with the path of its picture. The
 * file is loaded into memory before measuring starts, so both sides decode the same bytes without
 * disk access.
 */
#include "bench/Compare.h"
#include "engine/display/files/PngDecoder.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <png.h>

namespace ambrel {

namespace {

using Bytes = std::vector<uint8_t>;

/// Reads a picture for a 32-bit screen with libpng.
void ReadWithLibrary(const Bytes& file, std::vector<uint8_t>& pixels) {
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    const uint8_t* at = file.data();
    // The read position is passed by address, so each call continues where the last one stopped.
    png_set_read_fn(png, &at, [](png_structp p, png_bytep data, size_t size) {
        auto& from = *static_cast<const uint8_t**>(png_get_io_ptr(p));
        std::copy_n(from, size, data);
        from += size;
    });
    png_read_info(png, info);
    // Brings all colour types to four bytes per pixel: blue, green, red, then alpha or a zero
    // filler.
    png_set_expand(png);
    png_set_strip_16(png);
    png_set_gray_to_rgb(png);
    png_set_bgr(png);
    png_set_filler(png, 0, PNG_FILLER_AFTER);
    // Must precede the query of the row size: 100 opaque pixels with 8-bit RGB take 300 bytes
    // before the conversions, but 400 after them.
    png_read_update_info(png, info);
    const size_t rowSize = png_get_rowbytes(png, info);
    const png_uint_32 height = png_get_image_height(png, info);
    pixels.resize(rowSize * height);
    for (png_uint_32 y = 0; y < height; ++y) png_read_row(png, pixels.data() + rowSize * y, nullptr);
    png_destroy_read_struct(&png, &info, nullptr);
}

void Read(benchmark::State& state, const std::filesystem::path& path) {
    std::ifstream in(path, std::ios::binary);
    const Bytes file{std::istreambuf_iterator<char>(in), {}};
    MemoryFile sizeStream(file);
    int width = 0;
    int height = 0;
    PngDecoder().ReadSize(sizeStream, width, height);
    Bitmap bitmap;
    bitmap.Create({.width = width, .height = height, .depth = 32});
    BitmapLock lock(bitmap);
    // Keeps its memory between runs, so only the first one allocates.
    std::vector<uint8_t> pixels;
    CompareSpeed(
        state,
        [&] {
            MemoryFile stream(file);
            PngDecoder().Decode(stream, bitmap);
        },
        [&] { ReadWithLibrary(file, pixels); });
}

/// Registers a benchmark for each picture of the suite, or for each picture in the folder AMBREL_PICTURES.
const bool registered = [] {
    const char* folder = std::getenv("AMBREL_PICTURES");
    // The extension is compared case-sensitively, so ".PNG" files are left out.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder ? folder : AMBREL_SUITE))
        if (entry.path().extension() == ".png")
            benchmark::RegisterBenchmark(entry.path().filename().c_str(), Read, entry.path());
    return true;
}();

} // namespace

} // namespace ambrel
