#pragma once

#include "engine/gui/base/FX.h"
#include "engine/gui/base/TagList.h"
#include "engine/gui/controls/RequesterClass.h"

namespace ambrel {

/// What the kinds of requesters have in common.

/// The given look on the requesters' ground, unless it brings one of its own; or the usual one.
FX RequesterLook(const FX* given);
TagList PictureTags(const RequesterPicture& picture);
/// The figure at the right of a requester of that width.
RequesterPicture FigurePicture(int requesterWidth);
/// Faces and size of the check boxes on requesters.
TagList SmallCheckBoxTags();

} // namespace ambrel
