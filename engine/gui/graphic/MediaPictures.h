#pragma once

#include "engine/gui/base/looks/BitmapCache.h"
#include "platform/media/MediaDecoder.h"

namespace ambrel {

/// Opens a film or animation to read its frames one by one. Returns null if the file contains no frames.
std::unique_ptr<MediaPicture> OpenMediaPictures(const WString& name);
/// Opens a film or animation to read only the frames between two times. `start` and `end` are in seconds.
std::unique_ptr<MediaPicture> OpenMediaPictures(const WString& name, double start, double end);

/// Copies a decoded film frame into a 32-bit bitmap of the same size. Transparent pixels become black. Pixels
/// that are really black become slightly lighter, so that they are not mistaken for transparent ones.
void CopyPicture(const platform::MediaFrame& picture, Bitmap& bitmap);

/// Allows loading pictures in formats that only the media library supports, e.g. animated GIF. Called once at
/// program start.
void RegisterMediaPictureLoader();

} // namespace ambrel
