#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// Every template for new scenes: those that came with the program, then the author's own.
std::vector<WString> FindTemplates();
/// For another one of the author's; empty when there is no room for it.
WString NewTemplateName();

} // namespace ambrel
