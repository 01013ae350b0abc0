#pragma once

namespace ambrel {

/// Shows a progress bar in the middle of the screen while a presentation is being read. The bar disappears
/// when `done` equals `total`.
void ShowLoadProgress(int done, int total);

} // namespace ambrel
