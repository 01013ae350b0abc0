#include "editor/import/SlideRecords.h"

namespace ambrel {

SlideRecord SlideRecord::ReadRecordAt(std::span<const uint8_t> bytes, size_t at) {
    const SlideRecord header{0, 0, bytes};
    if (at > bytes.size() || bytes.size() - at < HeaderSize) return {};
    const uint32_t length = header.Get<uint32_t>(at + 4);
    if (length > bytes.size() - at - HeaderSize) return {};
    return {header.Get<uint16_t>(at + 2), static_cast<uint16_t>(header.Get<uint16_t>(at) >> 4),
            bytes.subspan(at + HeaderSize, length)};
}

std::vector<SlideRecord> SlideRecord::ReadConsecutiveRecords(std::span<const uint8_t> bytes) {
    std::vector<SlideRecord> records;
    for (size_t at = 0; bytes.size() - at >= HeaderSize; at += HeaderSize + records.back().data.size()) {
        const SlideRecord next = ReadRecordAt(bytes, at);
        if (!next.data.data()) break;
        records.push_back(next);
    }
    return records;
}

std::u16string SlideRecord::GetText(size_t longest) const {
    std::u16string text;
    while (text.size() < longest && Get<char16_t>(text.size() * 2)) text += Get<char16_t>(text.size() * 2);
    return text;
}

SlideRecord SlideRecord::FindChildRecord(uint16_t childType, int childInstance) const {
    for (const SlideRecord& child : ChildRecords()) {
        if (child.type == childType && (childInstance < 0 || child.instance == childInstance)) return child;
    }
    return {};
}

} // namespace ambrel
