/*
 * Translates text with formatting codes into a TextDocument and back. MarkupLexer splits the text
 * into characters and codes; MarkupReader keeps one current style, which codes change and which
 * the following characters receive. MarkupWriter goes the other way: it starts with a full set of
 * codes and then writes only what differs from the style before. Letters and the order of values
 * must therefore be the same in reader and writer. Renaming and stripping work directly on the
 * tokens, without a document.
 */
#include "engine/display/text/TextMarkup.h"

#include "engine/display/Bitmap.h"
#include "engine/display/text/MarkupLexer.h"
#include "engine/display/text/Utf16.h"
#include "engine/host/files/Files.h"

#include <map>

namespace ambrel {

// Empty until the program sets it. ObeyTexture and LoadOrFreeTextures check this before they call
// LoadTexture, which relies on it.
std::function<std::shared_ptr<Bitmap>(const WString&)> TextureSource::Load;
std::function<Bitmap*(const WString&)> TextureSource::Find;

namespace {

/// Returns an empty bitmap that only stores the file name of a texture (a picture that fills letters). Used
/// while the picture is not loaded or its file is missing, so that the name is not lost when the text is
/// saved.
std::shared_ptr<Bitmap> NameOfTexture(const WString& name) {
    // Without a name there is nothing to keep, so the style gets no bitmap at all.
    if (name.IsEmpty()) return nullptr;
    auto bitmap = std::make_shared<Bitmap>();
    bitmap->SetFileName(name);
    return bitmap;
}

// If loading fails, the result is a bitmap without a picture that still knows its name. It is only
// null if the name is empty, too.
std::shared_ptr<Bitmap> LoadTexture(const WString& name) {
    std::shared_ptr<Bitmap> picture = TextureSource::Load(name);
    return picture ? picture : NameOfTexture(name);
}

// The index of a letter is the numeric value of its TextAlignment. Reading and writing both depend
// on this order.
constexpr char AlignmentLetters[] = {'L', 'C', 'R'};

class MarkupReader {
public:
    // The document starts with the given style, so it has a valid style even if the text is empty.
    MarkupReader(const TextStyle& start, LineBreaks breaks, const Colour& back)
        : style_(start), breaks_(breaks), document_(GetSharedStyle(start)) {
        document_.backColour = back;
    }

    // Can only be called once per reader, because the document is moved out at the end. Tokens
    // that are neither a character nor a code add nothing.
    TextDocument Read(const WString& text) {
        MarkupLexer lexer(text.View());
        for (auto token = lexer.Next(); token != MarkupLexer::Token::End; token = lexer.Next()) {
            if (token == MarkupLexer::Token::Character) AddCharacter(lexer.character);
            if (token == MarkupLexer::Token::Code) Obey(lexer);
        }
        // The last line has no line break that would set its endStyle, so this is done here. Codes
        // at the very end of the text are thus kept.
        document_.lines.back().endStyle = Shared();
        return std::move(document_);
    }

private:
    /// Returns the current formatting as an object that several characters share. Only creates a new object
    /// if the formatting has changed since the last call.
    const StylePtr& Shared() {
        // Obey sets shared_ to null when a code can change the style. Characters between two such
        // codes therefore all get the same object.
        if (!shared_) shared_ = GetSharedStyle(style_);
        return shared_;
    }

    void AddCharacter(char32_t character) {
        if (character == U'\n' || character == LineSeparator || character == ParagraphSeparator) {
            // The line break disappears without a replacement, so the text continues in the same
            // line with its alignment.
            if (breaks_ == LineBreaks::Drop) return;
            document_.lines.back().endStyle = Shared();
            // Alignment is not carried over: each new line is aligned to the left until a code 'j'
            // follows. The style, however, continues.
            document_.lines.push_back({{}, Shared(), TextAlignment::Left});
        } else if (character == U'\t' || character >= U' ') {
            // Other control characters are dropped.
            document_.lines.back().glyphs.push_back({character, Shared()});
        }
    }

