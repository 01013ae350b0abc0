#pragma once

#include "engine/display/text/TextDocument.h"

#include <functional>

namespace ambrel {

// Texts can contain formatting codes (markup): a vertical bar and a letter change the formatting of the text
// after it. "|B" means bold, "|C800000" a colour, "|F'Tahoma'12:" a font. "||" is a literal bar.

/// Functions that find textures (pictures that fill letters). Code in higher levels sets them.
struct TextureSource {
    static std::function<std::shared_ptr<Bitmap>(const WString& fileName)> Load;
    /// Returns the picture that an actor (an object in a scene) is showing. Needed if this picture fills the
    /// letters of a text. Called whenever such a text is drawn.
    static std::function<Bitmap*(const WString& actorName)> Find;
};

/// Frees the textures of a text (pictures that fill its letters) if `hold` is false, and loads them again if
/// it is true. The text keeps their file names meanwhile.
void LoadOrFreeTextures(TextDocument& document, bool hold);

/// Returns the formatting with which texts begin: white and anti-aliased.
TextStyle StartStyle(const WString& face = {}, int size = 0);

enum class LineBreaks { Keep, Drop };

/// Converts a text with markup to a formatted text. Unknown formatting codes are ignored.
TextDocument ConvertTextToGlyphs(const WString& text, const TextStyle& start,
                                 LineBreaks breaks = LineBreaks::Keep, const Colour& back = {});
/// True if the text begins with a formatting code and contains only valid ones. All other texts are plain
/// text.
bool IsMarkup(const WString& text);
/// Converts plain text to markup, so that it looks the same. For example, "|" becomes "||", because a single
/// bar begins a formatting code.
WString PlainTextToMarkup(WString text);

/// Converts the markup of a label or button to a formatted text with tab stops every 48 pixels.
TextDocument ParseCaptionMarkup(const WString& text, const WString& face, int size);

/// Converts a formatted text to markup. ConvertTextToGlyphs converts it back to the same text.
WString GetFormattedString(const TextDocument& document);
/// Returns the formatting codes that set the changed attributes of `info`.
WString GenerateFormatStrings(const GlyphInfo& info);

/// Replaces the file names of pictures that fill letters (textures).
WString RenameTextures(const WString& markup, const std::function<WString(const WString&)>& newName);
/// Replaces the names of actors (objects in a scene) whose pictures fill letters.
WString RenameTextureActors(const WString& markup, const std::function<WString(const WString&)>& newName);

/// Returns the text without formatting codes.
WString StripFormatCodes(const WString& text);

/// Returns the formatting of the first character in a text with markup.
GlyphInfo GetGlyphInfoFromText(const WString& text, const WString& face, int size);

} // namespace ambrel
