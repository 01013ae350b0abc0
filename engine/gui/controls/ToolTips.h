#pragma once

#include "engine/host/WString.h"

namespace ambrel {

class FX;

/// Returns the colours, frame and shadow of tool tips.
FX GetToolTipLook();

namespace VeltroGUI {

/// Initialises the tool tips. They appear automatically when the mouse rests on an object that has a tool
/// tip.
bool InitialiseToolTips();
void CloseToolTips();
/// Shows a tool tip immediately. If x and y are 0, it appears next to the mouse.
void ShowToolTip(const WString& text, int x = 0, int y = 0);
void HideToolTip();

} // namespace VeltroGUI

} // namespace ambrel
