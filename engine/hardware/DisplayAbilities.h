#pragma once

namespace ambrel {

/// Writes to the hardware log what displays can do by themselves and what the program does for them.
void ReportDisplayAbilities();
/// Writes which copies between which kinds of memory there are.
void ReportBlitAbilities();

} // namespace ambrel
