#pragma once

namespace ambrel::platform {

/// True if the libraries that read and write films, music and many picture formats are available. Loads them
/// at the first call. If this returns false, no function of these libraries may be called.
bool HasLibav();

} // namespace ambrel::platform
