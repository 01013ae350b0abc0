#pragma once

#include <functional>

namespace ambrel {

/// Receives the progress in percent: `overall` for the whole inspection, `part` for its present part.
using HardwareProgress = std::function<void(int overall, int part)>;

/// Inspects the machine and its displays and writes the results to the hardware log. The lines after
/// "#Conclusion" explain in plain words what the results mean for presentations. Measuring the memory takes a
/// moment. Returns false if there is no display.
bool InspectHardware(bool measureMemory, const HardwareProgress& progress = {});

} // namespace ambrel
