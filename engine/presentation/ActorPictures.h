#pragma once

namespace ambrel {

class VisionChapter;

/// Makes the pictures of this scene's actors available for filling letters of texts. Publishing temporarily
/// loads other scenes. After UnregisterActorPictures(), the pictures of the previous scene are used again.
void RegisterActorPictures(const VisionChapter& scene);
void UnregisterActorPictures(const VisionChapter& scene);

} // namespace ambrel
