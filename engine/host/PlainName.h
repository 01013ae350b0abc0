#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// What a file is called where sticks, discs and archives change or refuse some names: this one all of them
/// keep.
WString PlainFileName(const WString& name);

} // namespace ambrel
