#pragma once

#include <cstddef>
#include <cstdint>

namespace ambrel {

/// Number of additional bytes that must be allocated after each row.
constexpr size_t RowSlack = 8;

/// Decodes a row of a PNG picture. In the file, each row is stored as differences from neighbouring pixels
/// (filter). `above` is the previous decoded row, or zeros for the first row. `pixelSize` is the number of
/// bytes per pixel, at least 1. Returns false if the filter is unknown.
bool UnfilterRow(int filter, const uint8_t* row, const uint8_t* above, uint8_t* out, size_t size,
                 int pixelSize);

} // namespace ambrel
