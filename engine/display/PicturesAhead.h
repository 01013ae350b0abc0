#pragma once

#include "engine/display/Bitmap.h"
#include "engine/display/PixelFilter.h"

#include <list>

namespace ambrel {

/// Loads picture files on a background thread before they are needed. Supports only PNG and JPEG, because the
/// plug-in for other formats may be used only on the main thread.
class PicturesAhead {
public:
    /// A picture that will be needed soon. `width` and `height` are its size on the screen when it appears.
    /// `largestWidth` and `largestHeight` are the size to which it will grow at most. Unknown sizes are 0.
    struct Expected {
        WString name;
        int width = 0;
        int height = 0;
        int largestWidth = 0;
        int largestHeight = 0;
        /// Colour changes that the author has chosen, e.g. a transparent colour. If one colour is
        /// transparent, the reduced copy already contains these changes.
        PixelFilter filter{};
    };

    /// Default limit in bytes for loaded pictures that are not used yet. Enough for hundreds of small
    /// photographs or five of 12 megapixels.
    static constexpr int64_t UsualRoom = 256 << 20;

    /// `isLoaded` returns true for a picture that is already in memory, so that it is not loaded again.
    /// `room` is the limit in bytes for pictures that were loaded but are not used yet.
    explicit PicturesAhead(bool (*isLoaded)(const WString& name), int64_t room = UsualRoom);
    ~PicturesAhead();
    PicturesAhead(const PicturesAhead&) = delete;
    PicturesAhead& operator=(const PicturesAhead&) = delete;

    /// Sets the list of pictures that will be needed soon. Pictures at the start of the list are loaded
    /// first, until the memory limit is reached. Loaded pictures that are not in the list are freed.
    void SetPicturesToPreload(const std::vector<Expected>& pictures);
    /// Starts loading the next picture when the previous one is finished. Must be called in each pass of the
    /// main loop. Returns false if there is nothing to do.
    bool LoadNextPicture();
    /// Returns a picture that was loaded in advance. Returns null if the picture is not loaded, if its file
    /// has changed since, or if it was loaded at a resolution that is too low for the given size. 0 means
    /// full resolution. `ownColours` is true if the colours stored in the file are needed.
    std::shared_ptr<Bitmap> Take(const WString& name, int width = 0, int height = 0, bool ownColours = false);
    /// Returns a reduced copy of the picture that was calculated in advance. `picture` must come from Take.
    /// Each copy is returned only once. Returns null if there is no copy with these parameters.
    std::unique_ptr<Bitmap> TakeReducedCopy(const Bitmap& picture, int width, int height,
                                            const PixelFilter& filter);

private:
    struct Picture;

    void FreeExcessPictures();

    bool (*const isLoaded_)(const WString& name);
    const int64_t room_;
    std::list<Picture> pictures_;
    bool isIdle_ = true; ///< true if nothing can be loaded until the list changes or a picture is taken
};

} // namespace ambrel
