#include "bench/Compare.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/host/Format.h"

namespace ambrel {

namespace {

/// Root object of the GUI for measurements. Draws into a bitmap instead of a screen.
struct Stage : GObject {
    Stage() {
        Preferences().SetDefaults();
        auto bitmap = std::make_shared<Bitmap>();
        bitmap->Create({.width = 640, .height = 480, .depth = 32});
        SetBitmap(bitmap);
        Create(nullptr, {tag::Detached(true), tag::Width(640), tag::Height(480)});
    }
};

/// Compares scrolling, selecting and redrawing a list of 100,000 rows with one of 100 rows.
void JumpAndSelect(benchmark::State& state) {
    Stage stage;
    const auto fill = [&](int rows) {
        auto list = NewObject<ListViewObject>(&stage, {tag::Width(300), tag::Height(400)});
        for (int i = 0; i < rows; ++i) list->AddItem(Format("Row %d", i));
        list->Hide();
        return list;
    };
    const auto small = fill(100), large = fill(100000);
    int step = 0;
    const auto use = [&](ListViewObject& list, int rows) {
        ++step;
        list.Show();
        list.SetTop(step * 997 % rows);
        list.SelectRow((step * 997 + 3) % rows);
        stage.Draw();
        list.Hide();
    };
    CompareSpeed(
        state, [&] { use(*large, 100000); }, [&] { use(*small, 100); });
}
BENCHMARK(JumpAndSelect);

} // namespace

} // namespace ambrel
