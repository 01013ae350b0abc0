#include "editor/bars/PropertyBars.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/AnimationBar.h"
#include "editor/bars/BarLook.h"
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
#include "editor/shell/EditorHooks.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/controls/ViewObject.h"

namespace ambrel {

PropertyBars::PropertyBars(Editor& editor) : editor_(editor) {}
PropertyBars::~PropertyBars() = default;

template <class Bar>
bool PropertyBars::Make(GuiPtr<Bar>& bar, const TagList& tags) {
    bar.reset(new Bar(editor_));
    if (!bar->Create(nullptr, tags) || !bar->Init()) return false;
    bar->Hide();
    editor_.desk->barList.push_back(bar.get());
    return true;
}

bool PropertyBars::Init() {
    GObject* insertion = editor_.objectBar.get();
    const FX selectorLook = BarLook(picture::ToolbarBank::TitleBar);
    TagList besideInsertion = BarTags(selectorLook, insertion->GetHeight(), nullptr);
    besideInsertion.Add(
        tag::Align(align::X(Edge::Far, Edge::Near) | align::Y(Edge::Near, Edge::Near), insertion));
    besideInsertion.Add(tag::Align(align::WidthTo(Edge::Far), vscreen.GetScreen()));
    if (!Make(selector, besideInsertion)) return false;

    const FX look = BarLook(picture::ToolbarBank::PropertyBar);
    const auto page = [&](auto& bar, double height) {
        return Make(bar, BarTags(look, height, selector.get()));
    };
    return page(movement, 50) && page(state, 50) && page(timeLine, 100) && page(position, 50) &&
           page(commands, 84) && page(animation, 42) && page(font, 25) && page(media, 85) &&
           page(image, 40) && page(button, 48) && page(sound, 40) && MakeMiniBar();
}

bool PropertyBars::MakeMiniBar() {
    constexpr double underTheBars = BarDepth - 10;
    FX look = BarLook(picture::ToolbarBank::TitleBar);
    look.ClearFXFlag(LOOK_SHADOW);
    mini.reset(new MiniBar(editor_));
    if (!mini->Create(editor_.view.get(), {tag::Width(233), tag::Height(19), tag::Z(underTheBars),
                                           tag::Boxed(true), tag::Look(&look), tag::Resizable(false),
                                           tag::DragBar(false), tag::UnmappedPosition(true)}) ||
        !mini->Init())
        return false;
    mini->AddMessHandler(ActorMouseHook, &editor_);
    mini->Hide();
    return true;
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
