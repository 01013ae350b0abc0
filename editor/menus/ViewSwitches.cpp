#include "editor/menus/ViewSwitches.h"

#include "editor/Editor.h"
#include "editor/menus/TitleBar.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/shell/Playing.h"
#include "engine/gui/controls/view/ViewObject.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

struct Switch {
    MenuCommand entry;
    bool (*isOn)(const Editor& editor);
    void (*set)(Editor& editor, bool on);
};

template <bool EditorPrefs::*preference>
constexpr Switch Preferred(MenuCommand entry) {
    return {entry, [](const Editor& editor) { return editor.prefs.*preference; },
            [](Editor& editor, bool on) { editor.prefs.*preference = on; }};
}

template <PathViewObject::Layer part>
constexpr Switch InPathView(MenuCommand entry) {
    return {entry, [](const Editor& editor) { return editor.pathView && editor.pathView->Shows(part); },
            [](Editor& editor, bool on) {
                if (editor.pathView) editor.pathView->SetLayerVisible(part, on);
            }};
}

constexpr Switch Switches[] = {
    Preferred<&EditorPrefs::scrollOnBounds>(MenuCommand::ScrollOnEdges),
    Preferred<&EditorPrefs::useGrid>(MenuCommand::SnapToGrid),
    Preferred<&EditorPrefs::showGrid>(MenuCommand::ShowGrid),
    Preferred<&EditorPrefs::lockBounds>(MenuCommand::LockBounds),
    {MenuCommand::ShowScrollBars, [](const Editor& editor) { return editor.showScrollBars; },
     [](Editor& editor, bool on) { editor.showScrollBars = on; }},
    {MenuCommand::ShowMediaTime, [](const Editor& editor) { return editor.showMediaTime; },
     [](Editor& editor, bool on) { editor.showMediaTime = on; }},
    Preferred<&EditorPrefs::usePathShadow>(MenuCommand::ShowPathShadow),
    InPathView<PathViewObject::PathTicks>(MenuCommand::ShowPathTicks),
    {MenuCommand::ShowEndPoints, [](const Editor& editor) { return !editor.prefs.hideEndPoints; },
     [](Editor& editor, bool on) { editor.prefs.hideEndPoints = !on; }},
    InPathView<PathViewObject::SegmentTimes>(MenuCommand::ShowSegmentTimes),
    InPathView<PathViewObject::SegmentTweens>(MenuCommand::ShowSegmentTweens),
};

/// Returns the distance between the displayed grid lines. `step` is the distance that is set in the
/// preferences. If it is small, only some of the lines are displayed, because they would be too close to each
/// other.
int GridLines(int step) {
    constexpr int pleasant = 30;
    return step < 1 ? pleasant : step * std::max(1, static_cast<int>(std::lround(double(pleasant) / step)));
}

} // namespace

void UpdateViewMenuChecks(Editor& editor) {
    for (const Switch& item : Switches) editor.titleBar->SetCheckMark(item.entry, item.isOn(editor));
}

void ApplyViewSettings(Editor& editor) {
    // Do nothing while a presentation plays, because the grid, the frame around the canvas and the scroll
    // bars are then hidden.
    if (!editor.view || editor.playing->IsPlaying()) return;
    editor.view->SetShowGrid(editor.prefs.showGrid);
    editor.view->SetGridSpacing(GridLines(editor.prefs.gridX), GridLines(editor.prefs.gridY));
    editor.view->SetShowBounds(editor.prefs.showBounds, editor.prefs.lockBounds);
    editor.view->SetShowScrollers(editor.showScrollBars);
}

void ToggleViewSetting(Editor& editor, MenuCommand entry) {
    const Switch& item = *std::ranges::find(Switches, entry, &Switch::entry);
    item.set(editor, !item.isOn(editor));
    editor.UsePreferences(editor.prefs);
}

} // namespace ambrel
