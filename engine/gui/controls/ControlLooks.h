#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// The states that every pressable control has a look for.
constexpr int PressableStates[] = {STATE_NORMAL, STATE_HIGHLIGHTED, STATE_SELECTED};

/// Options of a control that draws straight onto its parent unless it is told otherwise.
TagList DrawnOnParent(const TagList& tags);
/// The other choice: such a control turns pale while it is disabled.
inline const TagItem OwnSurface = tag::AlwaysRedraw(false);
/// Gives a control that wants a surface one of its size; false when there is no memory for it.
bool MakeControlSurface(GObject& control);
/// The faces that controls of this type share.
void SetTypeFaces(WindowBaseObject& control, ObjectType type);
/// True if the point, in the parent's pixels, is on the text at the right of a check box or radio button.
bool IsOnTextBeside(const GObject& control, double x, double y);
/// True if the mouse is on the control, or on the text beside it.
bool IsMouseOnControl(const GObject& control);
/// Labels each look with the object's text in the look's own colour.
void ColourLabels(GObject& control);

} // namespace ambrel
