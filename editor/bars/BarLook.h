#pragma once

#include "engine/gui/base/TagList.h"
#include "engine/gui/base/looks/FX.h"

namespace ambrel {

/// Returns the colours and frame of the editor's tool bars, with a texture from picture::ToolbarBank.
FX ToolBarStyle(const PictureCell& texture);
/// Returns the options for creating a tool bar with the width of the screen. The bar is placed below `above`,
/// or at the top if `above` is null. The options refer to `look`, so it must exist until the bar is created.
TagList ToolBarOptions(const FX& look, double height, GObject* above);

} // namespace ambrel
