#pragma once

#include "engine/host/WString.h"

#include <span>
#include <utility>
#include <vector>

namespace ambrel {

class Bitmap;

/// What an author has switched off for himself: placeholders stand for it, and films are silent. Everything
/// is loaded all the same, for what is stored and published must not change.
struct MediaSwitches {
    bool noModels = false;
    bool noTextures = false; ///< models have the plain colours of their materials
    bool noFilms = false;
    friend bool operator==(const MediaSwitches&, const MediaSwitches&) = default;
};
extern MediaSwitches mediaSwitches;

/// Shows everything for as long as it lives, for pictures and movies that others see.
class AllMediaShown {
public:
    AllMediaShown() : switches_(std::exchange(mediaSwitches, {})) {}
    ~AllMediaShown() { mediaSwitches = switches_; }
    AllMediaShown(const AllMediaShown&) = delete;
    AllMediaShown& operator=(const AllMediaShown&) = delete;

private:
    const MediaSwitches switches_;
};

/// The name of a file as markup that shows it in the way people write it. Names with a drive stay as they
/// are.
WString FileNameAsMarkup(const WString& name);

/// The lines of a placeholder, broken to fit into it. The second one says which file is missing: where there
/// is no room for both, the first one goes.
std::vector<WString> FitPlaceholder(std::span<const WString> lines, const Bitmap& bitmap);

/// Fills a bitmap with the chequer board that stands for a missing film or model, and says what is missing.
void DrawPlaceholderText(Bitmap& bitmap, const std::vector<WString>& lines);

/// Fills a bitmap with what invites an author to put a film there.
void DrawFilmPlace(Bitmap& bitmap);

/// Lets the ground show through where a gadget's picture has the colour that stands for nothing.
void CutOutGadget(Bitmap& bitmap);

} // namespace ambrel
