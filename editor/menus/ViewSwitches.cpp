#include "editor/menus/ViewSwitches.h"

#include "editor/Editor.h"
#include "editor/menus/TitleBar.h"
#include "editor/scene/PathViewObject.h"
#include "engine/gui/controls/ViewObject.h"

#include <algorithm>

namespace ambrel {

namespace {

struct Switch {
    MenuCommand entry;
    bool (*isOn)(const Editor& editor);
    void (*set)(Editor& editor, bool on);
};

template <bool EditorPrefs::*preference>
bool Prefers(const Editor& editor) {
    return editor.prefs.*preference;
}
template <bool EditorPrefs::*preference>
void Prefer(Editor& editor, bool on) {
    editor.prefs.*preference = on;
}

template <PathViewObject::Layer part>
bool ShowsInPathView(const Editor& editor) {
    return editor.pathView && editor.pathView->Shows(part);
}
template <PathViewObject::Layer part>
void ShowInPathView(Editor& editor, bool on) {
    if (!editor.pathView) return;
    editor.pathView->SetShow(part, on);
    editor.prefs.usePathShadow = editor.pathView->Shows(PathViewObject::PathShadow);
    editor.prefs.hideEndPoints = !editor.pathView->Shows(PathViewObject::EndPoints);
}

constexpr Switch Switches[] = {
    {MenuCommand::ScrollOnEdges, Prefers<&EditorPrefs::scrollOnBounds>, Prefer<&EditorPrefs::scrollOnBounds>},
    {MenuCommand::SnapToGrid, Prefers<&EditorPrefs::useGrid>, Prefer<&EditorPrefs::useGrid>},
    {MenuCommand::ShowGrid, Prefers<&EditorPrefs::showGrid>, Prefer<&EditorPrefs::showGrid>},
    {MenuCommand::LockBounds, Prefers<&EditorPrefs::lockBounds>, Prefer<&EditorPrefs::lockBounds>},
    {MenuCommand::ShowScrollBars, [](const Editor& editor) { return editor.showScrollBars; },
     [](Editor& editor, bool on) { editor.showScrollBars = on; }},
    {MenuCommand::ShowMediaTime, [](const Editor& editor) { return editor.showMediaTime; },
     [](Editor& editor, bool on) { editor.showMediaTime = on; }},
    {MenuCommand::ShowPathShadow, ShowsInPathView<PathViewObject::PathShadow>,
     ShowInPathView<PathViewObject::PathShadow>},
    {MenuCommand::ShowPathTicks, ShowsInPathView<PathViewObject::PathTicks>,
     ShowInPathView<PathViewObject::PathTicks>},
    {MenuCommand::ShowEndPoints, ShowsInPathView<PathViewObject::EndPoints>,
     ShowInPathView<PathViewObject::EndPoints>},
    {MenuCommand::ShowSegmentTimes, ShowsInPathView<PathViewObject::SegmentTimes>,
     ShowInPathView<PathViewObject::SegmentTimes>},
    {MenuCommand::ShowSegmentTweens, ShowsInPathView<PathViewObject::SegmentTweens>,
     ShowInPathView<PathViewObject::SegmentTweens>},
};

} // namespace

void ShowSwitches(Editor& editor) {
    for (const Switch& item : Switches) editor.titleBar->SetTick(item.entry, item.isOn(editor));
}

void ApplySwitches(Editor& editor) {
    if (!editor.view) return;
    editor.view->SetShowGrid(editor.prefs.showGrid);
    editor.view->SetShowBounds(editor.prefs.showBounds, editor.prefs.lockBounds);
    editor.view->SetShowScrollers(editor.showScrollBars);
}

void ToggleSwitch(Editor& editor, MenuCommand entry) {
    const Switch& item = *std::ranges::find(Switches, entry, &Switch::entry);
    item.set(editor, !item.isOn(editor));
    editor.titleBar->SetTick(entry, item.isOn(editor));
    ApplySwitches(editor);
    editor.StorePreferences();
}

} // namespace ambrel
