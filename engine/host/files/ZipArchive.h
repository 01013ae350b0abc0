#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Unpacks a zip archive into a folder. Returns false if entries were skipped because they are damaged or
/// their names lead outside the folder. Throws veltroNoRoomException if the disk is full.
bool ExtractZipToFolder(const WString& archive, const WString& destination);

} // namespace ambrel
