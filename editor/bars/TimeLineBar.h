#pragma once

#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// When each selected actor moves, waits and is visible; scrubs through the scene.
class TimeLineBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Rebuilds the rows.
    void SetUpTimeLines();
    /// While the time line shows a moment of the scene, commands have no effect on it.
    static bool IsScrubbing();
};

} // namespace ambrel
