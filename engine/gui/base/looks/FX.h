#pragma once

#include "engine/display/BlitParams.h"
#include "engine/display/FrameStyle.h"
#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

namespace ambrel {

class Bank;
class Bitmap;

/// Flags that tell which drawing effects are used
enum LookFlag : uint16_t {
    LOOK_SRCKEY = 0x2,
    LOOK_SHADOW = 0x4,
};

/// Flags of a cross fade
enum FadeFlag : uint16_t {
    FADE_NO_BACKDROP = 0x1,
    FADE_REVERSED = 0x2,
};

/// A colour, and whether it was set explicitly.
struct ColourSlot {
    Colour colour;
    bool set = false;

    friend bool operator==(const ColourSlot&, const ColourSlot&) = default;
};

/// Groups of visual attributes of an object
namespace fx {

/// A group of attributes that can be missing. If a missing group is assigned to an existing one, the existing
/// one keeps its attributes.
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
    // Width of the text in pixels. -1 if the text or its font has changed since the last measurement.
    mutable int width = -1;
    mutable int height = 0;
};

struct BankGroup {
    Bank* bank = nullptr;
    int row = 0;
    int column = 0;

    friend bool operator==(const BankGroup&, const BankGroup&) = default;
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
    std::optional<FadeGroup> fade;
    std::optional<ShadowGroup> shadow;
    ColourSlot frameColours[4];
};

} // namespace fx

/// All visual attributes (the "look") of an object in one state, e.g. its colours, frame and text while the
/// mouse is over it.
///
/// Attributes are stored in groups that are created when an attribute is set. If a group is missing, its
/// attributes have default values.
class FX {
public:
    FX() = default;
    /// Copies the default look (colours, font and frame) with this number. If the number is invalid, copies
    /// look 0.
    explicit FX(int styleNumber);
    /// Copies the groups of attributes that exist in `source`. Other groups stay unchanged.
    void Copy(const FX& source) {
        const uint32_t changes = changes_;
        *this = source;
        changes_ = changes + 1;
    }
    /// Copies the colours, flags and frame that are set in `other`, and all groups of attributes that exist
    /// there. A group is copied as a whole, e.g. a text together with its font.
    void Merge(const FX& other);

    /// Returns how often the look has changed. Setting an attribute to its present value does not count.
    uint32_t ChangeCount() const { return changes_; }

    // Text and font. A text may contain a code that sets the font and its size, e.g. |F'Tahoma'9:
    void SetText(const WString& text);
    void SetFontName(const WString& name);
    void SetFontSize(int size);
    void SetTextOffset(double x, double y);
    const WString& GetText() const;
    const WString& GetFontName() const;
    int GetFontSize() const { return text_ ? text_->fontSize : 0; }
    double GetTextOffsetX() const { return text_ ? text_->offsetX : 0; }
    double GetTextOffsetY() const { return text_ ? text_->offsetY : 0; }
    double GetTextWidth() const { return GetMeasuredTextSize().width; }
    double GetTextHeight() const { return GetMeasuredTextSize().height; }

    // Colours
    void SetForeColour(const Colour& colour) { Change(foreColour_, {colour, true}); }
    void SetBackColour(const Colour& colour) { Change(backColour_, {colour, true}); }
    void SetSrcKey(const Colour& colour) { Change(srcKey_, {colour, true}); }
    const Colour& GetForeColour() const { return foreColour_.colour; }
    const Colour& GetBackColour() const { return backColour_.colour; }
    const Colour& GetSrcKey() const { return srcKey_.colour; }

    // Frame of the object
    void SetFrameType(uint32_t type);
    uint32_t GetFrameType() const { return frameType_; }
    /// Sets one of the four colours of the frame. `number` is 1 to 4.
    void SetFrameColour(int number, const Colour& colour) {
        Change(GetOrCreateExtension().frameColours[number - 1], {colour, true});
    }
    void SetFrameColour1(const Colour& colour) { SetFrameColour(1, colour); }
    void SetFrameColour2(const Colour& colour) { SetFrameColour(2, colour); }
    void SetFrameColour3(const Colour& colour) { SetFrameColour(3, colour); }
    void SetFrameColour4(const Colour& colour) { SetFrameColour(4, colour); }
    const Colour& GetFrameColour(int number) const;
    const Colour& GetFrameColour1() const { return GetFrameColour(1); }
    const Colour& GetFrameColour2() const { return GetFrameColour(2); }
    const Colour& GetThirdFrameColour() const { return GetFrameColour(3); }
    const Colour& GetFrameColour4() const { return GetFrameColour(4); }

    // Picture from a picture bank, a file with many small pictures in rows and columns
    void SetBank(Bank* bank, int row, int column);
    Bank* GetBank() const { return bank_ ? bank_->bank : nullptr; }
    int GetRow() const { return bank_ ? bank_->row : 0; }
    int GetColumn() const { return bank_ ? bank_->column : 0; }

    // Angles and offsets of 3D objects. Components that are COORD_UNSET do not change the present value.
    void SetAngles(double x, double y, double z);
    void SetOffsetVector(double x, double y, double z);
    double GetAngleX() const { return angles_ ? angles_->x : 0; }
    double GetAngleY() const { return angles_ ? angles_->y : 0; }
    double GetAngleZ() const { return angles_ ? angles_->z : 0; }
    double GetOffsetX() const { return offsets_ ? offsets_->x : 0; }
    double GetOffsetY() const { return offsets_ ? offsets_->y : 0; }
    double GetOffsetZ() const { return offsets_ ? offsets_->z : 0; }

