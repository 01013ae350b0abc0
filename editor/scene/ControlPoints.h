#pragma once

namespace ambrel {

class Editor;

/// Adds, deletes and aligns points of the current actor's path.
class ControlPoints {
public:
    static constexpr int MaxControlPoints = 1000002;

    explicit ControlPoints(Editor& editor) : editor_(editor) {}

    /// Behind the selected one. `shareTime` splits the time of its segment.
    void AddControlPoint(bool lockPosition, bool shareTime);
    /// At a place on the canvas.
    void InsertControlPointAt(double x, double y);
    void DeleteControlPoint();
    void AlignControlPoints(int reference, int other, bool alignX, bool alignY);

private:
    Editor& editor_;
};

} // namespace ambrel
