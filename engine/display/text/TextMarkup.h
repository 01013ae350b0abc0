#pragma once

#include "engine/display/text/TextDocument.h"

#include <functional>

namespace ambrel {

// Every text of the system may carry markup: a bar and a letter switch an attribute for what follows
// ("|B" bold, "|C800000" colour, "|F'Tahoma'12:" font); "||" is a bar.

/// Where the pictures come from that texts are filled with. The picture cache fills it at start-up.
struct TextureSource {
    static std::function<std::shared_ptr<Bitmap>(const WString& fileName)> Load;
    /// The present picture of an actor, asked for at each drawing.
    static std::function<Bitmap*(const WString& actorName)> Find;
};

/// Lets go of the pictures from files that fill letters, or fetches them again. The text keeps their names.
void HoldTextures(TextDocument& document, bool hold);

/// What a text starts with: white, smooth, in this font.
TextStyle StartStyle(const WString& face = {}, int size = 0);

enum class LineBreaks { Keep, Drop };

/// Reads markup. Nothing in a text is an error: codes that mean nothing are dropped.
TextDocument ConvertTextToGlyphs(const WString& text, const TextStyle& start,
                                 LineBreaks breaks = LineBreaks::Keep, const Colour& back = {});
/// Whether the text begins with a code and has no bar that means nothing. Others were never meant as markup.
bool IsMarkup(const WString& text);
/// Markup that shows the text as it stands, bars included.
WString MarkupOfPlainText(WString text);

/// Reads the text of a label or button, which is drawn without an object of its own. Its tabs stand every 48
/// pixels.
TextDocument ReadCaption(const WString& text, const WString& face, int size);

/// Writes markup that reads back as the same document.
WString GetFormattedString(const TextDocument& document);
/// The codes for the changed attributes of the record.
WString GenerateFormatStrings(const GlyphInfo& info);

/// The same text with other names for the picture files that its letters are filled with.
WString RenameTextures(const WString& markup, const std::function<WString(const WString&)>& newName);
/// The same for the actors whose pictures fill letters.
WString RenameTextureActors(const WString& markup, const std::function<WString(const WString&)>& newName);

/// The text as one reads it, without any codes.
WString StripFormatCodes(const WString& text);

/// The attributes of the text's first character.
GlyphInfo GetGlyphInfoFromText(const WString& text, const WString& face, int size);

} // namespace ambrel
