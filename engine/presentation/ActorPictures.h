#pragma once

namespace ambrel {

class VisionChapter;

/// Allows texts to fill their letters with pictures of the scene's actors. After UnregisterActorPictures(),
/// texts use the actors of the previously registered scene again.
void RegisterActorPictures(const VisionChapter& scene);
void UnregisterActorPictures(const VisionChapter& scene);

} // namespace ambrel
