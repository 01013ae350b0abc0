#pragma once

namespace ambrel {

class GObject;

/// Puts the cursor into the field that follows `after` in a bar, window or control: row by row, and the first
/// field after the last one. If `after` is null, into the first field.
void TypeInNextField(GObject& panel, const GObject* after, bool backward);

} // namespace ambrel
