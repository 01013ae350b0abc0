#pragma once

#include "engine/display/Bitmap.h"
#include "engine/display/PixelFilter.h"

#include <list>

namespace ambrel {

/// Reads picture files before they are needed, one after the other on a thread of its own: PNG and JPEG
/// files, since the plug-in that knows the others belongs to the main thread.
class PicturesAhead {
public:
    /// With the size in which the whole of it will be seen first, and with the largest one, where these are
    /// known.
    struct Expected {
        WString name;
        int width = 0;
        int height = 0;
        int largestWidth = 0;
        int largestHeight = 0;
        /// Who cuts a colour out of it gets it as its file has it, and as ReducePicture makes it.
        PixelFilter filter{};
    };

    /// Hundreds of photographs that share a page, or five whole ones of 12 million pixels.
    static constexpr int64_t UsualRoom = 256 << 20;

    /// What is loaded already, as `isLoaded` says, is not read again. The room is for all pictures that wait,
    /// in bytes.
    explicit PicturesAhead(bool (*isLoaded)(const WString& name), int64_t room = UsualRoom);
    ~PicturesAhead();
    PicturesAhead(const PicturesAhead&) = delete;
    PicturesAhead& operator=(const PicturesAhead&) = delete;

    /// In the order in which the files are likely to be needed: there is room for the first ones. All that is
    /// not among them is given up.
    void Expect(const std::vector<Expected>& pictures);
    /// Begins with the next picture once the last one is finished; called in each pass. False when there is
    /// nothing left to do.
    bool GoOn();
    /// The picture as its file holds it now, large enough to be shown at that size; 0 for any. Null when it
    /// has not been begun, or must be loaded otherwise. It is expected again after all others.
    std::shared_ptr<Bitmap> Take(const WString& name, int width = 0, int height = 0, bool ownColours = false);
    /// What was made of a picture that has been taken, for the first who asks; null for any other wish.
    std::unique_ptr<Bitmap> TakeReduced(const Bitmap& picture, int width, int height,
                                        const PixelFilter& filter);

private:
    struct Picture;

    void MakeRoom();

    bool (*const isLoaded_)(const WString& name);
    const int64_t room_;
    std::list<Picture> pictures_;
    bool isIdle_ = true; ///< until something changes
};

} // namespace ambrel
