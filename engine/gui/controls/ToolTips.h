#pragma once

#include "engine/host/WString.h"

namespace ambrel {

class FX;

/// Of tips and of everything that looks like them.
FX TipLook();

namespace VeltroGUI {

/// Makes the tips, which show themselves when the mouse rests on an object that has one.
bool InitialiseToolTips();
void CloseToolTips();
/// Shows a tip now; at (0, 0) it stands by the mouse.
void ShowToolTip(const WString& text, int x = 0, int y = 0);
void HideToolTip();

} // namespace VeltroGUI

} // namespace ambrel
