#include "editor/bars/font/PictureChoice.h"

#include "assets/Pictures.h"
#include "editor/bars/BarGadgets.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/MenuObject.h"

namespace ambrel {

PictureChoice::PictureChoice() = default;
PictureChoice::~PictureChoice() = default;

bool PictureChoice::Create(GObject* bar, Controls& controls, double x, double y,
                           std::span<const Choice> choices, const std::function<void()>& chosen,
                           int menuOnly) {
    choices_ = choices;
    clickable_ = static_cast<int>(choices.size()) - menuOnly;
    button_ = MakePictureButton(bar, {.x = x, .y = y, .picture = choices.front().picture});
    if (!button_) return false;
    controls.On(button_, {.released = [this, chosen] {
                    if (chosen_ < clickable_) Set((chosen_ + 1) % clickable_);
                    chosen();
                }});
    arrow_ = NewObject<MenuButtonObject>(
        bar, TagList{tag::X(x + button_->GetWidth()), tag::Y(y), tag::Width(10), tag::Height(19)}.Add(
                 tag::Faces(ToolbarIcons(), picture::ToolbarIconsBank::Drop)));
    menu_ = NewObject<MenuObject>(nullptr);
    if (!arrow_ || !menu_) return false;
    int id = 0;
    for (const Choice& choice : choices)
        menu_->AddItem(
            {.id = ++id, .text = choice.text, .icon = {guiSettings.menuItemBank, choice.menuPicture}});
    arrow_->AttachMenu(menu_.get(), button_.get());
    controls.On(arrow_, {.menuUsed = [this, chosen](int entry) {
                    if (entry < 1 || entry > static_cast<int>(choices_.size())) return;
                    Set(entry - 1);
                    chosen();
                }});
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
