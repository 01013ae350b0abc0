#include "editor/shell/Desk.h"

#include "editor/Editor.h"
#include "editor/bars/MiniBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/shell/Playing.h"
#include "editor/windows/ReportWindow.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/log/CallTrace.h"
#include "engine/host/log/Log.h"
#include "engine/presentation/VisionChapter.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ambrel {

void Desk::HideTemporarily(GObject* object) {
    if (!object || !object->IsVisible()) return;
    hidden_.push_back(object);
    object->Hide();
}

void Desk::HideGUI(int keep) {
    const CallTrace trace("Desk::HideGUI()", this);
    if (!(keep & KeepPathView)) HideTemporarily(editor_.pathView.get());
    if (!(keep & KeepSizeBoxes)) {
        const GObject* frame = editor_.selection->DragFrame(editor_.selection->currentIndex);
        sizeBoxesHidden_ |= frame && frame->IsVisible();
        editor_.selection->SizeBoxShow(false);
    }
    // True if the author is testing a scene. Scripts may write into the open windows, so these stay visible.
    // All windows are hidden while a movie is recorded.
    const bool triedOut = editor_.playing->IsPlaying() && !playback.recording;
    for (const GuiPtr<>& window : editor_.windows)
        if ((keep == All && !triedOut) || dynamic_cast<ReportWindow*>(window.get()))
            HideTemporarily(window.get());
    if (!std::exchange(guiShown, false)) return;
    for (const GuiRef<>& bar : barList) HideTemporarily(bar.Get());
    SetViewToolBarHeight();
}

void Desk::ReshowGUI() {
    const CallTrace trace("Desk::ReshowGUI()", this);
    guiShown = true;
    // True if the storyboard is open. The tool bars for editing a scene stay hidden then.
    const bool onStoryboard = editor_.viewMode == ViewMode::Storyboard;
    for (const GuiRef<>& part : std::exchange(hidden_, {})) {
        if (!part) continue;
        const bool ofBoth = part == editor_.titleBar.get() || part == editor_.toolButtonsBar.get() ||
                            std::ranges::count(editor_.windows, part.Get(), &GuiPtr<>::get);
        if (onStoryboard && !ofBoth) continue;
        part->Show();
        if (part == editor_.bars->timeLine.get()) editor_.bars->timeLine->SetUpTimeLines();
    }
    if (std::exchange(sizeBoxesHidden_, false) && !onStoryboard) {
        editor_.selection->SizeBoxShow(true);
        PositionMiniBar();
    }
    if (editor_.viewMode == ViewMode::Actors) editor_.view->Show();
    SetViewToolBarHeight();
    editor_.bars->UpdateVisibleBars();
}

void Desk::ToggleToolBars() {
    guiShown ? HideGUI(KeepPathView | KeepSizeBoxes) : ReshowGUI();
}

void Desk::SetViewToolBarHeight() {
    if (!editor_.view) return;
    int height = 0;
    for (const GuiRef<>& bar : barList) {
        // True for tool bars that add to the covered height. The bar for inserting actors does not, because
        // it is beside another tool bar.
        const bool counts = bar && bar->GetType() == ObjectType::ToolBar && !(bar == editor_.objectBar.get());
        if (counts && bar->IsVisible()) height = static_cast<int>(height + bar->GetHeight());
    }
    editor_.view->SetTopMargin(height);
}

void Desk::MakeActorListview(ComboObject* list) {
    ComboObject& combo = list ? *list : editor_.toolButtonsBar->ActorList();
    combo.DeleteAllRows();
    combo.SetEditText({});
    if (!editor_.currentChapter) return;
    for (Actor* actor : editor_.currentChapter->Actors()) AddToActorListview(*actor, &combo);
    if (&combo != &editor_.toolButtonsBar->ActorList()) return;
    combo.SelectItemId(reinterpret_cast<intptr_t>(editor_.selection->CurrentActor()));
}

void Desk::AddToActorListview(Actor& actor, ComboObject* list) {
    if (!editor_.toolButtonsBar) return;
    ComboObject& combo = list ? *list : editor_.toolButtonsBar->ActorList();
    if (combo.AddItem(PlainTextToMarkup(actor.Name()), reinterpret_cast<intptr_t>(&actor), -1)) return;
    LogPrintfLn("failed to AddToActorListview");
    PostNotification({.message = "Cannot make actor list.\nSave work, quit, free resources and rerun Ambrel "
                                 "Media\n",
                      .buttons = "Ok",
                      .title = "Error",
                      .width = 350,
                      .height = 150});
}

void Desk::PositionMiniBar() {
    if (editor_.selection->Current().Object()) editor_.bars->mini->ShowValues();
}

double Desk::SnapToVisibleObjects(double x, double width, double y, double height) const {
    const auto isLess = [](double a, double b) { return a < b && !NearlyEqual(a, b); };
    double lowestBottom = 0, highestTop = 10000;
    for (const GuiRef<>& bar : barList) {
        if (!bar || !bar->IsVisible()) continue;
        const Rect& place = bar->GetPlacement();
        const bool beside = isLess(x + width, place.x) || isLess(place.x + place.width, x);
        if (RoundCoordinate(x) > 0 && beside) continue;
        lowestBottom = std::max(lowestBottom, place.y + place.height);
        highestTop = std::min(highestTop, place.y);
    }
    const bool fitsAbove = isLess(height, highestTop) && isLess(y + height, highestTop);
    return fitsAbove ? 0 : lowestBottom;
}

} // namespace ambrel
