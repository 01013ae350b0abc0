#include "engine/gui/base/tests/GuiFixture.h"

#include "engine/display/tests/TestBitmap.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/VeltroGUI.h"

namespace ambrel {

class GObjectDrawTest : public GuiFixture {};

const Colour Red(255, 0, 0), Green(0, 255, 0), Blue(0, 0, 255);

TEST_F(GObjectDrawTest, ComposesChildrenOntoTheNearestBitmap) {
    const auto window = Patch(&root, 10, 10, 50, 50, Red);
    const auto group =
        NewObject<GObject>(window.get(), {tag::X(5), tag::Y(5), tag::Width(40), tag::Height(40)});
    const auto leaf = Patch(group.get(), 2, 3, 4, 4, Green);
    EXPECT_EQ(leaf->GetTargetBitmap(), window->GetBitmap());
    EXPECT_EQ(leaf->GetScreenPosition(), (Vector3{7, 8, leaf->GetZ() + group->GetZ()}));
    Paint();
    EXPECT_EQ(Pixel(10, 10), 0xFF0000u);
    EXPECT_EQ(Pixel(17, 18), 0x00FF00u);
    EXPECT_EQ(Pixel(20, 21), 0x00FF00u);
    EXPECT_EQ(Pixel(21, 22), 0xFF0000u);
    EXPECT_EQ(Pixel(60, 60), 0u);

    window->Resize({COORD_UNSET, COORD_UNSET, COORD_UNSET, 0, 50, COORD_UNSET});
    Paint();
    EXPECT_EQ(Pixel(10, 10), 0u);

    // If an object has no bitmap, moving it also moves its children on the screen.
    group->SetPosition(20, 20);
    EXPECT_EQ(leaf->GetScreenPosition().x, 22);
    EXPECT_EQ(leaf->ScreenX(), 32);
}

TEST_F(GObjectDrawTest, MarksThePathToTheRootUpToAHiddenObject) {
    const auto window = Patch(&root, 0, 0, 50, 50, Red);
    const auto middle = Patch(window.get(), 0, 0, 20, 20, Green);
    const auto leaf = Patch(middle.get(), 0, 0, 5, 5, Blue);
    root.Draw();
    EXPECT_FALSE(root.NeedsRedraw() || window->NeedsRedraw() || leaf->NeedsRedraw());
    middle->Hide();
    EXPECT_TRUE(window->NeedsRedraw() && root.NeedsRedraw());
    root.Draw();
    leaf->Invalidate();
    EXPECT_TRUE(leaf->NeedsRedraw());
    EXPECT_FALSE(middle->NeedsRedraw() || root.NeedsRedraw());
    middle->Show();
    EXPECT_TRUE(middle->NeedsRedraw() && window->NeedsRedraw() && root.NeedsRedraw());
}

TEST_F(GObjectDrawTest, BlendsWithTheLooksAlpha) {
    struct Case {
        int alpha;
        bool disabled;
        uint32_t expected;
    };
    const auto patch = Patch(&root, 0, 0, 10, 10, Red);
    for (const Case& c :
         {Case{0, false, 255}, {255, false, 255}, {200, false, 199}, {0, true, 127}, {200, true, 199}}) {
        patch->FindFX(STATE_NORMAL)->SetAlpha(c.alpha);
        patch->SetState(c.disabled ? STATE_DISABLED : STATE_NORMAL);
        Paint();
        EXPECT_NEAR(Pixel(5, 5) >> 16, c.expected, 1) << c.alpha << c.disabled;
    }
}

TEST_F(GObjectDrawTest, LeavesOutTheKeyColour) {
    const auto below = Patch(&root, 0, 0, 20, 20, Blue);
    const auto above = Patch(&root, 0, 0, 20, 20, Red, {tag::SourceKey(255, 0, 0), tag::UseSourceKey(true)});
    above->GetBitmap()->FillRect(Rect(5, 5, 5, 5), Green);
    Paint();
    EXPECT_EQ(Pixel(0, 0), 0x0000FFu);
    EXPECT_EQ(Pixel(5, 5), 0x00FF00u);

    above->SetFlags(FLAG_PIXELHIT);
    SetMousePosition(6, 6);
    EXPECT_TRUE(above->HitTest(0, 6, 6));
    SetMousePosition(2, 2);
    EXPECT_FALSE(above->HitTest(0, 2, 2));
}

TEST_F(GObjectDrawTest, CastsAShadowBesideItself) {
    const auto patch = Patch(&root, 10, 10, 20, 20, Red, {tag::Shadow(true)});
    FX& look = *patch->FindFX(STATE_NORMAL);
    // An opacity of 0 means opaque.
    look.SetShadowAlpha(0);
    look.SetShadowColour(Blue);
    look.SetShadowOffset(3, 4, 0);
    Paint();
    // This pixel is at the start of the lower part of the shadow.
    EXPECT_EQ(Pixel(13, 33), 0x0000FFu);
    EXPECT_EQ(Pixel(12, 31), 0u);
    EXPECT_EQ(Pixel(32, 14), 0x0000FFu);
    EXPECT_EQ(Pixel(32, 13), 0u);
    EXPECT_EQ(Pixel(33, 20), 0u);
}

/// Tests solid and half transparent objects, shadows in all directions, and fading objects.
TEST_F(GObjectDrawTest, ShadowsHaveTheShapeAndTheStrengthOfWhatCastsThem) {
    const auto patch = Patch(&root, 30, 30, 20, 20, Red, {tag::Shadow(true)});
    FX& look = *patch->FindFX(STATE_NORMAL);
    look.SetShadowColour(Blue);
    look.SetShadowAlpha(0);
    struct Case {
        int dx, dy;
        bool halfOpen;
        int x, y;
        uint32_t expected;
    };
    const Case cases[] = {{-5, -5, false, 26, 26, 0x0000FF}, {-5, -5, false, 48, 26, 0},
                          {-5, 5, false, 26, 52, 0x0000FF},  {-5, 5, false, 48, 52, 0},
                          {5, -5, false, 52, 28, 0x0000FF},  {5, -5, true, 37, 32, 0},
                          {5, 5, true, 52, 52, 0x0000FF},    {5, 5, true, 42, 52, 0},
                          {-8, 0, true, 35, 40, 0x0000FF},   {-8, 0, true, 45, 40, 0xFF0000}};
    for (const Case& each : cases) {
        look.SetShadowOffset(each.dx, each.dy, 0);
        patch->GetBitmap()->SetPixelOpacityEnabled(false);
        patch->GetBitmap()->SetPixelOpacityEnabled(each.halfOpen);
        for (int y = 0; each.halfOpen && y < 20; ++y)
            std::fill_n(patch->GetBitmap()->GetPixelOpacityRow(y) + 10, 10, uint8_t{255});
        Paint();
        EXPECT_EQ(Pixel(each.x, each.y), each.expected) << &each - cases;
    }
    patch->GetBitmap()->SetPixelOpacityEnabled(false);
    look.SetShadowOffset(5, 5, 0);
    for (const auto& [alpha, shadowAlpha, expected] : {std::tuple(0, 100, 100),
                                                       {255, 100, 100},
                                                       {60, 100, 60},
                                                       {100, 100, 100},
                                                       {1, 100, 0},
                                                       {60, 0, 60}}) {
        look.SetAlpha(alpha);
        look.SetShadowAlpha(shadowAlpha);
        Paint();
        EXPECT_NEAR(Pixel(52, 52), static_cast<uint32_t>(expected), 2) << alpha << ' ' << shadowAlpha;
        EXPECT_EQ(Pixel(40, 40) & 0xFF, 0u) << "a shadow is not visible behind an opaque picture";
    }

    // While the object fades, its shadow fades in the same shape.
    look.SetAlpha(0);
    look.SetShadowAlpha(0);
    const auto map = std::make_shared<Bitmap>();
    map->Create({.width = 2, .height = 1, .depth = 8});
    SetRawPixel(*map, 1, 0, 200);
    look.SetAlphaMapBitmap(map);
    for (const uint16_t hard : {0, +FADE_NO_BACKDROP}) {
        look.SetFadeFlags(hard);
        look.SetFadePosition(0.5);
        look.SetFadeEnabled(true);
        Paint();
        EXPECT_EQ(Pixel(37, 52), 0u) << "there must be no shadow below the hidden part";
        EXPECT_NEAR(Pixel(52, 52), hard ? 255 : 200, 2);
        EXPECT_NEAR(Pixel(47, 40) >> 16, hard ? 255 : 200, 2);
        EXPECT_EQ(Pixel(32, 40), 0u);
    }
}

TEST_F(GObjectDrawTest, ShadowsGrowWithTheView) {
    struct : GObject {
        void MapPoint(double& x, double& y, Mapping) const override {
            x *= 2;
            y *= 2;
        }
    } view;
    view.Create(&root, {tag::Width(100), tag::Height(80)});
    const auto patch = Patch(&view, 5, 5, 10, 10, Red, {tag::Shadow(true)});
    FX& look = *patch->FindFX(STATE_NORMAL);
    look.SetShadowColour(Blue);
    look.SetShadowAlpha(0);
    look.SetShadowOffset(3, 3, 0);
    Paint();
    EXPECT_EQ(Pixel(29, 29), 0xFF0000u);
    EXPECT_EQ(Pixel(35, 35), 0x0000FFu);
    EXPECT_EQ(Pixel(36, 36), 0u);
}

TEST_F(GObjectDrawTest, FadesThroughAnAlphaMap) {
    const auto below = Patch(&root, 0, 0, 40, 10, Blue);
    const auto patch = Patch(&root, 0, 0, 40, 10, Red);
    // This grey picture is dark on the left and bright on the right.
    const auto map = std::make_shared<Bitmap>();
    map->Create({.width = 2, .height = 1, .depth = 8});
    {
        const BitmapLock lock(*map);
        map->SetPixel(0, 0, 50);
        map->SetPixel(1, 0, 200);
    }
    FX& look = *patch->FindFX(STATE_NORMAL);
    look.SetAlphaMapBitmap(map);
    look.SetFadeFlags(FADE_NO_BACKDROP);
    look.SetFadePosition(0.5);
    look.SetFadeEnabled(true);
    Paint();
    EXPECT_EQ(Pixel(5, 5), 0x0000FFu);
    EXPECT_EQ(Pixel(35, 5), 0xFF0000u);
    EXPECT_TRUE(root.NeedsRedraw());
}

} // namespace ambrel
