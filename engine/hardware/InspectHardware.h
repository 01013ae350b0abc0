#pragma once

#include <functional>

namespace ambrel {

/// Hears in hundredths how far the whole inspection is, and how far the present display is.
using HardwareProgress = std::function<void(int overall, int display)>;

/// Looks at the machine and its displays and writes what it finds to the hardware log. The lines after
/// "#Conclusion" say in plain words what it means for presentations. Measuring the memory takes a moment.
/// False when there is no display.
bool InspectHardware(bool measureMemory, const HardwareProgress& progress = {});

} // namespace ambrel
