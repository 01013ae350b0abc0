#include "editor/bars/PropertyBars.h"

#include "editor/Editor.h"
#include "editor/bars/AnimationBar.h"
#include "editor/bars/ButtonBar.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/FontBar.h"
#include "editor/bars/ImageBar.h"
#include "editor/bars/MediaBar.h"
#include "editor/bars/MiniBar.h"
#include "editor/bars/MovementBar.h"
#include "editor/bars/PosBar.h"
#include "editor/bars/PropertiesBar.h"
#include "editor/bars/SoundBar.h"
#include "editor/bars/StateBar.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/menus/ObjectBar.h"
#include "editor/shell/Desk.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VirtualScreen.h"

namespace ambrel {

namespace {

constexpr uint64_t AsWideAsScreen = 0xCC0000000;
constexpr uint64_t Beside = 0x10C2F;
constexpr uint64_t Below = 0x13C00;
constexpr double OverEverything = 200000000;

} // namespace

PropertyBars::PropertyBars(Editor& editor) : editor_(editor) {}
PropertyBars::~PropertyBars() = default;

bool PropertyBars::Init() {
    const auto make = [this](auto& bar, const char* name, double height, uint64_t edges, GObject* anchor) {
        using Bar = std::remove_reference_t<decltype(*bar)>;
        bar.reset(new Bar(editor_));
        const TagList tags{tag::Height(height),
                           tag::Z(OverEverything),
                           tag::Shadow(true),
                           tag::Align(AsWideAsScreen, vscreen.GetScreen()),
                           tag::Align(edges, anchor),
                           tag::Boxed(true),
                           tag::DragBar(false),
                           tag::Resizable(false),
                           tag::IgnoreOwnerOffset(true),
                           tag::Text(name)};
        if (!bar->Create(nullptr, tags) || !bar->Init()) return false;
        bar->Hide();
        editor_.desk->barList.push_back(bar.get());
        return true;
    };
    GObject* insertion = editor_.objectBar.get();
    if (!make(selector, "PropertiesBar", insertion->GetHeight(), Beside, insertion)) return false;
    GObject* above = selector.get();
    return make(movement, "MovementBar", 50, Below, insertion) &&
           make(state, "EmbellishmentBar", 50, Below, above) &&
           make(timeLine, "TimeLineBar", 100, Below, above) && make(position, "PosBar", 50, Below, above) &&
           make(commands, "ActionsBar", 84, Below, above) && make(animation, "AnimBar", 42, Below, above) &&
           make(font, "FontBar", 25, Below, above) && make(media, "MediaBar", 85, Below, above) &&
           make(image, "ImageBar", 40, Below, above) && make(button, "", 48, Below, above) &&
           make(sound, "", 40, Below, above);
}

void PropertyBars::RefreshPropertiesBar(Actor*) {}
void PropertyBars::SetupAllBars() {}
void PropertyBars::HideActorBars() {}
void PropertyBars::TogglePage(Page) {}
void PropertyBars::OpenPage(Page) {}
bool PropertyBars::IsPageOpen(Page) const {
    return {};
}

} // namespace ambrel
