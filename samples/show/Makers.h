#pragma once

#include <string>

namespace ambrel {

/// Writes the sound of a metal bar.
void WriteChime(const std::string& file, double frequency);

/// Writes a film without sound: northern lights above a dark forest. It can be repeated without a visible
/// cut.
void WriteNorthernLights(const std::string& file);

} // namespace ambrel
