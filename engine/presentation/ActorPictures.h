#pragma once

namespace ambrel {

class VisionChapter;

/// Letters of texts can be filled with pictures of actors. This function makes the pictures of the scene's
/// actors available for this. UnregisterActorPictures() makes those of the previously registered scene
/// available again.
void RegisterActorPictures(const VisionChapter& scene);
void UnregisterActorPictures(const VisionChapter& scene);

} // namespace ambrel
