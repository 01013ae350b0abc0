#pragma once

namespace ambrel {

class TextObject;

/// Opens the context menu of an editable text, with commands such as cut, copy and paste. Passed to
/// TextObject::SetContextMenu().
void OpenTextContextMenu(TextObject& text);
void CloseTextMenu();

} // namespace ambrel
