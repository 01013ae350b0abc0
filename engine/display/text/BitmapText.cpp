#include "engine/display/Bitmap.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/display/text/TextPainter.h"

namespace ambrel {

void Bitmap::Text(int x, int y, const WString& text, const WString& face, int size) {
    if (text.IsEmpty()) return;
    const TextDocument document = ParseCaptionMarkup(text, face, size);
    DrawText(*this, x, y, document, TextLayout(document));
}

} // namespace ambrel
