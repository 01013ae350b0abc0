#pragma once

#include "engine/presentation/Publish.h"

namespace ambrel {

class Editor;

/// Makes a small web site of the presentation: for each scene a picture as it begins, a thumbnail and a page,
/// and an index. When a file could not be written, the log knows which.
PublishResult CreateWebSlides(Editor& editor, WString folder);

} // namespace ambrel
