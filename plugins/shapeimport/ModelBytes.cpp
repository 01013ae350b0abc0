#include "plugins/shapeimport/ModelBytes.h"

#include "engine/host/files/Files.h"

namespace ambrel {

uint32_t ModelBytes::ReadTag() {
    const std::span<const uint8_t> tag = Next(4);
    return uint32_t(tag[0]) << 24 | uint32_t(tag[1]) << 16 | uint32_t(tag[2]) << 8 | uint32_t(tag[3]);
}

WString ModelBytes::ReadText() {
    const std::span<const uint8_t> rest = bytes_.subspan(at_);
    const auto length = static_cast<size_t>(std::ranges::find(rest, 0) - rest.begin());
    const WString text = DecodeText(std::string_view(reinterpret_cast<const char*>(rest.data()), length));
    Skip(length + 1);
    return text;
}

WString ModelBytes::ReadPaddedText() {
    WString text = ReadText();
    if ((start_ + at_) % 2 && !IsAtEnd()) Skip(1);
    return text;
}

ModelBytes ModelBytes::Take(size_t count) {
    const size_t start = start_ + at_;
    ModelBytes part(Next(count), order_);
    part.start_ = start;
    return part;
}

void ModelBytes::ThrowIfTooFewBytes(uint64_t count, size_t leastBytesPerItem) const {
    if (count > RemainingBytes() / leastBytesPerItem) throw ModelError("announces more than the file holds");
}

std::span<const uint8_t> ModelBytes::Next(size_t count) {
    if (count > RemainingBytes()) throw ModelError("ends too early");
    at_ += count;
    return bytes_.subspan(at_ - count, count);
}

} // namespace ambrel
