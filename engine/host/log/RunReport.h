#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Returns the processor's clock rate in MHz. The first call takes a few milliseconds.
int MeasureCPUSpeed();

/// Writes the program version and the hardware to the log.
void LogSystemHeaders();
/// Writes the running time and the memory of the computer to the log.
void WriteConclusionBlock();

/// Copies the log of the previous run, so that it is not overwritten. Uses the first of ten names that is not
/// used yet. If all are used, replaces the first one.
void KeepPreviousLog(const WString& path);

} // namespace ambrel
