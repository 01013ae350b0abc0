#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Writes the files of a zip archive below the destination. Damaged entries, and names that lead elsewhere,
/// are left out and make the answer false. Throws as ExtractPackedFolder does.
bool ExtractZipToFolder(const WString& archive, const WString& destination);

} // namespace ambrel
