#include "engine/actors/ThreedActor.h"
#include "engine/actors/tests/ActorTest.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/CriticalError.h"
#include "engine/host/plugins/Plugin.h"

#include <numbers>

namespace ambrel {

namespace {

/// Provides an actor with a 3D model in the centre of the canvas.
class ModelActorTest : public ActorTest {
protected:
    ModelActorTest() {
        renderer.Get()->Initialise(nullptr, {}, plugins);
        veltro3D = renderer.Get();
    }
    ~ModelActorTest() override {
        actor.reset();
        DeleteAllQueuedObjects(); // deletes the actor's object while its model can still be released
        renderer.Get()->Shutdown();
        veltro3D = nullptr;
    }

    /// Creates a model file with a white square.
    WString MakeModel(const std::string& name) const {
        constexpr int outline[][2] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
        std::ofstream out(folder / name);
        out << "0\n3DFACE\n";
        for (int corner = 0; corner < 4; ++corner) {
            const auto& [x, y] = outline[corner];
            out << 10 + corner << '\n' << x << '\n' << 20 + corner << '\n' << y << '\n';
        }
        out << "0\nEOF\n";
        return FileName(name);
    }
    void Show(const WString& model) {
        fixture::Actor description = fixture::Threed(u"Model", model.Utf16Text());
        for (fixture::Point& point : description.path.points) {
            point.x = 320;
            point.y = 240;
            point.width = point.height = 200;
        }
        actor = Read(description);
        StepPath& path = *actor->FirstPath();
        // At a distance of 240, one unit of the model is one pixel.
        path.SetLocalPositionRange(0, path.GetLastPointIndex(), {0, 0, 240});
        StartScene(*actor);
        actor->UpdateToTime(0.1);
    }
    void Turn(double angle) {
        StepPath& path = *actor->FirstPath();
        path.SetRotationRange(0, path.GetLastPointIndex(), {0, angle, 0});
        actor->UpdateToTime(0.2);
    }

