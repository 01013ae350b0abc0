#pragma once

#include "engine/presentation/Publish.h"

namespace ambrel {

class Editor;

/// Asks how, then publishes the presentation: as a file, a program, a disc, web slides or a template.
void PublishPresentation(Editor& editor, PublishType type);

} // namespace ambrel
