/*
 * Checks how fonts are found and replaced under different Fontconfig settings. ExpectWith writes
 * the settings to a file and evaluates the condition in a process of its own, whose exit code
 * carries the result back. The settings either leave no fonts at all or take those in the folder
 * of File and change their names or properties while they are scanned.
 */
#include "platform/FontFaces.h"

#include <cstdlib>
#include <filesystem>
#include <fontconfig/fontconfig.h>
#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <iterator>
#include <unistd.h>

using namespace ambrel::platform;

namespace {

// This is looked up before the tests start, with the fonts of the system, and has to stand above
// Fonts, which is built from it.
const std::string File = FontFace::Open({.family = "Tahoma"})->File();

/// Checks a condition in a process that uses other fonts. `settings` describes the fonts in the format of
/// Fontconfig.
void ExpectWith(const std::string& settings, const std::function<bool()>& holds) {
    const std::string folder =
        std::filesystem::temp_directory_path() / ("ambrel-fonts-" + std::to_string(getpid()));
    const std::string file = folder + "/fonts.conf";
    std::filesystem::create_directory(folder);
    // The cache lies in the temporary folder too, so altered fonts do not end up in the user's
    // cache.
    std::ofstream(file) << "<fontconfig><cachedir>" << folder << "</cachedir>" << settings << "</fontconfig>";
    // The variable must be set before Fontconfig loads its settings again. Both changes end with
    // the process, so the following tests see the usual fonts.
    const auto look = [&] {
        setenv("FONTCONFIG_FILE", file.c_str(), 1);
        FcInitReinitialize();
        std::_Exit(holds() ? EXIT_SUCCESS : EXIT_FAILURE);
    };
    EXPECT_EXIT(look(), testing::ExitedWithCode(EXIT_SUCCESS), "");
    std::filesystem::remove_all(folder);
}

/// Describes the fonts in the folder of `File`.
const std::string Fonts = "<dir>" + std::filesystem::path(File).parent_path().string() + "</dir>";
/// Begins a change of the only fonts in this folder that contain Hebrew letters.
const std::string HebrewFonts =
    "<match target='scan'><test name='family'><string>DejaVu Sans</string></test><edit name=";
// The second one lies in a private use area at the very end of Unicode, where no ordinary letter
// is defined.
constexpr char32_t HebrewLetter = 0x5D0, MissingLetter = 0x10FFFD;

} // namespace

TEST(FontFacesTest, AnIncludedFontReplacesMissingFonts) {
    // The font is read here because the process below starts without any fonts.
    std::ifstream file(File, std::ios::binary);
    const std::vector<uint8_t> font(std::istreambuf_iterator<char>(file), {});
    ExpectWith("", [&] {
        // This has to be asked before the built-in font is set, since afterwards every family
        // finds a replacement.
        const bool hadNone = !FontFace::Open({.family = "Tahoma"});
        SetBuiltInFont(font);
        const auto face = FontFace::Open({.family = "Other", .pixelSize = 40, .weight = 700, .italic = true});
        return hadNone && face && face->Draw(U'W').coverage.size() > 100;
    });
}

TEST(FontFacesTest, RecognisesUncommonFonts) {
    ExpectWith(Fonts + "<match target='scan'><edit name='family'><string>Rare Hand</string></edit></match>",
               [] {
                   // All fonts are renamed here, and the name is found regardless of case. A font
                   // that is neither common nor installed does not count as uncommon.
                   return IsUncommonFont("rare hand") && !IsUncommonFont("Arial") &&
                          !IsUncommonFont("Not here either");
               });
}

TEST(FontFacesTest, FindsTheFontsOfUncommonLetters) {
    ExpectWith(Fonts + HebrewFonts + "'family'><string>Rare Hand</string></edit></match>", [] {
        // The first call expects nothing, as these letters are all common. In the second, only the
        // Hebrew letter leads to a font: "a" needs none, and the last letter has none to offer.
        const std::set<char32_t> common{U'a',      U'\u00DF', U'\u017C', U'\u03A9',
                                        U'\u011F', U'\u0416', U'\u20AC'};
        return FontsOfUncommonCharacters("Rare Hand", common).empty() &&
               FontsOfUncommonCharacters("Arial", {U'a', HebrewLetter, MissingLetter}) ==
                   std::set<std::string>{"Rare Hand"};
    });
}

TEST(FontFacesTest, LettersThatOnlyColouredFontsContainBecomeBoxes) {
    const auto isBox = [] {
        const auto face = FontFace::Open({.family = "DejaVu Serif", .pixelSize = 40});
        const std::vector<uint8_t> box = face->Draw(MissingLetter).coverage;
        // Two empty drawings would also be equal, so the box itself must not be empty.
        return !box.empty() && face->Draw(HebrewLetter).coverage == box;
    };
    // The unchanged fonts serve as a comparison: the letter is drawn properly until the fonts that
    // contain it are marked as coloured.
    ExpectWith(Fonts, [&] { return !isBox(); });
    ExpectWith(Fonts + HebrewFonts + "'color'><bool>true</bool></edit></match>", isBox);
}
