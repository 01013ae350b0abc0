#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// Folder of the templates that the author creates. They are not stored in the program folder, because it may
/// be read-only.
inline constexpr char OwnTemplates[] = "c:\\templates\\";

/// Returns the templates for new scenes. The templates supplied with the program come first.
std::vector<WString> FindTemplates();
/// Returns an unused file name for a new template. Returns an empty name if there are too many templates.
WString NewTemplateName();

} // namespace ambrel
