#pragma once

#include "engine/display/Bitmap.h"
#include "engine/display/PixelFilter.h"

#include <list>

namespace ambrel {

/// Loads picture files on a background thread before they are needed. Supports only PNG and JPEG, because the
/// plug-in for other formats may be used only on the main thread.
class PicturesAhead {
public:
    /// A picture that will be needed. `width` and `height` are its size when it appears on the screen,
    /// `largestWidth` and `largestHeight` the largest size it will have. Sizes are 0 if unknown.
    struct Expected {
        WString name;
        int width = 0;
        int height = 0;
        int largestWidth = 0;
        int largestHeight = 0;
        /// Color changes chosen by the author. If they make a color transparent, the colors of the picture
        /// are not converted to those of the screen, and the changes are applied on the background thread.
        PixelFilter filter{};
    };

    /// Default limit in bytes for loaded pictures that are not used yet. Enough for hundreds of small
    /// photographs or five of 12 megapixels.
    static constexpr int64_t UsualRoom = 256 << 20;

    /// Pictures for which `isLoaded` returns true are skipped. `room` is the limit in bytes for all loaded
    /// pictures that are not used yet.
    explicit PicturesAhead(bool (*isLoaded)(const WString& name), int64_t room = UsualRoom);
    ~PicturesAhead();
    PicturesAhead(const PicturesAhead&) = delete;
    PicturesAhead& operator=(const PicturesAhead&) = delete;

    /// Sets the list of pictures that will be needed soon, in this order. As many as fit into the memory
    /// limit are loaded. Loaded pictures that are not in the list are freed.
    void SetPicturesToPreload(const std::vector<Expected>& pictures);
    /// Starts loading the next picture when the previous one is finished. Must be called in each pass of the
    /// main loop. Returns false if there is nothing to do.
    bool LoadNextPicture();
    /// Returns a picture that was loaded in advance, and moves it to the end of the list of expected
    /// pictures. Returns null if it is not loaded, if its file has changed since, or if it is smaller than
    /// the given size (0 for any size).
    std::shared_ptr<Bitmap> Take(const WString& name, int width = 0, int height = 0, bool ownColours = false);
    /// Returns the reduced or filtered copy of a picture that was calculated in advance. `picture` must come
    /// from Take. Returns null at a second call for the same picture, or if the parameters differ from the
    /// expected ones.
    std::unique_ptr<Bitmap> TakeReducedCopy(const Bitmap& picture, int width, int height,
                                            const PixelFilter& filter);

private:
    struct Picture;

    void FreeExcessPictures();

    bool (*const isLoaded_)(const WString& name);
    const int64_t room_;
    std::list<Picture> pictures_;
    bool isIdle_ = true; ///< nothing to load until the list of pictures changes
};

} // namespace ambrel
