#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// The states in which a button or similar control can look different: normal, highlighted and pressed.
constexpr int PressableStates[] = {STATE_NORMAL, STATE_HIGHLIGHTED, STATE_SELECTED};

/// Returns `tags` with an additional option: the control draws directly onto its parent, not into a bitmap of
/// its own. If `tags` already contains this option, its value is kept.
TagList AddAlwaysRedrawTag(const TagList& tags);
/// Creation option for a control that draws into a bitmap of its own. Such a control turns pale while it is
/// disabled.
inline const TagItem OwnSurface = tag::AlwaysRedraw(false);
/// Creates a bitmap of the control's size, into which the control draws. Returns false if there is not enough
/// memory.
bool MakeControlSurface(GObject& control);
/// Gives the control the standard pictures for controls of this type. If the control already has pictures,
/// they are kept.
void SetStandardPictures(WindowBaseObject& control, ObjectType type);
/// True if the point, in the parent's pixels, is on the text at the right of a check box or radio button.
bool IsOnTextBeside(const GObject& control, double x, double y);
/// True if the mouse is on the control, or on the text beside it.
bool IsMouseOnControl(const GObject& control);
/// Sets the control's text for each state (normal, highlighted, pressed), in the text colour of that state.
void SetTextForEachState(GObject& control);

} // namespace ambrel
