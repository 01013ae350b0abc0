#include "platform/FontFaces.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_SYNTHESIS_H
#include FT_TRUETYPE_TABLES_H
#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <optional>
#include <set>
#include <strings.h>

#ifdef AMBREL_SANITIZED
// Suppresses reports of small memory leaks in fontconfig and in codec libraries.
extern "C" __attribute__((weak)) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:newlocale\n";
}
extern "C" const char* __lsan_default_options() {
    return "print_suppressions=0";
}
#endif

namespace ambrel::platform {

namespace {

struct Alias {
    const char* family;
    const char* standIn;
};

// The font family that the GUI requests. It is replaced by another font even if it is installed, so that the
// GUI looks the same on every machine. The other families are only replaced if they are not installed.
constexpr const char* GuiFamily = "Tahoma";
constexpr const char* NarrowSans = "DejaVu Sans Condensed";
constexpr Alias Aliases[] = {
    {"Courier", "DejaVu Sans Mono"},
    {"Courier New", "DejaVu Sans Mono"},
    {"Consolas", "DejaVu Sans Mono"},
    {"Lucida Console", "DejaVu Sans Mono"},
    {"Fixedsys", "DejaVu Sans Mono"},
    {"Terminal", "DejaVu Sans Mono"},
    {"Times", "DejaVu Serif Condensed"},
    {"Times New Roman", "DejaVu Serif Condensed"},
    {"Garamond", "DejaVu Serif Condensed"},
    {"Book Antiqua", "DejaVu Serif Condensed"},
    {"Palatino Linotype", "DejaVu Serif Condensed"},
    {"Cambria", "DejaVu Serif Condensed"},
    {"Georgia", "DejaVu Serif"},
    {"Century Schoolbook", "DejaVu Serif"},
    {"Verdana", "DejaVu Sans"},
    {"Lucida Sans Unicode", "DejaVu Sans"},
};

/// Fonts that practically every desktop has, or replaces by fonts whose letters have the same width. Tahoma
/// is included, because this program always replaces it.
constexpr const char* CommonFamilies[] = {"DejaVu ", "Liberation ", "Arial", "Helvetica",
                                          "Courier", "Times",       "Tahoma"};

std::span<const uint8_t> carriedFont;

struct PatternDeleter {
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
};
using Pattern = std::unique_ptr<FcPattern, PatternDeleter>;

struct FaceDeleter {
    void operator()(FT_Face face) const { FT_Done_Face(face); }
};
using Face = std::unique_ptr<FT_FaceRec, FaceDeleter>;

FT_Library Library() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

bool HasFamily(FcPattern* pattern, const std::string& family) {
    FcChar8* name = nullptr;
    for (int i = 0; FcPatternGetString(pattern, FC_FAMILY, i, &name) == FcResultMatch; i++)
        if (strcasecmp(reinterpret_cast<char*>(name), family.c_str()) == 0) return true;
    return false;
}

Pattern Wanted(const FontRequest& request, const std::string& family) {
    Pattern wanted(FcPatternCreate());
    FcPatternAddString(wanted.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(family.c_str()));
    FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
    FcPatternAddBool(wanted.get(), FC_COLOR, FcFalse);
    FcPatternAddDouble(wanted.get(), FC_WEIGHT, FcWeightFromOpenTypeDouble(request.weight));
    FcPatternAddInteger(wanted.get(), FC_SLANT, request.italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddDouble(wanted.get(), FC_PIXEL_SIZE, request.pixelSize);
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    return wanted;
}

bool IsCommonFamily(const std::string& family) {
    return std::ranges::any_of(CommonFamilies, [&family](const char* common) {
        return strncasecmp(family.c_str(), common, std::strlen(common)) == 0;
    });
}

/// Returns the best installed font for a family.
Pattern Match(const FontRequest& request, const std::string& family) {
    FcResult result = FcResultNoMatch;
    return Pattern(FcFontMatch(nullptr, Wanted(request, family).get(), &result));
}

struct FontSetDeleter {
    void operator()(FcFontSet* fonts) const { FcFontSetDestroy(fonts); }
};
using FontSet = std::unique_ptr<FcFontSet, FontSetDeleter>;

/// Returns all installed fonts, the most similar first.
FontSet SortBySimilarity(const Pattern& wanted) {
    FcResult result = FcResultNoMatch;
    return FontSet(FcFontSort(nullptr, wanted.get(), FcFalse, nullptr, &result));
}

/// True if the font can draw the character. Fonts with coloured pictures, e.g. emoji, cannot be used, because
/// only outlines are drawn.
bool CanDraw(FcPattern* font, char32_t character) {
    FcBool isColoured = FcFalse;
    FcPatternGetBool(font, FC_COLOR, 0, &isColoured);
    FcCharSet* characters = nullptr;
    return !isColoured && FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) == FcResultMatch &&
           FcCharSetHasChar(characters, character);
}

/// True if the font can stand for the family: it belongs to the family, or it is a free replacement with
/// letters of the same width. fontconfig marks such replacements as strongly bound.
bool StandsFor(FcPattern* font, const std::string& family) {
    const Pattern names(FcPatternCreate());
    FcPatternAddString(names.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(family.c_str()));
    FcConfigSubstitute(nullptr, names.get(), FcMatchPattern);
    FcValue name;
    FcValueBinding binding;
    for (int i = 0; FcPatternGetWithBinding(names.get(), FC_FAMILY, i, &name, &binding) == FcResultMatch; i++)
        if (binding == FcValueBindingStrong && HasFamily(font, reinterpret_cast<const char*>(name.u.s)))
            return true;
    return false;
}

/// Returns an installed font as a replacement for a missing font. Returns null if the font built into the
/// program is a better replacement.
Pattern MatchStandIn(const FontRequest& request, const char* family) {
    Pattern match = Match(request, family);
    return carriedFont.empty() || (match && HasFamily(match.get(), family)) ? std::move(match) : nullptr;
}

Pattern MatchFamily(const FontRequest& request) {
    if (strcasecmp(request.family.c_str(), GuiFamily) == 0) return MatchStandIn(request, NarrowSans);
    Pattern match = Match(request, request.family);
    if (!match || StandsFor(match.get(), request.family)) return match;
    const char* standIn = NarrowSans;
    for (const Alias& alias : Aliases)
        if (strcasecmp(alias.family, request.family.c_str()) == 0) standIn = alias.standIn;
    return MatchStandIn(request, standIn);
}

/// A font opened from a file. If the file contains no bold or slanted style, the style is imitated.
struct OpenedFace {
    Face face;
    std::string file;
    bool embolden = false;
    FT_Matrix slant{0x10000, 0, 0, 0x10000};

