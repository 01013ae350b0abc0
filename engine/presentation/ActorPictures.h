#pragma once

namespace ambrel {

class VisionChapter;

/// Lets texts fill their letters with pictures of this scene's actors. Publishing loads other scenes for a
/// moment; once these are withdrawn, the one before is seen again.
void OfferActorPictures(const VisionChapter& scene);
void WithdrawActorPictures(const VisionChapter& scene);

} // namespace ambrel