    // Codes in the first switch do not touch the style and return early, so that the shared style
    // object stays in use. All others reach the second switch.
    void Obey(const MarkupLexer& code) {
        const auto& v = code.values;
        switch (code.letter) {
        case 'd': AddCharacter(U'\t'); return;
        case 'j':
            // An unknown letter leaves the alignment unchanged.
            for (int i = 0; i < 3; i++)
                if (v[0] == AlignmentLetters[i]) document_.lines.back().alignment = TextAlignment(i);
            return;
        case 'G': document_.tabStops = TabStops(code.stops); return;
        case 'c': document_.backColour = Colour(v[0], v[1], v[2]); return;
        }
        // Must happen for every code that changes style_. Otherwise, the following characters
        // would get the old formatting.
        shared_ = nullptr;
        switch (code.letter) {
        case 'A': style_.antialias = true; break;
        case 'a': style_.antialias = false; break;
        case 'B': style_.bold = true; break;
        case 'b': style_.bold = false; break;
        // Sets the level as well, while 'B' switches bold on with the level that was set before.
        case 'L':
            style_.bold = true;
            style_.boldLevel = static_cast<uint8_t>(v[0]);
            break;
        case 'I': style_.italic = true; break;
        case 'i': style_.italic = false; break;
        case 'U':
            style_.underline = true;
            // Without a number, the offset from earlier codes remains. The same applies to 'K'.
            if (code.count) style_.underlineOffset = static_cast<int16_t>(v[0]);
            break;
        case 'u': style_.underline = false; break;
        case 'e': style_.underlineOffset = static_cast<int16_t>(v[0]); break;
        case 'K':
            style_.strike = true;
            if (code.count) style_.strikeOffset = static_cast<int16_t>(v[0]);
            break;
        case 'k': style_.strike = false; break;
        case 'g': style_.strikeOffset = static_cast<int16_t>(v[0]); break;
        case 'p': style_.spacing = static_cast<int16_t>(v[0]); break;
        case 'C': style_.textColour = Colour(v[0], v[1], v[2]); break;
        case 'O':
            style_.outline = true;
            style_.outlineColour = Colour(v[0], v[1], v[2]);
            // The width follows the three colour values, in the order in which MarkupWriter writes
            // them.
            style_.outlineWidth = static_cast<uint8_t>(v[3]);
            break;
        case 'o': style_.outline = false; break;
        case 'S':
            style_.shadow = true;
            style_.shadowX = static_cast<int8_t>(v[0]);
            style_.shadowY = static_cast<int8_t>(v[1]);
            style_.shadowColour = Colour(v[2], v[3], v[4]);
            break;
        case 's': style_.shadow = false; break;
        case 'F':
            // One number is the size alone; three are size, weight and character set. With any
            // other count, the font stays as it is.
            if (code.count == 1) style_.font = FontList::FindOrCreateFont(code.name, v[0]);
            if (code.count == 3) style_.font = FontList::FindOrCreateFont(code.name, v[0], v[1], v[2]);
            break;
        default: ObeyTexture(code);
        }
    }

    void ObeyTexture(const MarkupLexer& code) {
        if (code.letter == 'l') {
            // Only switches directions on: 'x' and 'y' one each, 'b' both. A direction that is
            // already on remains on.
            style_.textureX |= code.values[0] == 'x' || code.values[0] == 'b';
            style_.textureY |= code.values[0] == 'y' || code.values[0] == 'b';
            return;
        }
        // A style has either a picture or a name, so both are cleared before one is set. After
        // 't', both stay empty and the texture is off.
        style_.textureBitmap = nullptr;
        style_.textureName.Clear();
        if (code.letter == 'Y') {
            style_.textureName = code.name;
        } else if (code.letter != 't' && TextureSource::Load) {
            style_.textureBitmap = LoadTexture(code.name);
        }
        style_.texture = style_.textureBitmap || !style_.textureName.IsEmpty();
        // If the code has no numbers, the directions remain as they were.
        if (code.count) {
            style_.textureX = code.values[0];
            style_.textureY = code.values[1];
        }
    }

    TextStyle style_;
    // The current style_ as a shared object, or null if style_ may have changed since.
    StylePtr shared_;
    LineBreaks breaks_;
    TextDocument document_;
};

class MarkupWriter {
public:
    std::u16string text;

