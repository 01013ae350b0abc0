#include "engine/gui/base/looks/FX.h"

#include "engine/display/text/TextLayout.h"
#include "engine/gui/base/looks/Preferences.h"

#include <cmath>

namespace ambrel {

namespace {

/// Flags for attributes that were set explicitly. Merge() only reads ELEMENT_FLAGS and ELEMENT_FRAMETYPE.
enum Element : uint32_t {
    ELEMENT_ALPHA = 0x2,
    ELEMENT_BANK = 0x4,
    ELEMENT_FLAGS = 0x8,
    ELEMENT_TEXT = 0x40,
    ELEMENT_FONTSIZE = 0x80,
    ELEMENT_ANGLES = 0x100,
    ELEMENT_SECONDANGLES = 0x200,
    ELEMENT_OFFSET = 0x400,
    ELEMENT_TEXTOFFSET = 0x800,
    ELEMENT_KEYS = 0x1000,
    ELEMENT_SECONDOFFSET = 0x20000,
    ELEMENT_EXTFLAGS = 0x80000,
    ELEMENT_FRAMETYPE = 0x200000,
    ELEMENT_ALPHAMAP = 0x400000,
};

const WString NoText;
constexpr Colour Black;

template <class T>
T& Need(std::optional<T>& group) {
    return group ? *group : group.emplace();
}

} // namespace

void FX::ChangeVector(Vector3& vector, double x, double y, double z) {
    const auto change = [this](double& present, double value) {
        // Ignore rounding errors. Otherwise, a 3D model that stands still would be drawn in each frame.
        if (!IsUnset(value) && !NearlyEqual(present, value)) Change(present, value);
    };
    change(vector.x, x);
    change(vector.y, y);
    change(vector.z, z);
}

FX::FX(int styleNumber) {
    const FX* style = GetDefaultStyle(styleNumber);
    if (!style) style = GetDefaultStyle(0);
    if (style) Copy(*style);
}

void FX::Merge(const FX& other) {
    if (other.foreColour_.set) foreColour_ = other.foreColour_;
    if (other.backColour_.set) backColour_ = other.backColour_;
    if (other.srcKey_.set) srcKey_ = other.srcKey_;
    if (other.destKey_.set) destKey_ = other.destKey_;
    if (other.elements_ & ELEMENT_FLAGS) flags_ = other.flags_;
    if (other.elements_ & ELEMENT_FRAMETYPE) frameType_ = other.frameType_;
    elements_ = other.elements_;
    text_ = other.text_;
    bank_ = other.bank_;
    extension_ = other.extension_;
    offsets_ = other.offsets_;
    angles_ = other.angles_;
    ++changes_;
}

void FX::SetText(const WString& text) {
    TextGroup& group = Need(text_);
    const size_t code = text.Find(u"|F");
    if (code != WString::npos && text[code + 2] == u'\'') {
        const size_t nameEnd = text.Find(u'\'', code + 3);
        const size_t sizeEnd = nameEnd == WString::npos ? nameEnd : text.Find(u':', nameEnd);
        if (sizeEnd != WString::npos) {
            const WString name = text.Substring(code + 3, nameEnd - code - 3);
            const int size = text.Substring(nameEnd + 1, sizeEnd - nameEnd - 1).ToInt();
            if (!name.IsEmpty() && size) {
                SetFontName(name);
                SetFontSize(size);
            }
        }
    }
    elements_ |= ELEMENT_TEXT;
    if (group.text != text) group.width = -1;
    Change(group.text, text);
}

void FX::SetFontName(const WString& name) {
    TextGroup& group = Need(text_);
    if (group.fontName != name) group.width = -1;
    Change(group.fontName, name);
    elements_ |= ELEMENT_TEXT;
}

void FX::SetFontSize(int size) {
    TextGroup& group = Need(text_);
    if (group.fontSize != size) group.width = -1;
    Change(group.fontSize, static_cast<uint16_t>(size));
    elements_ |= ELEMENT_FONTSIZE;
}

void FX::SetTextOffset(double x, double y) {
    TextGroup& group = Need(text_);
    if (!IsUnset(x)) Change(group.offsetX, static_cast<int16_t>(x));
    if (!IsUnset(y)) Change(group.offsetY, static_cast<int16_t>(y));
    elements_ |= ELEMENT_TEXTOFFSET;
}

const WString& FX::GetText() const {
    return text_ ? text_->text : NoText;
}
const WString& FX::GetFontName() const {
    return text_ ? text_->fontName : NoText;
}

const FX::TextGroup& FX::GetMeasuredTextSize() const {
    static const TextGroup none{{}, {}, 0, 0, 0, 0, 0};
    if (!text_) return none;
    if (text_->width < 0) {
        int width = 0, height = 0;
        if (!text_->text.IsEmpty()) {
            MeasureFormattedText(text_->text, width, height, text_->fontName, text_->fontSize);
        }
        text_->width = width;
        text_->height = height;
    }
    return *text_;
}

void FX::SetFrameType(uint32_t type) {
    Change(frameType_, type);
    elements_ |= ELEMENT_FRAMETYPE;
}

const Colour& FX::GetFrameColour(int number) const {
    return extension_ ? extension_->frameColours[number - 1].colour : Black;
}
const Colour& FX::GetGradientColour1() const {
    return extension_ ? extension_->gradientColours[0].colour : Black;
}
const Colour& FX::GetGradientColour2() const {
    return extension_ ? extension_->gradientColours[1].colour : Black;
}

void FX::SetBank(Bank* bank, int row, int column) {
    Change(Need(bank_), {bank, row, column});
    elements_ |= ELEMENT_BANK;
}

void FX::SetAngles(double x, double y, double z) {
    ChangeVector(Need(angles_).first, x, y, z);
    elements_ |= ELEMENT_ANGLES;
}
void FX::SetSecondAngles(double x, double y, double z) {
    ChangeVector(Need(angles_).second, x, y, z);
    elements_ |= ELEMENT_SECONDANGLES;
}
void FX::SetOffsetVector(double x, double y, double z) {
    ChangeVector(Need(offsets_).first, x, y, z);
    elements_ |= ELEMENT_OFFSET;
}
void FX::SetSecondOffsetVector(double x, double y, double z) {
    ChangeVector(Need(offsets_).second, x, y, z);
    elements_ |= ELEMENT_SECONDOFFSET;
}

void FX::SetFlags64(int32_t flags) {
    Change(flags_, flags);
    elements_ |= ELEMENT_FLAGS;
}
bool FX::HasFlags(uint32_t low, uint32_t high) const {
    const uint64_t mask = static_cast<uint64_t>(high) << 32 | low;
    return (static_cast<uint64_t>(flags_) & mask) == mask;
}

void FX::SetFXFlag(uint16_t mask) {
    uint16_t& flags = GetOrCreateExtension().flags;
    Change(flags, flags | mask);
    elements_ |= ELEMENT_EXTFLAGS;
}
void FX::ClearFXFlag(uint16_t mask) {
    uint16_t& flags = GetOrCreateExtension().flags;
    Change(flags, flags & ~mask);
    elements_ |= ELEMENT_EXTFLAGS;
}
void FX::SetAlpha(int alpha) {
    Change(GetOrCreateExtension().alpha, static_cast<uint8_t>(alpha));
    elements_ |= ELEMENT_ALPHA;
}

void FX::SetAlphaMap(const WString& fileName) {
    Change(GetOrCreateExtension().alphaMap, fileName);
    elements_ |= ELEMENT_ALPHAMAP;
}
void FX::SetAlphaMapPitch(int pitch) {
    Change(GetOrCreateExtension().alphaMapPitch, static_cast<uint16_t>(pitch));
    elements_ |= ELEMENT_ALPHAMAP;
}
const WString& FX::GetAlphaMap() const {
    return extension_ ? extension_->alphaMap : NoText;
}

void FX::SetAlphaMapBitmap(std::shared_ptr<Bitmap> map) {
    Change(GetOrCreateExtension().alphaMapBitmap, map);
    elements_ |= ELEMENT_KEYS;
}

void FX::RemoveFade() {
    if (!extension_) return;
    extension_->fade.reset();
    extension_->alphaMapBitmap.reset();
    ++changes_;
}

bool FX::IsFadingIn() const {
    const bool isReversedNow = std::fmod(std::floor(GetFadeTime() / GetFadeValueB()), 2) != 0;
    return ((GetFadeFlags() & FADE_REVERSED) != 0) != isReversedNow;
}

void FX::SetShadowOffset(double x, double y, double z) {
    ChangeVector(Shadow().offset, x, y, z);
    // The offset of the shadow shares this flag with the offset of the object.
    elements_ |= ELEMENT_OFFSET;
}

FX::ExtensionGroup& FX::GetOrCreateExtension() {
    return Need(extension_);
}
FX::FadeGroup& FX::GetOrCreateFade() {
    return Need(GetOrCreateExtension().fade);
}
FX::ShadowGroup& FX::Shadow() {
    return Need(GetOrCreateExtension().shadow);
}

const FX::FadeGroup& FX::GetFade() const {
    static const FadeGroup none;
    return extension_ && extension_->fade ? *extension_->fade : none;
}
const FX::ShadowGroup& FX::GetShadow() const {
    static const ShadowGroup none;
    return extension_ && extension_->shadow ? *extension_->shadow : none;
}

FrameStyle FX::GetFrameStyle() const {
    FrameStyle style;
    style.type = static_cast<int>(frameType_);
    style.colour1 = GetFrameColour1();
    style.colour2 = GetFrameColour2();
    style.colour3 = GetThirdFrameColour();
    style.colour4 = GetFrameColour4();
    style.backColour = GetBackColour();
    style.srcKey = GetSrcKey();
    style.gradient1 = GetGradientColour1();
    style.gradient2 = GetGradientColour2();
    style.bank = GetBank();
    style.bankRow = GetRow();
    style.bankColumn = GetColumn();
    style.tiled = HasFlags(1, 0);
    return style;
}

BlitParams FX::GetBlitParams() const {
    BlitParams params;
    params.alpha = GetAlpha();
    params.srcKey = GetSrcKey();
    params.shadowAlpha = GetShadowAlpha();
    params.shadowColour = GetShadowColour();
    params.alphaMap = GetAlphaMapBitmap().get();
    params.fadePosition = GetFadePosition();
    return params;
}

uint32_t FX::GetDrawingFlags() const {
    uint32_t mode = BLIT_COPY;
    if (TestFXFlag(LOOK_SRCKEY)) mode |= BLIT_SRCKEY;
    if (TestFXFlag(LOOK_ALPHA)) mode |= BLIT_ALPHA;
    return mode;
}

} // namespace ambrel
