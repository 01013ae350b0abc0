#pragma once

namespace ambrel {

class GObject;

/// Tab goes through the fields of a bar or window that can be typed into, row by row, and from the last one
/// to the first. After none comes the first.
void TypeInNextField(const GObject& panel, const GObject* after, bool backward);

} // namespace ambrel
