#include "editor/import/TextProperties.h"

namespace ambrel {

Colour AvoidKeyBlack(const Colour& colour) {
    constexpr int Least = 8;
    if (colour.Red() >= Least || colour.Green() >= Least || colour.Blue() >= Least) return colour;
    return {Least, Least, Least};
}

Colour StoredColour::In(const SlideScheme& scheme) const {
    if (index < scheme.size()) return scheme[index];
    return AvoidKeyBlack({red, green, blue});
}

ParagraphProperties PropertyReader::ReadParagraphProperties() {
    ParagraphProperties properties;
    const uint32_t mask = Read<uint32_t>();
    const auto skip = [&](uint32_t bits, size_t size = 2) {
        if (mask & bits) at_ += size;
    };
    if (mask & 0xF) properties.hasBullet = (Read<uint16_t>() & 1) != 0;
    if (mask & 0x80) properties.bulletCharacter = Read<char16_t>();
    if (mask & 0x10) properties.bulletFont = Read<uint16_t>();
    if (mask & 0x40) properties.bulletSize = Read<int16_t>();
    if (mask & 0x20) properties.bulletColour = Read<StoredColour>();
    if (mask & 0x800) properties.alignment = Read<uint16_t>();
    // Skip the line spacing and the space before and after the paragraph.
    skip(0x1000);
    skip(0x2000);
    skip(0x4000);
    // Skip the indentation.
    skip(0x100);
    skip(0x400);
    // Skip the tab stops.
    skip(0x8000);
    if (mask & 0x100000) at_ += Read<uint16_t>() * size_t{4};
    // Skip the alignment on the line, the wrapping and the direction.
    skip(0x10000);
    skip(0xE0000);
    skip(0x200000);
    return properties;
}

LetterProperties PropertyReader::ReadLetterProperties() {
    LetterProperties properties;
    const uint32_t mask = Read<uint32_t>();
    constexpr uint32_t Styles = 0x3EB7;
    if (mask & Styles) at_ += 2;
    if (mask & 0x10000) properties.font = Read<uint16_t>();
    for (const uint32_t otherFont : {0x200000, 0x400000, 0x800000}) {
        if (mask & otherFont) at_ += 2;
    }
    if (mask & 0x20000) properties.size = Read<uint16_t>();
    if (mask & 0x40000) properties.colour = Read<StoredColour>();
    if (mask & 0x80000) at_ += 2;
    return properties;
}

} // namespace ambrel
