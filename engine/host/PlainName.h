#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// What a file is called where sticks, discs and archives change or refuse some names: this one all of them
/// keep.
WString PlainFileName(const WString& name);
/// For a file whose plain name another one has. It follows from the name alone, so that those who only know
/// that find the right one.
WString DistinctPlainName(const WString& name);

} // namespace ambrel
