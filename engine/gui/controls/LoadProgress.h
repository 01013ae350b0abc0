#pragma once

namespace ambrel {

/// Shows in the middle of the screen how much of a presentation has been read. The main loop stands still
/// meanwhile. With `done` equal to `total` the bar goes away.
void ShowLoadProgress(int done, int total);

} // namespace ambrel
