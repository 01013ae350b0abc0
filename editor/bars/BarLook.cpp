#include "editor/bars/BarLook.h"

#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"

namespace ambrel {

FX ToolBarStyle(const PictureCell& texture) {
    FX look(style::ToolBar);
    look.SetBank(guiSettings.toolBarBank, texture.row, texture.column);
    look.SetFrameColour2(Colour(0, 13, 38));
    look.SetFrameColour4(Colour(0, 107, 161));
    AddWindowShadow(look);
    return look;
}

TagList ToolBarOptions(const FX& look, double height, GObject* above) {
    TagList tags{tag::X(0),           tag::Y(0),
                 tag::Width(0),       tag::Height(height),
                 tag::Z(depth::Bars), tag::Align(align::Width, vscreen.GetScreen()),
                 tag::Shadow(true),   tag::Look(&look),
                 tag::Boxed(true),    tag::Resizable(false),
                 tag::DragBar(false)};
    if (above) tags.Add(tag::Align(align::Y(Edge::Far, Edge::Near), above));
    return tags;
}

} // namespace ambrel
