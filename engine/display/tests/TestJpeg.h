#pragma once

#include "engine/host/WString.h"
#include "platform/files/Paths.h"

#include <cstdio>
#include <functional>
#include <jpeglib.h>
#include <vector>

namespace ambrel {

/// Exif data of cameras that use the Adobe RGB colour space. The value "R03" means Adobe RGB.
inline const std::vector<uint8_t> AdobeRgbNote = {
    'E', 'x', 'i',  'f',  0, 0, 'I', 'I', 42, 0, 8,   0,   0,   0,             // header
    1,   0,   0x69, 0x87, 4, 0, 1,   0,   0,  0, 26,  0,   0,   0, 0, 0, 0, 0, // offset of the next directory
    1,   0,   0x05, 0xA0, 4, 0, 1,   0,   0,  0, 44,  0,   0,   0, 0, 0, 0, 0, // offset of "R03"
    1,   0,   1,    0,    2, 0, 4,   0,   0,  0, 'R', '0', '3', 0, 0, 0, 0, 0};

/// Describes and writes a JPEG file like those of other programs.
struct TestJpeg {
    int width;
    int height;
    /// Fills a row with pixels. The channels of each pixel are stored together.
    std::function<void(int y, std::vector<uint8_t>& row)> fill;
    bool progressive = false;
    bool forPrint = false; ///< four inks instead of red, green and blue
    std::vector<uint8_t> exif{};
    std::vector<uint8_t> profile{};

    void Write(const WString& name) const {
        std::FILE* file = std::fopen(platform::NativePath(name.View()).c_str(), "wb");
        jpeg_compress_struct jpeg = {};
        jpeg_error_mgr errors;
        jpeg.err = jpeg_std_error(&errors);
        jpeg_create_compress(&jpeg);
        jpeg_stdio_dest(&jpeg, file);
        jpeg.image_width = static_cast<JDIMENSION>(width);
        jpeg.image_height = static_cast<JDIMENSION>(height);
        jpeg.input_components = forPrint ? 4 : 3;
        jpeg.in_color_space = forPrint ? JCS_CMYK : JCS_RGB;
        jpeg_set_defaults(&jpeg);
        jpeg_set_quality(&jpeg, 100, TRUE);
        if (progressive) jpeg_simple_progression(&jpeg);
        jpeg_start_compress(&jpeg, TRUE);
        if (!exif.empty())
            jpeg_write_marker(&jpeg, JPEG_APP0 + 1, exif.data(), static_cast<unsigned>(exif.size()));
        if (!profile.empty())
            jpeg_write_icc_profile(&jpeg, profile.data(), static_cast<unsigned>(profile.size()));
        std::vector<uint8_t> row(static_cast<size_t>(width * jpeg.input_components));
        for (int y = 0; y < height; ++y) {
            fill(y, row);
            JSAMPLE* rows[] = {row.data()};
            jpeg_write_scanlines(&jpeg, rows, 1);
        }
        jpeg_finish_compress(&jpeg);
        jpeg_destroy_compress(&jpeg);
        std::fclose(file);
    }
};

} // namespace ambrel
