#pragma once

namespace ambrel::platform {

/// True if the libraries that read and write films, music and many picture formats are available. Loads them
/// at the first call. Before any function of these libraries is called, this must have returned true.
bool HasLibav();

} // namespace ambrel::platform
