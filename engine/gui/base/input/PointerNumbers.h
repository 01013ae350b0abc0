#pragma once

namespace ambrel::pointer {

/// Mouse pointers. Presentations contain these numbers, so they must not change. The desktop draws the
/// pointers up to AllWays, and the program draws the others.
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
