#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Returns a file name that every USB stick, disc and archive can store unchanged.
WString PortableFileName(const WString& name);
/// Returns the result of PortableFileName with a hash of the original name added. Used if another file
/// already has the plain name. The result depends only on `name`, so programs that look for the file can
/// calculate it, too.
WString PortableNameWithHash(const WString& name);

} // namespace ambrel
