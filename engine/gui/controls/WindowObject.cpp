#include "engine/gui/controls/WindowObject.h"

#include "assets/Pictures.h"
#include "engine/display/text/TextLayout.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/DragBarObject.h"
#include "engine/gui/controls/FieldOrder.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/host/log/Log.h"

namespace ambrel {

WindowObject::WindowObject() {
    SetPlacementLimits(Rect(COORD_UNSET, COORD_UNSET, 100, 30), Rect());
    SetFlags(FLAG_DRAGBAR | FLAG_RESIZABLE | FLAG_TAKESKEYS | FLAG_KEEPINSIDEX | FLAG_KEEPINSIDEY);
}

bool WindowObject::Create(GObject* parent, const TagList& tags) {
    SetFX(STATE_HIGHLIGHTED, FX(style::Window + STATE_HIGHLIGHTED));
    SetTextPlacement(TEXT_TOP);
    Prepare(parent, tags, style::Window, ObjectType::Window);
    return FinishCreation();
}

bool WindowObject::FinishCreation() {
    if (!IsAlwaysRedrawn() && !MakeControlSurface(*this)) return false;
    SetWindowFramePictures();
    if (!WindowBaseObject::FinishCreation()) return false;
    if (GetType() != ObjectType::Window) return true;

    constexpr int titleHeight = 28;
    FX& look = *FindFX(STATE_NORMAL);
    int width = 0;
    int height = 0;
    MeasureFormattedText("Test", width, height, look.GetFontName(), look.GetFontSize());
    look.SetTextOffset(look.GetTextOffsetX(), (titleHeight - height) / 2 + 2);
    if (hasCloseButton_) AddCloseButton();
    if (TestFlags(FLAG_DRAGBAR)) AddDragBar();
    look.SetFXFlag(LOOK_SHADOW);
    look.SetShadowOffset(3, 3, COORD_UNSET);
    look.SetShadowAlpha(0x80);
    return true;
}

void WindowObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    switch (item.id) {
    case tag::Boxed.id: hasCloseButton_ = false; break;
    case NoCloseButton.id: hasCloseButton_ = !NoCloseButton.Of(item); break;
    case CloseButton.id: hasCloseButton_ = CloseButton.Of(item); break;
    case FrontOnPress.id: frontOnPress_ = FrontOnPress.Of(item); break;
    case TitleStripDrag.id: titleStripDrag_ = TitleStripDrag.Of(item); break;
    default: break;
    }
}

void WindowObject::SetWindowFramePictures() {
    struct Frame {
        uint64_t flag;
        ObjectType images;
        uint32_t normal;
        uint32_t highlighted;
    };
    constexpr uint32_t modal = FRM_FANCY4 | FRM_FILLED | FRM_OUTLINED;
    constexpr Frame frames[] = {
        {FLAG_PLAIN, ObjectType::MWindow, modal, modal},
        {FLAG_FRAMED, ObjectType::MWindow, FRM_FILLED, FRM_FILLED | FRM_OUTLINED},
        {FLAG_BOXED, ObjectType::MWindow, FRM_FILLED, FRM_FILLED},
        {FLAG_COMPACT, ObjectType::Window, FRM_FANCY1 | FRM_FILLED, FRM_FANCY1 | FRM_FILLED},
    };
    ObjectType images = ObjectType::Window;
    for (const Frame& frame : frames) {
        if (!TestFlags(frame.flag)) continue;
        images = frame.images;
        FindFX(STATE_NORMAL)->SetFrameType(frame.normal);
        FindFX(STATE_HIGHLIGHTED)->SetFrameType(frame.highlighted);
        break;
    }
    SetStateImages(STATE_NORMAL, FindTypeImages(STATE_NORMAL, static_cast<int>(images)));
}

void WindowObject::AddCloseButton() {
    TagList tags{tag::X(-6),
                 tag::Y(TestFlags(FLAG_COMPACT) ? 4 : 6),
                 tag::Width(20),
                 tag::Height(20),
                 tag::Topmost(true),
                 tag::Id(CloseButtonId),
                 tag::SourceKey(TransparentControlColour),
                 tag::UseSourceKey(true),
                 tag::Font(guiSettings.fontName, guiSettings.fontSize),
                 tag::Align(align::X(Edge::Far, Edge::Far) | align::Y(Edge::Near, Edge::Near), this)};
    if (Bank* bank = guiSettings.controlBank)
        tags.Add(tag::PictureOptionsForStates(bank, picture::ControlBank::Close));
    else
        tags.Add(tag::Text("x"));
    closeButton_ = NewObject<ButtonObject>(this, tags);
    if (!closeButton_) LogError("could not create windows close button");
}

void WindowObject::AddDragBar() {
    constexpr double titleStrip = 26;
    const uint64_t edges = titleStripDrag_ ? align::Width : align::Width | align::Height;
    dragBar_ = NewObject<DragBarObject>(this, {tag::X(0), tag::Y(0), tag::Width(0),
                                               tag::Height(titleStripDrag_ ? titleStrip : 0),
                                               tag::Z(depth::BehindGadgets), tag::Align(edges, this),
                                               DragBarObject::KeepOnScreenX(TestFlags(FLAG_KEEPINSIDEX)),
                                               DragBarObject::KeepOnScreenY(TestFlags(FLAG_KEEPINSIDEY))});
}

void WindowObject::OnMess(GObject* sender, int message, MessParam p1, MessParam, MessParam) {
    if (message == MSG_TABFORWARD) MoveCaretToNextField(*this, sender, p1 != 0);
    if (message == MSG_PRESSED && frontOnPress_) MoveWindowToFront();
}

void WindowObject::MoveWindowToFront() {
    GObject* parent = GetParent();
    // True for windows that belong to tool bars. They are always in front of the tool bars. All other windows
    // are always behind the tool bars.
    const auto isOfBar = [](const GObject& window) { return window.GetZ() > depth::Bars; };
    if (!parent || GetZ() >= depth::CrossFade) return;
    std::vector<GObject*> windows;
    for (GObject* child : parent->GetChildren()) {
        if (child->GetType() != ObjectType::Window || child->GetZ() >= depth::CrossFade ||
            isOfBar(*child) != isOfBar(*this))
            continue;
        if (child == this || !windows.empty()) windows.push_back(child);
    }
    // Do nothing if no other window is in front of this one.
    if (windows.size() < 2) return;
    // Exchange the depths of the windows: this window gets the depth of the foremost one. Each window that
    // was in front of it gets the depth of the next window behind.
    const double top = windows.back()->GetZ();
    for (size_t i = windows.size() - 1; i > 0; --i) {
        windows[i]->SetPosition(COORD_UNSET, COORD_UNSET, windows[i - 1]->GetZ());
    }
    SetPosition(COORD_UNSET, COORD_UNSET, top);
}

} // namespace ambrel
