#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Whether a JPEG or PNG file ends before its picture does, as when it was copied from a camera that was
/// unplugged. Such a picture loads, and is grey from there on. False for files of other kinds.
bool IsCutOff(const WString& name);

} // namespace ambrel
