#include "bench/Compare.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/Preferences.h"

#include <cmath>
#include <random>

namespace ambrel {

namespace {

constexpr int Width = 1920, Height = 1080;

std::shared_ptr<Bitmap> Picture(int width, int height, int seed) {
    auto bitmap = std::make_shared<Bitmap>();
    bitmap->Create({.width = width, .height = height, .depth = 32});
    for (int y = 0; y < height; ++y)
        bitmap->FillRect(Rect(0, y, width, 1), Colour(y + seed, seed * 7, 255 - y));
    return bitmap;
}

/// A root object of the size of a frame. It draws into a bitmap instead of a screen.
struct Stage : GObject {
    Stage() {
        Preferences().SetDefaults();
        SetBitmap(Picture(Width, Height, 0));
        Create(nullptr, {tag::Detached(true), tag::Width(Width), tag::Height(Height)});
    }
};

/// Creates a text that is rendered once and then drawn like a picture.
GuiPtr<> MakeText(GObject* parent, int number) {
    auto bitmap = Picture(300, 20, 0);
    bitmap->FillRect({}, Colour(0, 0, 0));
    bitmap->Text(0, 0, u"A text of some forty characters, number " + WString(number));
    GuiPtr<> text(new GObject);
    text->SetBitmap(bitmap);
    text->Create(parent, {tag::X(number * 70), tag::Y(number * 50), tag::Width(300), tag::Height(20),
                          tag::UseSourceKey(true), tag::SourceKey(0, 0, 0), tag::Alpha(0)});
    return text;
}

/// Measures drawing a frame with 100 moving translucent pictures and 20 texts, compared with only copying
/// their pixels. Should be at least 0.77 times as fast.
void ComposeFrame(benchmark::State& state) {
    Stage stage;
    std::vector<GuiPtr<>> pictures, texts;
    for (int i = 0; i < 100; ++i) {
        pictures.emplace_back(new GObject);
        pictures.back()->SetBitmap(Picture(200, 200, i));
        pictures.back()->Create(&stage, {tag::Width(200), tag::Height(200), tag::Alpha(128)});
    }
    for (int i = 0; i < 20; ++i) texts.push_back(MakeText(&stage, i));

    int frame = 0;
    const auto place = [&](int i) {
        return Vector3{std::round(860 + 860 * std::sin(i + frame * 0.01)),
                       std::round(440 + 440 * std::cos(i * 2 + frame * 0.013)), 0};
    };
    Bitmap& target = *stage.GetBitmap();
    CompareSpeed(
        state,
        [&] {
            ++frame;
            for (int i = 0; i < 100; ++i) pictures[i]->SetPosition(place(i).x, place(i).y);
            stage.Draw();
        },
        [&] {
            for (int i = 0; i < 100; ++i)
                target.Blit(*pictures[i]->GetBitmap(), {}, Rect(place(i).x, place(i).y, 200, 200), BLIT_ALPHA,
                            {.alpha = 128});
            for (const auto& text : texts)
                target.Blit(*text->GetBitmap(), {}, Rect(text->GetX(), text->GetY(), 300, 20), BLIT_SRCKEY,
                            {.srcKey = Colour(0, 0, 0)});
        });
}
BENCHMARK(ComposeFrame)->Unit(benchmark::kMicrosecond);

/// Measures finding the object under the mouse. Target: below 1600 us with 10,000 objects, growing at most
/// linearly.
void FindUnderMouse(benchmark::State& state) {
    Stage stage;
    std::vector<GuiPtr<>> objects;
    std::mt19937 random(1);
    // Create objects in groups of 50, as in real windows. The last objects of each group are in front.
    for (int i = 0; i < state.range(0); ++i) {
        const bool group = i % 50 == 0;
        GObject* parent = group ? &stage : objects[i / 50 * 50].get();
        objects.emplace_back(new GObject);
        objects.back()->Create(parent, {tag::X(random() % (group ? Width : 300)),
                                        tag::Y(random() % (group ? Height : 300)),
                                        tag::Width(group ? 300 : 10 + random() % 40),
                                        tag::Height(group ? 300 : 10 + random() % 40)});
    }
    for (auto _ : state) {
        SetMousePosition(random() % Width, random() % Height);
        benchmark::DoNotOptimize(stage.HitTestChildren(MSG_MOUSEMOVE, mouse.x, mouse.y));
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(FindUnderMouse)
    ->RangeMultiplier(10)
    ->Range(100, 100000)
    ->Unit(benchmark::kMicrosecond)
    ->Complexity();

/// Measures the worst case: there is no object under the mouse, so all objects are checked.
void FindNothing(benchmark::State& state) {
    Stage stage;
    std::vector<GuiPtr<>> objects;
    for (int i = 0; i < state.range(0); ++i) {
        objects.emplace_back(new GObject);
        objects.back()->Create(&stage, {tag::X(i % 1800), tag::Y(i % 1000), tag::Width(20), tag::Height(20)});
    }
    for (auto _ : state)
        benchmark::DoNotOptimize(stage.HitTestChildren(MSG_MOUSEMOVE, Width - 1, Height - 1));
    state.SetComplexityN(state.range(0));
}
BENCHMARK(FindNothing)->RangeMultiplier(10)->Range(100, 100000)->Unit(benchmark::kMicrosecond)->Complexity();

} // namespace

} // namespace ambrel
