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
#include "editor/scene/Selection.h"
#include "editor/shell/Desk.h"
#include "editor/shell/EditorHooks.h"
#include "engine/actors/Actor.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/view/ViewObject.h"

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
    const FX selectorLook = ToolBarStyle(picture::ToolbarBank::TitleBar);
    TagList besideInsertion = ToolBarOptions(selectorLook, insertion->GetHeight(), nullptr);
    besideInsertion.Add(
        tag::Align(align::X(Edge::Far, Edge::Near) | align::Y(Edge::Near, Edge::Near), insertion));
    besideInsertion.Add(tag::Align(align::StretchToEdgeCode(Edge::Far), vscreen.GetScreen()));
    if (!Make(selector, besideInsertion)) return false;

    const FX look = ToolBarStyle(picture::ToolbarBank::PropertyBar);
    const auto page = [&](auto& bar, double height) {
        return Make(bar, ToolBarOptions(look, height, selector.get()));
    };
    return page(movement, 50) && page(state, 50) && page(timeLine, 100) && page(position, 50) &&
           page(commands, 84) && page(animation, 42) && page(font, 25) && page(media, 85) &&
           page(image, 40) && page(button, 48) && page(sound, 40) && MakeMiniBar();
}

bool PropertyBars::MakeMiniBar() {
    FX look = ToolBarStyle(picture::ToolbarBank::TitleBar);
    look.ClearFXFlag(LOOK_SHADOW);
    mini.reset(new MiniBar(editor_));
    if (!mini->Create(editor_.view.get(),
                      {tag::X(0), tag::Y(0), tag::Width(MiniBar::UsualWidth), tag::Height(19),
                       tag::Z(depth::MiniBar), tag::Boxed(true), tag::Look(&look), tag::Resizable(false),
                       tag::DragBar(false), tag::UnmappedPosition(true)}) ||
        !mini->Init())
        return false;
    mini->AddMessHandler(ActorMouseHook, &editor_);
    mini->Hide();
    return true;
}

PropertyBar* PropertyBars::PropertyBarOfPage(Page page) const {
    switch (page) {
    case Page::Path: return movement.get();
    case Page::TimeLine: return timeLine.get();
    case Page::Embellish: return state.get();
    case Page::Size: return position.get();
    case Page::Actions: return commands.get();
    case Page::Animation: return animation.get();
    case Page::Font: return font.get();
    case Page::Media: return media.get();
    case Page::Image: return image.get();
    case Page::Sound: return sound.get();
    case Page::States: return button.get();
    }
    return nullptr;
}

void PropertyBars::RefreshPropertiesBar(Actor* actor) {
    if (!actor) return;
    const uint32_t offered = actor->GetEditMask();
    for (const PageInfo& page : Pages) {
        // Close the page if it is not available for the actor. The size page always stays open, even for
        // sounds, which have no button for it.
        if (!(offered & page.editMask) && page.page != Page::Size) PropertyBarOfPage(page.page)->Hide();
    }
    selector->ShowPageButtons(offered);
    UpdateVisibleBars();
}

void PropertyBars::UpdateVisibleBars() {
    selector->HighlightOpenPageButton();
    const bool hasPoint = editor_.selection->Current().EditedPointEvent() != nullptr;
    for (const PageInfo& page : Pages) {
        PropertyBar* bar = PropertyBarOfPage(page.page);
        if (!bar->IsVisible()) continue;
        // Most bars change the values of a control point, so they can only be used if a control point is
        // selected. The bars for position and movement can also show the whole path.
        const bool usable = hasPoint || bar == position.get() || bar == movement.get();
        bar->SetEnabled(usable);
        if (usable) bar->ShowValues();
    }
}

void PropertyBars::UpdatePathBars(const Actor& actor) {
    static constexpr Page shown[] = {Page::Path,  Page::Embellish, Page::Animation,
                                     Page::Media, Page::Image,     Page::Sound};
    for (const Page page : shown)
        if (&actor == editor_.selection->CurrentActor() && IsPageOpen(page))
            PropertyBarOfPage(page)->ShowValues();
    SendGUIMessage(timeLine.get(), nullptr, MSG_TIMELINEPOINTSEL, actor.GetEditedPathPoint() - 1,
                   PointerToMessageParam(&actor));
}

void PropertyBars::HideActorBars() {
    selector->Hide();
    for (const PageInfo& page : Pages) PropertyBarOfPage(page.page)->Hide();
    editor_.objectBar->Hide();
}

bool PropertyBars::IsPageOpen(Page page) const {
    const PropertyBar* bar = PropertyBarOfPage(page);
    return bar && bar->IsVisible();
}

void PropertyBars::OpenPage(Page page) {
    if (!IsPageOpen(page)) TogglePage(page);
}

void PropertyBars::TogglePage(Page page) {
    PropertyBar* wanted = IsPageOpen(page) ? nullptr : PropertyBarOfPage(page);
    for (const PageInfo& other : Pages) {
        if (PropertyBarOfPage(other.page) != wanted) PropertyBarOfPage(other.page)->Hide();
    }
    if (wanted) wanted->Show();
    UpdateVisibleBars();
    editor_.desk->SetViewToolBarHeight();
    editor_.desk->PositionMiniBar();
}

} // namespace ambrel
