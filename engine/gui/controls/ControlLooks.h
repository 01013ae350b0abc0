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
/// Labels each look with the object's text in the look's own colour.
void ColourLabels(GObject& control);

} // namespace ambrel
