#pragma once

#include "engine/display/PicturesAhead.h"
#include "engine/host/WString.h"
#include "platform/Geometry.h"

#include <memory>
#include <vector>

namespace ambrel {

namespace VeltroGUI {

/// Loads a picture file. For an animation, returns the first frame. Returns null if the picture cannot be
/// loaded.
///
/// If `share` is true, all callers get the same bitmap. `largest` is the largest size at which the caller
/// shows the picture. A large picture can then be loaded in a reduced size to save memory. If `ownColours` is
/// true, the colour profile in the file is ignored. This is necessary if one colour is transparent, because
/// the profile would change this colour.
std::shared_ptr<Bitmap> loadBitmap(const WString& name, bool share = true, platform::Size largest = {},
                                   bool ownColours = false);
/// All frames of an animation in one bitmap, from top to bottom. The bitmap is null if the picture is not
/// animated.
struct PictureStrip {
    std::shared_ptr<Bitmap> bitmap;
    /// Average number of frames per second.
    double rate = 0;
};
PictureStrip loadAnimation(const WString& name, bool share = true);
/// Loads a picture again in a larger size, up to `largest`, or in full size if that is 0. Returns false if
/// this is not possible. The bitmap then keeps its size.
bool reloadLarger(Bitmap& bitmap, platform::Size largest = {});
/// Returns the size of the picture in its file. The bitmap in memory may be smaller.
platform::Size pictureSizeInFile(const Bitmap& bitmap);
/// Loads a picture as 8-bit grey values, which control a cross fade.
std::shared_ptr<Bitmap> loadAlphaMap(const WString& name);
std::shared_ptr<Bitmap> findLoadBitmap(const WString& name);
/// Starts loading pictures in the background. The pictures that are needed first must be at the start of the
/// list. The new list replaces the previous one. Afterwards, call continuePreloading() in each pass of the
/// main loop.
void preloadBitmaps(const std::vector<PicturesAhead::Expected>& pictures);
/// Continues loading the pictures passed to preloadBitmaps(). Returns false if all are loaded or there is no
/// memory for more.
bool continuePreloading();
/// Returns a picture that was loaded in the background. The caller becomes its only owner. Returns null if
/// this picture was not loaded in the background.
std::shared_ptr<Bitmap> takePreloadedBitmap(const WString& name);
/// Returns a copy of the picture in this smaller size, if it was already calculated in the background.
/// Otherwise, returns null. Each copy is returned only once.
std::unique_ptr<Bitmap> takePreloadedReducedCopy(const Bitmap& picture, int width, int height,
                                                 const PixelFilter& filter);
/// Removes a picture from the cache and resets the caller's pointer, but only if no other code uses the
/// picture. Otherwise, changes nothing and returns false. If the picture may be needed again soon, just reset
/// the pointer instead.
bool freeBitmap(std::shared_ptr<Bitmap>& bitmap);
/// Removes unused pictures from the cache. When the scene changes, call this function only after the new
/// scene has loaded its pictures. Otherwise, pictures that both scenes use would be loaded again.
void dropUnusedBitmaps();
/// Removes all pictures from the cache, unless a presentation is playing. Pictures that are in use stay
/// valid.
void remAllLoadBitmaps();
/// Loads all shared pictures again from their files.
void reloadImages();
/// Loads the pictures again whose files have changed.
void reloadChangedImages();

} // namespace VeltroGUI

/// Reads the frames of a picture file with the media library.
class MediaPicture {
public:
    virtual ~MediaPicture() = default;
    /// Returns the next frame, or null after the last one. The bitmap belongs to this object, and the next
    /// call changes it.
    virtual Bitmap* NextFrame() = 0;
    virtual bool IsAnimation() const = 0;
    /// Returns how many seconds the last returned frame is shown, or 0 if unknown.
    virtual double Seconds() const { return 0; }
};
using MediaPictureOpener = std::unique_ptr<MediaPicture> (*)(const WString& name);
/// Sets the function that opens picture files with the media library. Until it is set, files in some formats
/// cannot be loaded, e.g. GIF.
void SetMediaPictureOpener(MediaPictureOpener opener);

} // namespace ambrel
