#pragma once

#include "engine/host/WString.h"

#include <string>

namespace ambrel {

/// The SHA-256 of a file, in hexadecimal digits: nobody can make another file that has the same. Empty when
/// the file cannot be read.
WString Sha256OfFile(const std::string& nativePath);

} // namespace ambrel
