/*
 * Changes actors through the editor's value, layout and file commands and checks the placement,
 * control points and undo steps that result. Each test adds actors to an open scene, selects them
 * and then changes the whole selection or one actor by its index in it. Results are read from the
 * object, whose placement starts at the left and top edges, or from the step path, whose positions
 * are centres: an actor at x 100 with width 80 has its control points at 140. Outcomes also depend
 * on whether the page Path is open and where a combined undo step ends.
 */
#include "editor/scene/ActorValues.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/MenuCommand.h"
#include "editor/scene/ActorLayout.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/EditorTest.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "tests/support/ModelFiles.h"

namespace ambrel {
namespace {

using testing::ElementsAre;

class ActorValuesTest : public EditorTest {
protected:
    ActorValuesTest() {
        Start();
        // The tests compare exact coordinates, so the grid stays off unless a test turns it on to
        // show that a command ignores it.
        editor().prefs.useGrid = false;
        EditNewScene(u"Scene");
    }
    ActorValues& values() { return *editor().values; }
    Selection& selection() { return *editor().selection; }
    // The click adds the actor to the selection instead of replacing it. Actors therefore have
    // selection indexes in the order of these calls, and the one added last is the current actor
    // that the "ToCurrent" layout commands use as their model.
    Actor& AddSelected(const Rect& place) {
        Actor& actor = AddButton(place);
        selection().ActorObjectClicked(actor.FirstObject(), true);
        return actor;
    }
    void Move(const Actor& actor, const Rect& place) {
        // The actor is addressed by its index in the selection, so it must be selected before this
        // is called.
        values().MoveAndResize(selection().IndexOf(&actor), place);
    }
    static Rect ActorRect(const Actor& actor) {
        const Rect& place = actor.FirstObject()->GetPlacement();
        return {place.x, place.y, place.width, place.height};
    }
    // An unset width and height keep the size and make the change a pure move. That matters for
    // actors with a locked position, which refuse a pure move but let a resize shift their edges.
    static Rect MovedTo(double x, double y) { return {x, y, COORD_UNSET, COORD_UNSET}; }
    /// Returns the X coordinates of the control points that the actor passes.
    static std::vector<double> Xs(const Actor& actor) {
        std::vector<double> xs;
        // The first and the last point are left out, because the actor does not stop there; they
        // only give the path its direction at both ends. A new actor has points 0 to 3, so the
        // result holds points 1 and 2.
        for (int point = 1; point < actor.FirstPath()->GetLastPointIndex(); ++point)
            xs.push_back(actor.FirstPath()->GetPosition(point).x);
        return xs;
    }
};

TEST_F(ActorValuesTest, SingleControlPointsAreMovedOnlyWhileThePagePathIsOpen) {
    Actor& actor = AddSelected({100, 100, 80, 40});
    Move(actor, MovedTo(200, 50));
    EXPECT_THAT(Xs(actor), ElementsAre(240, 240));
    // From here on point 1 is the one being edited. The same selection must lead to different
    // results below, depending only on which page is open.
    selection().EditActorPathClicked(1, 0);
    Move(actor, MovedTo(100, 50));
    EXPECT_THAT(Xs(actor), ElementsAre(140, 140)) << "the actor does not move, so all control points change";
    editor().bars->OpenPage(Page::TimeLine);
    Move(actor, MovedTo(110, 50));
    EXPECT_THAT(Xs(actor), ElementsAre(150, 150)) << "the page Time Line does not move single control points";
    // Brings both points back to 140, so that the next move shows clearly which of them changes.
    Move(actor, MovedTo(100, 50));
    editor().bars->OpenPage(Page::Path);
    Move(actor, MovedTo(20, 50));
    EXPECT_THAT(Xs(actor), ElementsAre(60, 140)) << "while the page Path is open, one control point is moved";
    // Point 1 is now at 60 and point 2 at 140. The start point continues this line backwards by
    // the same distance of 80, which gives -20.
    EXPECT_EQ(actor.FirstPath()->GetPosition(0).x, 60 - 80)
        << "the start control point lies in line with the path";
    Move(actor, {COORD_UNSET, COORD_UNSET, 100, 60});
    EXPECT_EQ(actor.FirstPath()->GetSize(2).x, 100) << "the size changes at all control points";
}

TEST_F(ActorValuesTest, AnActorThatDoesNotMoveChangesAtAllControlPoints) {
    Actor& actor = AddSelected({100, 100, 80, 40});
    StepPath& path = *actor.FirstPath();
    // Reads the widths anew at each call, because the path changes between the checks.
    const auto widths = [&path] { return std::pair(path.GetSize(1).x, path.GetSize(2).x); };
    for (const int point : {1, 2}) {
        SCOPED_TRACE(point);
        selection().EditActorPathClicked(point, 0);
        // Transparency is set to 100 at point 1 and 200 at point 2. Unlike position and size, it
        // belongs to the single control point even if the actor stands still, which the check
        // after the loop confirms.
        values().EditActorSetAlpha(100 * point, false);
        values().EditActorSetX(200 + point);
        values().EditActorSetY(90 + point);
        values().EditActorSetW(50 + point);
        EXPECT_THAT(Xs(actor), ElementsAre(200 + point, 200 + point));
        EXPECT_EQ(path.GetPosition(1).y, path.GetPosition(2).y);
        EXPECT_EQ(widths(), std::pair(50. + point, 50. + point));
    }
    EXPECT_NE(path.GetPointEvent(1)->states[0].alpha, path.GetPointEvent(2)->states[0].alpha);
    // Both widths are 52 here. A difference of 1e-10 must not count as two sizes chosen by the
    // author, so the following changes still have to reach both points.
    path.SetSize(1, {path.GetSize(2).x + 1e-10, COORD_UNSET, COORD_UNSET}); // a rounding error
    for (const double width : {60., 52.}) {
        values().EditActorSetW(width);
        EXPECT_EQ(widths(), std::pair(width, width));
    }
    // Point 2 was clicked last, so with the page open only its width becomes 70. After the page is
    // closed the widths 52 and 70 really differ, and for that reason the value 80 again goes to
    // point 2 alone.
    editor().bars->OpenPage(Page::Path);
    values().EditActorSetW(70);
    editor().bars->TogglePage(Page::Path);
    values().EditActorSetW(80);
    EXPECT_EQ(widths(), std::pair(52., 80.))
        << "the author has set different sizes, so only one of them changes";
}

TEST_F(ActorValuesTest, SeveralActorsMoveWithTheirPaths) {
    // Gives the actor one x coordinate for each control point, including the start and end points,
    // and marks each position as set at that point. The look is updated afterwards, because the
    // path is changed directly and the object on the canvas has to follow it.
    const auto places = [this](Actor& actor, std::vector<double> xs) {
        for (size_t i = 0; i < xs.size(); ++i) {
            actor.FirstPath()->SetPosition(static_cast<int>(i), {xs[i], 100, 0});
            actor.FirstPath()->GetPointEvent(static_cast<int>(i))->keyed = property::Position;
        }
        selection().EditActorUpdateLook(selection().IndexOf(&actor));
    };
    Actor& still = AddSelected({100, 100, 80, 40});
    Actor& moving = AddSelected({300, 100, 80, 40});
    places(moving, {240, 340, 440, 540});
    // Each target is computed from the actor's present left edge, so both actors shift by the same
    // distance wherever they are.
    const auto moveBoth = [&](double way) {
        for (const Actor* actor : {&still, &moving}) Move(*actor, MovedTo(ActorRect(*actor).x + way, 80));
    };
    moveBoth(10);
    EXPECT_THAT(Xs(still), ElementsAre(150, 150));
    EXPECT_THAT(Xs(moving), ElementsAre(350, 450));
    EXPECT_EQ(moving.FirstPath()->GetPosition(0).x, 250);
    editor().bars->OpenPage(Page::Path);
    moveBoth(10);
    // The sum is 350 + 450 + 10. Checking the sum instead of the single values shows that exactly
    // one point moved by 10, without depending on which of the two is being edited.
    EXPECT_EQ(Xs(moving)[0] + Xs(moving)[1], 810)
        << "while the page Path is open, one control point is moved";
    editor().bars->TogglePage(Page::Path);

    selection().SelectOnly(moving);
    // The length has a sign. If it is the same after flipping, the path was shifted as a whole and
    // not mirrored point by point, which would have turned the sign around.
    const double length = Xs(moving)[1] - Xs(moving)[0];
    editor().layout->FlipHorizontally();
    EXPECT_EQ(Xs(moving)[1] - Xs(moving)[0], length) << "a single actor is flipped with its whole path";
    // With only this actor selected, the move changes a single control point, even though the page
    // Path is closed. In the group above, the same kind of move shifted the whole path.
    Move(moving, MovedTo(0, 80));
    EXPECT_NE(Xs(moving)[1] - Xs(moving)[0], length);
}

TEST_F(ActorValuesTest, ArrangingActorsIgnoresTheGrid) {
    Actor& actor = AddSelected({101, 102, 80, 40});
    editor().prefs.useGrid = true;
    editor().prefs.gridX = editor().prefs.gridY = 5;
    Move(actor, MovedTo(101, 102));
    EXPECT_FALSE(editor().undo->CanUndo()) << "the actor is already at this position";
    Move(actor, MovedTo(12, 13.5));
    // The top edge 13.5 plus half the height of 40 gives the centre 33.5. With a grid of 5, a
    // command that obeyed the grid could not leave the actor there.
    EXPECT_EQ(actor.FirstPath()->GetPosition(1).y, 33.5);
    Move(actor, MovedTo(12, 14));
    EXPECT_EQ(ActorRect(actor), Rect(12, 14, 80, 40)) << "a difference of half a pixel is not ignored";
    Move(actor, {11, 15, 83, 40});
    EXPECT_EQ(ActorRect(actor), Rect(11, 15, 83, 40));
}

TEST_F(ActorValuesTest, LockedActorsAreNotChanged) {
    Actor& actor = AddSelected({100, 100, 80, 40});
    actor.positionLocked = true;
    Move(actor, MovedTo(0, 0));
    EXPECT_EQ(ActorRect(actor), Rect(100, 100, 80, 40));
    // Here the size is given too, so this counts as resizing, not as moving.
    Move(actor, {90, 90, 90, 50});
    EXPECT_EQ(ActorRect(actor), Rect(90, 90, 90, 50))
        << "resizing moves the edges although the position is locked";
    actor.sizeLocked = true;
    // With both locks set, neither a complete rectangle nor a single typed value may change
    // anything.
    Move(actor, {5, 5, 100, 60});
    values().EditActorSetX(300);
    values().EditActorSetH(7);
    EXPECT_EQ(ActorRect(actor), Rect(90, 90, 90, 50));
}

TEST_F(ActorValuesTest, RoundingErrorsDoNotMakeAnActorMove) {
    // Each case is the distance between the two points and the place where point 2 must end. With
    // 2e-13 the actor counts as standing still, so both points go to 250. With 5 it really moves,
    // so point 2 stays at 145 while point 1 goes to 250.
    for (const auto& [difference, other] : {std::pair(2e-13, 250.0), {5.0, 140.0 + 5}}) {
        Actor& actor = AddButton({100, 100, 80, 40});
        selection().EditActor(&actor);
        StepPath& path = *actor.FirstPath();
        path.SetPosition(2, path.GetPosition(1) + Vector3{difference, 0, 0});
        selection().EditActorPathClicked(1, 0);
        for (const double x : {150, 210}) {
            // Keeps the two moves apart, so that the second one has to decide again whether the
            // actor moves, from the positions that the first one left.
            editor().undo->EndCombinedUndoStep();
            Move(actor, MovedTo(x, 100));
        }
        EXPECT_NEAR(path.GetPosition(1).x, 250, 0.01);
        EXPECT_NEAR(path.GetPosition(2).x, other, 0.01);
    }
}

TEST_F(ActorValuesTest, OneDragIsOneUndoStep) {
    Actor& first = AddSelected({100, 100, 80, 40});
    Actor& second = AddSelected({300, 100, 80, 40});
    // Closes the step that is still open, so that the moves below cannot be joined to anything
    // done before.
    editor().undo->EndCombinedUndoStep();
    for (int x = 1; x <= 10; ++x) {
        // The moves alternate between two actors, and still all twenty of them must be joined into
        // one step. A rule that only joined changes of the same actor would fail here.
        Move(first, MovedTo(100 + x, 100));
        Move(second, MovedTo(300 + x, 100));
    }
    editor().undo->Undo();
    EXPECT_EQ(ActorRect(first).x, 100);
    EXPECT_EQ(ActorRect(second).x, 300);
    EXPECT_FALSE(editor().undo->CanUndo());
    editor().undo->Redo();
    EXPECT_EQ(ActorRect(second).x, 310);
}

TEST_F(ActorValuesTest, ReloadingImagesAlsoReloadsModels) {
    Write("sheet.dxf", fixture::Sheet{3}.AsDxf());
    const Actor& actor = *editor().currentChapter->AddActor(ActorTypeCode::Threed, folder + "sheet.dxf");
    const auto& model = dynamic_cast<const ThreeDeeObject&>(*actor.FirstObject());
    // A sheet of 3 has 3 x 3 squares of two triangles each, which makes 18; a sheet of 5 has 50.
    EXPECT_EQ(model.GetMesh()->triangles.size(), 18u);
    Write("sheet.dxf", fixture::Sheet{5}.AsDxf());
    QueueMenuCommand(editor(), MenuCommand::ReloadImages);
    // The command is only queued, so it takes a pass of the editor to carry it out. The reference
    // to the model is used again afterwards: reloading has to exchange the mesh inside the same
    // object.
    Pass();
    ASSERT_TRUE(model.GetMesh());
    EXPECT_EQ(model.GetMesh()->triangles.size(), 50u);
}

TEST_F(ActorValuesTest, ModelsGrowWhenTheirSceneIsInsertedIntoALargerCanvas) {
    Write("sheet.dxf", fixture::Sheet{3}.AsDxf());
    const Actor& actor = *editor().currentChapter->AddActor(ActorTypeCode::Threed, folder + "sheet.dxf");
    // Measured for 200 x 200 although the new actor is only 100 wide, because the canvas is
    // doubled before the scene is inserted and the frame must grow with it.
    const double fits =
        dynamic_cast<const ThreeDeeObject&>(*actor.FirstObject()).DistanceToFitModel(200, 200);
    Vision& presentation = *editor().presentation;
    presentation.Save(folder + "work.vzn");
    // Gives the open scene a name of its own, so that it differs from the scene in the saved file.
    presentation.Scenes().front()->SetName("Own");
    presentation.properties.canvasWidth *= 2;
    presentation.properties.canvasHeight *= 2;
    const int joined = presentation.Merge(folder + "work.vzn");
    const StepPath& path = *presentation.Scenes()[joined]->Actors().back()->FirstPath();
    EXPECT_EQ(path.GetSize(1).x, 200);
    EXPECT_NEAR(path.GetLocalPosition(1).z, fits, 1e-3);
}

TEST_F(ActorValuesTest, AModelGrowsWithItsFrame) {
    Write("sheet.dxf", fixture::Sheet{3}.AsDxf());
    Actor& actor = *editor().currentChapter->AddActor(ActorTypeCode::Threed, folder + "sheet.dxf");
    editor().selection->SetupEditHooks(actor);
    selection().EditActor(&actor);
    const StepPath& path = *actor.FirstPath();
    // The z coordinate of the local position is the distance of the model. It is read at the
    // control point that is being edited, and read anew at each call.
    const auto distance = [&] {
        return path.GetLocalPosition(selection().editActors[0].GetEditPointIndex()).z;
    };
    const auto& model = dynamic_cast<const ThreeDeeObject&>(*actor.FirstObject());
    const double before = distance(), filled = model.DistanceToFitModel(100, 100);
    ASSERT_GT(before, 100);
    EXPECT_NEAR(before, filled, 1e-3);
    Move(actor, {50, 50, 520, 500});
    EXPECT_NEAR(distance(), model.DistanceToFitModel(520, 500), 1e-3);
    EXPECT_EQ(path.GetLocalPosition(1).z, path.GetLocalPosition(2).z)
        << "the distance changes at all control points";
    editor().undo->Undo();
    EXPECT_EQ(distance(), before) << "size and distance are one undo step";
    values().EditActorSetW(50);
    // A frame 1 pixel high leaves the model hardly any room, so it must move very far away to fit.
    // Returning to 100 x 100 must then restore the first distance, which shows that such an
    // extreme value does not spoil later ones.
    values().EditActorSetH(1);
    EXPECT_GT(distance(), 1000);
    values().EditActorSetW(100);
    values().EditActorSetH(100);
    EXPECT_NEAR(distance(), before, 0.1);

    // If the actor gets another model file, the new model is completely visible, too. If a model cannot be
    // shown, a message gives the reason.
    Write("strip.dxf", "0\n3DFACE\n10\n0\n20\n0\n11\n9\n21\n0\n12\n9\n22\n1\n13\n0\n23\n1\n0\nEOF\n");
    // A distance that fits neither model. It shows that the new file really causes a new distance,
    // and that undo returns to the author's value instead of computing a fitting one.
    values().EditActorLocZ(20);
    editor().undo->EndCombinedUndoStep();
    editor().actors->ChangeActorFile(actor, folder + "strip.dxf", true);
    const auto& strip = dynamic_cast<const ThreeDeeObject&>(*actor.FirstObject());
    EXPECT_LT(strip.DistanceToFitModel(100, 100), before - 10);
    EXPECT_NEAR(distance(), strip.DistanceToFitModel(100, 100), 1e-3);
    EXPECT_FALSE(HasNotifications());
    editor().undo->Undo();
    EXPECT_EQ(distance(), 20);
    // A drawing with only a line has no faces to show, so the message is expected here, while the
    // strip above, one face of 9 x 1, is accepted.
    Write("lines.dxf", "0\nLINE\n10\n1\n0\nEOF\n");
    editor().actors->ChangeActorFile(actor, folder + "lines.dxf", true);
    EXPECT_TRUE(HasNotifications());
    Answer(platform::key::Enter);
    Pass();
}

TEST_F(ActorValuesTest, ATextKeepsTheSizeThatItsAuthorGaveIt) {
    Actor& actor = *editor().actors->AddActor(ActorTypeCode::Text, "Words");
    const double height = actor.FirstObject()->GetHeight();
    // A text with a locked size would ignore the height set in the next line.
    actor.sizeLocked = false;
    values().EditActorSetH(height + 13);
    // Leaves the scene and opens it again, because the text must not be fitted to its words anew
    // when it is shown the next time.
    editor().scenes->EnterEditChapterView();
    editor().scenes->EnterEditActorView();
    EXPECT_EQ(actor.FirstObject()->GetHeight(), height + 13);
}

TEST_F(ActorValuesTest, TypedValuesApplyToAllSelectedActors) {
    Actor& first = AddSelected({100, 100, 80, 40});
    Actor& second = AddSelected({300, 100, 80, 40});
    second.positionLocked = true;
    values().EditActorSetX(-64999.6);
    EXPECT_FALSE(editor().undo->CanUndo()) << "this value means that nothing was typed";
    values().EditActorSetX(500);
    // Typed x values are centres: 501 with a width of 200 gives the left edge 401. The second
    // actor has a locked position and keeps its centre 340, so the same width gives 240.
    values().EditActorSetX(501);
    values().EditActorSetW(200);
    EXPECT_EQ(ActorRect(first), Rect(401, 100, 200, 40));
    EXPECT_EQ(ActorRect(second), Rect(240, 100, 200, 40)) << "the centre stays in place";
    values().EditActorSetXRot(0.5);
    EXPECT_EQ(second.FirstPath()->GetRotation(1).x, 0.5);
    // Three undo steps cover the rotation, the width and the x value. The values 500 and 501 share
    // one step.
    editor().undo->Undo();
    editor().undo->Undo();
    editor().undo->Undo();
    EXPECT_EQ(ActorRect(first), Rect(100, 100, 80, 40)) << "values that change repeatedly are one undo step";
    EXPECT_FALSE(editor().undo->CanUndo());
}

TEST_F(ActorValuesTest, ActorsMoveInFrontOfAndBehindAllOthers) {
    Actor& first = AddButton({0, 0, 80, 40});
    Actor& second = AddSelected({0, 0, 80, 40});
    first.FirstPath()->SetPathZ(7);
    second.FirstPath()->SetPathZ(3);
    values().EditActorMoveZToFront();
    // The other actor lies at 7, so the front is 8. The start point is checked here and the end
    // point below, because the depth must change along the whole path.
    EXPECT_EQ(second.FirstPath()->GetPosition(0).z, 8);
    EXPECT_EQ(second.FirstObject()->GetZ(), 8);
    values().EditActorMoveZ(-1, true);
    values().EditActorMoveZToBack();
    EXPECT_EQ(second.FirstPath()->GetPosition(3).z, 6);

    Actor& third = AddSelected({0, 0, 80, 40});
    third.FirstPath()->SetPathZ(2);
    const auto depths = [&] {
        return std::pair(second.FirstPath()->GetPosition(1).z, third.FirstPath()->GetPosition(1).z);
    };
    // Only unselected actors count as others. The first actor at 7 is the limit, and the selected
    // ones, at 6 and 2, close up in front of it as 9 and 8.
    values().EditActorMoveZToFront();
    EXPECT_EQ(depths(), std::pair(9., 8.)) << "the actors keep their order";
    values().EditActorMoveZToBack();
    EXPECT_EQ(depths(), std::pair(6., 5.));
}

TEST_F(ActorValuesTest, ActorsThatStayOnMoveInFrontOfAndBehindAllScenes) {
    AddButton({0, 0, 80, 40}).FirstPath()->SetPathZ(30);
    EditNewScene("Later");
    AddButton({0, 0, 80, 40}).FirstPath()->SetPathZ(9);
    Actor& logo = AddSelected({0, 0, 80, 40});
    logo.FirstPath()->SetPathZ(10);
    logo.persistence = Actor::Persistence::Always;
    // Such an actor is visible in other scenes too, so their actors count as well. The foremost
    // one lies at 30 in the first scene and the rearmost at 9, and the distance kept is 100
    // instead of 1.
    values().EditActorMoveZToFront();
    EXPECT_EQ(logo.FirstPath()->GetPosition(1).z, 130);
    values().EditActorMoveZToBack();
    EXPECT_EQ(logo.FirstPath()->GetPosition(1).z, 9 - 100);
}

TEST_F(ActorValuesTest, ActorsWithADepthMoveInFrontOfAndBehindAllOthers) {
    Actor& deep = AddSelected({0, 0, 80, 40});
    Actor& flat = AddButton({0, 0, 80, 40});
    flat.FirstPath()->SetPathZ(7);
    // The depth of 150 must not enlarge the step: the actor still lands just 1 in front of or
    // behind the other one at 7.
    values().EditActorSetD(150);
    values().EditActorMoveZToFront();
    EXPECT_EQ(deep.FirstObject()->GetZ(), 8);
    values().EditActorMoveZToBack();
    EXPECT_EQ(deep.FirstObject()->GetZ(), 6);
}

TEST_F(ActorValuesTest, LayoutCommandsArrangeTheSelection) {
    editor().presentation->properties.canvasWidth = 800;
    ActorLayout& layout = *editor().layout;
    const auto xs = [this] {
        std::vector<double> result;
        for (const EditActorInfo& record : selection().editActors) result.push_back(record.Object()->GetX());
        return result;
    };
    AddSelected({10, 0, 10, 10});
    layout.AlignRight();
    EXPECT_FALSE(editor().undo->CanUndo()) << "a single actor cannot be aligned";
    AddSelected({50, 20, 30, 10});
    AddSelected({30, 40, 20, 10});

    struct Case {
        void (ActorLayout::*command)();
        std::vector<double> xs;
    };
    // The actors start at 10, 50 and 30 with widths of 10, 30 and 20, and the last is the current
    // one. Its right edge is 50, so aligning to it gives 40, 20 and 30. For even spacing, the span
    // from 10 to 80 less the widths of 60 leaves two gaps of 5, so the third actor goes to 25.
    // Flipping mirrors at the canvas width: 800 - 10 - 10 = 780.
    const Case cases[] = {
        {&ActorLayout::AlignToCurrentLeft, {30, 30, 30}},
        {&ActorLayout::AlignToCurrentRight, {40, 20, 30}},
        {&ActorLayout::AlignToCurrentBottomRight, {40, 20, 30}},
        {&ActorLayout::AlignLeft, {10, 10, 10}},
        {&ActorLayout::AlignRight, {70, 50, 60}},
        {&ActorLayout::SpaceEvenlyAcross, {10, 50, 25}},
        {&ActorLayout::CentreHorizontally, {395, 385, 390}},
        {&ActorLayout::FlipHorizontally, {780, 720, 750}},
    };
    editor().prefs.useGrid = true; // commands of the Layout menu must ignore the grid
    for (const Case& each : cases) {
        (editor().layout.get()->*each.command)();
        EXPECT_EQ(xs(), each.xs);
        // Each case needs the starting positions again. That nothing is left to undo also proves
        // that the command changed all three actors in one step.
        editor().undo->Undo();
        EXPECT_FALSE(editor().undo->CanUndo());
    }
    layout.MakeSameSize();
    EXPECT_EQ(selection().editActors[0].Object()->GetWidth(), 20);
}

TEST_F(ActorValuesTest, AligningActorsAgainDoesNotMoveThemByHalfAPixel) {
    editor().presentation->properties.canvasWidth = 800;
    Actor& odd = AddSelected({100, 0, 121, 10});
    Actor& even = AddSelected({10, 40, 120, 10});
    // With the centre at 400, the width 121 gives a left edge of 339.5, between two pixels, while
    // the width 120 gives exactly 340. Aligning the left edges has to settle this difference once.
    editor().layout->CentreHorizontally();
    EXPECT_THAT(Xs(odd), ElementsAre(400, 400));
    EXPECT_THAT(Xs(even), ElementsAre(400, 400));
    editor().layout->AlignToCurrentLeft();
    EXPECT_EQ(values().ActorRect(0).x, values().ActorRect(1).x);
    const double seen = ActorRect(odd).x;
    // Both left edges already agree, so another alignment must find nothing to do. If it rounded
    // again, the actors would creep by half a pixel with each command.
    editor().layout->AlignLeft();
    EXPECT_EQ(ActorRect(odd).x, seen);
    EXPECT_EQ(ActorRect(even).x, seen);
}

} // namespace
} // namespace ambrel
