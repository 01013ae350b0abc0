#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// The processor's clock in MHz; takes a few milliseconds the first time.
int MeasureCPUSpeed();

/// Writes the version and the machine to the log.
void LogSystemHeaders();
/// Writes how long the program ran and what memory it leaves behind.
void WriteConclusionBlock();

/// Copies the log of the last run to the first free name of ten.
void KeepPreviousLog(const WString& path);

} // namespace ambrel
