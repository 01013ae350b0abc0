#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Bitmap;
class SmoothLines;

/// The ring around a 3D actor with whose handles the mouse turns it. All values are pixels of the view.
class RotationRing {
public:
    enum Handle {
        None,
        AroundX,  ///< top and bottom
        AroundY,  ///< left and right
        AroundZ,  ///< everything close outside the ring
        AroundXY, ///< inside the ring
        Depth,    ///< the lower right corner
    };

    /// Around an actor of this size.
    RotationRing(const Vector3& centre, const Vector3& size);

    const Vector3& Centre() const { return centre_; }
    double Radius() const { return radius_; }
    Handle HandleAt(double x, double y) const;
    void Draw(Bitmap& target, SmoothLines& lines) const;

    static int PointerOf(Handle handle);

private:
    bool IsOnActorsFrame(double x, double y) const;

    Vector3 centre_;
    double width_; ///< of the actor with its frame
    double height_;
    double radius_;
};

} // namespace ambrel
