#pragma once

namespace ambrel {

/// Position of a named picture of the GUI in its picture bank. `rowStep` and `columnStep` lead to the
/// pictures for the highlighted and pressed states. The names are in the generated header
/// "assets/Pictures.h".
struct PictureCell {
    int row = 0;
    int column = 0;
    int rowStep = 0;
    int columnStep = 0;

    /// Returns the position of the picture for a button state: 0 for normal, 1 for highlighted, 2 for
    /// pressed.
    constexpr PictureCell State(int state) const {
        return {row + state * rowStep, column + state * columnStep, 0, 0};
    }
};

} // namespace ambrel
