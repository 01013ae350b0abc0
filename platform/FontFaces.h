#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace ambrel::platform {

struct FontRequest {
    std::string family;
    int pixelSize = 12; ///< The em height.
    int weight = 400;   ///< 1 to 999.
    bool italic = false;
    bool symbol = false; ///< The face's symbol character map.
};

/// Pixels, counted downwards from the top of the character cell.
struct FontMetrics {
    int height = 0;
    int ascent = 0;
    int underlineY = 0;
    int underlineThickness = 0;
    int strikeoutY = 0;
    int strikeoutThickness = 0;
};

/// One character drawn in levels of coverage from 0 to 64.
struct GlyphImage {
    int left = 0;  ///< From the pen to the first column; may be negative.
    int width = 0; ///< Columns covered.
    int right = 0; ///< From the last column to the next pen position; may be negative.
    int top = 0;   ///< From the top of the cell to the first row.
    int rows = 0;
    std::vector<uint8_t> coverage; ///< rows * width; empty for a blank character.
};

/// A face at one size, weight and slant. The machine's fonts stay behind this class.
class FontFace {
public:
    static constexpr uint8_t Solid = 64;

    /// The best installed match, never the wrong size; null only on a machine without any scalable font.
    static std::unique_ptr<FontFace> Open(const FontRequest& request);
    virtual ~FontFace() = default;

    virtual const FontMetrics& Metrics() const = 0;
    /// A character that the face lacks comes from another installed font that has it.
    virtual GlyphImage Draw(char32_t character) = 0;
    /// The file the face was read from.
    virtual const std::string& File() const = 0;
};

/// The names of all installed scalable font families, sorted.
std::vector<std::string> FontFamilies();

/// Whether its letters are other signs, such as those of Greek, or arrows and stars.
bool IsSymbolFont(const std::string& family);

/// Whether this machine has a font of that name which others may neither have nor replace.
bool IsUncommonFont(const std::string& family);

/// A font that the program brings along for what the machine lacks. The bytes must stay for the whole run.
void CarryFont(std::span<const uint8_t> bytes);

} // namespace ambrel::platform