    const WString plugins = StoredPath(AMBREL_SUITE "/PlugIns/");
    Plugin<Veltro3D> renderer{plugins + Veltro3D::ModuleName};
    std::unique_ptr<Actor> actor;
};

TEST_F(ModelActorTest, AModelStandsOnTheCanvasAndTurns) {
    Show(MakeModel("square.dxf"));
    EXPECT_EQ(Seen(320, 240), 0xFFFFFFu);
    EXPECT_EQ(Seen(225, 240), 0xFFFFFFu);
    EXPECT_EQ(Seen(215, 240), 0u);
    Turn(std::numbers::pi / 2);
    EXPECT_EQ(Seen(225, 240), 0u) << "the model is turned by 90 degrees, so only its edge is visible";
    Turn(std::numbers::pi);
    EXPECT_EQ(Seen(225, 240), 0xFFFFFFu) << "faces in drawings are visible from both sides";
    actor->SetPurgeState(true);
    actor->SetPurgeState(false);
    EXPECT_EQ(Seen(225, 240), 0xFFFFFFu);
    Call(*actor, "rotate", {"0", "90", "0"});
    EXPECT_EQ(Seen(225, 240), 0u) << "a script must turn the model at once";
}

TEST_F(ModelActorTest, AModelFillsItsFrameWhileItGrows) {
    fixture::Actor description = fixture::Threed(u"Model", MakeModel("square.dxf").Utf16Text());
    for (fixture::Point& point : description.path.points) {
        point.x = 320;
        point.y = 240;
        point.seconds = 4;
    }
    actor = Read(description);
    StepPath& path = *actor->FirstPath();
    const auto& model = static_cast<const ThreeDeeObject&>(*actor->FirstObject());
    const int last = path.GetLastPointIndex();
    for (int point = 0; point <= last; ++point) {
        const double size = point < 2 ? 40 : 400;
        path.SetSize(point, {size, size, 0});
        path.SetLocalPosition(point, {0, 0, model.DistanceToFitModel(size, size)});
    }
    StartScene(*actor);
    for (const double time : {0.1, 2.1}) actor->UpdateToTime(time);
    const double frame = model.GetWidth();
    EXPECT_NEAR(frame, 220, 2);
    // The diagonal of the model is as long as the frame is wide, or slightly shorter.
    const int inside = static_cast<int>(frame * 0.3), outside = static_cast<int>(frame * 0.37);
    EXPECT_EQ(Seen(320 + inside, 240), 0xFFFFFFu);
    EXPECT_EQ(Seen(320 + outside, 240), 0u);
}

TEST_F(ModelActorTest, AModelGrowsAndShrinksWithAFrameThatIsResized) {
    Show(MakeModel("square.dxf"));
    const auto resize = [this](double by) {
        actor->ChangePath(PathTriple::Size, {by, by, COORD_UNSET}, true);
        actor->MoveToPathPosition();
    };
    resize(200);
    EXPECT_EQ(Seen(320 + 155, 240), 0xFFFFFFu);
    EXPECT_EQ(Seen(320 + 180, 240), 0u);
    resize(-280);
    EXPECT_EQ(Seen(320 + 50, 240), 0xFFFFFFu);
    EXPECT_EQ(Seen(320 + 61, 240), 0u);
    resize(80);
    EXPECT_NEAR(actor->FirstPath()->GetLocalPosition(1).z, 240, 0.01);
}

TEST_F(ModelActorTest, AModelMayBeLargerThanTheMonitor) {
    Show(MakeModel("square.dxf"));
    auto& model = static_cast<ThreeDeeObject&>(*actor->FirstObject());
    constexpr double size = 9000;
    model.Resize({320 - size / 2, 240 - size / 2, COORD_UNSET, size, size, COORD_UNSET});
    EXPECT_EQ(model.GetWidth(), size);
    EXPECT_LT(model.GetBitmap()->GetWidth(), size / 2);
    // Although the frame is huge, one unit of the model still is one pixel.
    EXPECT_EQ(Seen(240, 240), 0xFFFFFFu);
    EXPECT_EQ(Seen(400, 240), 0xFFFFFFu);
    EXPECT_EQ(Seen(200, 240), 0u);
    EXPECT_EQ(Seen(440, 240), 0u);
}

TEST_F(ModelActorTest, ASavedModelIsCutOut) {
    Show(MakeModel("square.dxf"));
    actor->FirstObject()->Resize({COORD_UNSET, COORD_UNSET, 220, 240});
    actor->SaveBitmap(FileName("square.png"));
    Bitmap picture;
    ASSERT_TRUE(picture.Load(FileName("square.png"), true));
    EXPECT_EQ(picture.GetWidth(), 220);
    EXPECT_TRUE(picture.IsPixelOpaque(110, 120));
    EXPECT_FALSE(picture.IsPixelOpaque(110, 2));
    Show(FileName("none.dxf"));
    EXPECT_THROW(actor->SaveBitmap(FileName("none.png")), veltroFileException)
        << "a placeholder must not be saved as a picture";
}

TEST_F(ModelActorTest, ADamagedModelLeavesAPlaceholderAndAReason) {
    std::ofstream(folder / "broken.3ds") << "MM";
    Show(FileName("broken.3ds"));
    EXPECT_FALSE(static_cast<ThreeDeeObject*>(actor->FirstObject())->GetMesh());
    EXPECT_EQ(errorMessage.detail, WString("The model broken.3ds ends too early."));
    bool isDrawn = false;
    for (int x = 222; x < 420; x += 5) isDrawn |= Seen(x, 195) != 0;
    EXPECT_TRUE(isDrawn);
    std::ofstream(folder / "lines.dxf") << "0\nLINE\n10\n1\n0\nEOF\n";
    Show(FileName("lines.dxf"));
    EXPECT_EQ(errorMessage.detail, WString("The model lines.dxf contains no visible surfaces."));
}

} // namespace

} // namespace ambrel
