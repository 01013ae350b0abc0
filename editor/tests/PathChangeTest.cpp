#include "editor/scene/paths/PathChange.h"

#include "editor/bars/MiniBar.h"
#include "editor/bars/MovementBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/paths/ControlPoints.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/PathFixture.h"
#include "engine/gui/base/MessageQueue.h"

namespace ambrel {
namespace {

class PathChangeTest : public PathFixture {
protected:
    /// The button fades in along its path. Each of the three segments takes 2 seconds.
    PathChangeTest() : actor(*editor().selection->CurrentActor()) {
        // Messages do not wait for an answer.
        guiSettings.attended = false;
        for (int segment = 1; segment <= 3; ++segment) path->LockSegment(segment);
        for (int segment = 1; segment <= 3; ++segment) path->SetSegmentTime(segment, 2);
        for (const int end : {1, 4}) path->GetPointEvent(end)->keyed |= property::Alpha;
        path->GetPointEvent(1)->states[0].alpha = 1;
        path->EvaluateAll();
    }

    /// Checks that the transparency changes evenly along the path, in any direction.
    void ExpectEvenFade() const {
        const int last = path->GetLastPointIndex() - 1;
        const auto alphaAt = [this](int point) {
            const int alpha = path->GetPointEvent(point)->states[0].alpha;
            return alpha == 0 ? 256 : alpha;
        };
        for (int point = 1; point <= last; ++point) {
            const double part = path->GetRangeTime(1, point) / path->GetTotalTime();
            EXPECT_NEAR(alphaAt(point), alphaAt(1) + (alphaAt(last) - alphaAt(1)) * part, 0.51) << point;
        }
    }
    void Turn(int id, double value) {
        editor().bars->OpenPage(Page::Path);
        for (GObject* gadget : editor().bars->movement->GetChildren())
            if (gadget->GetId() == id) static_cast<SpinObject*>(gadget)->SetValue(value, 1);
    }
    void Switch(int id) {
        editor().bars->OpenPage(Page::Path);
        for (GObject* gadget : editor().bars->movement->GetChildren())
            if (gadget->GetId() == id) Click(*gadget);
    }
    TimeLineObject& Row() {
        editor().bars->OpenPage(Page::TimeLine);
        for (GObject* child : editor().bars->timeLine->GetChildren())
            if (auto* row = dynamic_cast<TimeLineObject*>(child)) return *row;
        throw std::runtime_error("the time line shows nobody");
    }

