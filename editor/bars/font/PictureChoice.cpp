#include "editor/bars/font/PictureChoice.h"

#include "assets/Pictures.h"
#include "editor/bars/BarGadgets.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/menus/MenuObject.h"

namespace ambrel {

namespace {
constexpr double Size = 19;
} // namespace

PictureChoice::PictureChoice() = default;
PictureChoice::~PictureChoice() = default;

bool PictureChoice::Create(GObject* bar, Controls& controls, double x, double y,
                           std::span<const Choice> choices, const std::function<void()>& chosen,
                           Click click) {
    choices_ = choices;
    menu_ = NewObject<MenuObject>(nullptr);
    if (!menu_) return false;
    int id = 0;
    for (const Choice& choice : choices)
        menu_->AddItem(
            {.id = ++id, .text = choice.text, .icon = {guiSettings.menuItemBank, choice.menuPicture}});

    const auto makeOpener = [&](double left, double width, const PictureCell& picture) {
        auto opener = NewObject<MenuButtonObject>(
            bar, TagList{tag::X(left), tag::Y(y), tag::Width(width), tag::Height(Size)}.Add(
                     tag::PictureOptionsForStates(ToolbarIcons(), picture)));
        if (!opener) return opener;
        opener->AttachMenu(menu_.get(), button_.get());
        controls.On(opener, {.menuUsed = [this, chosen](int entry) {
                        if (entry < 1 || entry > static_cast<int>(choices_.size())) return;
                        Set(entry - 1);
                        chosen();
                    }});
        return opener;
    };
    const PictureCell& first = choices.front().picture;
    if (click == Click::OpensMenu) {
        button_ = makeOpener(x, Size, first);
    } else {
        button_ = MakePictureButton(bar, {.x = x, .y = y, .picture = first});
        controls.On(button_, {.released = [this, chosen] {
                        Set((chosen_ + 1) % static_cast<int>(choices_.size()));
                        chosen();
                    }});
    }
    arrow_ = makeOpener(x + Size, 10, picture::ToolbarIconsBank::Drop);
    if (!button_ || !arrow_) return false;
    Set(0);
    return true;
}

void PictureChoice::Set(int chosen) {
    if (chosen == chosen_) return;
    chosen_ = chosen;
    const Choice& choice = choices_[chosen];
    for (const int state : {STATE_NORMAL, STATE_HIGHLIGHTED, STATE_SELECTED}) {
        const PictureCell cell = choice.picture.State(state);
        button_->AddStateImage(state, ToolbarIcons(), cell.row, cell.column);
    }
    button_->SetToolTip(choice.text);
    button_->Invalidate();
}

void PictureChoice::SetVisible(bool visible) {
    for (GObject* gadget : std::initializer_list<GObject*>{button_.get(), arrow_.get()})
        gadget->SetVisible(visible);
}

} // namespace ambrel
