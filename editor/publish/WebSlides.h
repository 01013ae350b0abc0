#pragma once

#include "engine/host/WString.h"

namespace ambrel {

class Editor;

/// Makes a small web site of the presentation: for each scene a picture as it begins, a thumbnail and a page,
/// and an index. False when a file could not be written; the log knows which.
bool CreateWebSlides(Editor& editor, WString folder);

} // namespace ambrel
