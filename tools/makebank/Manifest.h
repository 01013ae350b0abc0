#pragma once

#include <string>
#include <vector>

/// How a drawing becomes the pixels of a cell.
enum class Finish {
    Plain,  ///< opaque, as drawn: textures and frames
    Button, ///< on the face of a button, which changes with the button's state
    Keyed,  ///< transparent outside, soft edges blended with the ground of menus and requesters
    Sharp,  ///< transparent outside, whole pixels only: for pictures that lie on a scene
};

/// The colours of a skin that pictures are drawn on.
struct Palette {
    std::string faces[3] = {"#2F5B9C", "#3246E6", "#1E3278"}; ///< of a normal, highlighted and pressed button
    std::string panel = "#1F3B6A";                            ///< of menus and requesters
};

/// One cell of a bank.
struct Cell {
    std::string name; ///< empty for the second and third state of a picture, and for fillers
    int row = 0;
    int column = 0;
    int width = 1;
    int height = 1;
    std::string
        drawing; ///< below assets/drawings, without extension; several are joined by "+"; empty for a filler
    std::string ground; ///< a drawing below the others that stays in place when the button is pressed
    Finish finish = Finish::Plain;
    Palette palette;
    int rowStep = 0; ///< to the cell of the next state
    int columnStep = 0;
    int state = 0;         ///< 0 normal, 1 highlighted, 2 pressed
    std::string colour;    ///< of the face, where it is not the usual one
    bool bare = false;     ///< without a face until the mouse is over it
    bool mirror = false;   ///< left becomes right
    bool flip = false;     ///< top becomes bottom
    bool outlined = false; ///< a dark line of one pixel around the drawing
    int turns = 0;         ///< quarter turns clockwise
};

/// A manifest lists the pictures of one bank, one a line:
///
///     name row column WIDTHxHEIGHT drawing words...
///
/// Words: button, keyed, sharp (else plain); rows or columns (the three states of the picture follow each
/// other in that direction); mirror, flip, turn; outlined; on:DRAWING
/// (a ground); #RRGGBB (a face of its own colour); bare (a button whose face shows only under the mouse).
/// A drawing says "{face}" where it wants the colour of its state; "one+two" lays one drawing on another.
/// A line "like BANK" takes over the pictures of another manifest that this one does not replace;
/// "palette #NORMAL #HIGHLIGHTED #PRESSED #PANEL" gives all pictures other grounds.
struct Manifest {
    std::string bank;
    std::vector<Cell> cells; ///< in reading order, without a gap
    int rows = 0;

    static Manifest Read(const std::string& file);
};
