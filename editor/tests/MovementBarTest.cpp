#include "editor/bars/MovementBar.h"

#include "editor/bars/PropertyBars.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/PathFixture.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "tests/support/ModelFiles.h"

namespace ambrel {
namespace {

using platform::Event;
using platform::EventKind;

class MovementBarTest : public PathFixture {
protected:
    MovementBarTest() : bar(*editor().bars->movement) {
        guiSettings.attended = false; // messages do not wait for an answer
        bar.Show();
        Select(2);
    }

    void Select(int point) {
        editor().selection->EditActorPathClicked(point, 0);
        bar.ShowValues();
        Pass();
    }
    template <class Gadget>
    Gadget& Find(int id) {
        const auto found =
            std::ranges::find_if(bar.GetChildren(), [id](GObject* child) { return child->GetId() == id; });
        return static_cast<Gadget&>(**found);
    }
    SpinObject& Spin(int id) { return Find<SpinObject>(id); }
    void Press(const char* toolTip) {
        const auto found = std::ranges::find_if(bar.GetChildren(), [&](GObject* child) {
            return child->GetToolTip() && StripFormatCodes(*child->GetToolTip()) == toolTip;
        });
        ASSERT_NE(found, bar.GetChildren().end()) << toolTip;
        Click(**found);
    }

