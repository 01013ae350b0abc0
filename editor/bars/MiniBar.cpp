#include "editor/bars/MiniBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Desk.h"
#include "engine/actors/ButtonActor.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"

#include <cmath>

namespace ambrel {

namespace {

constexpr double ButtonSize = 17;

enum Command {
    CentreAcross = 1,
    CentreDown = 2,
    CentreBoth = 3,
    Forward = 8,
    Back = 9,
    ToFront = 10,
    ToBack = 11,
    Halve = 12,
    HalveWidth = 13,
    HalveHeight = 14,
    Double = 15,
    DoubleWidth = 16,
    DoubleHeight = 17,
    OriginalSize = 18,
    FullScreen = 19,
};

constexpr MenuSpec AlignEntries[] = {
    {CentreAcross, "Center Horiz"},
    {CentreDown, "Center Vert"},
    {CentreBoth, "Center Both"},
    {},
    {ToFront, "Move To Front"},
    {Forward, "Move Forward"},
    {Back, "Move Back"},
    {ToBack, "Move To Back"},
};
constexpr MenuSpec SizeEntries[] = {
    {Halve, "Halve"},           {HalveWidth, "Halve Width"},     {HalveHeight, "Halve Height"},   {},
    {Double, "Double"},         {DoubleWidth, "Double Width"},   {DoubleHeight, "Double Height"}, {},
    {FullScreen, "FullScreen"}, {OriginalSize, "Original Size"},
};

/// Returns the size of the actor's picture or film in pixels. For actors without a picture, returns the size
/// at which they are displayed.
Vector3 SizeOfContent(const Actor& actor, const GObject& object) {
    const auto sizeOf = [](const auto& shown) {
        return Vector3{double(shown.GetWidth()), double(shown.GetHeight()), 0};
    };
    if (const auto* text = dynamic_cast<const TextActor*>(&actor); text && text->GetTextObject())
        return sizeOf(*text->GetTextObject());
    Rect part;
    if (const auto* media = dynamic_cast<const MediaObject*>(&object); media && media->GetShownPicture(part))
        return {std::max(std::round(part.width), 1.0), std::max(std::round(part.height), 1.0), 0};
    platform::Size size;
    if (const auto* image = dynamic_cast<const ImageObject*>(&object)) size = image->GetPictureSizeInFile();
    if (const auto* button = dynamic_cast<const ButtonActor*>(&actor)) size = button->GetPictureSize();
    return size.width > 0 ? Vector3{double(size.width), double(size.height), 0} : sizeOf(object);
}

} // namespace

GuiPtr<ButtonObject> MiniBar::MakeButton(double x, const PictureCell& picture, ButtonObject::Kind kind,
                                         const char* toolTip, std::function<void()> released) {
    auto made = NewObject<ButtonObject>(
        this, TagList{tag::X(x), tag::Y(1), tag::Width(ButtonSize), tag::Height(ButtonSize),
                      tag::ToolTip(toolTip), ButtonObject::KindOf(kind)}
                  .Add(tag::PictureOptionsForStates(LoadSkinBank("MinibarBank.png"), picture)));
    controls_.On(made, {.released = std::move(released)});
    return made;
}

GuiPtr<CheckBoxObject> MiniBar::MakeLockCheckBox(double x, const PictureCell& open, const PictureCell& locked,
                                                 const char* toolTip, bool Actor::*locks) {
    Bank* bank = LoadSkinBank("MinibarBank.png");
    auto made = NewObject<CheckBoxObject>(this, TagList{tag::X(x), tag::Y(1), tag::Width(ButtonSize),
                                                        tag::Height(ButtonSize), tag::ToolTip(toolTip)}
                                                    .Add(tag::PictureOptionsForStates(bank, open))
                                                    .Add(CheckBoxObject::TickImages(bank, locked)));
    controls_.On(made, {.released = [this, locks, box = made.get()] {
                     SetActorLock(locks, box->GetCheckState() != 0);
                 }});
    return made;
}

bool MiniBar::Init() {
    namespace icons = picture::MinibarBank;
    const auto showLook = [this] { editor_.selection->EditActorUpdateLook(editor_.selection->currentIndex); };
    align_ = MakeButton(1, icons::Align, ButtonObject::Plain, "Align Object",
                        [this] { alignMenu_->ShowMenu(mouse.x, mouse.y); });
    size_ = MakeButton(18, icons::Resize, ButtonObject::Plain, "Size Object", [this] { OpenSizeMenu(); });
    keepFront_ =
        MakeButton(35, icons::KeepFront, ButtonObject::Toggle, "Lock Actor at Front for Editing", showLook);
    plainLook_ =
        MakeButton(52, icons::PlainLook, ButtonObject::Toggle, "Clear Embellishments for Editing", showLook);
    moveLock_ = MakeLockCheckBox(69, icons::Move, icons::MoveLocked,
                                 "Stops the actor from being able to be moved", &Actor::positionLocked);
    sizeLock_ = MakeLockCheckBox(86, icons::Size, icons::SizeLocked,
                                 "Stops the actor from being able to be sized", &Actor::sizeLocked);
    const TagList narrow{tag::Width(120), tag::Hidden(true)};
    alignMenu_ = MakeMenu(this, AlignEntries, narrow);
    sizeMenu_ = MakeMenu(this, SizeEntries, narrow);
    for (const auto* menu : {&alignMenu_, &sizeMenu_})
        controls_.On(*menu, {.menuUsed = [this](int entry) { ExecuteMenuEntry(entry); }});
    position_ = NewObject<TextObject>(
        this, {tag::X(107), tag::Y(3), tag::Text(WString(CaptionStyle) + u"(0,0)"),
               tag::Font(guiSettings.fontName, guiSettings.smallFontSize), tag::Dead(true)});
    return position_ != nullptr;
}

void MiniBar::ShowValues() {
    const Selection& selection = *editor_.selection;
    const EditActorInfo& record = editor_.selection->Current();
    const ResizeObject* frame = selection.DragFrame(selection.currentIndex);
    const StepPath* path = record.GetStepPath();
    const int point = record.GetEditPointIndex();
    if (!frame || !path || point < 0) return;

    // Rounds halves to even numbers, like the fields of the page Size.
    const auto whole = [](double value) { return WString(static_cast<int>(std::lrint(value))); };
    const Vector3 at = path->GetPosition(point), size = path->GetSize(point);
    WString text = CaptionStyle;
    text << u"(" << whole(at.x) << u"," << whole(at.y) << u"," << whole(at.z) << u")";
    if (path->Has(PathTriple::Size)) text << u"(" << whole(size.x) << u"," << whole(size.y) << u")";
    position_->SetText(text << u" " << WString(editor_.pathView->GetSelectedPoint()));
    constexpr double margin = 4;
    const double textEnd = position_->GetX() + position_->GetWidth();
    Resize({COORD_UNSET, COORD_UNSET, std::max(UsualWidth, textEnd + margin), COORD_UNSET});
    SetPosition(frame->GetX(), YPositionBesideFrame(*frame));
    moveLock_->SetCheckState(record.actor->positionLocked);
    sizeLock_->SetCheckState(record.actor->sizeLocked);
}

/// Returns the y position of the bar, above or below the selection frame. While the user drags the bar, it
/// stays on the same side of the frame.
double MiniBar::YPositionBesideFrame(const ResizeObject& frame) {
    const double above = frame.GetY() - GetHeight(), below = frame.GetY() + frame.GetHeight();
    // Returns whether the bar would cover the selection frame at the position `y`, and how many other actors
    // it would cover. The better position has the smaller result.
    const auto covered = [&](double y) {
        const Rect place = MoveOutOfBars({frame.GetX(), y, GetWidth(), GetHeight()});
        return std::pair(place.Overlaps(frame.GetPlacement()), CountActorsAt(place));
    };
    if (!drag_.IsActive()) isBelow_ = covered(below) < covered(above);
    return isBelow_ ? below : above;
}

/// Moves `place` into the part of the view that the other bars do not cover, and returns the result.
Rect MiniBar::MoveOutOfBars(Rect place) const {
    const Rect open = editor_.view->GetUncoveredArea();
    const double top = editor_.desk->SnapToVisibleObjects(place.x, place.width, place.y, place.height);
    place.x = std::max(std::min(place.x, open.width - place.width), 0.0);
    place.y = std::max(std::min(place.y, open.y + open.height - place.height), top);
    return place;
}

/// Returns how many other actors the bar would cover at `place`. `place` is in pixels of the view.
int MiniBar::CountActorsAt(const Rect& place) const {
    return static_cast<int>(std::ranges::count_if(editor_.currentChapter->Actors(), [&](const Actor* actor) {
        const GObject* object = actor->FirstObject();
        if (!object || !object->IsVisible() || actor == editor_.selection->CurrentActor() ||
            actor->TypeCode() == ActorTypeCode::LastScene)
            return false;
        Rect area(object->GetX(), object->GetY(), object->GetWidth(), object->GetHeight());
        editor_.view->MapRect(area, Mapping::Position);
        return area.Overlaps(place);
    }));
}

void MiniBar::Show() {
    if (!isDismissed_) PropertyBar::Show();
}

void MiniBar::HideUntilSelection() {
    isDismissed_ = true;
    Hide();
    editor_.view->Invalidate();
}

void MiniBar::Resize(const Rect& placement) {
    Rect place = placement;
    const Rect& present = GetPlacement();
    for (const auto part : {&Rect::x, &Rect::y, &Rect::width, &Rect::height}) {
        if (IsUnset(place.*part)) place.*part = present.*part;
    }
    PropertyBar::Resize(editor_.view ? MoveOutOfBars(place) : place);
}

void MiniBar::Draw() {
    Bitmap* target = GetTargetBitmap();
    if (!target) return;
    // Also draw parts of the bar that are outside of the canvas.
    target->PushClip({0, 0, double(target->GetWidth()), double(target->GetHeight())});
    PropertyBar::Draw();
    target->PopClip();
}

void MiniBar::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    PropertyBar::OnMess(sender, message, p1, p2, p3);
    switch (message) {
    case MSG_MBUTTON1DOWN: BeginDrag(); break;
    case MSG_MOUSEMOVE:
        if (drag_.IsActive()) Drag();
        break;
    default: break;
    }
}