    bool Open(const Pattern& pattern, int pixelSize) {
        FcChar8* name = nullptr;
        if (!pattern || FcPatternGetString(pattern.get(), FC_FILE, 0, &name) != FcResultMatch) return false;
        int index = 0;
        FcPatternGetInteger(pattern.get(), FC_INDEX, 0, &index);
        FT_Face opened = nullptr;
        file = reinterpret_cast<char*>(name);
        if (FT_New_Face(Library(), file.c_str(), index, &opened) != 0) return false;
        face.reset(opened);
        FcBool bold = FcFalse;
        FcPatternGetBool(pattern.get(), FC_EMBOLDEN, 0, &bold);
        embolden = bold;
        FcMatrix* matrix = nullptr;
        if (FcPatternGetMatrix(pattern.get(), FC_MATRIX, 0, &matrix) == FcResultMatch)
            slant = {FT_Fixed(matrix->xx * 0x10000), FT_Fixed(matrix->xy * 0x10000),
                     FT_Fixed(matrix->yx * 0x10000), FT_Fixed(matrix->yy * 0x10000)};
        return FT_Set_Pixel_Sizes(face.get(), 0, pixelSize) == 0;
    }

    bool OpenCarried(const FontRequest& request) {
        FT_Face opened = nullptr;
        if (carriedFont.empty() || FT_New_Memory_Face(Library(), carriedFont.data(),
                                                      static_cast<FT_Long>(carriedFont.size()), 0, &opened))
            return false;
        face.reset(opened);
        constexpr int SemiBold = 600;
        constexpr FT_Fixed Slant = 0x3333; // slant of 20 %, as in fontconfig
        embolden = request.weight >= SemiBold;
        if (request.italic) slant.xy = Slant;
        return FT_Set_Pixel_Sizes(opened, 0, request.pixelSize) == 0;
    }
};

int RoundDiv(long value, long divisor) {
    return static_cast<int>(std::floor(double(value) / double(divisor) + 0.5));
}

/// Finds other fonts for characters that the requested font does not contain. The most similar font is tried
/// first.
class Substitutes {
public:
    explicit Substitutes(const FontRequest& request)
        : wanted_(Wanted(request, request.family)), pixelSize_(request.pixelSize),
          fonts_(SortBySimilarity(wanted_)) {
        carried_.OpenCarried(request);
    }

