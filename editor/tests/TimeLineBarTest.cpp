#include "editor/bars/TimeLineBar.h"

#include "editor/bars/PropertyBars.h"
#include "editor/bars/SceneScrub.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/paths/ControlPoints.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Desk.h"
#include "editor/shell/Playing.h"
#include "editor/tests/PathFixture.h"
#include "engine/actors/Placeholder.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/gui/controls/menus/MenuObject.h"

#include <random>

namespace ambrel {
namespace {

using testing::DoubleNear;
using testing::ElementsAre;

/// Each of the three segments of the path takes 2 seconds.
class TimeLineBarTest : public PathFixture {
protected:
    TimeLineBarTest() : bar(*editor().bars->timeLine), actor(*editor().selection->CurrentActor()) {
        for (int segment = 1; segment <= 3; ++segment) path->LockSegment(segment);
        for (int segment = 1; segment <= 3; ++segment) path->SetSegmentTime(segment, 2);
        editor().bars->OpenPage(Page::TimeLine);
        Pass();
    }

    template <class Kind>
    std::vector<Kind*> All() const {
        std::vector<Kind*> found;
        for (GObject* child : bar.GetChildren()) {
            auto* kind = dynamic_cast<Kind*>(child);
            if (kind && kind->IsVisible()) found.push_back(kind);
        }
        return found;
    }
    TimeLineObject& Line() const { return *All<TimeLineObject>().front(); }
    std::vector<double> Lengths() const {
        std::vector<double> lengths;
        for (const TimeLinePoint& moment : Line().points) lengths.push_back(moment.length);
        return lengths;
    }
    std::vector<int> Kinds() const {
        std::vector<int> kinds;
        for (const TimeLinePoint& moment : Line().points) kinds.push_back(moment.kind);
        return kinds;
    }
    /// Returns the position of a time on a slider or row, in pixels of the window.
    platform::Point AtTime(const GObject& ruler, double seconds) const {
        const double usable = ruler.GetWidth() - 2 * TimeRuler::Margin;
        const double x = ruler.ScreenX() + TimeRuler::Margin + seconds / Length() * usable;
        return {RoundCoordinate(x), static_cast<int>(ruler.ScreenY() + ruler.GetHeight() / 2)};
    }
    double Length() const { return Line().maximum; }
    void Choose(int moment, const char* item) {
        double middle = Line().points[moment].length / 2;
        for (int before = 0; before < moment; ++before) middle += Line().points[before].length;
        Click(AtTime(Line(), middle), PointerButton::Right);
        MenuObject* menu = MenuObject::OpenMenu();
        ASSERT_TRUE(menu);
        for (const auto& entry : menu->GetItems()) {
            if (!entry->button || StripFormatCodes(entry->button->GetText()) != item) continue;
            ASSERT_FALSE(entry->button->TestFlags(FLAG_DISABLED)) << item;
            const int id = entry->id;
            menu->HideMenu();
            SendGUIMessage(&bar, menu, MSG_SELECTED, id, id);
            Pass();
            return;
        }
        FAIL() << item;
    }

    /// Plays the scene and compares the actor with the time line at the beginning, middle and end of each
    /// segment.
    void ExpectPlayedAsShown() {
        bar.ShowValues();
        Pass();
        const std::vector<TimeLinePoint> line = Line().points;
        const Program* start = actor.Programs().FindProgram(event::Birth);
        const bool hidesAtOnce = start && !start->IsEmpty() && start->GetCommandPtr(0)->Is(command::Hide);
        const GObject& object = *actor.FirstObject();
        SceneScrub play(editor());
        double begin = 0, moved = 0;
        for (size_t i = 0; i < line.size(); ++i) {
            const double length = line[i].length;
            const bool moves = i > 0 && !ActorTimes::IsWait(line[i]);
            const bool isShown = i > 0 ? ActorTimes::IsShown(line[i]) : !hidesAtOnce;
            // Duration of two frames.
            constexpr double edge = 0.04;
            const double near =
                moves ? 3 + 0.015 * path->GetDistance(1, path->GetLastPointIndex() - 1) / length : 3;
            for (const double time : {edge, length / 2, length - edge}) {
                if (length < 3 * edge) continue;
                play.ShowTime(begin + time);
                double place[2];
                path->GetValuesAt(moved + (moves ? time : 0), place);
                EXPECT_NEAR(object.GetX() + object.GetWidth() / 2, place[0], near) << i << " at " << time;
                EXPECT_NEAR(object.GetY() + object.GetHeight() / 2, place[1], near) << i << " at " << time;
                // A visible actor may fade out later in the segment, so it is only checked at the beginning.
                if (time == edge || !isShown) {
                    EXPECT_EQ(object.IsVisible(), isShown) << i << " at " << time;
                }
            }
            begin += length;
            if (moves) moved += length;
        }
    }
    Command& AddOwn(Program& program, CommandCode code, double seconds = 0) {
        Command& command = *program.GetCommandPtr(program.AddCommand(code));
        command.Set(CommandField::ActorName, actor.Name());
        if (code == command::Wait) command.Set(CommandField::Amount, seconds);
        if (code == command::Effect) command.Set(CommandField::Time, seconds);
        return command;
    }

