#pragma once

#include "engine/host/WString.h"

#include <string>

namespace ambrel {

/// Returns the SHA-256 hash of a file in hexadecimal digits. Empty if the file cannot be read.
WString Sha256OfFile(const std::string& nativePath);

} // namespace ambrel
