#pragma once

#include "engine/host/WString.h"

#include <functional>

namespace ambrel {

class VeltroFile;

/// True if both names refer to the same file, e.g. through a link. The file need not exist.
bool IsSameFile(const WString& a, const WString& b);
/// Copies everything from the source's current position to its end.
void CopyContents(VeltroFile& source, VeltroFile& target);
/// Returns false if the contents differ or a file cannot be read. `step` is called after each block and may
/// throw to cancel.
bool HaveSameContents(const WString& a, const WString& b, const std::function<void()>& step = {});

} // namespace ambrel