void MiniBar::SetActorLock(bool Actor::*lock, bool on) {
    Actor* actor = editor_.selection->CurrentActor();
    if (!actor) return;
    editor_.undo->StorePathBeforeChange();
    actor->*lock = on;
    editor_.SetSceneModified();
    editor_.selection->SetSelectBox();
}

// --- The menus ---

void MiniBar::OpenSizeMenu() {
    const Actor* actor = editor_.selection->CurrentActor();
    for (const MenuSpec& entry : SizeEntries) {
        if (!entry.id) continue;
        actor && actor->sizeLocked ? sizeMenu_->DisableItem(entry.id) : sizeMenu_->EnableItem(entry.id);
    }
    sizeMenu_->ShowMenu(mouse.x, mouse.y);
}

void MiniBar::ExecuteMenuEntry(int command) {
    const GObject* object = editor_.selection->Current().Object();
    if (!object) return;
    const double width = object->GetWidth(), height = object->GetHeight();
    switch (command) {
    case CentreAcross: Centre(true, false); break;
    case CentreDown: Centre(false, true); break;
    case CentreBoth: Centre(true, true); break;
    case Forward: editor_.values->EditActorMoveZ(1, true); break;
    case Back: editor_.values->EditActorMoveZ(-1, true); break;
    case ToFront: editor_.values->EditActorMoveZToFront(); break;
    case ToBack: editor_.values->EditActorMoveZToBack(); break;
    case Halve: ResizeAroundCentre({width / 2, height / 2, 0}); break;
    case HalveWidth: ResizeAroundCentre({width / 2, height, 0}); break;
    case HalveHeight: ResizeAroundCentre({width, height / 2, 0}); break;
    case Double: ScaleActor(2, 2); break;
    case DoubleWidth: ScaleActor(2, 1); break;
    case DoubleHeight: ScaleActor(1, 2); break;
    case OriginalSize: ResizeAroundCentre(SizeOfContent(*editor_.selection->CurrentActor(), *object)); break;
    case FullScreen:
        ResizeAroundCentre({editor_.presentation->CanvasWidth(), editor_.presentation->CanvasHeight(), 0});
        break;
    default: break;
    }
}

