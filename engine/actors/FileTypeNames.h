#pragma once

#include "engine/host/WString.h"

namespace ambrel {

// What reports call a file, by its extension; "Unknown Type" for others.

const char* ImageFileTypeName(const WString& fileName);
const char* MediaFileTypeName(const WString& fileName);
const char* ModelFileTypeName(const WString& fileName);

/// Whether the media layer may be able to play a file of this name.
bool HasMediaExtension(const WString& fileName);

} // namespace ambrel
