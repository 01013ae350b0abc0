#pragma once

#include "engine/presentation/publishing/Publish.h"

namespace ambrel {

class Editor;

/// Creates a web site with a page, a picture and a thumbnail for each scene, and an index. If a file cannot
/// be written, its name is written to the log.
PublishResult CreateWebSlides(Editor& editor, WString folder);

} // namespace ambrel
