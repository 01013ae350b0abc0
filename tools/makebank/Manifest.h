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

/// A manifest is a text file that lists the pictures of a picture bank. It consists of these lines:
///
///     name row column WIDTHxHEIGHT drawing words...   a picture; "one+two" combines two drawings
///     like BANK                                       adds pictures of another manifest in unused cells
///     palette #NORMAL #HIGHLIGHTED #PRESSED #PANEL    background colours of all pictures
///
/// These words can follow a drawing:
///
///     button, keyed, sharp       how the drawing is converted, see Finish
///     rows, columns              direction in which the three states of a button follow each other
///     mirror, flip, turn         mirrors or rotates the drawing
///     outlined                   adds a dark outline
///     on:DRAWING                 places another drawing behind this one
///     #RRGGBB                    background colour of this button
///     bare                       shows the background of the button only under the mouse
///
/// In SVG files, "{face}" stands for the background colour of the button.
struct Manifest {
    std::string bank;
    std::vector<Cell> cells; ///< in reading order, without gaps

    static Manifest Read(const std::string& file);
};
