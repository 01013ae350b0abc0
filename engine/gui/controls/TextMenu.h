#pragma once

namespace ambrel {

class TextObject;

/// The menu that a right click on an editable text opens: cut, copy, paste and what else one does with a
/// selection. For TextObject::SetContextMenu.
void TextMenu(TextObject& text);
void CloseTextMenu();

} // namespace ambrel
