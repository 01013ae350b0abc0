#pragma once

#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// The programs of the current actor, of the scene and of the presentation: events and their commands.
class CommandsBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Kinds of events, as the bar lists them.
    enum EventKind {
        PresentationBirth = 5,
        SceneBirth = 7,
        ActorBirth = 12,
        Mouse = 13,
        Key = 14,
        Media = 15,
        ActorDeath = 16,
        Collision = 17,
        TextChanged = 18,
        Point = 19,
        Keep = -2 ///< the event that is shown
    };
    void SetEvent(int kind, int parameter = -1, bool refresh = true);
    void FillCommandList();
    void SetEditCommand(int row);
    /// Another presentation is open: its events are listed when the bar is next shown.
    void ForgetEvents();
};

} // namespace ambrel
