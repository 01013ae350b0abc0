#pragma once

namespace ambrel {

class VisionChapter;

/// Registers the pictures of the scene's actors, because the letters of texts can be filled with them.
/// UnregisterActorPictures() makes the pictures of the previously registered scene available again.
void RegisterActorPictures(const VisionChapter& scene);
void UnregisterActorPictures(const VisionChapter& scene);

} // namespace ambrel
