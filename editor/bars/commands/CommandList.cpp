#include "editor/bars/commands/CommandList.h"

#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ResizeObject.h"

#include <utility>

namespace ambrel {

namespace {

constexpr double GripHeight = 13;

} // namespace

bool CommandList::Init(GObject& bar, CommandText describe) {
    describe_ = std::move(describe);
    constexpr double width = 360;
    if (!Create(nullptr,
                {tag::X(2), tag::Y(0), tag::Width(width), tag::Height(210), tag::MinHeight(106),
                 tag::MaxHeight(900), tag::Z(depth::Bars),
                 tag::BackColour(GetDefaultStyle(style::ListView)->GetBackColour()), tag::Boxed(true),
                 tag::DragBar(false), tag::Hidden(true), tag::Align(align::Y(Edge::Far, Edge::Near), &bar)}))
        return false;
    if (auto* handle = static_cast<ResizeObject*>(GetResizeObject()))
        handle->SetDraggableEdges(ResizeObject::Bottom);

    list_ = NewObject<ListViewObject>(
        this, {tag::X(0), tag::Y(0), tag::Width(0), tag::Height(-GripHeight),
               tag::Font(guiSettings.fontName, guiSettings.smallFontSize),
               ListViewObject::Mode(ListViewObject::LIST_KEEPSELECTED | ListViewObject::LIST_KEYBOARD),
               tag::Align(align::Width | align::Height, this)});
    if (!list_) return false;
    list_->AddColumn(static_cast<int>(width), " ");
    list_->ShowHeader(true);
    list_->SetListener(&bar);
    double y = -7;
    for (auto& grip : grips_) {
        grip =
            NewObject<FrameObject>(this, {tag::X(3), tag::Y(y), tag::Width(width - 6), tag::Height(2),
                                          tag::Dead(true), tag::Align(align::Y(Edge::Far, Edge::Far), this)});
        y += 4;
    }
    return true;
}

void CommandList::ShowValues(const Program* program) {
    const int selected = SelectedRow();
    const int top = list_->GetTopRowIndex();
    list_->DeleteAllRows();
    if (!program) return;
    for (const Command& command : *program) list_->AddItem(describe_(command));
    list_->SelectRow(selected);
    list_->SetTop(top);
}

void CommandList::ShowCommand(int row, const Command& command) {
    list_->SetItemText(row, 0, describe_(command));
}

void CommandList::Select(int row) {
    list_->SelectRow(row);
    if (row >= 0) list_->MakeVisible(row);
}

} // namespace ambrel
