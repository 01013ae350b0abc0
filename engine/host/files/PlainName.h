#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Returns a simplified file name that can be stored on every USB stick, on every disc and in every archive.
WString PortableFileName(const WString& name);
/// Returns a simplified file name that also contains a hash of the original name. Used if another file
/// already has the simplified name. Programs that look for the file can calculate the same name.
WString PortableNameWithHash(const WString& name);

} // namespace ambrel
