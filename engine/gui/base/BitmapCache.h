#pragma once

#include "engine/display/PicturesAhead.h"
#include "engine/host/WString.h"
#include "platform/Geometry.h"

#include <memory>
#include <vector>

namespace ambrel {

namespace VeltroGUI {

/// The picture of that name, or the first of many, loaded once for everybody who shares it; null when it
/// cannot be loaded. Who tells the largest size at which he shows the whole of it may get it smaller than its
/// file has it. Who compares it with a colour key wants the colours of the file, whatever its profile says.
std::shared_ptr<Bitmap> loadBitmap(const WString& name, bool share = true, platform::Size largest = {},
                                   bool ownColours = false);
/// The frames of a picture file one under the other, as a bank has its items. Null when it stands still.
struct PictureStrip {
    std::shared_ptr<Bitmap> bitmap;
    double rate = 0; ///< average frames per second
};
PictureStrip loadAnimation(const WString& name, bool share = true);
/// For who shows it larger after all, or needs its own size: 0. False when its file gives no more than is
/// there.
bool readLarger(Bitmap& bitmap, platform::Size largest = {});
/// That of the picture in its file, of which the bitmap may hold a smaller one.
platform::Size sizeInFile(const Bitmap& bitmap);
/// The same with its pixels as numbers of 8 bits, for cross-fades.
std::shared_ptr<Bitmap> loadAlphaMap(const WString& name);
std::shared_ptr<Bitmap> findLoadBitmap(const WString& name);
/// Pictures that are likely to be loaded soon, the next ones first: a thread reads them meanwhile. Replaces
/// those that were expected before; who calls it calls readExpectedBitmaps in each pass.
void expectBitmaps(const std::vector<PicturesAhead::Expected>& pictures);
/// False when nothing is left to read, or there is no more room for it.
bool readExpectedBitmaps();
/// For those who keep a picture to themselves: null unless it was expected and can be had so.
std::shared_ptr<Bitmap> takeExpectedBitmap(const WString& name);
/// As PicturesAhead::TakeReduced has it.
std::unique_ptr<Bitmap> takeExpectedReduced(const Bitmap& picture, int width, int height,
                                            const PixelFilter& filter);
/// Drops the picture from the cache when `bitmap` is the last use of it; true then. Who may soon want it
/// again just lets go of it.
bool freeBitmap(std::shared_ptr<Bitmap>& bitmap);
/// Drops what nobody uses any more. A scene does this once it has loaded its own pictures, so that it takes
/// over those that it shares with the one before.
void dropUnusedBitmaps();
/// Empties the cache, unless a presentation is playing. Pictures in use live on with their users.
void remAllLoadBitmaps();
/// Loads every shared picture from its file again.
void reloadImages();
/// Loads those again that others have written since.
void reloadChangedImages();

} // namespace VeltroGUI

/// Steps through the frames of a picture file that only the media layer can read.
class MediaPicture {
public:
    virtual ~MediaPicture() = default;
    /// Null when there is none left. The bitmap is the player's own and changes with the next call.
    virtual Bitmap* NextFrame() = 0;
    virtual bool IsAnimation() const = 0;
    /// How long the last frame is shown; 0 where nobody knows.
    virtual double Seconds() const { return 0; }
};
using MediaPictureOpener = std::unique_ptr<MediaPicture> (*)(const WString& name);
/// The media layer registers itself here; without it such files cannot be loaded.
void SetMediaPictureOpener(MediaPictureOpener opener);

} // namespace ambrel
