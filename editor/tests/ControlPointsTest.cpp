#include "editor/scene/paths/ControlPoints.h"

#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/EditorTest.h"

namespace ambrel {
namespace {

/// Provides an actor whose path leads from (100, 300) via (200, 200) to (300, 300).
class ControlPointsTest : public EditorTest {
protected:
    ControlPointsTest() {
        Start();
        EditNewScene(u"Scene");
        Actor& actor = AddButton({0, 0, 80, 40});
        path = actor.FirstPath();
        while (path->PointCount() < 5) path->AppendPoint();
        const Vector3 places[] = {{0, 400, 0}, {100, 300, 0}, {200, 200, 0}, {300, 300, 0}, {400, 400, 0}};
        for (int i = 0; i < 5; ++i) {
            path->SetPosition(i, places[i]);
            path->GetPointEvent(i)->keyed = property::Position;
        }
        editor().selection->EditActor(&actor);
        editor().selection->EditActorPathClicked(2, 0);
        editor().undo->FreeUndoList();
    }
    ControlPoints& points() { return *editor().points; }
    int Edited() { return editor().selection->Current().GetEditPointIndex(); }
    Vector3 At(int point) { return path->GetPosition(point); }

    StepPath* path;
};

TEST_F(ControlPointsTest, ASegmentIsSplitOnTheCurve) {
    double middle[12];
    path->Curve().EvaluateSegmentMiddle(2, middle);
    points().AddControlPoint(true, true);
    ASSERT_EQ(path->PointCount(), 6);
    EXPECT_EQ(At(3), (Vector3{middle[0], middle[1], middle[2]}));
    EXPECT_EQ(path->GetSize(3), (Vector3{middle[3], middle[4], middle[5]}));
    EXPECT_EQ(At(4), (Vector3{300, 300, 0}));
    EXPECT_EQ(Edited(), 3);

    editor().undo->Undo();
    EXPECT_EQ(path->PointCount(), 5);
    EXPECT_EQ(At(3), (Vector3{300, 300, 0}));
}

TEST_F(ControlPointsTest, ThePathGrowsBehindItsEnd) {
    editor().selection->EditActorPathClicked(3, 0);
    points().AddControlPoint(false, true);
    ASSERT_EQ(path->PointCount(), 6);
    EXPECT_EQ(At(3), (Vector3{300, 300, 0}));
    EXPECT_EQ(At(4), (Vector3{350, 350, 0})) << "half the way to the end control point";
    EXPECT_EQ(path->GetSize(4), path->GetSize(3));

    editor().pathView->SetLayerVisible(PathViewObject::EndPoints, true);
    editor().selection->EditActorPathClicked(5, 0);
    points().AddControlPoint(false, true);
    ASSERT_EQ(path->PointCount(), 7);
    EXPECT_EQ(At(6), (Vector3{450, 450, 0})) << "the new segment is as long as the last one";
}

TEST_F(ControlPointsTest, APointIsInsertedAtAPlaceAndDeleted) {
    points().InsertControlPointAt(250.398, 119.6);
    EXPECT_EQ(At(3), (Vector3{250, 120, 0}));
    EXPECT_EQ(Edited(), 3);
    points().DeleteControlPoint();
    points().DeleteControlPoint();
    EXPECT_EQ(path->PointCount(), 4);
    EXPECT_EQ(Edited(), 2) << "the new last point";
    editor().undo->FreeUndoList();
    points().DeleteControlPoint();
    EXPECT_EQ(path->PointCount(), 4) << "a path needs at least four control points";
    EXPECT_FALSE(editor().undo->CanUndo());
}

TEST_F(ControlPointsTest, ScriptsStayWithTheirPoints) {
    ScriptCache& scripts = editor().presentation->scripts;
    const WString owner = ScriptName({"Scene", editor().selection->CurrentActor()->Name()});
    const auto nameOf = [&](int point) {
        return owner + "." + ScriptName({"Control Point", WString(point)});
    };
    // The path may have been longer before. The last two scripts are for points that it would have again.
    for (const int point : {1, 2, 3, 4, 5})
        scripts.Set(nameOf(point), ScriptText::Store(nameOf(point), WString(point)));
    const auto order = [&] {
        std::string texts;
        for (int point = 1; point <= 6; ++point) {
            const WString* text = scripts.Find(nameOf(point));
            texts += text ? ScriptText::Read(*text).body.ToUtf8() : "-";
        }
        return texts;
    };
    const struct {
        std::function<void()> change;
        const char* order;
    } cases[] = {{[this] { points().AddControlPoint(true, true); }, "12-345"},
                 {[this] { points().DeleteControlPoint(); }, "1345--"},
                 {[this] { points().ReversePath(); }, "32145-"},
                 {[this] {
                      points().SelectPoint(3);
                      points().AddControlPoint(true, true);
                  },
                  "12345-"}};
    for (const auto& each : cases) {
        each.change();
        EXPECT_EQ(order(), each.order);
        editor().undo->Undo();
        EXPECT_EQ(order(), "12345-");
        editor().undo->Redo();
        EXPECT_EQ(order(), each.order);
        editor().undo->Undo();
    }
    for (const int point : {2, 3, 4, 5}) scripts.Remove(nameOf(point));
    points().ReversePath();
    EXPECT_EQ(order(), "--1---");
}

TEST_F(ControlPointsTest, PointsAreAlignedWithOneOfThem) {
    points().AlignControlPoints(2, 3, false, true);
    EXPECT_EQ(At(3), (Vector3{300, 200, 0}));
    EXPECT_EQ(At(1), (Vector3{100, 300, 0}));
    points().AlignControlPoints(1, ControlPoints::AllPoints, true, false);
    for (int i = 0; i < 5; ++i) EXPECT_EQ(At(i).x, 100) << i;
    EXPECT_EQ(At(3).y, 200);
    editor().undo->FreeUndoList();
    // -1 means that the mouse is over no control point.
    points().AlignControlPoints(2, -1, true, true);
    points().AlignControlPoints(2, 2, true, true);
    EXPECT_FALSE(editor().undo->CanUndo());
}

TEST_F(ControlPointsTest, ChangingInnerPointsKeepsTheTotalTimeAndEvenSpeed) {
    for (const int end : {0, 4}) path->GetPointEvent(end)->keyed = 0;
    // Speed of the animation, as stored in its file. No control point changes it.
    constexpr int fromFile = 7;
    for (int point = 0; point < 5; ++point) path->GetPointEvent(point)->states[0].speed = fromFile;
    path->SetPathTime(8);
    const struct {
        const char* name;
        std::function<void()> change;
        double total;
    } cases[] = {
        {"split", [this] { points().AddControlPoint(false, true); }, 8},
        {"insert", [this] { points().InsertControlPointAt(250, 120); }, 8},
        {"delete", [this] { points().DeleteControlPoint(); }, 8},
        {"add behind the end",
         [this] {
             editor().selection->EditActorPathClicked(path->GetLastPointIndex() - 1, 0);
             points().AddControlPoint(false, true);
         },
         9},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        each.change();
        const int last = path->GetLastPointIndex();
        EXPECT_NEAR(path->GetTotalTime(), each.total, 1e-9);
        const double speed = path->GetDistance(1, last - 1) / path->GetTotalTime();
        for (int segment = 1; segment < last - 1; ++segment)
            EXPECT_NEAR(path->GetDistance(segment, segment + 1) / path->GetSegmentTime(segment), speed, 1e-3);
        for (int point = 0; point <= last; ++point)
            EXPECT_EQ(path->GetPointEvent(point)->states[0].speed, fromFile) << point;
        EXPECT_LT((At(0) + At(2) - At(1) - At(1)).Length(), 1e-3);
        EXPECT_LT((At(last) + At(last - 2) - At(last - 1) - At(last - 1)).Length(), 1e-3);
    }
}

TEST_F(ControlPointsTest, AnActorStillRestartsAtTheEndOfItsPath) {
    const WString name = editor().selection->CurrentActor()->Name();
    const auto add = [&](int point, CommandCode code, const WString& actor) {
        Program& program = path->GetPointEvent(point)->program;
        program.GetCommandPtr(program.AddCommand(code))->Set(CommandField::ActorName, actor);
    };
    add(1, command::Show, name);
    add(3, command::RestartPath, name);
    add(3, command::Hide, name);
    add(3, command::RestartPath, u"Another");
    using Codes = std::vector<CommandCode>;
    const Codes start{command::Show}, other{command::RestartPath}, end{command::RestartPath, command::Hide};
    const Codes whole{command::RestartPath, command::Hide, command::RestartPath};
    const struct {
        const char* name;
        int edited;
        std::function<void()> change;
        /// Expected commands at the visible control points.
        std::vector<Codes> commands;
    } cases[] = {
        {"reversed", 3, [this] { points().ReversePath(); }, {other, {}, end}},
        {"split", 2, [this] { points().AddControlPoint(false, true); }, {start, {}, {}, whole}},
        {"longer", 3, [this] { points().AddControlPoint(false, true); }, {start, {}, other, end}},
        {"longer by the mouse", 3, [this] { points().InsertControlPointAt(9, 9); }, {start, {}, other, end}},
        {"longer by an end point",
         4,
         [this] { points().AddControlPoint(false, true); },
         {start, {}, other, end}},
        {"shorter", 3, [this] { points().DeleteControlPoint(); }, {start, end}},
        {"shorter before", 2, [this] { points().DeleteControlPoint(); }, {start, whole}},
    };
    editor().pathView->SetLayerVisible(PathViewObject::EndPoints, true);
    for (const auto& [name, edited, change, commands] : cases) {
        SCOPED_TRACE(name);
        editor().selection->EditActorPathClicked(edited, 0);
        change();
        std::vector<Codes> present(path->PointCount() - 2);
        for (size_t i = 0; i < present.size(); ++i)
            for (const Command& each : path->GetPointEvent(static_cast<int>(i) + 1)->program)
                present[i].push_back(each.Code());
        EXPECT_EQ(present, commands);
        editor().undo->Undo();
    }
}

TEST_F(ControlPointsTest, TheSamePointStaysSelectedWhenThePathIsReversed) {
    editor().selection->EditActorPathClicked(3, 0);
    points().ReversePath();
    EXPECT_EQ(At(1), (Vector3{300, 300, 0}));
    EXPECT_EQ(Edited(), 1);
}

TEST_F(ControlPointsTest, TheSnapshotStaysWithItsPoint) {
    path->SetSnapshotPathPoint(3);
    points().AddControlPoint(false, true);
    EXPECT_EQ(path->GetSnapshotPathPoint(), 4);
    points().ReversePath();
    EXPECT_EQ(path->GetSnapshotPathPoint(), 1);
    editor().undo->Undo();
    EXPECT_EQ(path->GetSnapshotPathPoint(), 4);
}

} // namespace
} // namespace ambrel
