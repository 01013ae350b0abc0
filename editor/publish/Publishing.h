#pragma once

#include "engine/presentation/publishing/Publish.h"

namespace ambrel {

class Editor;

/// Asks for the settings, then publishes the presentation as a file, program, disc, web site or template.
void PublishPresentation(Editor& editor, PublishType type);

} // namespace ambrel
