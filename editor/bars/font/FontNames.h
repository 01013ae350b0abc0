#pragma once

namespace ambrel {

class ComboObject;
class WString;

/// Adds all installed fonts to a list. Each name is displayed in its font, except those of symbol fonts.
/// Existing entries stay unchanged.
void AddInstalledFonts(ComboObject& list);
void AddFont(ComboObject& list, const WString& name);

} // namespace ambrel
