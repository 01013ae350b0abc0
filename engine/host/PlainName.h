#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Returns a file name that every USB stick, disc and archive can store unchanged.
WString PlainFileName(const WString& name);
/// Returns the result of PlainFileName with a hash of the original name added. Used if another file already
/// has the plain name. The result depends only on `name`, so programs that look for the file can calculate
/// it, too.
WString DistinctPlainName(const WString& name);

} // namespace ambrel
