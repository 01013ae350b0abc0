#pragma once

namespace ambrel::pointer {

/// Mouse pointers. Presentations contain these numbers, so they must not change. The pointers up to AllWays
/// are those of the desktop, the others are pictures of this program.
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
