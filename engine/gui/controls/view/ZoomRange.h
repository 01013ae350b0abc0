#pragma once

namespace ambrel {

/// Largest zoom factor while the author edits a scene. Larger pictures and texts would need gigabytes of
/// memory.
constexpr double GreatestZoom = 10;

} // namespace ambrel
