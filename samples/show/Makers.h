#pragma once

#include <string>

namespace ambrel {

/// Writes the sound of a struck metal bar.
void WriteChime(const std::string& file, double frequency);

/// Writes a silent film of northern lights above a dark forest; its end runs into its start.
void WriteNorthernLights(const std::string& file);

} // namespace ambrel
