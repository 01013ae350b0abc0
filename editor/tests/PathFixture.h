#pragma once

#include "editor/scene/paths/PathViewObject.h"
#include "editor/tests/EditorTest.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/path/StepPath.h"

namespace ambrel {

/// Provides a selected button whose path leads from (100, 300) via (200, 200) and (300, 300) to (400, 200).
class PathFixture : public EditorTest {
protected:
    PathFixture() {
        Start();
        editor().prefs.useGrid = false;
        EditNewScene("Lake");
        Actor& actor = AddButton({80, 290, 40, 20});
        path = actor.FirstPath();
        while (path->PointCount() < 6) path->AppendPoint();
        path->SetSizeRange(0, 5, {40, 20, 0});
        const Vector3 places[] = {{50, 350, 0},  {100, 300, 0}, {200, 200, 0},
                                  {300, 300, 0}, {400, 200, 0}, {450, 150, 0}};
        for (int i = 0; i < 6; ++i) {
            path->SetPosition(i, places[i]);
            path->GetPointEvent(i)->keyed = property::Position;
        }
        editor().selection->EditActor(&actor);
        editor().view->Show();
        editor().view->SetOffset({0, -150, 0});
        view = editor().pathView.get();
        view->Show();
        view->SetSelectedPoint(1);
        Pass();
    }

    /// Returns the position of a control point in the window.
    platform::Point At(int point) const { return OnScreen(path->GetPosition(point)); }
    platform::Point OnScreen(Vector3 place) const {
        view->GetParent()->MapPoint(place.x, place.y, Mapping::Position);
        return {RoundCoordinate(place.x), RoundCoordinate(place.y)};
    }

    StepPath* path = nullptr;
    PathViewObject* view = nullptr;
};

} // namespace ambrel