    /// Returns a font for a character. If no installed font contains the character, returns the font built
    /// into the program, or null if the program has none.
    OpenedFace* Find(char32_t character) {
        for (int i = 0; fonts_ && i < fonts_->nfont; i++) {
            FcPattern* font = fonts_->fonts[i];
            if (!CanDraw(font, character)) continue;
            const auto [opened, isNew] = opened_.try_emplace(i);
            if (isNew)
                opened->second.Open(Pattern(FcFontRenderPrepare(nullptr, wanted_.get(), font)), pixelSize_);
            if (opened->second.face) return &opened->second;
        }
        return carried_.face ? &carried_ : nullptr;
    }

private:
    const Pattern wanted_;
    const int pixelSize_;
    const FontSet fonts_;
    std::map<int, OpenedFace> opened_;
    OpenedFace carried_;
};

class FreeTypeFace : public FontFace {
public:
    bool Open(const FontRequest& request) {
        request_ = request;
        if (!main_.Open(MatchFamily(request), request.pixelSize) && !main_.OpenCarried(request)) return false;
        if (request.symbol) FT_Select_Charmap(main_.face.get(), FT_ENCODING_MS_SYMBOL);
        ReadMetrics();
        return true;
    }

    const FontMetrics& Metrics() const override { return metrics_; }
    const std::string& File() const override { return main_.file; }

    GlyphImage Draw(char32_t character) override {
        if (FT_UInt glyph = Find(character)) return Render(main_, glyph);
        if (character <= ' ') return Render(main_, 0);
        if (!substitutes_) substitutes_.emplace(request_);
        if (OpenedFace* other = substitutes_->Find(character))
            if (FT_UInt glyph = FT_Get_Char_Index(other->face.get(), character)) return Render(*other, glyph);
        return Render(main_, 0);
    }

private:
    FT_UInt Find(char32_t character) {
        FT_Face face = main_.face.get();
        // Symbol fonts store their characters at 0xF000 and above.
        if (request_.symbol && character < 0x100)
            if (FT_UInt glyph = FT_Get_Char_Index(face, 0xF000 + character)) return glyph;
        return FT_Get_Char_Index(face, character);
    }

    // Reads line height and ascent from the font's own tables. FreeType's values are rounded up and may come
    // from other tables.
    void ReadMetrics() {
        FT_Face face = main_.face.get();
        const long em = face->units_per_EM ? face->units_per_EM : 1;
        const long px = request_.pixelSize;
        const auto* os2 = static_cast<TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
        const auto* post = static_cast<TT_Postscript*>(FT_Get_Sfnt_Table(face, FT_SFNT_POST));
        const bool cell = os2 && os2->version != 0xFFFF && os2->usWinAscent;
        const long ascent = cell ? os2->usWinAscent : face->ascender;
        const long descent = cell ? os2->usWinDescent : -face->descender;
        metrics_.ascent = RoundDiv(ascent * px, em);
        metrics_.height = metrics_.ascent + RoundDiv(descent * px, em);
        const long under = post ? post->underlinePosition : -em / 10;
        const long underSize = post ? post->underlineThickness : em / 20;
        const long strike = cell ? os2->yStrikeoutPosition : em / 4;
        const long strikeSize = cell ? os2->yStrikeoutSize : em / 20;
        metrics_.underlineY = metrics_.ascent - RoundDiv(under * px, em);
        metrics_.underlineThickness = std::max(1, RoundDiv(underSize * px, em));
        metrics_.strikeoutY = metrics_.ascent - RoundDiv(strike * px, em);
        metrics_.strikeoutThickness = std::max(1, RoundDiv(strikeSize * px, em));
    }