    // Writes the values of `style` for the attributes whose bits are set in `changed`. Several
    // bits can lead to one code, because a code such as 'S' always contains all values of the
    // shadow.
    void Changes(const TextStyle& style, uint32_t changed, const Colour& back = {}) {
        const auto any = [changed](uint32_t bits) { return (changed & bits) != 0; };
        if (any(GI_TEXT_COLOUR)) Code('C').Colours(style.textColour);
        if (any(GI_BACK_COLOUR)) Code('c').Colours(back);
        if (any(GI_FONT)) Font(*style.font);
        if (any(GI_SPACING)) Code('p').Signed(style.spacing);
        // The code 'L' switches bold on and sets the level, so one code is enough: level 2 becomes
        // "|L02". If bold is off, the level is not written.
        if (any(GI_BOLD | GI_BOLD_LEVEL)) {
            if (style.bold)
                Code('L').Pair(style.boldLevel);
            else
                Code('b');
        }
        // Always write the position of the underline, too. Otherwise, a colon at the start of the text would
        // be read as part of the code for underlined text.
        if (any(GI_UNDERLINE)) Code(style.underline ? 'U' : 'u');
        if (any(GI_UNDERLINE | GI_UNDERLINE_OFFSET)) Code('e').Signed(style.underlineOffset);
        if (any(GI_ITALIC)) Code(style.italic ? 'I' : 'i');
        if (any(GI_STRIKE)) Code(style.strike ? 'K' : 'k');
        if (any(GI_STRIKE | GI_STRIKE_OFFSET)) Code('g').Signed(style.strikeOffset);
        if (any(GI_ANTIALIAS)) Code(style.antialias ? 'A' : 'a');
        if (any(GI_SHADOW | GI_SHADOW_X | GI_SHADOW_Y | GI_SHADOW_COLOUR)) {
            // A shadow that is off needs no values. The signed offsets come before the colour, as
            // the reader expects: offsets 2 and -1 with a black shadow give "|S02-01000000".
            if (style.shadow)
                Code('S').Signed(style.shadowX).Signed(style.shadowY).Colours(style.shadowColour);
            else
                Code('s');
        }
        if (any(GI_OUTLINE | GI_OUTLINE_WIDTH | GI_OUTLINE_COLOUR)) {
            if (style.outline)
                Code('O').Colours(style.outlineColour).Pair(style.outlineWidth);
            else
                Code('o');
        }
        if (any(GI_TEXTURE_FLAG | GI_TEXTURE | GI_TEXTURE_NAME | GI_TEXTURE_X | GI_TEXTURE_Y)) Texture(style);
    }

    // Each stop has three hexadecimal digits, and a colon ends the list: stops at 48 and 96 become
    // "|G030,060:".
    void TabStops(const std::vector<int>& stops) {
        Code('G');
        for (size_t i = 0; i < stops.size(); i++) {
            if (i) text += u',';
            Hex(stops[i], 3);
        }
        text += u':';
    }

    // Returns the writer, so that the values of the code can be appended in the same expression.
    MarkupWriter& Code(char letter) {
        text += u'|';
        text += static_cast<char16_t>(letter);
        return *this;
    }

    void Letter(char letter) { text += static_cast<char16_t>(letter); }

    // A single bar would start a code, so it is doubled. Characters outside the basic plane become
    // two UTF-16 units.
    void Character(char32_t character) {
        if (character == U'\t')
            Code('d');
        else if (character == U'|')
            text += u"||";
        else
            AppendUtf16(text, character);
    }

private:
    // Starts with the highest digit and always writes the given number of digits, with zeros in
    // front. 26 with two digits gives "1A"; digits beyond that number are left out.
    MarkupWriter& Hex(int value, int digits) {
        for (int shift = 4 * (digits - 1); shift >= 0; shift -= 4)
            text += u"0123456789ABCDEF"[value >> shift & 15];
        return *this;
    }
    MarkupWriter& Pair(int value) { return Hex(value, 2); }
    // The sign comes before the two digits, so -3 becomes "-03".
    MarkupWriter& Signed(int value) {
        if (value < 0) text += u'-';
        return Pair(std::abs(value));
    }
    MarkupWriter& Colours(const Colour& colour) {
        return Pair(colour.Red()).Pair(colour.Green()).Pair(colour.Blue());
    }
    // Has no fixed number of digits, so the colon marks the end.
    void Number(int value) { text += WString(value).View(), text += u':'; }

