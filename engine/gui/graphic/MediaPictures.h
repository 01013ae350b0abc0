#pragma once

#include "engine/gui/base/BitmapCache.h"

namespace ambrel {

/// Reads the pictures of a film or animation one by one; null when it has none.
std::unique_ptr<MediaPicture> OpenMediaPictures(const WString& name);

/// Lets the cache of pictures read what only the media layer can: GIF animations, TIFF and the like. Programs
/// call it once at start-up.
void InstallMediaPictures();

} // namespace ambrel