    GlyphImage Render(OpenedFace& from, FT_UInt glyph) {
        GlyphImage image;
        image.rows = 1;
        FT_Face face = from.face.get();
        if (FT_Load_Glyph(face, glyph, LoadFlags) != 0) return image;
        FT_GlyphSlot slot = face->glyph;
        // Hinting changes the width of some letters. Use the smaller of the widths with and without hinting,
        // otherwise there would be gaps between letters. Both are fixed-point numbers with 16 bits after the
        // point.
        long advance = std::min(slot->linearHoriAdvance, slot->advance.x << 10);
        if (slot->format == FT_GLYPH_FORMAT_OUTLINE) {
            if (from.embolden) {
                const FT_Pos strength = std::max<FT_Pos>(32, request_.pixelSize * 64 / 24);
                FT_Outline_EmboldenXY(&slot->outline, strength, 0);
                advance += strength << 10;
            }
            FT_Outline_Transform(&slot->outline, &from.slant);
        }
        const int whole = static_cast<int>((advance + 0x8000) >> 16);
        if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0 || slot->bitmap.width == 0) {
            image.width = whole;
            return image;
        }
        const FT_Bitmap& bitmap = slot->bitmap;
        image.left = slot->bitmap_left;
        image.width = static_cast<int>(bitmap.width);
        image.right = whole - image.left - image.width;
        image.top = metrics_.ascent - slot->bitmap_top;
        image.rows = static_cast<int>(bitmap.rows);
        image.coverage.resize(size_t(bitmap.width) * bitmap.rows);
        for (unsigned row = 0; row < bitmap.rows; row++)
            for (unsigned x = 0; x < bitmap.width; x++)
                image.coverage[row * bitmap.width + x] =
                    static_cast<uint8_t>((bitmap.buffer[long(row) * bitmap.pitch + x] * Solid + 127) / 255);
        return image;
    }

    // With these flags, FreeType places the stems of letters on whole pixels (hinting), so that small letters
    // stay crisp, also when drawn bold or with an outline.
    static constexpr FT_Int32 LoadFlags = FT_LOAD_NO_BITMAP | FT_LOAD_FORCE_AUTOHINT;

    FontRequest request_;
    FontMetrics metrics_;
    OpenedFace main_;
    std::optional<Substitutes> substitutes_;
};

} // namespace

std::unique_ptr<FontFace> FontFace::Open(const FontRequest& request) {
    auto face = std::make_unique<FreeTypeFace>();
    if (!face->Open(request)) return nullptr;
    return face;
}

std::vector<std::string> FontFamilies() {
    std::set<std::string> names;
    Pattern all(FcPatternCreate());
    FcPatternAddBool(all.get(), FC_SCALABLE, FcTrue);
    FcObjectSet* fields = FcObjectSetBuild(FC_FAMILY, nullptr);
    if (FcFontSet* fonts = FcFontList(nullptr, all.get(), fields)) {
        for (int i = 0; i < fonts->nfont; i++) {
            FcChar8* name = nullptr;
            for (int n = 0; FcPatternGetString(fonts->fonts[i], FC_FAMILY, n, &name) == FcResultMatch; n++)
                names.insert(reinterpret_cast<char*>(name));
        }
        FcFontSetDestroy(fonts);
    }
    FcObjectSetDestroy(fields);
    return {names.begin(), names.end()};
}

bool IsSymbolFont(const std::string& family) {
    const FontRequest request{.family = family};
    OpenedFace font;
    if (!font.Open(MatchFamily(request), request.pixelSize)) return false;
    FT_Face face = font.face.get();
    if (face->charmap && face->charmap->encoding == FT_ENCODING_MS_SYMBOL) return true;
    // Some symbol fonts claim to contain letters. They are recognised by two things: they have a custom
    // encoding, and their character for "A" has another name.
    const bool hasOwnCode =
        std::any_of(face->charmaps, face->charmaps + face->num_charmaps,
                    [](FT_CharMap map) { return map->encoding == FT_ENCODING_ADOBE_CUSTOM; });
    char name[8] = "";
    FT_Get_Glyph_Name(face, FT_Get_Char_Index(face, 'A'), name, sizeof(name));
    return hasOwnCode && *name && std::strcmp(name, "A") != 0;
}

bool IsUncommonFont(const std::string& family) {
    if (IsCommonFamily(family)) return false;
    const Pattern match = Match({.family = family}, family);
    return match && HasFamily(match.get(), family);
}

std::set<std::string> FontsOfUncommonCharacters(const std::string& family, std::set<char32_t> characters) {
    const FontSet fonts = SortBySimilarity(Wanted({.family = family}, family));
    std::set<std::string> names;
    // First remove the characters that common fonts contain.
    for (const bool isCommon : {true, false}) {
        for (int i = 0; fonts && i < fonts->nfont; i++) {
            FcPattern* font = fonts->fonts[i];
            FcChar8* name = nullptr;
            FcPatternGetString(font, FC_FAMILY, 0, &name);
            const std::string found = name ? reinterpret_cast<char*>(name) : "";
            if (IsCommonFamily(found) != isCommon) continue;
            const size_t removed = std::erase_if(characters, [font](char32_t c) { return CanDraw(font, c); });
            if (removed > 0 && !isCommon) names.insert(found);
        }
    }
    return names;
}

void SetBuiltInFont(std::span<const uint8_t> bytes) {
    carriedFont = bytes;
}

} // namespace ambrel::platform
