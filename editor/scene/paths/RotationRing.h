#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Bitmap;
class SmoothLines;

/// The ring that the editor draws around a 3D actor. The author rotates the actor with its handles. Positions
/// and sizes are in pixels of the view.
class RotationRing {
public:
    enum Handle {
        None,
        /// Handle at the top and bottom of the ring. Rotates around the x axis.
        AroundX,
        /// Handle at the left and right of the ring. Rotates around the y axis.
        AroundY,
        /// Area just outside the ring. Dragging it rotates around the z axis.
        AroundZ,
        /// Area inside the ring. Dragging it rotates around the x and y axes.
        AroundXY,
        /// Handle at the lower right corner. Changes the distance between the viewer and the 3D actor.
        Depth,
    };

    RotationRing(const Vector3& centre, const Vector3& size);

    const Vector3& Centre() const { return centre_; }
    double Radius() const { return radius_; }
    Handle HandleAt(double x, double y) const;
    void Draw(Bitmap& target, SmoothLines& lines) const;

    static int MousePointerFor(Handle handle);

private:
    bool IsOnActorsFrame(double x, double y) const;

    Vector3 centre_;
    /// Size of the actor, including its frame.
    double width_;
    double height_;
    double radius_;
};

} // namespace ambrel
