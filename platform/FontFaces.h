#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <vector>

namespace ambrel::platform {

struct FontRequest {
    std::string family;
    int pixelSize = 12; ///< size of the font (height of the em square)
    int weight = 400;   ///< thickness from 1 (thin) to 999 (bold)
    bool italic = false;
    bool symbol = false; ///< true for a font that has symbols in place of letters
};

/// Measures of a font in pixels. Positions are measured downwards from the top of the character cell.
struct FontMetrics {
    int height = 0;
    int ascent = 0;
    int underlineY = 0;
    int underlineThickness = 0;
    int strikeoutY = 0;
    int strikeoutThickness = 0;
};

/// A character as a picture. Each pixel has a coverage from 0 to 64.
struct GlyphImage {
    int left = 0;  ///< distance from the pen position to the first column; may be negative
    int width = 0; ///< number of columns
    int right = 0; ///< distance from the last column to the next pen position; may be negative
    int top = 0;   ///< distance from the top of the character cell to the first row
    int rows = 0;
    std::vector<uint8_t> coverage; ///< rows * width values; empty for a blank character.
};

/// An installed font at one size, weight and slant.
class FontFace {
public:
    static constexpr uint8_t Solid = 64;

    /// Opens the most similar installed font. The size is always exact. Returns null only if the machine has
    /// no scalable font at all.
    static std::unique_ptr<FontFace> Open(const FontRequest& request);
    virtual ~FontFace() = default;

    virtual const FontMetrics& Metrics() const = 0;
    /// Draws a character. If this font does not contain it, another installed font is used.
    virtual GlyphImage Draw(char32_t character) = 0;
    /// Returns the path of the font file.
    virtual const std::string& File() const = 0;
};

/// Returns the names of all installed scalable font families, sorted.
std::vector<std::string> FontFamilies();

/// True if the font has symbols in place of letters, e.g. Greek characters, arrows or stars.
bool IsSymbolFont(const std::string& family);

/// True if this machine has the font, but other machines probably have neither the font nor a similar one.
bool IsUncommonFont(const std::string& family);

/// Returns the fonts that draw these characters on this machine, in a text with the font `family`. Ignores
/// characters that other machines can draw, too, because a common font contains them.
std::set<std::string> FontsOfUncommonCharacters(const std::string& family, std::set<char32_t> characters);

/// Sets a font that the program itself contains. It is used if the machine lacks suitable fonts. `bytes` must
/// stay valid until the program ends.
void SetBuiltInFont(std::span<const uint8_t> bytes);

} // namespace ambrel::platform
