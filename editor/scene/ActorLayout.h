#pragma once

#include "engine/host/Geometry.h"

#include <functional>
#include <vector>

namespace ambrel {

class Editor;

/// The commands of the Layout menu, on the selected actors. Locks and the grid hold as for moves by hand;
/// each command is one step of the history.
class ActorLayout {
public:
    explicit ActorLayout(Editor& editor) : editor_(editor) {}

    void AlignToCurrentLeft();
    void AlignToCurrentRight();
    void AlignToCurrentTop();
    void AlignToCurrentBottom();
    /// Upper left corners move to the outermost one.
    void AlignLeft();
    void AlignRight();
    void AlignTop();
    void AlignBottom();
    void SpaceEvenlyAcross();
    void SpaceEvenlyDown();
    void MakeSameWidth();
    void MakeSameHeight();
    void MakeSameSize();
    void CentreHorizontally();
    void CentreVertically();
    void CentreBoth();
    void FlipHorizontally();
    void FlipVertically();
    void FlipBoth();

private:
    /// One direction of the canvas.
    struct Axis {
        double Rect::*place;
        double Rect::*extent;
    };
    static const Axis Across;
    static const Axis Down;

    /// The records of actors that can be seen; none when there are fewer than `least`.
    std::vector<int> Members(size_t least) const;
    const Rect& PlaceOf(int record) const;
    /// Each actor gets what `place` makes of its present place.
    void Arrange(const std::vector<int>& members, const std::function<Rect(const Rect& present)>& place);

    void AlignToCurrent(Axis axis, bool farEdge);
    void AlignToOutermost(Axis axis, bool largest);
    void SpaceEvenly(Axis axis);
    void MakeSame(bool width, bool height);
    void Centre(bool across, bool down);
    void Flip(bool across, bool down);

    Editor& editor_;
};

} // namespace ambrel
