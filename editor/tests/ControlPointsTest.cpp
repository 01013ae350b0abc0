#include "editor/scene/ControlPoints.h"

#include "editor/scene/PathViewObject.h"
#include "editor/scene/UndoHistory.h"
#include "editor/tests/EditorTest.h"

namespace ambrel {
namespace {

/// An actor whose path goes from (100, 300) over (200, 200) to (300, 300).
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

    editor().pathView->SetShow(PathViewObject::EndPoints, true);
    editor().selection->EditActorPathClicked(5, 0);
    points().AddControlPoint(false, true);
    ASSERT_EQ(path->PointCount(), 7);
    EXPECT_EQ(At(6), (Vector3{450, 450, 0})) << "as far again as the last segment is long";
}

TEST_F(ControlPointsTest, APointIsInsertedAtAPlaceAndDeleted) {
    points().InsertControlPointAt(250, 120);
    EXPECT_EQ(At(3), (Vector3{250, 120, 0}));
    EXPECT_EQ(Edited(), 3);
    points().DeleteControlPoint();
    points().DeleteControlPoint();
    EXPECT_EQ(path->PointCount(), 4);
    EXPECT_EQ(Edited(), 2) << "the new last point";
    editor().undo->FreeUndoList();
    points().DeleteControlPoint();
    EXPECT_EQ(path->PointCount(), 4) << "no path is shorter";
    EXPECT_FALSE(editor().undo->CanUndo());
}

TEST_F(ControlPointsTest, PointsAreAlignedWithOneOfThem) {
    points().AlignControlPoints(2, 3, false, true);
    EXPECT_EQ(At(3), (Vector3{300, 200, 0}));
    EXPECT_EQ(At(1), (Vector3{100, 300, 0}));
    points().AlignControlPoints(1, ControlPoints::WholePath, true, false);
    for (int i = 0; i < 5; ++i) EXPECT_EQ(At(i).x, 100) << i;
    EXPECT_EQ(At(3).y, 200);
    editor().undo->FreeUndoList();
    points().AlignControlPoints(2, -1, true, true); // the mouse is on no point
    points().AlignControlPoints(2, 2, true, true);
    EXPECT_FALSE(editor().undo->CanUndo());
}

TEST_F(ControlPointsTest, TheSamePointStaysSelectedWhenThePathIsReversed) {
    editor().selection->EditActorPathClicked(3, 0);
    points().ReversePath();
    EXPECT_EQ(At(1), (Vector3{300, 300, 0}));
    EXPECT_EQ(Edited(), 1);
}

TEST_F(ControlPointsTest, TheSnapshotStaysWithItsPoint) {
    Actor& actor = *editor().selection->CurrentActor();
    actor.pathEndPoint = 3;
    points().AddControlPoint(false, true);
    EXPECT_EQ(actor.pathEndPoint, 4);
    points().ReversePath();
    EXPECT_EQ(actor.pathEndPoint, 1);
    editor().undo->Undo();
    EXPECT_EQ(actor.pathEndPoint, 4);
}

} // namespace
} // namespace ambrel
