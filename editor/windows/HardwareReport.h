#pragma once

#include "engine/hardware/InspectHardware.h"
#include "engine/host/WString.h"

namespace ambrel {

/// Looks at the machine and answers the whole report on it.
WString InspectMachine(bool measureMemory, const HardwareProgress& progress = {});
/// The part of such a report that says in plain words what it means for presentations.
WString ConclusionOf(const WString& report);

} // namespace ambrel