void MiniBar::ScaleActor(double across, double down) {
    constexpr double longest = 5000; // maximum size in pixels, as in the fields for width and height
    const GObject& object = *editor_.selection->Current().Object();
    const Vector3 size{object.GetWidth() * across, object.GetHeight() * down, 0};
    if ((across == 1 || size.x <= longest) && (down == 1 || size.y <= longest)) ResizeAroundCentre(size);
}

void MiniBar::Centre(bool across, bool down) {
    const Rect place = editor_.values->ActorRect(editor_.selection->currentIndex);
    const Vision& presentation = *editor_.presentation;
    MoveAndResize({across ? (presentation.CanvasWidth() - place.width) / 2 : COORD_UNSET,
                   down ? (presentation.CanvasHeight() - place.height) / 2 : COORD_UNSET, COORD_UNSET,
                   COORD_UNSET});
}

/// Resizes the actor. Its middle stays in place.
void MiniBar::ResizeAroundCentre(const Vector3& size) {
    const Rect& place = editor_.selection->Current().Object()->GetPlacement();
    const double width = std::max(std::floor(size.x), 1.0), height = std::max(std::floor(size.y), 1.0);
    MoveAndResize({std::floor(place.x + std::floor(place.width / 2)) - std::floor(width / 2),
                   std::floor(place.y + std::floor(place.height / 2)) - std::floor(height / 2), width,
                   height});
}

