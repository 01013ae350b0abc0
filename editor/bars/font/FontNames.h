#pragma once

namespace ambrel {

class ComboObject;
class WString;

/// Lists the installed fonts, each in its own letters. Those that are there already stay where they are.
void ListFonts(ComboObject& list);
void AddFont(ComboObject& list, const WString& name);

} // namespace ambrel
