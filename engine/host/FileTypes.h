#pragma once

#include "engine/host/WString.h"

namespace ambrel {

bool IsImageExtension(const WString& fileName);
bool Is3DModelExtension(const WString& fileName);
bool IsWaveExtension(const WString& fileName);

} // namespace ambrel
