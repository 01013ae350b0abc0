/*
 * Compares Bitmap::Text with Pango and Cairo for drawing a long text whose look changes often. The
 * page is built once in both markups from the same characters, before measuring starts. Each side
 * then draws into its own picture of equal size, which is reused in all runs.
 */
#include "bench/Compare.h"
#include "engine/display/Bitmap.h"

#include <pango/pangocairo.h>

namespace ambrel {

namespace {

constexpr int Width = 800, Height = 1200;
constexpr int Characters = 5000, LineLength = 80;
constexpr const char* Family = "DejaVu Sans Condensed";
constexpr int Points = 9;

struct Page {
    std::string ours, theirs;
};

/// Returns a page of text twice: with our own markup and with that of the Pango library. Colour, weight and
/// underline change every few words.
Page WritePage() {
    struct Look {
        const char *ours, *theirs;
    };
    // Both strings of an entry must describe the same look, otherwise the two sides would draw
    // different pages.
    constexpr Look looks[] = {{"|b|u|CFFFFFF", "<span foreground='#FFFFFF'>"},
                              {"|b|u|CFFC845", "<span foreground='#FFC845'>"},
                              {"|b|U|CFFFFFF", "<span foreground='#FFFFFF' underline='single'>"},
                              {"|B|u|C74E0A3", "<span foreground='#74E0A3' weight='bold'>"}};
    constexpr std::string_view words =
        "The quick brown fox jumps over the lazy dog while 12 wizards judge boxes. ";
    Page page;
    for (int i = 0; i < Characters; i++) {
        // The look changes every 25 characters: 0 to 24 use the first entry, 25 to 49 the second,
        // and 100 starts over. A span must be closed before the next one opens, and the last is
        // closed after the loop.
        if (i % 25 == 0) {
            if (i) page.theirs += "</span>";
            page.ours += looks[i / 25 % 4].ours;
            page.theirs += looks[i / 25 % 4].theirs;
        }
        const char character = i % LineLength == LineLength - 1 ? '\n' : words[i % words.size()];
        page.ours += character;
        page.theirs += character;
    }
    page.theirs += "</span>";
    return page;
}

/// Measures parsing, arranging and drawing a page of text. The pictures of the letters are cached.
void DrawPage(benchmark::State& state) {
    const Page page = WritePage();
    const WString text(page.ours);
    Bitmap bitmap;
    bitmap.Create({.width = Width, .height = Height, .depth = 32});

    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, Width, Height);
    cairo_t* cairo = cairo_create(surface);
    PangoFontDescription* font = pango_font_description_new();
    pango_font_description_set_family(font, Family);
    // At 96 dpi, 9 points are 9 * 96 / 72 = 12 pixels, without a remainder. Pango expects them
    // multiplied by PANGO_SCALE.
    pango_font_description_set_absolute_size(font, Points * 96 / 72 * PANGO_SCALE);
    CompareSpeed(
        state, [&] { bitmap.Text(0, 0, text, Family, Points); },
        [&] {
            // A new layout in each run makes Pango parse and arrange the text again instead of
            // reusing its result.
            PangoLayout* layout = pango_cairo_create_layout(cairo);
            pango_layout_set_font_description(layout, font);
            pango_layout_set_markup(layout, page.theirs.c_str(), -1);
            cairo_move_to(cairo, 0, 0);
            pango_cairo_show_layout(cairo, layout);
            g_object_unref(layout);
        });
    pango_font_description_free(font);
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
}
BENCHMARK(DrawPage);

} // namespace

} // namespace ambrel
