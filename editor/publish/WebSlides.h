#pragma once

#include "engine/presentation/publishing/Publish.h"

namespace ambrel {

class Editor;

/// True if `folder` is empty or already contains web slides, so that new ones do not lie among other files.
/// `folder` must end in a backslash.
bool IsFolderForWebSlides(const WString& folder);
/// Creates a web site with a page, a picture and a thumbnail for each scene, and an index. Throws
/// veltroFileException if a file cannot be written.
PublishResult CreateWebSlides(Editor& editor, WString folder);

} // namespace ambrel