    // Uses the short form if weight and character set are the defaults: size 24 gives "24:" after
    // the name. The long form adds both numbers, so that the reader counts three values instead of
    // one.
    void Font(const TextFormat& font) {
        const bool ordinary =
            font.Weight() == FontList::NormalWeight && font.Charset() == FontList::DefaultCharset;
        text += ordinary ? u"|F'" : u"|FX'";
        text += font.Face().View();
        text += u'\'';
        Number(font.Size());
        if (ordinary) return;
        Number(font.Weight());
        Number(font.Charset());
    }

    void Texture(const TextStyle& style) {
        const WString& name = style.textureBitmap ? style.textureBitmap->GetFileName() : style.textureName;
        // The name is written between quotation marks, so a name that contains one cannot be
        // stored. The texture is then written as switched off.
        if (name.IsEmpty() || name.Find(u'"') != WString::npos) {
            Code('t');
            return;
        }
        Code(style.textureBitmap ? 'X' : 'Y');
        text += u'"';
        text += name.View();
        // Both directions follow as 1 or 0. A picture "wood" that is only set in X becomes
        // |X"wood":1:0.
        text += style.textureX ? u"\":1:" : u"\":0:";
        text += style.textureY ? u'1' : u'0';
    }
};

} // namespace

// With `hold`, loads the pictures that the styles only know by name; without it, replaces loaded
// pictures by their names to free memory. Styles already in the wanted state are left alone.
void LoadOrFreeTextures(TextDocument& document, bool hold) {
    if (!TextureSource::Load) return;
    // Maps each old style to its new style, so that characters with equal formatting still share one object.
    std::map<StylePtr, StylePtr> changed;
    const auto change = [&](StylePtr& style) {
        if (!style->textureBitmap || style->textureBitmap->HasSurface() == hold) return;
        const WString& name = style->textureBitmap->GetFileName();
        // If the file does not exist, keep the picture, because it could not be loaded again.
        if (!FileExists(name)) return;
        StylePtr& other = changed[style];
        if (!other) {
            // Changes a copy, because other owners may still use the shared style.
            TextStyle copy = *style;
            copy.textureBitmap = hold ? LoadTexture(name) : NameOfTexture(name);
            other = GetSharedStyle(std::move(copy));
        }
        style = other;
    };
    for (TextLine& line : document.lines) {
        // Empty lines have no glyphs, but their endStyle can hold a picture, too.
        change(line.endStyle);
        for (TextGlyph& glyph : line.glyphs) change(glyph.style);
    }
}

TextStyle StartStyle(const WString& face, int size) {
    TextStyle style;
    style.font = FontList::FindOrCreateFont(face, size);
    return style;
}

TextDocument ConvertTextToGlyphs(const WString& text, const TextStyle& start, LineBreaks breaks,
                                 const Colour& back) {
    return MarkupReader(start, breaks, back).Read(text);
}

bool IsMarkup(const WString& text) {
    MarkupLexer lexer(text.View());
    auto token = lexer.Next();
    // Text that begins with an ordinary character is not treated as markup, even if codes follow.
    // Empty text is not markup either.
    if (token != MarkupLexer::Token::Code) return false;
    while (token == MarkupLexer::Token::Character || token == MarkupLexer::Token::Code) token = lexer.Next();
    // A token of another kind ends the loop before the end of the text, so a single one is enough
    // to reject it.
    return token == MarkupLexer::Token::End && !lexer.DidTextEndEarly();
}

// Makes the reader show each bar as a character: "a|b" becomes "a||b".
WString PlainTextToMarkup(WString text) {
    text.ReplaceAll(u"|", u"||");
    return text;
}

TextDocument ParseCaptionMarkup(const WString& text, const WString& face, int size) {
    TextDocument document = ConvertTextToGlyphs(text, StartStyle(face, size));
    // Set after reading, so it replaces tab stops that a code 'G' in the text has defined.
    document.tabStops = TabStops({0}, 48);
    return document;
}

WString GenerateFormatStrings(const GlyphInfo& info) {
    MarkupWriter writer;
    writer.Changes(info.style, info.changed, info.backColour);
    // Alignment belongs to the line and not to the style, so Changes does not write it.
    if (info.changed & GI_ALIGNMENT) writer.Code('j').Letter(AlignmentLetters[int(info.alignment)]);
    return writer.text;
}

WString GetFormattedString(const TextDocument& document) {
    // No codes are written for an empty text, so its formatting is not kept.
    if (document.IsEmpty()) return {};
    MarkupWriter writer;
    StylePtr current = document.StyleAt({});
    // The complete formatting at the start makes the result independent of the style with which it
    // is read later.
    writer.Changes(*current, GI_ALL, document.backColour);
    if (document.tabStops != TabStops()) writer.TabStops(document.tabStops.Stops());

    const auto change = [&](const StylePtr& style) {
        // Equal pointers mean equal formatting, so a comparison of all attributes is only needed
        // when the object changes.
        if (style == current) return;
        writer.Changes(*style, DifferingStyleAttributes(*current, *style));
        current = style;
    };
    for (const TextLine& line : document.lines) {
        if (&line != &document.lines[0]) writer.text += u'\n';
        // Needed in each line, because the reader goes back to left alignment after a line break.
        writer.Code('j').Letter(AlignmentLetters[int(line.alignment)]);
        for (const TextGlyph& glyph : line.glyphs) {
            change(glyph.style);
            writer.Character(glyph.character);
        }
        // An empty line has no glyph that could carry its formatting, so its endStyle is written
        // instead.
        if (line.glyphs.empty()) change(line.endStyle);
    }
    return writer.text;
}

namespace {

/// Replaces the names in those formatting codes whose letter is in `letters`. Returns the new text.
WString RenameInCodes(const WString& markup, std::string_view letters,
                      const std::function<WString(const WString&)>& newName) {
    const std::u16string_view text = markup.View();
    std::u16string renamed;
    size_t done = 0;
    MarkupLexer code(text);
    for (auto token = code.Next(); token != MarkupLexer::Token::End; token = code.Next()) {
        if (token != MarkupLexer::Token::Code || letters.find(code.letter) == std::string_view::npos)
            continue;
        // The lexer returns the name as a view into `text`, so the difference of the pointers is
        // its index. In |X"stone":1:0, `start` is 3 and `done` becomes 8; the text around the name
        // is copied unchanged.
        const size_t start = code.name.data() - text.data();
        renamed += text.substr(done, start - done);
        renamed += newName(code.name).View();
        done = start + code.name.size();
    }
    // Copies the rest behind the last name, or the whole text if no code matched.
    return renamed += text.substr(done);
}

} // namespace

WString RenameTextures(const WString& markup, const std::function<WString(const WString&)>& newName) {
    return RenameInCodes(markup, "TX", newName);
}

WString RenameTextureActors(const WString& markup, const std::function<WString(const WString&)>& newName) {
    return RenameInCodes(markup, "Y", newName);
}

WString StripFormatCodes(const WString& text) {
    std::u16string plain;
    MarkupLexer lexer(text.View());
    for (auto token = lexer.Next(); token != MarkupLexer::Token::End; token = lexer.Next()) {
        if (token != MarkupLexer::Token::Code)
            AppendUtf16(plain, lexer.character);
        else if (lexer.letter == 'd')
            plain += u'\t';
    }
    return plain;
}

// Describes the start of the text: style and alignment come from its first position and first
// line. The background colour applies to the whole document, so the last code 'c' counts, wherever
// it is.
GlyphInfo GetGlyphInfoFromText(const WString& text, const WString& face, int size) {
    const TextDocument document = ConvertTextToGlyphs(text, StartStyle(face, size));
    GlyphInfo info;
    info.style = *document.StyleAt({});
    info.backColour = document.backColour;
    info.alignment = document.lines[0].alignment;
    return info;
}

} // namespace ambrel
