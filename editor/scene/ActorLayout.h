#pragma once

#include "engine/host/Geometry.h"

#include <functional>
#include <initializer_list>
#include <vector>

namespace ambrel {

class Editor;

/// Commands of the Layout menu. They move and resize the selected actors, except locked ones. Each command
/// can be undone.
class ActorLayout {
public:
    explicit ActorLayout(Editor& editor) : editor_(editor) {}

    void AlignToCurrentLeft() { AlignToCurrentActor({Across}, false); }
    void AlignToCurrentRight() { AlignToCurrentActor({Across}, true); }
    void AlignToCurrentTop() { AlignToCurrentActor({Down}, false); }
    void AlignToCurrentBottom() { AlignToCurrentActor({Down}, true); }
    void AlignToCurrentTopLeft() { AlignToCurrentActor({Across, Down}, false); }
    void AlignToCurrentBottomRight() { AlignToCurrentActor({Across, Down}, true); }

    /// Moves all selected actors to the left edge of the leftmost one.
    void AlignLeft() { AlignToOutermostActor(Across, false); }
    void AlignRight() { AlignToOutermostActor(Across, true); }
    void AlignTop() { AlignToOutermostActor(Down, false); }
    void AlignBottom() { AlignToOutermostActor(Down, true); }

    void SpaceEvenlyAcross() { SpaceEvenly(Across); }
    void SpaceEvenlyDown() { SpaceEvenly(Down); }

    void MakeSameWidth() { MatchCurrentActorSize({Across}); }
    void MakeSameHeight() { MatchCurrentActorSize({Down}); }
    void MakeSameSize() { MatchCurrentActorSize({Across, Down}); }

    void CentreHorizontally() { Centre({Across}); }
    void CentreVertically() { Centre({Down}); }
    void CentreBoth() { Centre({Across, Down}); }

    void FlipHorizontally() { Flip({Across}); }
    void FlipVertically() { Flip({Down}); }
    void FlipBoth() { Flip({Across, Down}); }

private:
    /// A direction on the canvas: horizontal or vertical.
    struct Axis {
        double Rect::*place;
        double Rect::*extent;
    };
    using Axes = std::initializer_list<Axis>;
    static constexpr Axis Across{&Rect::x, &Rect::width};
    static constexpr Axis Down{&Rect::y, &Rect::height};

    void AlignToCurrentActor(Axes axes, bool farEdge);
    void AlignToOutermostActor(Axis axis, bool farEdge);
    void SpaceEvenly(Axis axis);
    void MatchCurrentActorSize(Axes axes);
    void Centre(Axes axes);
    void Flip(Axes axes);

    /// Returns the indices of the selected actors in Selection::editActors. Returns an empty list if there
    /// are fewer than `least`, because the command needs more actors.
    std::vector<int> SelectedActorIndices(size_t least) const;
    Rect ActorRect(int record) const;
    Rect CanvasRect() const;
    /// Moves and resizes actors. The function `place` is called with the present rectangle of each actor, and
    /// returns the new one. Values that it sets to COORD_UNSET stay unchanged.
    void MoveAndResize(const std::vector<int>& members, const std::function<Rect(const Rect& present)>& place,
                       bool wholePaths = false);

    Editor& editor_;
};

} // namespace ambrel
