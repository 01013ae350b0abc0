#include "editor/bars/TimeLineBar.h"

#include "editor/bars/PropertyBars.h"
#include "editor/scene/UndoHistory.h"
#include "editor/shell/Desk.h"
#include "editor/shell/Playing.h"
#include "editor/tests/PathFixture.h"
#include "engine/actors/Placeholder.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/controls/MenuObject.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/controls/ScrollBarObject.h"

namespace ambrel {
namespace {

using testing::DoubleNear;
using testing::ElementsAre;

/// The path takes 2 seconds for each of its three segments.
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
    /// In the window, a time on a slider or a row.
    platform::Point AtTime(const GObject& ruler, double seconds) const {
        const double usable = ruler.GetWidth() - 2 * TimeRuler::Margin;
        const double x = ruler.ScreenX() + TimeRuler::Margin + seconds / Length() * usable;
        return {RoundCoordinate(x), static_cast<int>(ruler.ScreenY() + ruler.GetHeight() / 2)};
    }
    double Length() const { return Line().maximum; }
    void Choose(int moment, const char* item) {
        SendGUIMessage(&bar, &Line(), MSG_MBUTTON2UP, moment);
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
    SendGUIMessage(&bar, nullptr, MSG_SELECTED, 0, 50002); // 200%
    const auto bars = All<ScrollBarObject>();
    const auto time = std::ranges::find_if(bars, [](auto* each) { return each->TestFlags(FLAG_HORIZONTAL); });
    ASSERT_NE(time, bars.end());
    EXPECT_EQ(All<SliderObject>().front()->GetMaximum(), 30) << "half of the scene, in tenths";
    (*time)->GetSlider()->SetValue(1);
    SendGUIMessage(&bar, *time, MSG_SLIDERMOVING);
    EXPECT_EQ(Line().scrollOffset, -1);
    Photograph("zoomed");
    for (int i = 0; i < 9; ++i) SendGUIMessage(&bar, nullptr, MSG_SELECTED, 0, 50008); // less and less
    EXPECT_LT(Line().zoom, 1);
}

TEST_F(TimeLineBarTest, AShortSceneCanBeMadeLonger) {
    for (int segment = 1; segment <= 3; ++segment) path->SetSegmentTime(segment, 1 / 3.0);
    bar.Fill();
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
    EXPECT_EQ(editor().selection->Current().editPoint, 2);
    Click(AtTime(Line(), 3.5));
    EXPECT_EQ(editor().selection->Current().editPoint, 3);
    EXPECT_FALSE(editor().undo->CanUndo()) << "a click changes no times";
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

    ActorTimes(actor).SetStart(0);
    EXPECT_TRUE(start.IsEmpty()) << "and is there from the start again";
}

TEST_F(TimeLineBarTest, HiddenBeforeThePathItComesWithThePath) {
    Choose(1, "Hide this Actor Before the Path Starts");
    Line().points[0].length = 2;
    SendGUIMessage(&bar, &Line(), TimeLineObject::CHAIN_MOVED);
    const Program& start = *actor.Programs().FindProgram(event::Birth);
    ASSERT_EQ(start.Count(), 3);
    for (const auto& [index, code] :
         {std::pair{0, command::Hide}, std::pair{1, command::Wait}, std::pair{2, command::Show}})
        EXPECT_TRUE(start.GetCommandPtr(index)->Is(code)) << index;
}

TEST_F(TimeLineBarTest, TheTimeBesideTheMouseGoesWithTheBar) {
    const auto texts = [] {
        return std::ranges::count_if(vscreen.GetScreen()->GetChildren(), [](const GObject* child) {
            return child->GetType() == ObjectType::TextEdit && child->IsVisible();
        });
    };
    const auto before = texts();
    const platform::Point at = AtTime(Line(), 3);
    desktop.Script({platform::Event::Pointer(platform::EventKind::PointerMove, at),
                    platform::Event::Pointer(platform::EventKind::PointerMove, {at.x + 1, at.y})});
    Pass();
    EXPECT_EQ(texts(), before + 1);
    editor().desk->HideGUI();
    EXPECT_EQ(texts(), before);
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
    ActorTimes(*sound).SetStart(2);
    EXPECT_THAT(codes(), ElementsAre(Hide, MediaPause, Wait, Show, MediaPlay));
    ActorTimes(*sound).SetStart(3);
    EXPECT_EQ(start.Count(), 5);
    EXPECT_EQ(start.GetCommandPtr(2)->Real(CommandField::Amount), 3);
    ActorTimes(*sound).SetStart(0);
    EXPECT_TRUE(start.IsEmpty());

    // What fades in shows itself.
    Program& first = sound->FirstPath()->GetPointEvent(1)->program;
    first.AddCommand(Effect);
    first.GetCommandPtr(0)->Set(CommandField::ActorName, sound->Name());
    first.GetCommandPtr(0)->Set(CommandField::FadeFlags, FADE_REVERSED);
    ActorTimes(*sound).SetStart(2);
    EXPECT_THAT(codes(), ElementsAre(Hide, MediaPause, Wait, MediaPlay));
}

TEST_F(TimeLineBarTest, TheMenuHidesWaitsAndDeletes) {
    Choose(2, "Hide Actor in this Segment");
    EXPECT_THAT(Kinds(), ElementsAre(1, 1, 0, 1)) << "only there";
    Choose(2, "Add a Wait before this Segment");
    EXPECT_THAT(Kinds(), ElementsAre(1, 1, 4, 0, 1));
    Choose(3, "Show Actor in this Segment");
    EXPECT_THAT(Kinds(), ElementsAre(1, 1, 4, 1, 1)) << "after the wait";
    Choose(2, "Delete Segment");
    EXPECT_THAT(Lengths(), ElementsAre(0, 2, 2, 2)) << "the wait alone";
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

TEST_F(TimeLineBarTest, WaitsOfAPointKeepTheirShares) {
    ActorTimes times(actor);
    times.AddWait(2, 1);
    times.AddWait(2, 3);
    ActorTimes::Line line = times.Read();
    line[3].length = 7;
    times.SetLengths(line);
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
    times.SetStart(2);
    EXPECT_EQ(start.Count(), 5);
    times.SetStart(0);
    EXPECT_TRUE(std::equal(start.begin(), start.end(), before.begin(), before.end()));
}

TEST_F(TimeLineBarTest, TheSliderShowsTheSceneAtItsTime) {
    ActorTimes(actor).AddWait(2, 2); // from second 2 to 4 at (200, 200)
    path->GetPointEvent(3)->program.AddCommand(command::Hide);
    path->GetPointEvent(3)->program.AddCommand(command::ShowKeyboard);
    path->GetPointEvent(3)->program.GetCommandPtr(0)->Set(CommandField::ActorName, actor.Name());
    bar.Fill();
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
    EXPECT_NEAR(centre(), 200, 3) << "it waits";
    move(5);
    EXPECT_GT(centre(), 220);
    EXPECT_LT(centre(), 280);
    EXPECT_TRUE(object.IsVisible());
    move(7);
    EXPECT_FALSE(object.IsVisible()) << "the point's program has run";
    EXPECT_FALSE(editor().keyboard->IsVisible()) << "but touches nothing outside the scene";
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
    EXPECT_EQ(actor.FirstObject()->GetX(), edited) << "what is saved is what the author made";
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
