#pragma once

namespace ambrel {

/// Position of a picture of the user interface in its picture bank. The generated header "assets/Pictures.h"
/// contains such a position for each picture name. `rowStep` and `columnStep` are the distance to the
/// pictures for the highlighted and pressed states.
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
