#pragma once

#include "engine/gui/base/FX.h"
#include "engine/gui/base/TagList.h"

namespace ambrel {

/// The look of the editor's bars, on one of the textures of picture::ToolbarBank.
FX BarLook(const PictureCell& texture);
/// A bar as wide as the screen, below another one or at the top. The look must live until the bar is made.
TagList BarTags(const FX& look, double height, GObject* above);

} // namespace ambrel
