#pragma once

namespace ambrel {

class Editor;

/// What the author decides when scenes of another work have joined his: `first` is the index of the first of
/// them.

/// Whether his actors that stay on in all later scenes do so in these, too.
void AskWhatStaysOn(Editor& editor, int first, int count);

/// Documents that the other work reads lie beside his, too, from now on: who shares that folder may not get
/// at them elsewhere.
void BringDocuments(Editor& editor);

} // namespace ambrel
