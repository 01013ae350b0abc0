#pragma once

namespace ambrel {

class VisionChapter;

/// Makes the pictures of this scene's actors available for filling letters of texts. Publishing temporarily
/// loads other scenes. After WithdrawActorPictures(), the pictures of the previous scene are used again.
void OfferActorPictures(const VisionChapter& scene);
void WithdrawActorPictures(const VisionChapter& scene);

} // namespace ambrel
