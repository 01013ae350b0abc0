// Creates the pictures in the folder "gfx" that authors can use.
//
// makegfx NAME MAP.png                        an alpha map for cross-fades; AlphaMaps.cpp lists the names
// makegfx Water MAP.png                       the map of the background effect "Displace"
// makegfx --sway DRAWING.svg NAME.bnk.png     an animation

#include "tools/makegfx/Makers.h"

#include <iostream>
#include <vector>

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    try {
        if (words.size() == 3 && words[0] == "--sway")
            MakeBalloonAnimation(words[1], words[2]);
        else if (words.size() == 2 && words[0] == "Water")
            MakeWaterMap(words[1]);
        else if (words.size() == 2)
            MakeAlphaMap(words[0], words[1]);
        else
            throw std::runtime_error("expected NAME MAP.png");
    } catch (const std::exception& error) {
        std::cerr << "makegfx: " << error.what() << '\n';
        return 1;
    }
}
