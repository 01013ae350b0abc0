#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/ControlPoints.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/undo/UndoHistory.h"
#include "engine/actors/Actor.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/gui/controls/menus/MenuObject.h"

#include <algorithm>

namespace ambrel {

namespace {

namespace icons = picture::MenuItemBank;

enum : int {
    FirstZoom = 50000,
    More = 50007,
    Less,
    AddSegment,
    SplitSegment,
    DeleteSegment,
    HideInSegment,
    ShowInSegment,
    AddWait,
    HideAtEnd,
    HideBefore,
    FirstSnap
};

constexpr double Zooms[] = {1, 1.5, 2, 5, 10, 20, 50};
constexpr double GreatestZoom = 50;

using Snap = TimeLineObject::Snap;
constexpr Snap Snaps[] = {Snap::None, Snap::Tenths, Snap::Halves, Snap::Seconds};

const MenuSpec ZoomItems[] = {
    {FirstZoom, "100%", icons::Zoom},      {FirstZoom + 1, "150%", icons::Zoom},
    {FirstZoom + 2, "200%", icons::Zoom},  {FirstZoom + 3, "500%", icons::Zoom},
    {FirstZoom + 4, "1000%", icons::Zoom}, {FirstZoom + 5, "2000%", icons::Zoom},
    {FirstZoom + 6, "5000%", icons::Zoom}, {},
    {More, "More", icons::ZoomIn},         {Less, "Less", icons::ZoomOut},
};

const MenuSpec TimeItems[] = {
    {AddSegment, "Add New Segment", icons::AddSegment},
    {SplitSegment, "Split Segment", icons::AddSegment},
    {DeleteSegment, "Delete Segment", icons::DeleteSegment},
    {},
    {HideInSegment, "Hide Actor in this Segment", icons::Hide},
    {ShowInSegment, "Show Actor in this Segment", icons::Show},
    {},
    {AddWait, "Add a Wait before this Segment", icons::Wait},
    {},
    {HideAtEnd, "Hide this Actor at the End of the Path"},
    {HideBefore, "Hide this Actor Before the Path Starts"},
    {},
    {FirstSnap, "No Snap"},
    {FirstSnap + 1, "Snap to 0.1 seconds"},
    {FirstSnap + 2, "Snap to 0.5 seconds"},
    {FirstSnap + 3, "Snap to 1 second"},
};

void EnableItem(MenuObject& menu, int id, bool enabled) {
    enabled ? menu.EnableItem(id) : menu.DisableItem(id);
}

} // namespace

bool TimeLineBar::MakeMenus() {
    constexpr double fromRight = -29;
    menu_ = MakeMenu(this, TimeItems);
    zoomMenu_ = MakeMenu(this, ZoomItems);
    zoomButton_ = NewObject<MenuButtonObject>(
        this, TagList{tag::X(fromRight), tag::Y(8), tag::Width(19), tag::Height(19),
                      tag::ToolTip("Zoom the time scale"), tag::Align(align::X(Edge::Far, Edge::Near), this)}
                  .Add(tag::PictureOptionsForStates(ToolbarIcons(), picture::ToolbarIconsBank::TimeZoom)));
    if (!menu_ || !zoomMenu_ || !zoomButton_) return false;
    controls_.On(menu_, {.menuUsed = [this](int entry) { ExecuteMenuEntry(entry); }});
    controls_.On(zoomButton_, {.menuUsed = [this](int entry) { ChooseZoom(entry); }});
    zoomButton_->AttachMenu(zoomMenu_.get());
    zoomText_ = NewObject<TextObject>(
        this, {tag::X(0), tag::Y(29), tag::Text(CaptionStyle + WString("100%")), tag::Dead(true),
               tag::Font(guiSettings.fontName, guiSettings.smallFontSize),
               tag::Align(align::X(Edge::Centre, Edge::Centre), zoomButton_.get())});
    return true;
}

void TimeLineBar::ShowTimeLineMenu(const Row& row, int moment) {
    Actor* actor = ActorOf(row);
    const auto& line = row.line->points;
    if (!actor || moment < 1 || moment >= static_cast<int>(line.size())) return;
    menuActor_ = row.actor;
    menuMoment_ = moment;
    const ActorTimes times(*actor);
    const bool isWait = ActorTimes::IsWait(line[moment]);
    const auto segments = std::count_if(line.begin() + 1, line.end(), std::not_fn(ActorTimes::IsWait));
    EnableItem(*menu_, SplitSegment, !isWait);
    EnableItem(*menu_, DeleteSegment, isWait || segments > 1);
    const bool isShown = ActorTimes::IsShown(line[moment]);
    EnableItem(*menu_, HideInSegment, isShown);
    EnableItem(*menu_, ShowInSegment, !isShown);
    const auto tick = [this](int id, bool ticked) {
        menu_->SetTickItem(id, ticked, guiSettings.menuItemBank, icons::Tick.row, icons::Tick.column);
    };
    tick(HideAtEnd, !times.IsShownAtEnd());
    tick(HideBefore, times.IsHiddenUntilPathStarts());
    for (size_t i = 0; i < std::size(Snaps); ++i) tick(FirstSnap + static_cast<int>(i), Snaps[i] == snap_);
    menu_->ShowMenu(mouse.x, mouse.y);
}

void TimeLineBar::ChooseZoom(int command) {
    constexpr double more = 1.1f, less = 0.9f;
    if (command == More) {
        SetZoom(RoundCoordinate(zoom_ * more) > GreatestZoom ? GreatestZoom : zoom_ * more);
    } else if (command == Less) {
        SetZoom(RoundCoordinate(zoom_ * less) < 1 ? 1 : zoom_ * less);
    } else {
        SetZoom(Zooms[command - FirstZoom]);
    }
}

void TimeLineBar::ExecuteMenuEntry(int command) {
    if (command >= FirstSnap && command < FirstSnap + static_cast<int>(std::size(Snaps))) {
        snap_ = Snaps[command - FirstSnap];
        SetUpTimeLines();
        return;
    }
    const auto row = std::ranges::find(rows_, menuActor_, [](const auto& each) { return each->actor; });
    Actor* actor = row == rows_.end() ? nullptr : ActorOf(**row);
    // The author may have changed the scene while the menu was open. Read the time line again, because the
    // clicked segment may no longer exist.
    const ActorTimes::Line line = actor ? ActorTimes(*actor).Read() : ActorTimes::Line();
    if (menuMoment_ < 1 || menuMoment_ >= static_cast<int>(line.size())) return;
    const int point = ActorTimes::StartPointOfSegment(line, menuMoment_);

    const auto change = [&](auto action) { ChangeActorTimes(*actor, action); };
    switch (command) {
    case AddSegment: AddControlPointAfter(*actor, actor->GetLastPathPointIndex() - 1); break;
    case SplitSegment: AddControlPointAfter(*actor, point); break;
    case DeleteSegment: {
        const int points = actor->FirstPath()->PointCount();
        change([&](ActorTimes& times) {
            if (!ActorTimes::IsWait(line[menuMoment_])) {
                times.RemoveSegment(point);
                return;
            }
            int index = 0;
            while (ActorTimes::IsWait(line[menuMoment_ - 1 - index])) ++index;
            times.RemoveWait(point, index);
        });
        if (actor->FirstPath()->PointCount() < points)
            RenumberPointScripts(editor_, *actor, ActorTimes::OldIndexIfRemoved(point));
        break;
    }
    case HideInSegment:
    case ShowInSegment:
        change([&](ActorTimes& times) { times.SetShownInSegment(menuMoment_, command == ShowInSegment); });
        break;
    case AddWait: change([&](ActorTimes& times) { times.AddWait(point, 1); }); break;
    case HideAtEnd: change([](ActorTimes& times) { times.SetShownAtEnd(!times.IsShownAtEnd()); }); break;
    case HideBefore:
        change([](ActorTimes& times) { times.HideActorBeforePathStarts(!times.IsHiddenUntilPathStarts()); });
        break;
    default: break;
    }
}

void TimeLineBar::AddControlPointAfter(Actor& actor, int behind) {
    Selection& selection = *editor_.selection;
    selection.EditActor(&actor);
    selection.EditActorPathClicked(behind, selection.currentIndex);
    editor_.points->AddControlPoint(true, true);
}

void TimeLineBar::ApplyDraggedTimes(const Row& row) {
    Actor* actor = ActorOf(row);
    if (!actor) return;
    const ActorTimes::Line wanted = row.line->points, present = ActorTimes(*actor).Read();
    // If no time has changed, the author has only clicked without dragging.
    if (std::ranges::equal(wanted, present, {}, &TimeLinePoint::length, &TimeLinePoint::length)) return;
    ChangeActorTimes(*actor, [&wanted](ActorTimes& times) { times.SetSegmentDurations(wanted); });
}

void TimeLineBar::ChangeActorTimes(Actor& actor, const std::function<void(ActorTimes&)>& change) {
    editor_.undo->AddUndoItem(std::make_unique<TimesUndoItem>(editor_, actor));
    {
        const PathChange whole(editor_, actor);
        ActorTimes times(actor);
        change(times);
        Selection& selection = *editor_.selection;
        const int record = selection.IndexOf(&actor);
        selection.SetEditPathEvent(selection.editActors[record].controlPoint, record);
    }
    editor_.bars->UpdateVisibleBars();
}

} // namespace ambrel
