#pragma once

#include "engine/hardware/InspectHardware.h"
#include "engine/host/WString.h"

namespace ambrel {

/// Analyses the computer and returns the complete report.
WString InspectMachine(bool measureMemory, const HardwareProgress& progress = {});
/// Returns the part of a report that explains the results to users.
WString ConclusionOf(const WString& report);

} // namespace ambrel
