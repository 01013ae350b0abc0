#pragma once

#include "engine/host/WString.h"

#include <span>

namespace ambrel {

/// A format of picture files. Those that cannot be read on every machine are known all the same, for old
/// presentations.
struct PictureType {
    enum Use {
        Known,
        Offered, ///< by requesters that ask for a picture
        Saved,   ///< also by those that ask where to save one
    };

    const char* extension;
    const char* name; ///< null for those that reports do not name
    Use use;
};
std::span<const PictureType> PictureTypes();
/// Null for a file that is no picture.
const PictureType* FindPictureType(const WString& fileName);

bool IsImageExtension(const WString& fileName);
bool Is3DModelExtension(const WString& fileName);
bool IsWaveExtension(const WString& fileName);

} // namespace ambrel
