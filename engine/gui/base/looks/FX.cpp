#include "engine/gui/base/looks/FX.h"

#include "engine/display/text/TextLayout.h"
#include "engine/gui/base/looks/Preferences.h"

#include <cmath>

namespace ambrel {

namespace {

/// Flags for attributes that were set explicitly
enum Element : uint32_t {
    ELEMENT_FLAGS = 0x8,
    ELEMENT_FRAMETYPE = 0x200000,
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
    if (group.text != text) group.width = -1;
    Change(group.text, text);
}

void FX::SetFontName(const WString& name) {
    TextGroup& group = Need(text_);
    if (group.fontName != name) group.width = -1;
    Change(group.fontName, name);
}

void FX::SetFontSize(int size) {
    TextGroup& group = Need(text_);
    if (group.fontSize != size) group.width = -1;
    Change(group.fontSize, static_cast<uint16_t>(size));
}

void FX::SetTextOffset(double x, double y) {
    TextGroup& group = Need(text_);
    if (!IsUnset(x)) Change(group.offsetX, static_cast<int16_t>(x));
    if (!IsUnset(y)) Change(group.offsetY, static_cast<int16_t>(y));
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

void FX::SetBank(Bank* bank, int row, int column) {
    Change(Need(bank_), {bank, row, column});
}

void FX::SetAngles(double x, double y, double z) {
    ChangeVector(Need(angles_), x, y, z);
}
void FX::SetOffsetVector(double x, double y, double z) {
    ChangeVector(Need(offsets_), x, y, z);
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
}
void FX::ClearFXFlag(uint16_t mask) {
    uint16_t& flags = GetOrCreateExtension().flags;
    Change(flags, flags & ~mask);
}
void FX::SetAlpha(int alpha) {
    Change(GetOrCreateExtension().alpha, static_cast<uint8_t>(alpha));
}

void FX::SetAlphaMap(const WString& fileName) {
    Change(GetOrCreateExtension().alphaMap, fileName);
}
void FX::SetAlphaMapPitch(int pitch) {
    Change(GetOrCreateExtension().alphaMapPitch, static_cast<uint16_t>(pitch));
}
const WString& FX::GetAlphaMap() const {
    return extension_ ? extension_->alphaMap : NoText;
}

void FX::SetAlphaMapBitmap(std::shared_ptr<Bitmap> map) {
    Change(GetOrCreateExtension().alphaMapBitmap, map);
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
    return TestFXFlag(LOOK_SRCKEY) ? BLIT_SRCKEY : BLIT_COPY;
}

} // namespace ambrel
