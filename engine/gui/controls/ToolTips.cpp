#include "engine/gui/controls/ToolTips.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ToolTipObject.h"
#include "engine/gui/controls/menus/MenuObject.h"

#include <algorithm>

namespace ambrel {

FX GetToolTipLook() {
    const Colour edge(130, 130, 0);
    FX look;
    look.SetForeColour(Colour(0, 0, 0));
    look.SetBackColour(Colour(245, 245, 172));
    for (const int number : {2, 3, 4}) look.SetFrameColour(number, edge);
    look.SetFrameType(FRM_EMBOSSED | FRM_FILLED);
    AddWindowShadow(look);
    return look;
}

namespace VeltroGUI {

namespace {

constexpr int ShowsASecond = 1;

GuiPtr<TextObject> plainTip;
GuiPtr<ToolTipObject> pagedTip;
/// Object whose tool tip was shown last. Null after the mouse has moved to another object.
GuiRef<> owner;
TimerHook* timer = nullptr;

template <class Tip>
GuiPtr<Tip> MakeTip() {
    const FX look = GetToolTipLook();
    return NewObject<Tip>(nullptr, {tag::Hidden(true), tag::Boxed(false), tag::OfNormal.Look(&look),
                                    tag::OfHighlighted.Look(&look), tag::OfSelected.Look(&look),
                                    tag::OfDisabled.Look(&look), tag::Dead(true)});
}

/// Moves a long tool tip below all tool bars if it describes an object on one of them, so that it does not
/// cover the tool bars.
void KeepOffBars(const GObject& over, GObject& tip) {
    constexpr double fewLines = 40;
    const GObject* bar = over.GetParent();
    if (tip.GetHeight() <= fewLines || !bar || bar->GetType() != ObjectType::ToolBar || !bar->GetParent())
        return;
    double bottom = tip.GetY();
    for (const GObject* other : bar->GetParent()->GetChildren()) {
        if (other->GetType() == ObjectType::ToolBar && other->IsVisible())
            bottom = std::max(bottom, other->GetY() + other->GetHeight());
    }
    tip.SetPosition(tip.GetX(), std::min(bottom, vscreen.GetScreenHeight() - tip.GetHeight()));
}

void ShowTipOfObjectUnderMouse(intptr_t, intptr_t, intptr_t) {
    // A field shows no tool tip while the user types into it.
    const GObject* over = GOver && !GOver->IsEditing() ? GOver->FindToolTipOwner() : nullptr;
    if (!over || !IsClickable(*over) || owner == over) return;
    // While a menu is open, only menu items show tool tips. The parent tells whether the object is a menu
    // item.
    const GObject* parent = over->GetParent();
    if (MenuObject::OpenMenu() && !(parent && parent->GetType() == ObjectType::Menu)) return;
    owner = over;
    ShowToolTip(*over->GetToolTip());
    if (plainTip && plainTip->IsVisible()) KeepOffBars(*over, *plainTip);
}

void StartToolTipTimer() {
    if (!timer) timer = VeltroTimer::AttachTimerHook(ShowsASecond, 0, ShowTipOfObjectUnderMouse);
}

void StopTimer() {
    if (timer) VeltroTimer::RemoveTimerHook(timer);
    timer = nullptr;
}

void ShowAt(GObject& tip, double x, double y) {
    // Keep the tool tip on the screen. If it is larger than the screen, its end is visible.
    x = std::min(std::max(x, 0.0), vscreen.GetScreenWidth() - tip.GetWidth());
    y = std::min(std::max(y, 0.0), vscreen.GetScreenHeight() - tip.GetHeight());
    tip.SetPosition(x, y, depth::ToolTips);
    tip.Show();
}

WString FirstLine(const WString& text) {
    WString line = StripFormatCodes(text);
    line = line.Substring(0, line.Find(u'\n'));
    if (line.EndsWith(u":")) line.Erase(line.Length() - 1);
    return u"|C000000" + PlainTextToMarkup(line);
}

} // namespace

bool InitialiseToolTips() {
    plainTip = MakeTip<TextObject>();
    pagedTip = MakeTip<ToolTipObject>();
    toolTipHooks = {HideToolTip, StartToolTipTimer};
    return plainTip && pagedTip;
}

void CloseToolTips() {
    StopTimer();
    toolTipHooks = {};
    plainTip.reset();
    pagedTip.reset();
}

void ShowToolTip(const WString& text, int x, int y) {
    if (!plainTip || !pagedTip) return;
    if (ToolTipObject::IsToolTipDescription(text)) {
        pagedTip->SetPages(text);
        const double width = pagedTip->GetWidth(), height = pagedTip->GetHeight();
        ShowAt(*pagedTip, mouse.x - 0.5 * width + 5, mouse.y + height + 5);
        return;
    }
    if (guiSettings.toolTipLevel == 0 || StripFormatCodes(text).IsEmpty()) return;
    plainTip->SetTextString(guiSettings.toolTipLevel == 1 ? FirstLine(text) : text);
    const bool byMouse = x == 0 && y == 0;
    ShowAt(*plainTip, byMouse ? mouse.x - 0.25 * plainTip->GetWidth() + 5 : x, byMouse ? mouse.y + 25 : y);
}

void HideToolTip() {
    owner = nullptr;
    StopTimer();
    for (GObject* tip : {static_cast<GObject*>(plainTip.get()), static_cast<GObject*>(pagedTip.get())}) {
        if (tip) tip->Hide();
    }
}

} // namespace VeltroGUI

} // namespace ambrel
