#pragma once

namespace ambrel::pointer {

/// The pointers of the mouse, under the numbers that commands store. Up to `AllWays` they are the desktop's
/// own.
enum Number : int {
    None,
    Arrow,
    Wait,
    Text,
    UpDown,
    LeftRight,
    DownRight,
    UpRight,
    AllWays,
    Circle,
    Pipette,
    Magnifier,
    RotateBottomRight,
    RotateBottomLeft,
    RotateTopLeft,
    RotateTopRight,
    Rotate3d,
    RotateX,
    RotateY,
    RotateZ,
    Hand1,
    Hand2,
    Hand3,
    Hand4,
    Hand5,
    Wait2,
    Precision,
    Unavailable,
    Pen,
    Count
};

} // namespace ambrel::pointer
