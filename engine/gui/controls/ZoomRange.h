#pragma once

namespace ambrel {

/// Of a scene that is edited. Beyond it, pictures and texts take gigabytes.
constexpr double GreatestZoom = 10;

} // namespace ambrel
