#pragma once

namespace ambrel {

/// Where a named picture lies in its bank, and where its highlighted and pressed states follow. The names
/// stand in the generated header "assets/Pictures.h".
struct PictureCell {
    int row = 0;
    int column = 0;
    int rowStep = 0;
    int columnStep = 0;

    /// 0 normal, 1 highlighted, 2 pressed.
    constexpr PictureCell State(int state) const {
        return {row + state * rowStep, column + state * columnStep, 0, 0};
    }
};

} // namespace ambrel
