#include "engine/gui/controls/menus/ToolBarObject.h"

#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/DragBarObject.h"
#include "engine/gui/controls/FieldOrder.h"

namespace ambrel {

ToolBarObject::ToolBarObject() {
    SetFlags(FLAG_DRAGBAR | FLAG_OWNTEXTONLY);
}

bool ToolBarObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, AddAlwaysRedrawTag(tags), style::ToolBar, ObjectType::ToolBar);
    return FinishCreation();
}

bool ToolBarObject::FinishCreation() {
    if (!IsAlwaysRedrawn() && !MakeControlSurface(*this)) return false;
    SetStateImages(STATE_NORMAL, FindTypeImages(STATE_NORMAL, static_cast<int>(ObjectType::ToolBar)));
    if (!WindowBaseObject::FinishCreation()) return false;
    if (!TestFlags(FLAG_DRAGBAR)) return true;
    dragBar_ = NewObject<DragBarObject>(
        this, {tag::X(0), tag::Y(0), tag::Width(0), tag::Height(0), tag::Z(depth::BehindGadgets),
               DragBarObject::FixedX(lockX_), DragBarObject::FixedY(lockY_),
               DragBarObject::KeepOnScreenY(true), tag::Align(align::Width | align::Height, this)});
    return true;
}

void ToolBarObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    if (item.id == LockX.id) lockX_ = LockX.Of(item);
    if (item.id == LockY.id) lockY_ = LockY.Of(item);
}

void ToolBarObject::OnMess(GObject* sender, int message, MessParam p1, MessParam, MessParam) {
    if (message == MSG_TABFORWARD) MoveCaretToNextField(*this, sender, p1 != 0);
    if (message == MSG_MOUSEMOVE) VeltroGUI::SetCursor(pointer::Arrow);
}

} // namespace ambrel
