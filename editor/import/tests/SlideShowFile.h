#pragma once

#include "editor/import/SlideRecords.h"

#include <string>

/// Functions that create slide shows byte by byte.
namespace fixture {

using Bytes = std::vector<uint8_t>;

inline Bytes operator+(Bytes a, const Bytes& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

template <class T>
Bytes Value(T value) {
    const auto* first = reinterpret_cast<const uint8_t*>(&value);
    return {first, first + sizeof(T)};
}
template <class T, class... More>
Bytes Values(T first, More... more) {
    return (Value(first) + ... + Value(static_cast<T>(more)));
}

inline Bytes Record(uint16_t type, const Bytes& data, uint16_t instance = 0) {
    return Value<uint16_t>(instance << 4 | 0xF) + Value(type) + Value<uint32_t>(data.size()) + data;
}
inline Bytes Utf16(const std::u16string& text) {
    const auto* first = reinterpret_cast<const uint8_t*>(text.data());
    return {first, first + text.size() * 2};
}

/// Collects the parts of a file and stores their positions.
class MainStream {
public:
    /// Adds a part and returns its number.
    uint32_t Add(const Bytes& part) {
        places_.push_back(static_cast<uint32_t>(bytes_.size()));
        bytes_ = bytes_ + part;
        return static_cast<uint32_t>(places_.size());
    }
    /// Adds the table of parts. Returns the content of a second stream, which refers to the table.
    Bytes Finish(uint32_t document) {
        namespace record = ambrel::record;
        const uint32_t directory = static_cast<uint32_t>(bytes_.size());
        Bytes table = Value<uint32_t>(static_cast<uint32_t>(places_.size()) << 20 | 1);
        for (const uint32_t place : places_) table = table + Value(place);
        bytes_ = bytes_ + Record(record::PersistDirectory, table);
        const uint32_t edit = static_cast<uint32_t>(bytes_.size());
        bytes_ = bytes_ + Record(record::UserEdit, Values<uint32_t>(0, 0, 0, directory, document));
        return Record(4086, Values<uint32_t>(20, 0, edit));
    }
    const Bytes& Data() const { return bytes_; }

private:
    Bytes bytes_;
    std::vector<uint32_t> places_;
};

struct Stream {
    std::u16string name;
    Bytes data;
};

/// Creates a file that contains several streams (a compound document). Streams shorter than 4096 bytes are
/// stored in small sectors, so list the larger ones first.
inline Bytes CompoundDocument(const std::vector<Stream>& streams) {
    constexpr uint32_t End = 0xFFFFFFFE, Free = 0xFFFFFFFF, TableMark = 0xFFFFFFFD;
    constexpr size_t Sector = 512, Small = 64;
    std::vector<uint32_t> next;
    Bytes sectors;
    const auto store = [&](Bytes data) {
        const uint32_t first = static_cast<uint32_t>(next.size());
        data.resize((data.size() + Sector - 1) / Sector * Sector);
        for (size_t i = 0; i < data.size() / Sector; ++i)
            next.push_back(first + static_cast<uint32_t>(i) + 1);
        if (!data.empty()) next.back() = End;
        sectors = sectors + data;
        return data.empty() ? End : first;
    };
    const auto entry = [](std::u16string name, uint32_t first, size_t size) {
        Bytes bytes = Utf16(name);
        bytes.resize(64);
        bytes = bytes + Value<uint16_t>((name.size() + 1) * 2);
        bytes.resize(116);
        return bytes + Value(first) + Value<uint32_t>(size) + Value<uint32_t>(0);
    };

    Bytes small;
    std::vector<uint32_t> smallNext;
    Bytes entries;
    for (const Stream& stream : streams) {
        uint32_t first;
        if (stream.data.size() >= 4096) {
            first = store(stream.data);
        } else {
            first = static_cast<uint32_t>(smallNext.size());
            Bytes data = stream.data;
            data.resize((data.size() + Small - 1) / Small * Small);
            for (size_t i = 0; i < data.size() / Small; ++i)
                smallNext.push_back(first + static_cast<uint32_t>(i) + 1);
            smallNext.back() = End;
            small = small + data;
        }
        entries = entries + entry(stream.name, first, stream.data.size());
    }
    const uint32_t smallStream = store(small);
    Bytes smallTable;
    for (const uint32_t number : smallNext) smallTable = smallTable + Value(number);
    const uint32_t smallTableSector = store(smallTable);
    const uint32_t directory = store(entry(u"Root Entry", smallStream, small.size()) + entries);

    constexpr uint32_t NumbersPerSector = Sector / 4;
    const uint32_t tableSectors = static_cast<uint32_t>(next.size()) / NumbersPerSector + 1;
    const uint32_t firstTableSector = static_cast<uint32_t>(next.size());
    next.resize(next.size() + tableSectors, TableMark);
    next.resize(tableSectors * NumbersPerSector, Free);
    for (const uint32_t number : next) sectors = sectors + Value(number);

    Bytes header = Values<uint8_t>(0xD0, 0xCF, 0x11, 0xE0, 0xA1, 0xB1, 0x1A, 0xE1);
    header.resize(24);
    header = header + Values<uint16_t>(0x3E, 3, 0xFFFE, 9, 6);
    header.resize(44);
    header = header + Values<uint32_t>(tableSectors, directory, 0, 4096, smallTableSector, 1, End, 0);
    for (uint32_t i = 0; i < 109; ++i)
        header = header + Value(i < tableSectors ? firstTableSector + i : Free);
    return header + sectors;
}

} // namespace fixture