    TimeLineBar& bar;
    Actor& actor;
};

TEST_F(TimeLineBarTest, ShowsTheSelectedActors) {
    EXPECT_THAT(Lengths(), ElementsAre(0, 2, 2, 2));
    EXPECT_EQ(bar.GetHeight(), 127);
    AddButton({300, 300, 40, 20});
    editor().selection->SelectAllActors();
    Pass();
    EXPECT_EQ(All<TimeLineObject>().size(), 2u);
    EXPECT_EQ(bar.GetHeight(), 149);
    Photograph("timeline");
}

TEST_F(TimeLineBarTest, ALongNameEndsInDots) {
    editor().actors->Rename(actor, "The lights of the entrance hall and its stairs");
    bar.ShowValues();
    const auto labels = All<TextObject>();
    const auto name = std::ranges::find_if(labels, [](const TextObject* label) {
        return StripFormatCodes(label->GetText()).StartsWith(u"The lights");
    });
    ASSERT_NE(name, labels.end());
    EXPECT_TRUE((*name)->GetText().EndsWith(u"..."));
    EXPECT_LE((*name)->ContentWidth(), (*name)->GetWidth());
}

TEST_F(TimeLineBarTest, ItsLowerEdgeMakesRoomForTheRowsOfManyActors) {
    for (int i = 0; i < 6; ++i) AddButton({300, 300, 40, 20});
    editor().selection->SelectAllActors();
    Pass();
    const auto dragEdge = [&](int distance) {
        const int x = 300, y = static_cast<int>(bar.ScreenY() + bar.GetHeight()) - 3;
        Drag({x, y}, {x, y + distance});
    };
    EXPECT_EQ(bar.GetHeight(), 200) << "a third of the screen";
    EXPECT_EQ(All<TimeLineObject>().size(), 4u);
    const TimeLineObject* first = &Line();
    platform::Event wheel = platform::Event::Pointer(platform::EventKind::Wheel, MiddleOf(*first));
    desktop.Script(platform::Event::Pointer(platform::EventKind::PointerMove, MiddleOf(*first)));
    for (const int notch : {-120, 120}) {
        wheel.wheel = notch;
        desktop.Script(wheel);
        Pass();
        EXPECT_EQ(&Line() == first, notch > 0) << "the mouse wheel scrolls the rows";
    }
    const double top = bar.ScreenY();
    dragEdge(60);
    EXPECT_EQ(bar.GetHeight(), 260);
    EXPECT_EQ(bar.ScreenY(), top);
    EXPECT_EQ(All<TimeLineObject>().size(), 7u);
    dragEdge(-300);
    EXPECT_EQ(bar.GetHeight(), 127);
    EXPECT_EQ(All<TimeLineObject>().size(), 1u);
}

TEST_F(TimeLineBarTest, TheScaleZoomsAndScrolls) {
    MenuButtonObject* zoom = All<MenuButtonObject>().front();
    // Zooms to 200%.
    SendGUIMessage(&bar, zoom, MSG_SELECTED, 0, 50002);
    const auto bars = All<ScrollBarObject>();
    const auto time = std::ranges::find_if(bars, [](auto* each) { return each->TestFlags(FLAG_HORIZONTAL); });
    ASSERT_NE(time, bars.end());
    EXPECT_EQ(All<SliderObject>().front()->GetMaximum(), 30) << "half of the scene, in tenths";
    (*time)->GetSlider()->SetValue(1);
    SendGUIMessage(&bar, *time, MSG_SLIDERMOVING);
    EXPECT_EQ(Line().scrollOffset, -1);
    Photograph("zoomed");
    // Zooms out.
    for (int i = 0; i < 9; ++i) SendGUIMessage(&bar, zoom, MSG_SELECTED, 0, 50008);
    EXPECT_LT(Line().zoom, 1);
}

TEST_F(TimeLineBarTest, AShortSceneCanBeMadeLonger) {
    for (int segment = 1; segment <= 3; ++segment) path->SetSegmentTime(segment, 1 / 3.0);
    bar.ShowValues();
    Drag(AtTime(Line(), 1), AtTime(Line(), 3));
    EXPECT_NEAR(path->GetTotalTime(), 3, 0.06);
}

TEST_F(TimeLineBarTest, DraggedTimesBecomeThePathsAndCanBeTakenBack) {
    Drag(AtTime(Line(), 4), AtTime(Line(), 3));
    EXPECT_THAT(Lengths(), ElementsAre(0, 2, DoubleNear(1, 0.06), 2));
    EXPECT_NEAR(path->GetTotalTime(), 5, 0.06);
    EXPECT_EQ(Line().maximum, path->GetTotalTime());
    editor().undo->Undo();
    EXPECT_THAT(Lengths(), ElementsAre(0, 2, 2, 2));
    EXPECT_FALSE(editor().undo->CanUndo()) << "one step for one drag";

    Click(AtTime(Line(), 2.5));
    EXPECT_EQ(editor().selection->Current().GetEditPointIndex(), 2);
    Click(AtTime(Line(), 3.5));
    EXPECT_EQ(editor().selection->Current().GetEditPointIndex(), 3);
    EXPECT_FALSE(editor().undo->CanUndo()) << "a click changes no times";
}

TEST_F(TimeLineBarTest, ABarThatIsDraggedBeyondTheScaleStaysUnderTheMouse) {
    const platform::Point from = AtTime(Line(), 3), to = AtTime(Line(), 5);
    std::vector<platform::Event> drag{
        platform::Event::Pointer(platform::EventKind::PointerMove, from),
        platform::Event::Pointer(platform::EventKind::PointerDown, from, PointerButton::Left)};
    constexpr int Moves = 20;
    for (int i = 1; i <= Moves; ++i)
        drag.push_back(platform::Event::Pointer(platform::EventKind::PointerMove,
                                                {from.x + (to.x - from.x) * i / Moves, from.y}));
    drag.push_back(platform::Event::Pointer(platform::EventKind::PointerUp, to, PointerButton::Left));
    for (const platform::Event& event : drag) {
        desktop.Script({event});
        Pass();
    }
    EXPECT_THAT(Lengths(), ElementsAre(DoubleNear(2, 0.11), 2, 2, 2));
    EXPECT_NEAR(Line().maximum, 8, 0.11);
}

TEST_F(TimeLineBarTest, ANewTotalTimeChangesAllSegmentsAfterABorderWasDragged) {
    for (const bool totalIsLocked : {false, true}) {
        SCOPED_TRACE(totalIsLocked);
        path->SetKeepTotalTime(totalIsLocked);
        for (int segment = 1; segment <= 3; ++segment) path->UnlockSegment(segment);
        bar.ShowValues();
        const std::vector<double> before = Lengths();
        Drag(AtTime(Line(), before[1] + before[2]), AtTime(Line(), before[1] + before[2] - 0.5));
        const std::vector<double> dragged = Lengths();
        EXPECT_NEAR(dragged[1], before[1], 1e-6);
        EXPECT_NEAR(dragged[2], before[2] - 0.5, 0.06);
        EXPECT_NEAR(dragged[3], totalIsLocked ? before[3] + 0.5 : before[3], 0.06);
        EXPECT_EQ(path->IsSegmentLocked(1), !totalIsLocked) << "its length has not changed";
        if (totalIsLocked) continue;
        editor().points->SelectPoint(4);
        editor().points->AddControlPoint(false, true);
        const double last = path->GetSegmentTime(4);
        path->SetPathTime(2 * path->GetTotalTime());
        for (int segment = 1; segment <= 3; ++segment)
            EXPECT_NEAR(path->GetSegmentTime(segment), 2 * dragged[segment], 1e-6) << segment;
        EXPECT_NEAR(path->GetSegmentTime(4), 2 * last, 1e-6) << "this segment was added later";
        editor().points->DeleteControlPoint();
    }
}

TEST_F(TimeLineBarTest, WhatIsHiddenStaysHiddenWhenControlPointsChange) {
    const auto kinds = [this] {
        std::vector<int> found;
        for (const TimeLinePoint& moment : ActorTimes(actor).Read()) found.push_back(moment.kind);
        return found;
    };
    ControlPoints& points = *editor().points;
    const auto add = [&] { points.AddControlPoint(false, true); };
    const auto remove = [&] { points.DeleteControlPoint(); };
    ActorTimes times(actor);
    times.AddWait(2, 1);
    times.SetShownInSegment(2, false);
    times.SetShownInSegment(4, false);
    ASSERT_THAT(kinds(), ElementsAre(1, 1, 4, 1, 0)) << "hidden in the wait and in the last segment";
    editor().pathView->SetLayerVisible(PathViewObject::EndPoints, true);
    const struct {
        const char* name;
        int point;
        std::function<void()> change;
        std::vector<int> kinds;
    } cases[] = {
        {"reversed", 1, [&] { points.ReversePath(); }, {1, 0, 1, 4, 1}},
        {"longer at the start", 0, add, {1, 1, 1, 4, 1, 0}},
        {"visible segment split", 2, add, {1, 1, 4, 1, 1, 0}},
        {"hidden segment split", 3, add, {1, 1, 4, 1, 0, 0}},
        {"longer at the end", 4, add, {1, 1, 4, 1, 0, 0}},
        {"longer by the mouse", 4, [&] { points.InsertControlPointAt(9, 9); }, {1, 1, 4, 1, 0, 0}},
        {"first point deleted", 1, remove, {1, 4, 1, 0}},
        {"visible and hidden segment joined", 3, remove, {1, 1, 4, 1}},
        {"last point deleted", 4, remove, {1, 1, 4, 1}},
    };
    for (const bool shownAtEnd : {true, false}) {
        times.SetShownAtEnd(shownAtEnd);
        for (const auto& each : cases) {
            SCOPED_TRACE(each.name);
            points.SelectPoint(each.point);
            each.change();
            EXPECT_EQ(kinds(), each.kinds);
            EXPECT_EQ(ActorTimes(actor).IsShownAtEnd(), shownAtEnd);
            editor().undo->Undo();
        }
    }
}

TEST_F(TimeLineBarTest, AFadeOutStaysAtItsControlPoint) {
    AddOwn(path->GetPointEvent(2)->program, command::Effect, 1).Set(CommandField::Loops, 1);
    AddOwn(path->GetPointEvent(3)->program, command::Hide).conditionMode = ConditionMode::If;
    editor().points->SelectPoint(4);
    editor().points->AddControlPoint(false, true);
    editor().points->SelectPoint(2);
    editor().points->AddControlPoint(false, true);
    editor().points->ReversePath();
    std::vector<size_t> counts;
    for (int point = 1; point <= 6; ++point)
        counts.push_back(static_cast<size_t>(path->GetPointEvent(point)->program.Count()));
    EXPECT_THAT(counts, ElementsAre(0, 0, 1, 0, 1, 0)) << "no \"Show\" was added";
}

TEST_F(TimeLineBarTest, TheLabelShowsTheStartOfADraggedBarUntilThePageCloses) {
    const auto hasLabel = [] {
        return std::ranges::any_of(vscreen.GetScreen()->GetChildren(), [](const GObject* child) {
            const auto* text = dynamic_cast<const TextObject*>(child);
            return text && text->IsVisible() && StripFormatCodes(text->GetText()) == "1.00";
        });
    };
    const platform::Point from = AtTime(Line(), 1), to = AtTime(Line(), 2);
    desktop.Script({platform::Event::Pointer(platform::EventKind::PointerMove, from),
                    platform::Event::Pointer(platform::EventKind::PointerDown, from, PointerButton::Left),
                    platform::Event::Pointer(platform::EventKind::PointerMove, to)});
    Pass();
    EXPECT_TRUE(hasLabel());
    editor().bars->OpenPage(Page::Path);
    Pass();
    EXPECT_FALSE(hasLabel());
    desktop.Script({platform::Event::Pointer(platform::EventKind::PointerMove, {to.x + 9, to.y})});
    Pass();
    EXPECT_FALSE(hasLabel());
}

TEST_F(TimeLineBarTest, AnActorThatStartsLaterIsHiddenUntilThen) {
    Drag(AtTime(Line(), 1), AtTime(Line(), 2));
    const Program& start = *actor.Programs().FindProgram(event::Birth);
    ASSERT_EQ(start.Count(), 3);
    EXPECT_TRUE(start.GetCommandPtr(0)->Is(command::Hide));
    EXPECT_TRUE(start.GetCommandPtr(1)->Is(command::Wait));
    EXPECT_NEAR(start.GetCommandPtr(1)->Real(CommandField::Amount), 1, 0.11);
    EXPECT_TRUE(start.GetCommandPtr(2)->Is(command::Show));
    EXPECT_THAT(Kinds(), ElementsAre(1, 1, 1, 1));

    ActorTimes(actor).SetStartTime(0);
    EXPECT_TRUE(start.IsEmpty()) << "the actor is visible from the start again";
}

TEST_F(TimeLineBarTest, WhatTheAuthorHidesAtOnceIsHiddenAtOnceAgain) {
    Program& start = actor.Programs().GetProgram(event::Birth);
    AddOwn(start, command::Hide);
    for (const double seconds : {2.0, 0.0}) ActorTimes(actor).SetStartTime(seconds);
    ASSERT_EQ(start.Count(), 1);
    EXPECT_TRUE(start.GetCommandPtr(0)->Is(command::Hide));
    EXPECT_TRUE(path->GetPointEvent(1)->program.IsEmpty()) << "each round of the path would hide it again";
}

TEST_F(TimeLineBarTest, ShowEndsAFadeOut) {
    AddOwn(path->GetPointEvent(1)->program, command::Effect, 3).Set(CommandField::Loops, 1);
    AddOwn(path->GetPointEvent(2)->program, command::Show);
    ExpectPlayedAsShown();
    EXPECT_THAT(Kinds(), ElementsAre(1, 1, 1, 1));
}

TEST_F(TimeLineBarTest, AnActorHiddenBeforeItsPathAppearsWhenThePathStarts) {
    Choose(1, "Hide this Actor Before the Path Starts");
    Line().points[0].length = 2;
    SendGUIMessage(&bar, &Line(), TimeLineObject::CHAIN_MOVED);
    const Program& start = *actor.Programs().FindProgram(event::Birth);
    ASSERT_EQ(start.Count(), 3);
    for (const auto& [index, code] :
         {std::pair{0, command::Hide}, std::pair{1, command::Wait}, std::pair{2, command::Show}})
        EXPECT_TRUE(start.GetCommandPtr(index)->Is(code)) << index;
}

TEST_F(TimeLineBarTest, TheTimeNextToTheMouseIsHiddenWithTheBar) {
    const auto texts = [] {
        return std::ranges::count_if(vscreen.GetScreen()->GetChildren(), [](const GObject* child) {
            return child->GetType() == ObjectType::TextEdit && child->IsVisible();
        });
    };
    const auto before = texts();
    const platform::Point at = AtTime(Line(), 3);
    for (const bool hadFileDialog : {false, true}) {
        desktop.Script({platform::Event::Pointer(platform::EventKind::PointerMove, at),
                        platform::Event::Pointer(platform::EventKind::PointerMove, {at.x + 1, at.y})});
        Pass();
        EXPECT_EQ(texts(), before + 1);
        if (hadFileDialog) {
            StopMouseOverTracking();
            StartMouseOverTracking();
        }
        editor().desk->HideGUI();
        EXPECT_EQ(texts(), before) << hadFileDialog;
        editor().desk->ReshowGUI();
    }
}

TEST_F(TimeLineBarTest, ThePlayIsAsTheLineShowsItWhateverTheActorDoes) {
    using namespace command;
    const auto start = [this]() -> Program& { return actor.Programs().GetProgram(event::Birth); };
    const auto at = [this](int point) -> Program& { return path->GetPointEvent(point)->program; };
    const auto fadesIn = [](Command& fade) { fade.Set(CommandField::FadeFlags, FADE_REVERSED); };
    const std::function<void()> doings[] = {
        [&] { fadesIn(AddOwn(start(), Effect, 0.5)); },
        [&] { fadesIn(AddOwn(at(1), Effect, 0.5)); },
        [&] { AddOwn(at(2), Wait, 1); },
        [&] { AddOwn(at(2), Effect, 0.7).Set(CommandField::Loops, 1); },
        [&] {
            AddOwn(start(), Wait, 0.5);
            AddOwn(start(), Wait, 0.7);
        },
        [&] { AddOwn(at(1), Wait, 0.8); },
        [&] { path->SetKeepTotalTime(true); },
        [&] { Choose(static_cast<int>(Line().points.size()) - 1, "Split Segment"); },
        [&] { Choose(1, "Hide this Actor Before the Path Starts"); },
        [&] { AddOwn(at(3), Hide); },
        [&] { AddOwn(at(path->GetLastPointIndex() - 1), Wait, 1.1); },
    };
    const StepPath ownPath = *path;
    std::minstd_rand dice(7);
    for (int round = 0; round < 60; ++round) {
        SCOPED_TRACE(round);
        editor().selection->EditActorPathClicked(1, 0);
        *path = ownPath;
        actor.Programs().Clear();
        bar.ShowValues();
        std::string done;
        for (size_t i = 0; i < std::size(doings); ++i) {
            if (dice() % 3 != 0) continue;
            doings[i]();
            done += ' ' + std::to_string(i);
            bar.ShowValues();
        }
        SCOPED_TRACE(done);
        ExpectPlayedAsShown();
        for (int drag = 0; drag < 3; ++drag) {
            const double total = path->GetTotalTime();
            const int edge = static_cast<int>(dice() % Line().points.size());
            double time = 0;
            for (int i = 0; i <= edge; ++i) time += Line().points[i].length;
            const double to = std::max(0.0, time + static_cast<int>(dice() % 7 - 3) * 0.5);
            Drag(AtTime(Line(), time), AtTime(Line(), std::min(to, Length())));
            SCOPED_TRACE(testing::Message() << "edge " << edge << " from " << time << " to " << to);
            if (path->KeepsTotalTime()) {
                EXPECT_NEAR(path->GetTotalTime(), total, 1e-6);
            }
            ExpectPlayedAsShown();
            if (HasFailure()) return;
        }
    }
}

TEST_F(TimeLineBarTest, AnActorThatFadesInWaitsBeforeItDoes) {
    using namespace command;
    Program& start = actor.Programs().GetProgram(event::Birth);
    AddOwn(start, Effect, 1).Set(CommandField::FadeFlags, FADE_REVERSED);
    const auto codes = [&start] {
        std::vector<CommandCode> found;
        for (const Command& each : start) found.push_back(each.Code());
        return found;
    };
    for (const double seconds : {2.8, 0.0, 1.0}) {
        ActorTimes(actor).SetStartTime(seconds);
        if (seconds > 0)
            EXPECT_THAT(codes(), ElementsAre(Hide, Wait, Effect)) << seconds;
        else
            EXPECT_THAT(codes(), ElementsAre(Effect));
    }
    // Arranges the commands in the order in which older versions saved them.
    start.MoveCommandUp(2);
    AddOwn(start, Show);
    ActorTimes(actor).SetStartTime(2);
    EXPECT_THAT(codes(), ElementsAre(Hide, Wait, Effect));
}

TEST_F(TimeLineBarTest, ALockedTotalTimeStays) {
    path->SetKeepTotalTime(true);
    bar.ShowValues();
    Drag(AtTime(Line(), 4), AtTime(Line(), 3));
    EXPECT_THAT(Lengths(), ElementsAre(0, 2, DoubleNear(1, 0.06), DoubleNear(3, 0.06)));
    Drag(AtTime(Line(), 6), AtTime(Line(), 5));
    EXPECT_NEAR(path->GetTotalTime(), 6, 1e-6) << "no other segment can take over the time";
    Choose(1, "Delete Segment");
    EXPECT_NEAR(path->GetTotalTime(), 6, 1e-6);

    std::vector<double> longer = Lengths();
    longer.push_back(1);
    Choose(1, "Add New Segment");
    EXPECT_THAT(Lengths(), testing::Pointwise(DoubleNear(1e-6), longer))
        << "the times of all other segments are locked";
}

TEST_F(TimeLineBarTest, AnActorCanBeHiddenWhileItWaits) {
    Choose(1, "Add a Wait before this Segment");
    Choose(1, "Hide this Actor Before the Path Starts");
    EXPECT_THAT(Kinds(), ElementsAre(1, 4, 1, 1, 1));
    ExpectPlayedAsShown();
    Choose(1, "Show Actor in this Segment");
    EXPECT_THAT(Kinds(), ElementsAre(1, 2, 1, 1, 1));
    Choose(3, "Add a Wait before this Segment");
    Choose(3, "Hide Actor in this Segment");
    EXPECT_THAT(Kinds(), ElementsAre(1, 2, 1, 4, 1, 1)) << "the actor is only hidden while it waits";
}

TEST_F(TimeLineBarTest, ASoundThatStartsLaterIsSilentUntilThen) {
    Actor* sound = editor().currentChapter->AddActor(ActorTypeCode::Sound, TemplateName);
    ASSERT_TRUE(sound);
    const Program& start = sound->Programs().GetProgram(event::Birth);
    const auto codes = [&start] {
        std::vector<CommandCode> found;
        for (const Command& command : start) found.push_back(command.Code());
        return found;
    };
    using namespace command;
    ActorTimes(*sound).SetStartTime(2);
    EXPECT_THAT(codes(), ElementsAre(Hide, MediaPause, Wait, Show, MediaPlay));
    ActorTimes(*sound).SetStartTime(3);
    EXPECT_EQ(start.Count(), 5);
    EXPECT_EQ(start.GetCommandPtr(2)->Real(CommandField::Amount), 3);
    ActorTimes(*sound).SetStartTime(0);
    EXPECT_TRUE(start.IsEmpty());
    ActorTimes(*sound).AddWait(1, 1);
    EXPECT_THAT(codes(), ElementsAre(Hide, MediaPause, Wait, Show, MediaPlay));
    ActorTimes(*sound).SetStartTime(0);

    // Adds a fade-in, which also shows the actor.
    Program& first = sound->FirstPath()->GetPointEvent(1)->program;
    first.AddCommand(Effect);
    first.GetCommandPtr(0)->Set(CommandField::ActorName, sound->Name());
    first.GetCommandPtr(0)->Set(CommandField::FadeFlags, FADE_REVERSED);
    ActorTimes(*sound).SetStartTime(2);
    EXPECT_THAT(codes(), ElementsAre(Hide, MediaPause, Wait, MediaPlay));

    ActorTimes(*sound).SetStartTime(0);
    Program& author = sound->Programs().GetProgram(event::Birth);
    author.AddCommand(MediaStop);
    author.GetCommandPtr(0)->Set(CommandField::ActorName, sound->Name());
    author.GetCommandPtr(0)->conditionMode = ConditionMode::If;
    ActorTimes(*sound).SetStartTime(2);
    EXPECT_THAT(codes(), ElementsAre(Hide, MediaPause, Wait, MediaPlay, MediaStop))
        << "otherwise, the sound would be heard";
}

TEST_F(TimeLineBarTest, SoundsAreHeardWhenTheActorAppears) {
    using namespace command;
    Program& start = actor.Programs().GetProgram(event::Birth);
    for (const CommandCode code : {Trigger, PlaySound, ChangeMouse}) start.AddCommand(code);
    start.GetCommandPtr(1)->conditionMode = ConditionMode::If;
    const auto codes = [&start] {
        std::vector<CommandCode> found;
        for (const Command& each : start) found.push_back(each.Code());
        return found;
    };
    for (const double seconds : {2.2, 0.0, 2.2}) {
        ActorTimes(actor).SetStartTime(seconds);
        if (seconds > 0)
            EXPECT_THAT(codes(), ElementsAre(Hide, Trigger, Wait, Show, PlaySound, ChangeMouse));
        else
            EXPECT_THAT(codes(), ElementsAre(Trigger, PlaySound, ChangeMouse));
    }
}

TEST_F(TimeLineBarTest, AnActorHiddenBeforeItsPathAppearsWithItsSounds) {
    using namespace command;
    Program& start = actor.Programs().GetProgram(event::Birth);
    start.AddCommand(PlaySound);
    AddOwn(start, Wait, 2);
    Choose(1, "Hide this Actor Before the Path Starts");
    std::vector<CommandCode> codes;
    for (const Command& each : start) codes.push_back(each.Code());
    EXPECT_THAT(codes, ElementsAre(Hide, Wait, PlaySound, Show));
}

TEST_F(TimeLineBarTest, TheMenuHidesWaitsAndDeletes) {
    Choose(2, "Hide Actor in this Segment");
    EXPECT_THAT(Kinds(), ElementsAre(1, 1, 0, 1)) << "the actor is only hidden in this segment";
    Choose(2, "Add a Wait before this Segment");
    EXPECT_THAT(Kinds(), ElementsAre(1, 1, 4, 0, 1));
    Choose(3, "Show Actor in this Segment");
    EXPECT_THAT(Kinds(), ElementsAre(1, 1, 4, 1, 1)) << "the actor is visible after the wait";
    Choose(2, "Delete Segment");
    EXPECT_THAT(Lengths(), ElementsAre(0, 2, 2, 2)) << "only the wait is deleted";
    Choose(1, "Hide this Actor at the End of the Path");
    EXPECT_TRUE(path->GetPointEvent(4)->program.GetCommandPtr(0)->Is(command::Hide));
    Choose(1, "Delete Segment");
    EXPECT_EQ(path->PointCount(), 5);
    EXPECT_THAT(Lengths(), ElementsAre(0, 2, 2));
    Choose(2, "Split Segment");
    EXPECT_EQ(path->PointCount(), 6);
    for (int i = 0; i < 7; ++i) editor().undo->Undo();
    EXPECT_THAT(Lengths(), ElementsAre(0, 2, 2, 2));
    EXPECT_THAT(Kinds(), ElementsAre(1, 1, 1, 1));
    EXPECT_TRUE(path->GetPointEvent(2)->program.IsEmpty());
}

TEST_F(TimeLineBarTest, AWaitAtTheEndOfThePathIsVisibleAndCanBeDeleted) {
    ActorTimes(actor).AddWait(3, 1.5);
    ActorTimes(actor).AddWait(4, 5);
    editor().selection->EditActorPathClicked(4, 0);
    editor().points->DeleteControlPoint();
    Pass();
    EXPECT_THAT(Lengths(), ElementsAre(0, 2, 2, 1.5)) << "only the wait of the deleted point disappears";
    EXPECT_DOUBLE_EQ(actor.PathTime(), 5.5);
    Choose(3, "Delete Segment");
    EXPECT_THAT(Lengths(), ElementsAre(0, 2, 2));
    EXPECT_DOUBLE_EQ(actor.PathTime(), 4);
}

TEST_F(TimeLineBarTest, WaitsOfAPointKeepTheirShares) {
    ActorTimes times(actor);
    times.AddWait(2, 1);
    times.AddWait(2, 3);
    ActorTimes::Line line = times.Read();
    line[3].length = 7;
    times.SetSegmentDurations(line);
    line = times.Read();
    EXPECT_DOUBLE_EQ(line[2].length, 2);
    EXPECT_DOUBLE_EQ(line[3].length, 6);
}

TEST_F(TimeLineBarTest, WhatTheAuthorProgrammedStays) {
    Program& start = actor.Programs().GetProgram(event::Birth);
    start.AddCommand(command::Hide);
    start.GetCommandPtr(0)->Set(CommandField::ActorName, u"Somebody else");
    start.AddCommand(command::Hide);
    start.GetCommandPtr(1)->Set(CommandField::ActorName, actor.Name());
    start.GetCommandPtr(1)->conditionMode = ConditionMode::If;
    const Program before = start;
    ActorTimes times(actor);
    times.SetStartTime(2);
    EXPECT_EQ(start.Count(), 5);
    EXPECT_EQ(start.GetCommandPtr(4)->conditionMode, ConditionMode::If)
        << "the author's command follows when the actor is visible";
    times.SetStartTime(0);
    EXPECT_TRUE(std::equal(start.begin(), start.end(), before.begin(), before.end()));
}

TEST_F(TimeLineBarTest, TheSliderShowsTheSceneAtItsTime) {
    // The actor waits at (200, 200) from second 2 to 4.
    ActorTimes(actor).AddWait(2, 2);
    path->GetPointEvent(3)->program.AddCommand(command::Hide);
    path->GetPointEvent(3)->program.AddCommand(command::ShowKeyboard);
    path->GetPointEvent(3)->program.GetCommandPtr(0)->Set(CommandField::ActorName, actor.Name());
    bar.ShowValues();
    const GObject& object = *actor.FirstObject();
    const double edited = object.GetX();
    SliderObject& slider = *All<SliderObject>().front();
    const auto centre = [&object] { return object.GetX() + object.GetWidth() / 2; };
    const auto move = [&](double time) {
        desktop.Script({platform::Event::Pointer(platform::EventKind::PointerMove, AtTime(slider, time))});
        Pass();
    };

    move(0);
    desktop.Script(
        {platform::Event::Pointer(platform::EventKind::PointerDown, AtTime(slider, 0), PointerButton::Left)});
    Pass();
    EXPECT_TRUE(editor().playing->mode.scrubbing);
    EXPECT_FALSE(view->IsVisible());
    EXPECT_NEAR(centre(), 100, 3);
    move(3);
    EXPECT_NEAR(centre(), 200, 3) << "the actor waits";
    move(5);
    EXPECT_GT(centre(), 220);
    EXPECT_LT(centre(), 280);
    EXPECT_TRUE(object.IsVisible());
    move(7);
    EXPECT_FALSE(object.IsVisible()) << "the actions of the control point were executed";
    EXPECT_FALSE(editor().keyboard->IsVisible()) << "actions must not affect anything outside the scene";
    move(1);
    EXPECT_TRUE(object.IsVisible());
    EXPECT_GT(centre(), 120);
    EXPECT_LT(centre(), 180);
    Photograph("scrubbing");

    desktop.Script(
        {platform::Event::Pointer(platform::EventKind::PointerUp, AtTime(slider, 1), PointerButton::Left)});
    Pass();
    EXPECT_FALSE(editor().playing->mode.scrubbing);
    EXPECT_TRUE(view->IsVisible());
    EXPECT_EQ(object.GetX(), edited);
    EXPECT_FALSE(editor().undo->CanUndo());
}

TEST_F(TimeLineBarTest, OnlyAnotherSceneChangesTheTimeAndTheZoom) {
    const auto zoomAndTime = [this] {
        Pass();
        return std::pair(Line().zoom, All<SliderObject>().front()->GetValue());
    };
    SendGUIMessage(&bar, All<MenuButtonObject>().front(), MSG_SELECTED, 0, 50002);
    Click(AtTime(*All<SliderObject>().front(), 3));
    const auto chosen = zoomAndTime();
    EXPECT_EQ(chosen.first, 2);
    EXPECT_GT(chosen.second, 0);
    editor().selection->SelectOnly(AddButton({300, 100, 50, 50}));
    EXPECT_EQ(zoomAndTime(), chosen);
    app->whilePlaying = [](PlaySession& session) { session.Stop(); };
    editor().playing->Preview();
    EXPECT_EQ(zoomAndTime(), chosen);
    EditNewScene(u"Next");
    editor().selection->SelectOnly(AddButton({300, 100, 50, 50}));
    editor().bars->OpenPage(Page::TimeLine);
    EXPECT_EQ(zoomAndTime(), std::pair(1., 0.));
}

TEST_F(TimeLineBarTest, TheSessionMayEndWhileTheSliderIsHeld) {
    const double edited = actor.FirstObject()->GetX();
    const platform::Point at = AtTime(*All<SliderObject>().front(), 0);
    platform::Event end;
    end.kind = platform::EventKind::EndOfSession;
    desktop.Script({platform::Event::Pointer(platform::EventKind::PointerMove, at),
                    platform::Event::Pointer(platform::EventKind::PointerDown, at, PointerButton::Left),
                    end});
    Pass();
    EXPECT_FALSE(ProgramRunning);
    EXPECT_EQ(actor.FirstObject()->GetX(), edited) << "the actor is back at its edited position";
}

TEST_F(TimeLineBarTest, AnActorThatHasFadedOutIsHiddenFromTheNextPointOn) {
    Program& program = path->GetPointEvent(2)->program;
    Command& fade = *program.GetCommandPtr(program.AddCommand(command::Effect));
    fade.Set(CommandField::ActorName, actor.Name());
    fade.Set(CommandField::Loops, 1);
    bar.SetUpTimeLines();
    EXPECT_THAT(Kinds(), ElementsAre(1, 1, 1, 0));
    Choose(3, "Show Actor in this Segment");
    EXPECT_THAT(Kinds(), ElementsAre(1, 1, 1, 1));
}

TEST_F(TimeLineBarTest, TheStartGoesBackToNothingAndTheEndCanBeTakenFromBothSides) {
    Drag(AtTime(Line(), 0), AtTime(Line(), 1));
    EXPECT_FALSE(actor.Programs().GetProgram(event::Birth).IsEmpty());
    Drag(AtTime(Line(), 1), AtTime(Line(), 0));
    EXPECT_TRUE(actor.Programs().GetProgram(event::Birth).IsEmpty());
    platform::Point end = AtTime(Line(), 6);
    end.x += 2;
    Click(end);
    EXPECT_EQ(editor().selection->Current().GetEditPointIndex(), 4);
}

} // namespace
} // namespace ambrel
