#pragma once

#include "engine/gui/base/BitmapCache.h"
#include "platform/MediaDecoder.h"

namespace ambrel {

/// Reads the pictures of a film or animation one by one; null when it has none.
std::unique_ptr<MediaPicture> OpenMediaPictures(const WString& name);
/// Only those that are seen between two times, in seconds.
std::unique_ptr<MediaPicture> OpenMediaPictures(const WString& name, double start, double end);

/// Copies a decoded picture into a bitmap of its size and of 32 bits. What is transparent in the file becomes
/// black there, and the rest what colour keys can be compared with.
void CopyPicture(const platform::MediaFrame& picture, Bitmap& bitmap);

/// Lets the cache of pictures read what only the media layer can: GIF animations, TIFF and the like. Programs
/// call it once at start-up.
void InstallMediaPictures();

} // namespace ambrel
