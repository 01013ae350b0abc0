#include "editor/scene/Clipboard.h"

#include "engine/presentation/VisionChapter.h"

#include <cstdlib>

namespace ambrel {

Clipboard::Clipboard(Editor& editor) : editor_(editor) {}
Clipboard::~Clipboard() = default;
void Clipboard::Copy() {}
void Clipboard::Cut() {}
void Clipboard::Paste(bool) {}
void Clipboard::Delete() {}
void Clipboard::ClearCopyList() {}

} // namespace ambrel