    Actor& actor;
};

TEST_F(PathChangeTest, AFadeStaysEvenWhateverChangesItsPath) {
    constexpr int totalTime = 5013, segmentLock = 5016, segmentTime = 5018, elasticity = 5022;
    const auto unlock = [this] {
        for (int segment = 1; segment <= 3; ++segment) path->UnlockSegment(segment);
        path->EvaluateAll();
    };
    const struct {
        const char* name;
        std::function<void()> change;
    } cases[] = {
        {"a border of the time line",
         [&] {
             Row().points[1].length = 8;
             SendGUIMessage(editor().bars->timeLine.get(), &Row(), TimeLineObject::POINT_MOVED, 1);
         }},
        {"the time of a segment", [&] { Turn(segmentTime, 7); }},
        {"the total time",
         [&] {
             path->UnlockSegment(3);
             Turn(totalTime, 20);
         }},
        {"a lock",
         [&] {
             path->UnlockSegment(3);
             Switch(segmentLock);
         }},
        {"elasticity",
         [&] {
             unlock();
             Turn(elasticity, 2);
         }},
        {"a dragged point",
         [&] {
             unlock();
             Drag(At(3), OnScreen({600, 310, 0}));
         }},
        {"a point that a key moves",
         [&] {
             unlock();
             editor().points->MoveControlPoint(-300, 0);
         }},
        {"\"Center\" of the mini bar",
         [&] {
             unlock();
             editor().bars->OpenPage(Page::Path);
             editor().bars->mini->ExecuteMenuEntry(3);
         }},
        {"another point", [&] { editor().points->InsertControlPointAt(300, 100); }},
        {"a deleted point", [&] { editor().points->DeleteControlPoint(); }},
        {"the other way round",
         [&] {
             path->SetSegmentTime(1, 8);
             path->EvaluateAll();
             editor().points->ReversePath();
         }},
    };
    const StepPath own = *path;
    for (const auto& [name, change] : cases) {
        SCOPED_TRACE(name);
        *path = own;
        editor().selection->EditActorPathClicked(2, 0);
        Pass();
        ExpectEvenFade();
        const auto course = [this] {
            return std::tuple(path->PointCount(), path->GetRangeTime(1, 2), path->GetRangeTime(1, 3),
                              path->GetTotalTime());
        };
        const auto before = course();
        change();
        EXPECT_NE(course(), before);
        ExpectEvenFade();
        const TimeLineObject& row = Row();
        EXPECT_TRUE(std::ranges::equal(row.points, ActorTimes(actor).Read(), {}, &TimeLinePoint::length,
                                       &TimeLinePoint::length));
    }
}

TEST_F(PathChangeTest, TheTimeLineShowsTheTimesOfAnActorThatIsMoved) {
    for (int segment = 1; segment <= 3; ++segment) path->UnlockSegment(segment);
    editor().selection->EditActorPathClicked(2, 0);
    const double before = Row().points[1].length;
    // Moves the actor to the centre of the canvas.
    editor().bars->mini->ExecuteMenuEntry(3);
    EXPECT_NE(path->GetSegmentTime(1), before);
    EXPECT_EQ(Row().points[1].length, path->GetSegmentTime(1));
}

/// Uses a path as older versions saved it: times do not depend on lengths, and the end points are not in line
/// with the curve.
TEST_F(PathChangeTest, ChangingLooksOrWholePathsKeepsTimesAndCurve) {
    for (int segment = 1; segment <= 3; ++segment) path->SetSegmentTime(segment, segment * segment);
    for (const int end : {0, 5}) path->GetPointEvent(end)->keyed = 0;
    path->SetEvenSpeed(false);
    for (int segment = 1; segment <= 3; ++segment) path->UnlockSegment(segment);
    path->SetEvenSpeed(true);
    path->SetPosition(0, {0, 0, 0});
    path->SetSegmentElasticity(1, 1.5);

    Actor& other = AddButton({300, 300, 40, 20});
    const auto selectBoth = [&] { editor().selection->SelectAllActors(); };
    const struct {
        const char* name;
        std::function<void()> change;
        bool turned = false;
    } cases[] = {
        {"look", [&] { editor().values->EditActorSetAlpha(100, false); }},
        {"depth", [&] { editor().values->EditActorMoveZToFront(); }},
        {"several actors",
         [&] {
             selectBoth();
             editor().values->SetActorRect(editor().selection->IndexOf(&actor), {10, 10, 40, 20});
             editor().selection->SelectOnly(actor);
         }},
        {"reversed", [&] { editor().points->ReversePath(); }, true},
    };
    EXPECT_TRUE(other.FirstPath());
    editor().selection->EditActor(&actor);
    for (const auto& [name, change, turned] : cases) {
        SCOPED_TRACE(name);
        const StepPath before = *path;
        change();
        const Vector3 way = path->GetPosition(turned ? 4 : 1) - before.GetPosition(1);
        const auto placeAt = [](const StepPath& path, double time) {
            double place[3];
            path.GetValuesAt(time, place);
            return Vector3{place[0], place[1], 0};
        };
        for (int segment = 1; segment <= 3; ++segment)
            EXPECT_NEAR(path->GetSegmentTime(turned ? 4 - segment : segment), before.GetSegmentTime(segment),
                        1e-9);
        for (double time = 0; time < before.GetTotalTime(); time += 0.1) {
            const Vector3 present = placeAt(*path, turned ? before.GetTotalTime() - time : time);
            const Vector3 wanted = placeAt(before, time) + Vector3{way.x, way.y, 0};
            EXPECT_LT((present - wanted).Length(), 0.01) << time;
        }
    }
}

} // namespace
} // namespace ambrel
