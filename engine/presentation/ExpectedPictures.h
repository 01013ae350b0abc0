#pragma once

#include "engine/display/PicturesAhead.h"

#include <vector>

namespace ambrel {

class Actor;
class VisionChapter;

/// Describes in which size and with which filters the actor will first show a picture at the current zoom, so
/// that it can be loaded earlier.
PicturesAhead::Expected ExpectedPictureOf(const Actor& actor, const WString& file);
/// Returns the pictures that a scene's actors show at its start, so that they can be loaded earlier.
std::vector<PicturesAhead::Expected> PicturesAtSceneStart(const VisionChapter& scene);

} // namespace ambrel
