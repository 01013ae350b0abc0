#pragma once

#include <cstddef>
#include <cstdint>

namespace ambrel {

/// How many bytes behind each row must be there for whole words.
constexpr size_t RowSlack = 8;

/// Undoes the filter of one row. `above` is the row before it, all zero for the first. `pixelSize` is the
/// number of bytes of a whole pixel, at least 1. False for an unknown filter.
bool UnfilterRow(int filter, const uint8_t* row, const uint8_t* above, uint8_t* out, size_t size,
                 int pixelSize);

} // namespace ambrel
