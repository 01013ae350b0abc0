#include "editor/menus/Publishing.h"

#include <cstdlib>

namespace ambrel {

void PublishPresentation(Editor&, PublishType) {}

} // namespace ambrel
