#pragma once

#include "engine/display/PicturesAhead.h"

#include <vector>

namespace ambrel {

class Actor;
class VisionChapter;

/// Returns the size and the filters with which the actor will first show the picture `file`. With this
/// information, the picture can be loaded in advance.
PicturesAhead::Expected ExpectedPictureOf(const Actor& actor, const WString& file);
/// Returns the pictures that a scene's actors show at its start, so that they can be loaded in advance.
std::vector<PicturesAhead::Expected> PicturesAtSceneStart(const VisionChapter& scene);

} // namespace ambrel