void MiniBar::MoveAndResize(const Rect& place) {
    const int record = editor_.selection->currentIndex;
    if (!editor_.values->MayMoveTo(record, place)) return;
    editor_.undo->StorePathBeforeChange();
    editor_.values->SetActorRect(record, place);
}

// --- Moving actors ---

void MiniBar::BeginDrag() {
    const ResizeObject* frame = editor_.selection->DragFrame(editor_.selection->currentIndex);
    if (drag_.IsActive() || !frame) return;
    frame_ = {frame->GetX(), frame->GetY(), 0};
    start_ = FramePositionOnCanvas();
    lastMouse_ = {mouse.x, mouse.y, 0};
    drag_.Begin(*this);
    SendMess(this, MSG_PRECHANGE);
}

void MiniBar::EndDrag() {
    GetOrCreateTimer().Stop();
    SendMess(this, MSG_POSTCHANGE);
}

/// Returns the part of the view in which actors can be moved with the mouse.
Rect MiniBar::AreaBelowBars() const {
    const double top = editor_.desk->SnapToVisibleObjects(GetX(), GetWidth(), GetY(), GetHeight());
    return {0, top, editor_.view->GetWidth(), editor_.view->GetHeight() - top};
}

Vector3 MiniBar::FramePositionOnCanvas() const {
    Vector3 place = frame_;
    GetParent()->UnmapPoint(place.x, place.y, Mapping::Position);
    return place;
}

void MiniBar::MoveActors() {
    const Vector3 way = FramePositionOnCanvas() - start_;
    SendMess(this, MSG_DRAG, PointerToMessageParam(&way));
}

void MiniBar::Drag() {
    frame_ += {mouse.x - lastMouse_.x, mouse.y - lastMouse_.y, 0};
    MoveActors();
    if (editor_.prefs.scrollOnBounds)
        ScrollAtEdges();
    else
        KeepMouseInView();
    lastMouse_ = {mouse.x, mouse.y, 0};
}

/// Moves the mouse pointer away from the edges of the screen. At an edge, the pointer could not move any
/// further, so the user could not continue dragging.
void MiniBar::KeepMouseInView() {
    constexpr double margin = 20;
    const auto held = [](double now, double last, double near, double far) {
        return std::clamp(now, std::min(last, near + margin), std::max(last, far - margin));
    };
    const Rect room = AreaBelowBars();
    const double x = held(mouse.x, lastMouse_.x, room.x, room.Right());
    const double y = held(mouse.y, lastMouse_.y, room.y, room.Bottom());
    if (x == mouse.x && y == mouse.y) return;
    SetMousePosition(static_cast<int>(x), static_cast<int>(y));
    vscreen.GetScreen()->Window()->SetPointerPosition({static_cast<int>(x), static_cast<int>(y)});
}

void MiniBar::ScrollAtEdges() {
    constexpr int beforeScrolling = 400;
    const auto side = [](double value, double near, double far) {
        return value <= near ? -1.0 : value >= far ? 1.0 : 0.0;
    };
    const Rect room = AreaBelowBars();
    scroll_ = {side(mouse.x, room.x, room.Right()), side(mouse.y, room.y, room.Bottom()), 0};
    if (scroll_ == Vector3())
        GetOrCreateTimer().Stop();
    else if (!GetOrCreateTimer().IsRunning())
        GetOrCreateTimer().Start(beforeScrolling);
}

void MiniBar::TimerProc() {
    constexpr int betweenSteps = 75;
    GetOrCreateTimer().SetRate(betweenSteps);
    Vector3 offset = GetParent()->GetOffset();
    offset.x += scroll_.x * editor_.prefs.scrollSpeed;
    offset.y += scroll_.y * editor_.prefs.scrollSpeed;
    GetParent()->SetOffset(offset);
    MoveActors();
}

} // namespace ambrel
