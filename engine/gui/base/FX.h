#pragma once

#include "engine/display/BlitParams.h"
#include "engine/display/FrameStyle.h"
#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <memory>
#include <optional>

namespace ambrel {

class Bank;
class Bitmap;

/// Extension flags of a look.
enum LookFlag : uint16_t {
    LOOK_ALPHA = 0x1,
    LOOK_SRCKEY = 0x2,
    LOOK_SHADOW = 0x4,
};

/// Flags of a look's cross-fade.
enum FadeFlag : uint16_t {
    FADE_NO_BACKDROP = 0x1,
    FADE_REVERSED = 0x2,
    FADE_ACTIVE = 0x1000,
    /// The position is set from outside; drawing does no timing.
    FADE_POSITION_GIVEN = 0x8000,
};

/// A colour that knows whether somebody set it.
struct ColourSlot {
    Colour colour;
    bool set = false;

    void Set(const Colour& value) {
        colour = value;
        set = true;
    }
};

/// The groups of a look's attributes.
namespace fx {

/// It exists once one of its attributes has been set. Assigning one that does not exist changes nothing.
template <class T>
class Group : public std::optional<T> {
public:
    Group() = default;
    Group(const Group&) = default;
    Group& operator=(const Group& other) {
        if (other) std::optional<T>::operator=(other);
        return *this;
    }
};

struct TextGroup {
    WString text;
    WString fontName;
    uint16_t fontSize = 0;
    int16_t offsetX = 0;
    int16_t offsetY = 0;
    mutable int width = -1; // -1: not measured since text or font changed
    mutable int height = 0;
};

struct BankGroup {
    Bank* bank = nullptr;
    int row = 0;
    int column = 0;
};

struct VectorGroup {
    Vector3 first;
    Vector3 second;
};

struct FadeGroup {
    bool enabled = false;
    bool held = false;
    uint16_t flags = 0;
    int mode = 0;
    double time = 0;
    double position = 0;
    double valueB = 0;
};

struct ShadowGroup {
    Vector3 offset;
    ColourSlot colour;
    uint8_t alpha = 0;
};

struct ExtensionGroup {
    uint16_t flags = 0;
    uint8_t alpha = 255;
    uint16_t alphaMapPitch = 0;
    WString alphaMap;
    std::shared_ptr<Bitmap> alphaMapBitmap;
    uint16_t tagWord = 0;
    double tagValue = 0;
    std::optional<FadeGroup> fade;
    std::optional<ShadowGroup> shadow;
    ColourSlot gradientColours[2];
    ColourSlot extraColour;
    ColourSlot frameColours[4];
};

} // namespace fx

/// The look record: every visual attribute of one object in one state.
///
/// Attributes come in groups that exist once one of them has been set. Reading a group that does not exist
/// gives its defaults.
class FX {
public:
    FX() = default;
    /// A copy of the default look of that number, or of look 0 where there is none.
    explicit FX(int styleNumber);
    /// Groups which the source lacks stay as they are.
    void Copy(const FX& source) { *this = source; }
    /// Overlays what `other` has set. The record of what has been set is the other's afterwards.
    void Merge(const FX& other);

    // Text. A leading font code in the text, as in |F'Tahoma'9:, also sets font and size.
    void SetText(const WString& text);
    void SetFontName(const WString& name);
    void SetFontSize(int size);
    void SetTextOffset(double x, double y);
    const WString& GetText() const;
    const WString& GetFontName() const;
    int GetFontSize() const { return text_ ? text_->fontSize : 0; }
    double GetTextOffsetX() const { return text_ ? text_->offsetX : 0; }
    double GetTextOffsetY() const { return text_ ? text_->offsetY : 0; }
    double GetTextWidth() const { return Measured().width; }
    double GetTextHeight() const { return Measured().height; }

    // Colours.
    void SetForeColour(const Colour& colour) { foreColour_.Set(colour); }
    void SetBackColour(const Colour& colour) { backColour_.Set(colour); }
    void SetSrcKey(const Colour& colour) { srcKey_.Set(colour); }
    void SetDestKey(const Colour& colour) { destKey_.Set(colour); }
    const Colour& GetForeColour() const { return foreColour_.colour; }
    const Colour& GetBackColour() const { return backColour_.colour; }
    const Colour& GetSrcKey() const { return srcKey_.colour; }

    // Frame.
    void SetFrameType(uint32_t type);
    uint32_t GetFrameType() const { return frameType_; }
    /// Number 1 to 4.
    void SetFrameColour(int number, const Colour& colour) {
        Extension().frameColours[number - 1].Set(colour);
    }
    void SetFrameColour1(const Colour& colour) { SetFrameColour(1, colour); }
    void SetFrameColour2(const Colour& colour) { SetFrameColour(2, colour); }
    void SetFrameColour3(const Colour& colour) { SetFrameColour(3, colour); }
    void SetFrameColour4(const Colour& colour) { SetFrameColour(4, colour); }
    const Colour& GetFrameColour(int number) const;
    const Colour& GetFrameColour1() const { return GetFrameColour(1); }
    const Colour& GetFrameColour2() const { return GetFrameColour(2); }
    const Colour& GetFrameColour3() const { return GetFrameColour(3); }
    const Colour& GetFrameColour4() const { return GetFrameColour(4); }
    const Colour& GetGradientColour1() const;
    const Colour& GetGradientColour2() const;
    void SetExtraColour(const Colour& colour) { Extension().extraColour.Set(colour); }

