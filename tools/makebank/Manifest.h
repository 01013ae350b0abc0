#pragma once

#include <string>
#include <vector>

/// How a drawing is converted into the pixels of a cell in a picture bank.
enum class Finish {
    Plain,  ///< opaque, as drawn: for textures and frames
    Button, ///< drawn on the background of a button, which changes with the state of the button
    Keyed,  ///< transparent outside; soft edges are blended with the background of menus and windows
    Sharp,  ///< transparent outside, without soft edges: for pictures in front of a scene
};

/// Background colours of a skin.
struct Palette {
    std::string faces[3] = {"#2F5B9C", "#3246E6", "#1E3278"}; ///< normal, highlighted and pressed button
    std::string panel = "#1F3B6A";                            ///< background of menus and windows
};

/// A cell of a picture bank. It contains one small picture.
struct Cell {
    std::string name; ///< empty for the second and third state of a picture, and for fillers
    int row = 0;
    int column = 0;
    int width = 1;
    int height = 1;
    /// File paths of the drawings in the cell, relative to assets/drawings, without extension. Several file
    /// paths are joined by "+". Empty if the cell only fills a gap.
    std::string drawing;
    std::string ground; ///< a drawing behind the others that does not move when the button is pressed
    Finish finish = Finish::Plain;
    Palette palette;
    int rowStep = 0; ///< number of rows to the cell with the next state of the button
    int columnStep = 0;
    int state = 0;         ///< 0 normal, 1 highlighted, 2 pressed
    std::string colour;    ///< background colour of the button, if not the usual one
    bool bare = false;     ///< a button whose background is only visible under the mouse
    bool mirror = false;   ///< mirrored horizontally
    bool flip = false;     ///< mirrored vertically
    bool outlined = false; ///< with a dark outline of one pixel
    int turns = 0;         ///< number of clockwise rotations by 90 degrees
};

/// A manifest lists the pictures of a picture bank, one per line:
/// name row column WIDTHxHEIGHT drawing words...
/// Words: button, keyed or sharp (otherwise plain); rows or columns (direction in which the three states of
/// the picture follow each other); mirror, flip, turn; outlined; on:DRAWING (a background); #RRGGBB (its own
/// background colour); bare (a button whose background is only visible under the mouse).
/// In a drawing, "{face}" is replaced by the colour of its state. "one+two" combines two drawings. A line
/// "like BANK" includes the pictures of another manifest, unless this one replaces them. "palette #NORMAL
/// #HIGHLIGHTED #PRESSED #PANEL" sets the background colours of all pictures.
struct Manifest {
    std::string bank;
    std::vector<Cell> cells; ///< in reading order, without gaps
    int rows = 0;

    static Manifest Read(const std::string& file);
};
