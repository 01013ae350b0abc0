#include "engine/gui/base/GObject.h"

#include "engine/gui/base/input/MouseTracking.h"
#include "engine/host/log/Log.h"

#include <iterator>

namespace ambrel {

const char* ObjectTypeName(ObjectType type) {
    static constexpr const char* Names[] = {
        "DEFAULT",    "BOX",          "CIRCLE",     "FRAME",     "ARROW",      "IMAGE",       "LINE",
        "TEXT",       "TEXTEDIT",     "MEDIA",      "CANVAS",    "THREEDEE",   "FLOOD",       "PIXEL",
        "OLE",        "DOPPLEGANGER", "TEMPLATE",   "CTEMPLATE", "RENDERMAP",  "SCREEN",      "WINDOW",
        "BUTTON",     "CHECKBOX",     "RADIO",      "SLIDER",    "SCROLLBAR",  "LISTVIEW",    "TREELIST",
        "TOOLBAR",    "DRAGBAR",      "RESIZEBAR",  "TABBAR",    "MENU",       "PROGRESSBAR", "COLOUR",
        "GRADIENT",   "CURSOR",       "COMBOBOX",   "LABEL",     "ICON",       "PATHVIEW",    "VIEW",
        "SPINOBJECT", "TIMELINE",     "CROP",       "SHADOW",    "TOOLTIP",    "MWINDOW",     "ONSCREENKB",
        "STICKYBAR1", "STICKYBAR2",   "STICKYBAR3", "BROWSER",   "PROPERTIES",
    };
    static_assert(std::size(Names) == static_cast<size_t>(ObjectType::Count));
    const auto index = static_cast<size_t>(type);
    return index < std::size(Names) ? Names[index] : "Unknown Object";
}

void GObject::ReportChildren(bool recurse) const {
    static int nesting = 0;
    if (!nesting) {
        LogPrintfLn("\n  Children Report for %hs (%X) \"%s\"\n", ObjectTypeName(type_), this, text_);
        if (const GObject* over = GOver.Get()) {
            LogPrintfLn("\n   gOver is %hs (%X) \"%s\"\n", ObjectTypeName(over->type_), over, over->text_);
        } else {
            LogPrintfLn("No gOver");
        }
    }
    nesting += 2;
    for (const GObject* child : children_) {
        const Rect& place = child->placement_;
        if (child->IsVisible()) {
            WString marks;
            if (child->TestFlags(FLAG_DEAD)) marks << "DEAD ";
            if (child->TestFlags(FLAG_DISABLED)) marks << "DISABLED ";
            if (child->TestFlags(FLAG_PURGED)) marks << "PURGED ";
            LogPrintfLn("\t\"%hs\" (%X) (%d,%d - %dx%d) z %0.02f %hs Parent: %x RenderParent: %I64X Flags: "
                        "(%x) \"%s\"",
                        ObjectTypeName(child->type_), child, static_cast<int>(place.x),
                        static_cast<int>(place.y), static_cast<int>(place.width),
                        static_cast<int>(place.height), place.z, "Visible", child->parent_.Get(),
                        child->surfaceOwner_.Get(), static_cast<uint32_t>(child->flags_), marks);
        }
        if (recurse) child->ReportChildren(true);
    }
    nesting -= 2;
}

} // namespace ambrel
