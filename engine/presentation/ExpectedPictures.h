#pragma once

#include "engine/display/PicturesAhead.h"

#include <vector>

namespace ambrel {

class Actor;
class VisionChapter;

/// A picture as the actor shows it first, at the zoom of now.
PicturesAhead::Expected AsShownBy(const Actor& actor, const WString& file);
/// All that the actors of a scene begin with.
std::vector<PicturesAhead::Expected> PicturesOf(const VisionChapter& scene);

} // namespace ambrel
