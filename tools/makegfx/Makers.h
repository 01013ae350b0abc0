#pragma once

#include <string>

/// Writes an alpha map for cross-fades: 800 x 600 grey pixels. When an actor fades in, its pixels appear
/// first where the map is brightest.
void MakeAlphaMap(const std::string& name, const std::string& file);
/// Writes a picture that controls the background effect "Displace". It contains how far each pixel moves,
/// like waves on water.
void MakeWaterMap(const std::string& file);
/// Writes an animation in which the drawing sways in the wind.
void MakeBalloonAnimation(const std::string& drawing, const std::string& file);
