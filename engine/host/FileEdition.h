#pragma once

#include "engine/host/WString.h"

#include <cstdint>
#include <tuple>

namespace ambrel {

/// Another one once somebody has written to the file, or put one in its place.
using FileEdition = std::tuple<uint64_t, uint64_t, int64_t, int64_t>;

/// The same for all files that are missing.
FileEdition EditionOf(const WString& name);

} // namespace ambrel
