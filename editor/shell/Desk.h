#pragma once

#include "engine/gui/base/GuiRef.h"

#include <vector>

namespace ambrel {

class Actor;
class ComboObject;
class Editor;
class GObject;

/// How the bars lie around the scene, and when they step aside.
class Desk {
public:
    explicit Desk(Editor& editor) : editor_(editor) {}

    /// Every bar, in the order in which they were made.
    std::vector<GuiRef<>> barList;
    bool guiShown = true;

    enum HideParts { All = 0, KeepPathView = 1, KeepSizeBoxes = 2 };
    /// Leaves only the scene on the screen; ReshowGUI brings back what was visible.
    void HideGUI(int keep = All);
    void ReshowGUI();
    /// The scene view takes the room that the bars leave.
    void SetViewToolBarHeight();
    /// Redraws the scene view after an edit; the room to scroll follows the paths.
    void UpdateView();

    /// The actors of the edited scene; null stands for the list of the tool buttons.
    void MakeActorListview(ComboObject* list = nullptr);
    void AddToActorListview(Actor& actor, ComboObject* list = nullptr);

    void PositionMiniBar();
    /// The height at which an object lies clear of the visible bars.
    double SnapToVisibleObjects(double x, double width, double y, double height) const;

private:
    Editor& editor_;
    std::vector<GuiRef<>> hidden_; ///< what ReshowGUI shows again
};

} // namespace ambrel
