#pragma once

#include "editor/import/SlideRecords.h"
#include "editor/import/SlideShow.h"

namespace ambrel {

/// A colour in a text: a colour of the slide's scheme, or an RGB colour.
struct StoredColour {
    uint8_t red = 0, green = 0, blue = 0;
    uint8_t index = 0;
    Colour In(const SlideScheme& scheme) const;
};

/// Properties of a paragraph. Missing values are taken from the slide master.
struct ParagraphProperties {
    std::optional<bool> hasBullet;
    std::optional<char16_t> bulletCharacter;
    std::optional<int> bulletFont;
    std::optional<int> bulletSize;
    std::optional<StoredColour> bulletColour;
    std::optional<int> alignment;
};
struct LetterProperties {
    std::optional<int> font;
    std::optional<int> size;
    std::optional<StoredColour> colour;
};

/// Reads the properties in a record one after the other.
class PropertyReader {
public:
    explicit PropertyReader(const SlideRecord& record) : record_(record) {}

    bool IsAtEnd() const { return at_ >= record_.data.size(); }
    template <class T>
    T Read() {
        const T value = record_.Get<T>(at_);
        at_ += sizeof(T);
        return value;
    }
    ParagraphProperties ReadParagraphProperties();
    LetterProperties ReadLetterProperties();

private:
    const SlideRecord& record_;
    size_t at_ = 0;
};

/// Replaces black, and colours that are almost black, with a slightly lighter colour. Pure black would be
/// transparent in texts and pictures.
Colour AvoidKeyBlack(const Colour& colour);

} // namespace ambrel
