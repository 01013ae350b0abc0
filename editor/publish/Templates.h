#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// Where the author's own templates lie, with their files: the program's folder may be read-only.
inline constexpr char OwnTemplates[] = "c:\\templates\\";

/// Every template for new scenes: those that came with the program, then the author's own.
std::vector<WString> FindTemplates();
/// For another one of the author's; empty when there is no room for it.
WString NewTemplateName();

} // namespace ambrel
