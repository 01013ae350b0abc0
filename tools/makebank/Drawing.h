#pragma once

#include "tools/makebank/Manifest.h"
#include "tools/makebank/Picture.h"

/// Draws one or more SVG files into a transparent cell, each centred in it; a cell without a size takes that
/// of the first. Every further drawing lies on the ones before it, with one clear pixel around it.
Picture Draw(const std::vector<std::string>& files, const Cell& cell);
/// The same for the drawings that the cell names.
Picture Draw(const std::string& folder, const Cell& cell);

constexpr uint32_t Black = 0xFF000000;
constexpr uint32_t Magenta = 0xFFFF00FF;

uint32_t PixelOf(const std::string& colour);
/// `over` is multiplied by its alpha already.
uint32_t Blend(uint32_t over, uint32_t ground);
/// The stored form of a drawn pixel.
uint32_t Finished(uint32_t pixel, const Cell& cell);
