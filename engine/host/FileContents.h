#pragma once

#include "engine/host/WString.h"

#include <functional>

namespace ambrel {

class VeltroFile;

/// Whether both names lead to one file, which need not be there yet.
bool NameTheSameFile(const WString& a, const WString& b);
/// All that the source still holds, piece by piece.
void CopyContents(VeltroFile& source, VeltroFile& target);
/// False also where one of them cannot be read. `step` hears of each piece, and may throw to end the work.
bool HaveSameContents(const WString& a, const WString& b, const std::function<void()>& step = {});

} // namespace ambrel
