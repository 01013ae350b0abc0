// Assembles picture banks from drawings.
//
//   makebank DRAWINGS MANIFEST BANK.png    draws the bank that the manifest describes
//   makebank --names NAMES.h MANIFEST...   writes the cells of named pictures for the code
//   makebank --sheet BANK.png SHEET.png    prints a bank with the numbers of its cells
//   makebank --icon DRAWING.svg ICON.ico   draws an icon file
//   makebank --picture DRAWING.svg PICTURE.png [GROUND]
//                                          draws one picture; with GROUND (#RRGGBB), soft edges are blended
//                                          with this colour, and the area around the drawing is transparent

#include "tools/makebank/Bank.h"
#include "tools/makebank/Drawing.h"
#include "tools/makebank/Icon.h"
#include "tools/makebank/Names.h"
#include "tools/makebank/Sheet.h"

#include <iostream>

#ifdef AMBREL_SANITIZED
// Suppresses reports of a memory leak: fontconfig loses a few bytes while it reads its settings.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n";
}
#endif

namespace {

void DrawPicture(const std::string& drawing, const std::string& file, const std::string& ground) {
    Cell cell;
    cell.width = cell.height = 0; // 0 stands for the size of the drawing
    Picture picture = Draw(std::vector{drawing}, cell);
    const uint32_t groundPixel = ground.empty() ? Black : ParseColour(ground);
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x) {
            uint32_t& pixel = picture.At(x, y);
            pixel = !ground.empty() && pixel >> 24 < 96 ? Magenta : BlendPixels(pixel, groundPixel);
        }
    picture.Save(file);
}

} // namespace

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    try {
        if (words.size() >= 3 && words[0] == "--names")
            WritePictureNames(words[1], {words.begin() + 2, words.end()});
        else if (words.size() == 3 && words[0] == "--sheet")
            PrintContactSheet(words[1], words[2]);
        else if (words.size() == 3 && words[0] == "--icon")
            DrawIcon(words[1], words[2]);
        else if (words.size() >= 3 && words[0] == "--picture")
            DrawPicture(words[1], words[2], words.size() > 3 ? words[3] : "");
        else if (words.size() == 3)
            DrawPictureBank(words[0], words[1], words[2]);
        else
            throw std::runtime_error("expected DRAWINGS MANIFEST BANK.png");
    } catch (const std::exception& error) {
        std::cerr << "makebank: " << (words.size() > 1 ? words[1] + ": " : "") << error.what() << '\n';
        return 1;
    }
}
