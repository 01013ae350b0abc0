#include "editor/bars/PropertyChooser.h"

#include "editor/scene/paths/TweenNames.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/host/Format.h"

#include <bit>

namespace ambrel {

namespace {

/// Returns the description of a window that shows its check boxes in two columns.
WString Layout(const PropertyChooser::Question& question, int rows) {
    WString layout = Format("group 30,70,1,280,%d '%s' ", (rows + 1) * 20, question.group);
    int count = 0;
    for (uint32_t bits = question.offered; bits; bits &= bits - 1, ++count) {
        const int bit = std::countr_zero(bits);
        const char* name = TweenNames[bit];
        const WString toolTip = question.tickMeaning ? name + ("\n" + WString(question.tickMeaning)) : name;
        layout += Format("checkbox %d,%d,2,130,20 %d '%s' tooltip '%s' ", 40 + 140 * (count % 2),
                         90 + 20 * (count / 2), question.ticked >> bit & 1, name, toolTip);
    }
    return layout;
}

} // namespace

void PropertyChooser::Open(const Question& question, std::function<void(uint32_t)> answer) {
    offered_ = question.offered;
    const int rows = (std::popcount(offered_) + 1) / 2;
    const auto answered = [this, answer = std::move(answer)](int button) {
        if (button == 0) answer(Ticked());
    };
    requester_.reset(new ListRequester);
    if (requester_->Requester(nullptr, CaptionStyle + WString(question.prompt), 0, "Ok||Cancel",
                              question.title,
                              {.common = {.width = 340, .height = rows * 20 + 150},
                               .showList = false,
                               .answered = answered,
                               .closed = [this] { requester_.reset(); },
                               .layout = Layout(question, rows)}))
        requester_->Show();
}

uint32_t PropertyChooser::Ticked() const {
    uint32_t ticked = 0;
    // Skip the first control, which is the frame around the check boxes.
    size_t gadget = 1;
    for (uint32_t bits = offered_; bits; bits &= bits - 1, ++gadget) {
        const auto* box = static_cast<const CheckBoxObject*>(requester_->GetGadget(gadget));
        if (box && box->GetCheckState()) ticked |= bits & -bits;
    }
    return ticked;
}

} // namespace ambrel
