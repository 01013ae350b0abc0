#pragma once

#include "tools/makebank/Manifest.h"
#include "tools/makebank/Picture.h"

/// Draws one or more SVG files into a transparent cell of a picture bank. Each drawing is centred. If the
/// cell has no size, it gets the size of the first drawing. Later drawings are placed over earlier ones,
/// separated by a transparent border of one pixel.
Picture Draw(const std::vector<std::string>& files, const Cell& cell);
/// Draws the SVG files whose names are stored in the cell.
Picture Draw(const std::string& folder, const Cell& cell);

constexpr uint32_t Black = 0xFF000000;
constexpr uint32_t Magenta = 0xFFFF00FF;

uint32_t ParseColour(const std::string& colour);
/// Draws the pixel `over` on the pixel `ground`. The colour of `over` must be multiplied by its alpha.
uint32_t BlendPixels(uint32_t over, uint32_t ground);
/// Converts a drawn pixel into the form that is stored in the picture bank.
uint32_t Finished(uint32_t pixel, const Cell& cell);
