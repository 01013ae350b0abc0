#pragma once

#include <string>

/// A map for cross-fades, 800 x 600 in 8-bit greys. When an actor fades in, its brightest pixels come first.
void MakeAlphaMap(const std::string& name, const std::string& file);
/// The map that the background effect "Displace" moves the ground by.
void MakeWater(const std::string& file);
/// An animation of the drawing, as if it hung in the wind.
void MakeBalloon(const std::string& drawing, const std::string& file);
