#pragma once

#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <vector>

namespace ambrel {

/// Types of records in a slide show that the import uses.
namespace record {
enum Type : uint16_t {
    Document = 1000,
    DocumentAtom = 1001,
    SlideContainer = 1006,
    SlideAtom = 1007,
    Environment = 1010,
    SlidePersist = 1011,
    MainMaster = 1016,
    LinkList = 1033,
    DrawingGroup = 1035,
    Drawing = 1036,
    FontCollection = 2005,
    ColourScheme = 2032,
    Placeholder = 3011,
    OutlineTextRef = 3998,
    TextHeader = 3999,
    TextChars = 4000,
    StyleTextProperties = 4001,
    MasterTextStyle = 4003,
    TextBytes = 4008,
    FontEntity = 4023,
    String = 4026,
    LinkAtom = 4051,
    Link = 4055,
    SlideList = 4080,
    InteractiveInfo = 4082,
    InteractiveInfoAtom = 4083,
    UserEdit = 4085,
    PersistDirectory = 6002,
    // --- Types of drawing records ---
    ArtGroup = 0xF000,
    PictureStore = 0xF001,
    ArtDrawing = 0xF002,
    ShapeGroup = 0xF003,
    Shape = 0xF004,
    PictureEntry = 0xF007,
    GroupCoordinates = 0xF009,
    PropertyTable = 0xF00B,
    ClientTextBox = 0xF00D,
    ChildAnchor = 0xF00F,
    ClientAnchor = 0xF010,
    ClientData = 0xF011,
};
}

/// A record of a slide show file. It consists of a header of 8 bytes and its data, which may contain further
/// records.
struct SlideRecord {
    static constexpr size_t HeaderSize = 8;

    uint16_t type = 0;
    uint16_t instance = 0;
    std::span<const uint8_t> data;

    /// Reads a number at the given position of the record's data. Returns 0 if the data end before this
    /// position.
    template <class T>
    T Get(size_t at) const {
        T value{};
        if (at <= data.size() && data.size() - at >= sizeof(T))
            std::memcpy(&value, data.data() + at, sizeof(T));
        return value;
    }
    /// Reads a text that ends at the first 0 or at the end of the record.
    std::u16string GetText(size_t longest = SIZE_MAX) const;
    /// Returns the first record of this type inside the current record. If there is none, returns an empty
    /// record.
    SlideRecord FindChildRecord(uint16_t childType, int childInstance = -1) const;
    std::vector<SlideRecord> ChildRecords() const { return ReadConsecutiveRecords(data); }

    /// Reads consecutive records. Stops at a record that is longer than the remaining data.
    static std::vector<SlideRecord> ReadConsecutiveRecords(std::span<const uint8_t> bytes);
    static SlideRecord ReadRecordAt(std::span<const uint8_t> bytes, size_t at);
};

} // namespace ambrel
