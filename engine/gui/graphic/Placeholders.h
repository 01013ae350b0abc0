#pragma once

#include "engine/host/WString.h"

#include <span>
#include <utility>
#include <vector>

namespace ambrel {

class Bitmap;

/// Kinds of media that the author has disabled in the editor. The editor shows placeholders instead. The
/// files are loaded nevertheless, so that saving and publishing work as usual.
struct MediaSwitches {
    bool noModels = false;
    /// If true, 3D models are drawn in plain colours, without textures.
    bool noTextures = false;
    bool noFilms = false;
    friend bool operator==(const MediaSwitches&, const MediaSwitches&) = default;
};
extern MediaSwitches mediaSwitches;

/// Shows all media during the lifetime of this object, even those that the author has disabled. Used while a
/// movie is recorded, for example.
class AllMediaShown {
public:
    AllMediaShown() : switches_(std::exchange(mediaSwitches, {})) {}
    ~AllMediaShown() { mediaSwitches = switches_; }
    AllMediaShown(const AllMediaShown&) = delete;
    AllMediaShown& operator=(const AllMediaShown&) = delete;

private:
    const MediaSwitches switches_;
};

/// Returns a file path in the form in which users see it, converted to a text with markup.
WString FileNameAsMarkup(const WString& name);

/// Breaks the lines of an error text so that they fit into the bitmap. The first line is a heading, the
/// second one the name of the file that was not found. If there is not enough room for both, the heading is
/// omitted.
std::vector<WString> WrapPlaceholderText(std::span<const WString> lines, const Bitmap& bitmap);

/// Draws a picture that is shown in place of a film or 3D model that was not found: a background with these
/// lines of text.
void DrawPlaceholderText(Bitmap& bitmap, const std::vector<WString>& lines);

/// Fills a bitmap with the picture that is shown as long as the author has not chosen a film.
void DrawNoFilmPicture(Bitmap& bitmap);

/// Makes the background colour in the picture of a control transparent.
void MakeControlBackgroundTransparent(Bitmap& bitmap);

} // namespace ambrel
