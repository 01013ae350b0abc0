#include "engine/display/text/TextStyle.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Largest width of an outline around letters, and of the additional thickness of bold letters, in pixels.
constexpr uint8_t MostPixels = 31;

/// Calls `visit` for every formatting attribute, with its flag and its member variable. Only the font must be
/// treated separately, because it consists of four attributes.
template <typename Visit>
void EachAttribute(Visit visit) {
    visit(GI_TEXT_COLOUR, &TextStyle::textColour);
    visit(GI_SPACING, &TextStyle::spacing);
    visit(GI_BOLD, &TextStyle::bold);
    visit(GI_BOLD_LEVEL, &TextStyle::boldLevel);
    visit(GI_UNDERLINE, &TextStyle::underline);
    visit(GI_UNDERLINE_OFFSET, &TextStyle::underlineOffset);
    visit(GI_ITALIC, &TextStyle::italic);
    visit(GI_STRIKE, &TextStyle::strike);
    visit(GI_STRIKE_OFFSET, &TextStyle::strikeOffset);
    visit(GI_ANTIALIAS, &TextStyle::antialias);
    visit(GI_SHADOW, &TextStyle::shadow);
    visit(GI_SHADOW_X, &TextStyle::shadowX);
    visit(GI_SHADOW_Y, &TextStyle::shadowY);
    visit(GI_SHADOW_COLOUR, &TextStyle::shadowColour);
    visit(GI_OUTLINE, &TextStyle::outline);
    visit(GI_OUTLINE_WIDTH, &TextStyle::outlineWidth);
    visit(GI_OUTLINE_COLOUR, &TextStyle::outlineColour);
    visit(GI_TEXTURE_FLAG, &TextStyle::texture);
    visit(GI_TEXTURE, &TextStyle::textureBitmap);
    visit(GI_TEXTURE_NAME, &TextStyle::textureName);
    visit(GI_TEXTURE_X, &TextStyle::textureX);
    visit(GI_TEXTURE_Y, &TextStyle::textureY);
}

uint8_t Limited(uint8_t pixels) {
    return std::min(pixels, MostPixels);
}
int16_t TwoDigits(int16_t value) {
    return std::clamp<int16_t>(value, -255, 255);
}

} // namespace

uint8_t TextStyle::BoldPixels() const {
    constexpr double SizePerPixel = 24;
    if (!bold) return 0;
    if (boldLevel > 0) return boldLevel;
    return static_cast<uint8_t>(std::max(RoundCoordinate(font->Size() / SizePerPixel), 1));
}

StylePtr GetSharedStyle(TextStyle style) {
    static const TextStyle plain;
    style.boldLevel = style.bold ? Limited(style.boldLevel) : plain.boldLevel;
    style.spacing = TwoDigits(style.spacing);
    style.underlineOffset = style.underline ? TwoDigits(style.underlineOffset) : int16_t(0);
    style.strikeOffset = style.strike ? TwoDigits(style.strikeOffset) : int16_t(0);
    style.outlineWidth = style.outline ? Limited(style.outlineWidth) : plain.outlineWidth;
    if (!style.outline) style.outlineColour = plain.outlineColour;
    if (!style.shadow) {
        style.shadowColour = plain.shadowColour;
        style.shadowX = plain.shadowX;
        style.shadowY = plain.shadowY;
    }
    if (!style.textureName.IsEmpty()) style.textureBitmap = nullptr;
    if (!style.textureBitmap && style.textureName.IsEmpty()) style.texture = false;
    if (!style.texture) {
        style.textureBitmap = nullptr;
        style.textureName.Clear();
        style.textureX = style.textureY = false;
    }
    return std::make_shared<const TextStyle>(std::move(style));
}

TextStyle ScaledStyle(TextStyle style, double factor) {
    // Font sizes are whole numbers. This value is added before the fraction is cut off, so the letters become
    // at most 0.3 larger than the exact size.
    constexpr double FitsIn = 0.3;
    const TextFormat& font = *style.font;
    const int size = std::max(static_cast<int>(font.Size() * factor + FitsIn), 1);
    const auto scale = [factor](auto& length, int least, int most) {
        using Length = std::remove_reference_t<decltype(length)>;
        length = static_cast<Length>(std::clamp(RoundCoordinate(length * factor), least, most));
    };
    constexpr int Most = 127;
    if (style.boldLevel > 0) scale(style.boldLevel, 1, Most);
    scale(style.outlineWidth, 1, LargestOutlineWidth(size));
    for (int8_t* offset : {&style.shadowX, &style.shadowY}) scale(*offset, *offset > 0 ? 1 : -Most, Most);
    for (int16_t* offset : {&style.underlineOffset, &style.strikeOffset, &style.spacing})
        scale(*offset, -Most, Most);
    style.font = FontList::FindOrCreateFont(font.Face(), size, font.Weight(), font.Charset());
    return style;
}

uint8_t LargestOutlineWidth(int fontSize) {
    constexpr struct {
        int below;
        uint8_t most;
    } limits[] = {{9, 1}, {16, 2}, {32, 3}, {60, 4}};
    for (const auto& limit : limits)
        if (fontSize < limit.below) return limit.most;
    return 16;
}

uint32_t DifferingStyleAttributes(const TextStyle& a, const TextStyle& b) {
    uint32_t bits = 0;
    if (a.font != b.font) {
        if (a.font->Face() != b.font->Face()) bits |= GI_FACE;
        if (a.font->Size() != b.font->Size()) bits |= GI_FONT_SIZE;
        if (a.font->Weight() != b.font->Weight()) bits |= GI_WEIGHT;
        if (a.font->Charset() != b.font->Charset()) bits |= GI_CHARSET;
    }
    EachAttribute([&](GlyphAttribute bit, auto member) {
        if (a.*member != b.*member) bits |= bit;
    });
    return bits;
}

void GlyphInfo::Merge(const TextStyle& other) {
    changed = DifferingStyleAttributes(style, other);
    style = other;
}

TextStyle GlyphInfo::CopyWithChangedAttributes(const TextStyle& to) const {
    TextStyle result = to;
    EachAttribute([&](GlyphAttribute bit, auto member) {
        if (changed & bit) result.*member = style.*member;
    });
    if (changed & GI_FONT) {
        const auto from = [&](GlyphAttribute bit) -> const TextFormat& {
            return changed & bit ? *style.font : *to.font;
        };
        result.font = FontList::FindOrCreateFont(from(GI_FACE).Face(), from(GI_FONT_SIZE).Size(),
                                                 from(GI_WEIGHT).Weight(), from(GI_CHARSET).Charset());
    }
    return result;
}

} // namespace ambrel
