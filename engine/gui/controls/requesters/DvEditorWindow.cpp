#include "engine/gui/controls/requesters/DvEditorWindow.h"

#include "assets/Pictures.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/StoredPlacement.h"
#include "engine/gui/controls/requesters/RequesterParts.h"

namespace ambrel {

namespace {

GuiPtr<DvEditorWindow> openWindow;

} // namespace

void DvEditorWindow::Open() {
    if (openWindow) throw dvException("DV editor is already open");
    const Rect place = LoadWindowPlacement("DVEd", Rect(60, 60, 620, 400));
    openWindow = NewObject<DvEditorWindow>(
        nullptr, {tag::X(place.x), tag::Y(place.y), tag::Width(place.width), tag::Height(place.height),
                  tag::Resizable(true), tag::Z(depth::Topmost), TitleStripDrag(true), tag::Id(5000),
                  tag::Text("Ambrel DV Editor")});
}

bool DvEditorWindow::Close() {
    if (!openWindow) return false;
    SaveWindowPlacement("DVEd", openWindow->GetPlacement());
    openWindow.reset();
    return true;
}

bool DvEditorWindow::Create(GObject* parent, const TagList& tags) {
    const FX look = ChooseRequesterLook(nullptr);
    if (!WindowObject::Create(parent, TagList{tag::Look(&look)}.Add(tags))) return false;
    if (auto* handle = dynamic_cast<ResizeObject*>(GetResizeObject())) handle->SetLargeResizeCorner(true);

    TagList close{tag::X(-7),
                  tag::Y(5),
                  tag::Width(20),
                  tag::Height(20),
                  tag::SourceKey(TransparentControlColour),
                  tag::UseSourceKey(true),
                  tag::Align(align::X(Edge::Far, Edge::Far), this),
                  tag::Z(depth::Topmost),
                  tag::Id(CloseButtonId)};
    if (guiSettings.controlBank)
        close.Add(tag::PictureOptionsForStates(guiSettings.controlBank, picture::ControlBank::Close));
    else
        close.Add(tag::Text("x"));
    close_ = NewObject<ButtonObject>(this, close);
    controls_.On(close_, {.released = Close});

    devices_ = NewObject<ComboObject>(this, {tag::X(10), tag::Y(35), tag::Width(260), tag::Height(22),
                                             ComboObject::MaxDropHeight(400), tag::Id(5010)});
    devices_->AddItem("(No Devices Found)");
    devices_->SelectIndex(0);
    display_ = NewObject<FrameObject>(this, {tag::X(10), tag::Y(65), tag::Width(-20), tag::Height(-110),
                                             tag::Align(align::Width | align::Height, this),
                                             FrameObject::FrameType(FRM_RECESSED)});
    reason_ = NewObject<TextObject>(
        display_.get(),
        {tag::X(12), tag::Y(10), tag::Dead(true), tag::Font(guiSettings.fontName, guiSettings.fontSize),
         tag::Text(CaptionStyle + WString("There is no DV device that can be controlled."))});
    return AddTransportButtons();
}

bool DvEditorWindow::AddTransportButtons() {
    using namespace picture;
    const struct {
        PictureCell picture;
        int id;
        const char* toolTip;
    } buttons[Buttons] = {
        {DVBank::Play, 5002, "Play"},        {DVBank::Stop, 5003, "Stop"},
        {DVBank::Pause, 5004, "Pause"},      {DVBank::GoToStart, 5008, "Goto Start"},
        {DVBank::Rewind, 5005, "Rewind"},    {DVBank::FastForward, 5007, "FastForward"},
        {DVBank::GoToEnd, 5009, "Goto End"}, {DVBank::Record, 5006, "Record"},
    };
    Bank* bank = LoadSkinBank(u"DVBank.png");
    constexpr double Width = 35, Gap = 3;
    for (int i = 0; i < Buttons; ++i) {
        TagList tags{tag::X(10 + i * (Width + Gap)),
                     tag::Y(-6),
                     tag::Width(Width),
                     tag::Height(33),
                     tag::Align(align::Y(Edge::Far, Edge::Far), this),
                     tag::Id(buttons[i].id)};
        if (bank) tags.Add(tag::PictureOptionsForStates(bank, buttons[i].picture));
        transport_[i] = NewObject<ButtonObject>(this, tags);
        if (!transport_[i]) return false;
        transport_[i]->SetToolTip(buttons[i].toolTip);
        transport_[i]->Disable();
    }
    return true;
}

void DvEditorWindow::OnMess(GObject*, int message, MessParam, MessParam, MessParam) {
    if (message == MSG_QUIT) Close();
}

/// Draws the window, and diagonal lines in the corner with which the user can resize it.
void DvEditorWindow::UpdateLook() {
    WindowObject::UpdateLook();
    Bitmap& bitmap = *GetBitmap();
    const BitmapLock lock(bitmap);
    const FX& look = *FindFX(STATE_NORMAL);
    const Colour dark = look.GetFrameColour4(), light = look.GetFrameColour2();
    const int left = static_cast<int>(GetWidth()) - 25, top = static_cast<int>(GetHeight()) - 23;
    const int right = static_cast<int>(GetWidth()) - 6, bottom = static_cast<int>(GetHeight()) - 4;
    for (int step = 0; step < 18; step += 6) {
        bitmap.DrawLine(left + step, bottom, right, top + step, dark);
        bitmap.DrawLine(left + 2 + step, bottom, right, top + 2 + step, light);
    }
    bitmap.DrawLine(right - 2, bottom, right, bottom - 2, dark);
    bitmap.DrawLine(right, bottom, right, bottom, light);
}

} // namespace ambrel
