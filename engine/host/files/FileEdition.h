#pragma once

#include "engine/host/WString.h"

#include <cstdint>
#include <tuple>

namespace ambrel {

/// Identifies one version of a file. It changes when the file is written or replaced.
using FileEdition = std::tuple<uint64_t, uint64_t, int64_t, int64_t>;

/// Returns the current version of a file. The result is the same for all files that do not exist.
FileEdition ReadFileEdition(const WString& name);

} // namespace ambrel