    MovementBar& bar;
};

TEST_F(MovementBarTest, ASegmentKeepsTheTimeSetByTheAuthor) {
    Spin(5013).SetValue(9, 1);
    EXPECT_DOUBLE_EQ(path->GetTotalTime(), 9);
    Spin(5018).SetValue(2, 1);
    EXPECT_TRUE(path->IsSegmentLocked(2));
    EXPECT_EQ(Find<CheckBoxObject>(5016).GetCheckState(), 1);
    Spin(5013).SetValue(20, 1);
    EXPECT_DOUBLE_EQ(path->GetTotalTime(), 20);
    EXPECT_DOUBLE_EQ(path->GetSegmentTime(2), 2);

    // The field shows two decimals, so a smaller difference is not a change.
    Spin(5013).SetValue(20.008, 1);
    EXPECT_DOUBLE_EQ(path->GetTotalTime(), 20);
}

TEST_F(MovementBarTest, ALockedTotalTimeLeavesSomeTimeForEachSegment) {
    path->SetPathTime(12000);
    bar.ShowValues();
    EXPECT_EQ(Spin(5013).GetValue(), 12000);
    path->SetPathTime(3);
    Click(Find<CheckBoxObject>(5017));
    EXPECT_TRUE(Spin(5013).TestFlags(FLAG_DISABLED)) << "a locked total time cannot be changed";
    Spin(5018).SetValue(8, 1);
    EXPECT_NEAR(path->GetTotalTime(), 3, 1e-6);
    EXPECT_GT(path->GetSegmentTime(2), 2.9);
    EXPECT_NEAR(std::min(path->GetSegmentTime(1), path->GetSegmentTime(3)), 0.01, 1e-6);
    EXPECT_NEAR(Spin(5018).GetValue(), path->GetSegmentTime(2), 0.01);
}

TEST_F(MovementBarTest, IfAllSegmentsAreLockedTheNextSegmentChanges) {
    for (int segment = 1; segment <= 3; ++segment) path->LockSegment(segment);
    path->SetPathTime(6);
    path->SetKeepTotalTime(true);
    bar.ShowValues();
    const double both = path->GetSegmentTime(2) + path->GetSegmentTime(3);
    for (const double time : {0.5, 9.0}) {
        Spin(5018).SetValue(time, 1);
        EXPECT_NEAR(path->GetSegmentTime(2), std::min(time, both - 0.01), 1e-6);
        EXPECT_NEAR(path->GetTotalTime(), 6, 1e-6);
    }
}

TEST_F(MovementBarTest, ElasticityAppliesToThePathOrToOneControlPoint) {
    Click(Find<CheckBoxObject>(5023));
    Spin(5022).SetValue(1.5, 1);
    EXPECT_EQ(path->Curve().GetSegmentElasticity(2), 1.5);
    EXPECT_EQ(path->Curve().GetSegmentElasticity(3), 0.5);
    Select(3);
    EXPECT_EQ(Spin(5022).GetValue(), 0.5);
    Select(2);
    EXPECT_EQ(Spin(5022).GetValue(), 1.5);
    Click(Find<CheckBoxObject>(5023));
    EXPECT_FALSE(path->Curve().HasSegmentElasticity(2));
}

TEST_F(MovementBarTest, TheEndPointHasNoSegment) {
    Select(4);
    EXPECT_FALSE(Spin(5018).IsVisible());
    EXPECT_TRUE(Spin(5013).IsVisible());
    Select(1);
    EXPECT_TRUE(Spin(5018).IsVisible());
}

TEST_F(MovementBarTest, ReversingAPathKeepsTheSelectedControlPoint) {
    const Vector3 place = path->GetPosition(2);
    Press("Reverse the path");
    EXPECT_EQ(view->GetSelectedPoint(), 3);
    EXPECT_EQ(path->GetPosition(3), place);
}

class PathLibraryTest : public MovementBarTest {
protected:
    std::vector<std::string> Files() const {
        std::vector<std::string> names;
        for (const FolderEntry& entry : ListFolderEntries("c:\\paths\\*", TreatAsEmpty))
            names.push_back(entry.name.ToUtf8());
        return names;
    }
    void SaveAs(const WString& name) {
        path->SetName(name);
        Press("Save current path");
    }
    ListRequester& Question() { return static_cast<ListRequester&>(*ExclusiveObjects.back()); }
    void ChooseFirst() {
        const ListViewObject& list = *Question().GetListView();
        Click({static_cast<int>(list.ScreenX()) + 20, static_cast<int>(list.ScreenY()) + 20});
        Click(*Question().GetButton(0));
    }
};

TEST_F(PathLibraryTest, PathsAreSavedOnlyInTheirFolder) {
    for (const char* name : {"..\\..\\up", "../up", "c:\\up", "a\nb", "::RESOURCE:1"}) {
        SaveAs(name);
        EXPECT_THAT(Files(), testing::IsEmpty()) << name;
    }
    EXPECT_FALSE(FileExists("c:\\up.path"));
    SaveAs("..");
    SaveAs("Round the lake");
    SaveAs("Round the lake");
    EXPECT_THAT(Files(), testing::ElementsAre("...path", "Round the lake.path", "Round the lake1.path"));
}

TEST_F(PathLibraryTest, ASavedPathCanBeUsedForAnotherActor) {
    path->SetPathTime(7);
    SaveAs("Round the lake");
    Actor& other = AddButton({10, 10, 80, 40});
    StepPath& taken = *other.FirstPath();
    taken.SetPathZ(5);
    taken.SetSnapshotPathPoint(2);
    ActorState own;
    own.speed = 7;
    own.volume = 0.3;
    own.rate = 2;
    own.crop = {0.2, 0, 0.8, 1};
    for (int point = 0; point < 4; ++point) taken.GetPointEvent(point)->states[0] = own;
    editor().selection->EditActor(&other);
    bar.ShowValues();

    Press("Load a path");
    EXPECT_EQ(Question().GetButton(0)->GetState(), STATE_DISABLED);
    ChooseFirst();
    EXPECT_EQ(taken.PointCount(), 4);
    Click(*Question().GetButton(0));
    EXPECT_TRUE(ExclusiveObjects.empty());
    EXPECT_EQ(taken.PointCount(), 6);
    EXPECT_DOUBLE_EQ(taken.GetTotalTime(), 7);
    EXPECT_EQ(taken.GetPosition(3), (Vector3{300, 300, 5})) << "the actor keeps its depth";
    EXPECT_EQ(taken.GetSize(3).x, 80);
    for (int point = 0; point < 6; ++point)
        EXPECT_EQ(taken.GetPointEvent(point)->states[0], own)
            << "the actor keeps settings that do not belong to the path";
    EXPECT_NE(taken.GetName(), path->GetName());
    EXPECT_EQ(other.GetSnapshotPathPoint(), 2);

    editor().undo->Undo();
    EXPECT_EQ(other.FirstPath()->PointCount(), 4);
}

TEST_F(PathLibraryTest, AModelFillsItsFrameOnThePathOfAnotherActor) {
    const Vector3 size = path->GetSize(1);
    path->SetSize(3, {2 * size.x, 2 * size.y, COORD_UNSET}); // the actor grows along its path
    path->Key(3, PathTriple::Size);
    SaveAs("Round the lake");
    Write("sheet.dxf", fixture::Sheet{3}.AsDxf());
    const auto load = [this](double size) -> const StepPath& {
        Actor& model = *editor().currentChapter->AddActor(ActorTypeCode::Threed, folder + "sheet.dxf");
        StepPath& taken = *model.FirstPath();
        taken.SetSizeRange(0, 3, {size, size, COORD_UNSET});
        const double fits =
            dynamic_cast<const ThreeDeeObject&>(*model.FirstObject()).DistanceToFitModel(size, size);
        taken.SetLocalPositionRange(0, 3, {0, 0, fits});
        taken.SetRotationRange(0, 3, {0, 1, 0});
        editor().selection->EditActor(&model);
        bar.ShowValues();
        Press("Load a path");
        ChooseFirst();
        Click(*Question().GetButton(0));
        return taken;
    };
    const auto expectToFill = [this](const StepPath& taken) {
        const auto& model = dynamic_cast<const ThreeDeeObject&>(*editor().selection->Current().Object());
        for (const int point : {1, 3}) {
            const Vector3 size = taken.GetSize(point);
            EXPECT_NEAR(taken.GetLocalPosition(point).z, model.DistanceToFitModel(size.x, size.y), 1e-3);
        }
        EXPECT_EQ(taken.GetRotation(3).y, 1);
    };
    const StepPath& first = load(100);
    EXPECT_EQ(first.GetSize(3).x, 200);
    expectToFill(first);

    DeleteFileForced("c:\\paths\\Round the lake.path");
    Press("Save current path");
    expectToFill(load(300));
}

TEST_F(PathLibraryTest, LoadingAPathWithoutActionsKeepsTheActionsOfTheActor) {
    using Codes = std::vector<std::vector<CommandCode>>;
    const auto fill = [](Actor& actor, int point, CommandCode code) {
        Program& program = actor.FirstPath()->GetPointEvent(point)->program;
        program.GetCommandPtr(program.AddCommand(code))->Set(CommandField::ActorName, actor.Name());
    };
    /// Loads the saved path for an actor that passes this number of points. Returns the actions of each point
    /// afterwards.
    const auto load = [&](int points) {
        Actor& actor = AddButton({10, 10, 80, 40});
        while (actor.FirstPath()->PointCount() < points + 2) actor.FirstPath()->AppendPoint();
        fill(actor, 1, command::Show);
        fill(actor, points, command::Hide);
        fill(actor, points, command::RestartPath);
        editor().selection->EditActor(&actor);
        bar.ShowValues();
        Press("Load a path");
        ChooseFirst();
        Click(*Question().GetButton(0));
        Codes present(actor.FirstPath()->PointCount() - 2);
        for (size_t i = 0; i < present.size(); ++i)
            for (const Command& command : actor.FirstPath()->GetPointEvent(static_cast<int>(i) + 1)->program)
                present[i].push_back(command.Code());
        return present;
    };
    SaveAs("Round the lake");
    EXPECT_EQ(load(2), (Codes{{command::Show}, {}, {}, {command::RestartPath, command::Hide}}));
    EXPECT_EQ(load(4), (Codes{{command::Show}, {}, {}, {command::Hide, command::RestartPath}}));
    EXPECT_EQ(load(6), (Codes{{command::Show}, {}, {}, {command::RestartPath, command::Hide}}));

    fill(*editor().currentChapter->GetFirstActor(), 2, command::MediaPlay);
    editor().selection->EditActor(editor().currentChapter->GetFirstActor());
    SaveAs("A first one with actions");
    EXPECT_EQ(load(2), (Codes{{}, {command::MediaPlay}, {}, {}}));
}

TEST_F(PathLibraryTest, APathIsRenamedOnlyIfItIsSaved) {
    Press("Save and rename current path");
    Question().GetGadget(1)->SetText("a/b");
    Click(*Question().GetButton(0));
    EXPECT_EQ(path->GetName(), WString("Path 01"));
    Press("Save and rename current path");
    Question().GetGadget(1)->SetText("Loop");
    Click(*Question().GetButton(0));
    EXPECT_EQ(path->GetName(), WString("Loop"));
    EXPECT_THAT(Files(), testing::ElementsAre("Loop.path"));

    // Damaged path files are not listed.
    Write("data/ambrel/paths/Damaged.path", "FPT2");
    Press("Delete a saved path");
    EXPECT_EQ(Question().GetListView()->GetRowCount(), 1);
    ChooseFirst();
    EXPECT_THAT(Files(), testing::ElementsAre("Damaged.path"));
}

} // namespace
} // namespace ambrel