    // Cell of an image bank.
    void SetBank(Bank* bank, int row, int column);
    Bank* GetBank() const { return bank_ ? bank_->bank : nullptr; }
    int GetRow() const { return bank_ ? bank_->row : 0; }
    int GetColumn() const { return bank_ ? bank_->column : 0; }

    // Vectors for drawing in space; unset components stay as they are.
    void SetAngles(double x, double y, double z);
    void SetSecondAngles(double x, double y, double z);
    void SetOffsetVector(double x, double y, double z);
    void SetSecondOffsetVector(double x, double y, double z);
    double GetAngleX() const { return angles_ ? angles_->first.x : 0; }
    double GetAngleY() const { return angles_ ? angles_->first.y : 0; }
    double GetAngleZ() const { return angles_ ? angles_->first.z : 0; }
    double GetOffsetX() const { return offsets_ ? offsets_->first.x : 0; }
    double GetOffsetY() const { return offsets_ ? offsets_->first.y : 0; }
    double GetOffsetZ() const { return offsets_ ? offsets_->first.z : 0; }

    // Flags and numbers.
    void SetFlags64(int32_t flags);
    /// Whether the low half holds every bit of `low` and the high half every bit of `high`.
    bool HasFlags(uint32_t low, uint32_t high) const;
    void SetFXFlag(uint16_t mask);
    void ClearFXFlag(uint16_t mask);
    bool TestFXFlag(uint16_t mask) const { return extension_ && (extension_->flags & mask) != 0; }
    void SetAlpha(int alpha);
    int GetAlpha() const { return extension_ ? extension_->alpha : 255; }
    void SetTagRecordWord(int word) { Extension().tagWord = static_cast<uint16_t>(word); }
    void SetTagRecordValue(double value) { Extension().tagValue = value; }

    // A background picture by name.
    void SetAlphaMap(const WString& fileName);
    void SetAlphaMapPitch(int pitch);
    const WString& GetAlphaMap() const;
    int GetAlphaMapPitch() const { return extension_ ? extension_->alphaMapPitch : 0; }

    // Cross-fade through an 8-bit bitmap.
    void SetAlphaMapBitmap(std::shared_ptr<Bitmap> map);
    std::shared_ptr<Bitmap> GetAlphaMapBitmap() const {
        return extension_ ? extension_->alphaMapBitmap : nullptr;
    }
    void SetFadeEnabled(bool enabled) { Fade().enabled = enabled; }
    /// A held fade keeps its position until it is released.
    void SetFadeHeld(bool held) { Fade().held = held; }
    void SetFadeFlags(uint16_t flags) { Fade().flags = flags; }
    void AddFadeFlags(uint16_t mask) { Fade().flags |= mask; }
    void RemoveFadeFlags(uint16_t mask) { Fade().flags &= static_cast<uint16_t>(~mask); }
    /// As if there had never been one.
    void RemoveFade();
    /// Number of passes; negative repeats for ever.
    void SetFadeMode(int mode) { Fade().mode = mode; }
    /// Milliseconds that have run of the fade.
    void SetFadeTime(double time) { Fade().time = time; }
    void SetFadePosition(double position) { Fade().position = position; }
    void SetFadeValueB(double value) { Fade().valueB = value; }
    bool GetFadeEnabled() const { return GetFade().enabled; }
    bool IsFadeHeld() const { return GetFade().held; }
    uint16_t GetFadeFlags() const { return GetFade().flags; }
    int GetFadeMode() const { return GetFade().mode; }
    double GetFadeTime() const { return GetFade().time; }
    double GetFadePosition() const { return GetFade().position; }
    double GetFadeValueB() const { return GetFade().valueB; }

    // Drop shadow.
    void SetShadowOffset(double x, double y, double z);
    void SetShadowColour(const Colour& colour) { Shadow().colour.Set(colour); }
    void SetShadowAlpha(int alpha) { Shadow().alpha = static_cast<uint8_t>(alpha); }
    double GetShadowOffsetX() const { return GetShadow().offset.x; }
    double GetShadowOffsetY() const { return GetShadow().offset.y; }
    int GetShadowAlpha() const { return GetShadow().alpha; }
    const Colour& GetShadowColour() const { return GetShadow().colour.colour; }

    // What the display layer needs of a look.
    FrameStyle GetFrameStyle() const;
    BlitParams GetBlitParams() const;
    /// BLIT_SRCKEY and BLIT_ALPHA as the extension flags say.
    uint32_t GetBlitMode() const;

private:
    using TextGroup = fx::TextGroup;
    using FadeGroup = fx::FadeGroup;
    using ShadowGroup = fx::ShadowGroup;
    using ExtensionGroup = fx::ExtensionGroup;

    ExtensionGroup& Extension();
    FadeGroup& Fade();
    ShadowGroup& Shadow();
    const FadeGroup& GetFade() const;
    const ShadowGroup& GetShadow() const;
    const TextGroup& Measured() const;

    fx::Group<TextGroup> text_;
    fx::Group<fx::BankGroup> bank_;
    fx::Group<ExtensionGroup> extension_;
    fx::Group<fx::VectorGroup> offsets_;
    fx::Group<fx::VectorGroup> angles_;
    ColourSlot foreColour_;
    ColourSlot backColour_;
    ColourSlot srcKey_;
    ColourSlot destKey_;
    uint32_t elements_ = 0;
    int64_t flags_ = 0;
    uint16_t styleNumber_ = 0;
    uint32_t frameType_ = 0;
};

} // namespace ambrel