    // Flags and numbers that control how the object is drawn
    void SetFlags64(int32_t flags);
    /// True if the low 32 bits of the flags contain all bits of `low`, and the high 32 bits all bits of
    /// `high`.
    bool HasFlags(uint32_t low, uint32_t high) const;
    void SetFXFlag(uint16_t mask);
    void ClearFXFlag(uint16_t mask);
    bool TestFXFlag(uint16_t mask) const { return extension_ && (extension_->flags & mask) != 0; }
    void SetAlpha(int alpha);
    int GetAlpha() const { return extension_ ? extension_->alpha : 255; }

    // Background picture
    void SetAlphaMap(const WString& fileName);
    void SetAlphaMapPitch(int pitch);
    const WString& GetAlphaMap() const;
    int GetAlphaMapPitch() const { return extension_ ? extension_->alphaMapPitch : 0; }

    // Cross fade, controlled by a grey picture with 8 bits per pixel
    void SetAlphaMapBitmap(std::shared_ptr<Bitmap> map);
    std::shared_ptr<Bitmap> GetAlphaMapBitmap() const {
        return extension_ ? extension_->alphaMapBitmap : nullptr;
    }
    void SetFadeEnabled(bool enabled) { Change(GetOrCreateFade().enabled, enabled); }
    /// Pauses the cross fade or continues it.
    void SetFadePaused(bool held) { Change(GetOrCreateFade().held, held); }
    void SetFadeFlags(uint16_t flags) { Change(GetOrCreateFade().flags, flags); }
    void AddFadeFlags(uint16_t mask) { SetFadeFlags(GetFadeFlags() | mask); }
    /// Removes the cross fade with all its settings.
    void RemoveFade();
    /// Sets how many times the object fades, alternately out and in. A negative number means endlessly.
    void SetFadeMode(int mode) { Change(GetOrCreateFade().mode, mode); }
    /// Sets the time in milliseconds since the cross fade began.
    void SetFadeTime(double time) { Change(GetOrCreateFade().time, time); }
    void SetFadePosition(double position) { Change(GetOrCreateFade().position, position); }
    void SetFadeValueB(double value) { Change(GetOrCreateFade().valueB, value); }
    bool GetFadeEnabled() const { return GetFade().enabled; }
    bool IsFadePaused() const { return GetFade().held; }
    /// True if the object becomes more visible at present, false if it becomes less visible.
    bool IsFadingIn() const;
    uint16_t GetFadeFlags() const { return GetFade().flags; }
    int GetFadeMode() const { return GetFade().mode; }
    double GetFadeTime() const { return GetFade().time; }
    double GetFadePosition() const { return GetFade().position; }
    double GetFadeValueB() const { return GetFade().valueB; }

    // Shadow that the object casts
    void SetShadowOffset(double x, double y, double z);
    void SetShadowColour(const Colour& colour) { Change(Shadow().colour, {colour, true}); }
    void SetShadowAlpha(int alpha) { Change(Shadow().alpha, static_cast<uint8_t>(alpha)); }
    double GetShadowOffsetX() const { return GetShadow().offset.x; }
    double GetShadowOffsetY() const { return GetShadow().offset.y; }
    int GetShadowAlpha() const { return GetShadow().alpha; }
    const Colour& GetShadowColour() const { return GetShadow().colour.colour; }

    // The attributes in the form that the drawing functions need
    FrameStyle GetFrameStyle() const;
    BlitParams GetBlitParams() const;
    /// Returns the drawing flags: BLIT_SRCKEY if the look has the flag LOOK_SRCKEY. SetSrcKey() does not set
    /// this flag.
    uint32_t GetDrawingFlags() const;

private:
    using TextGroup = fx::TextGroup;
    using FadeGroup = fx::FadeGroup;
    using ShadowGroup = fx::ShadowGroup;
    using ExtensionGroup = fx::ExtensionGroup;

    /// Stores an attribute. Each function that changes one must use this function, so that the change counts.
    template <class T>
    void Change(T& attribute, const std::type_identity_t<T>& value) {
        if (attribute == value) return;
        attribute = value;
        ++changes_;
    }
    void ChangeVector(Vector3& vector, double x, double y, double z);

    ExtensionGroup& GetOrCreateExtension();
    FadeGroup& GetOrCreateFade();
    ShadowGroup& Shadow();
    const FadeGroup& GetFade() const;
    const ShadowGroup& GetShadow() const;
    const TextGroup& GetMeasuredTextSize() const;

    fx::Group<TextGroup> text_;
    fx::Group<fx::BankGroup> bank_;
    fx::Group<ExtensionGroup> extension_;
    fx::Group<Vector3> offsets_;
    fx::Group<Vector3> angles_;
    ColourSlot foreColour_;
    ColourSlot backColour_;
    ColourSlot srcKey_;
    uint32_t elements_ = 0;
    int64_t flags_ = 0;
    uint32_t frameType_ = 0;
    uint32_t changes_ = 0;
};

} // namespace ambrel
