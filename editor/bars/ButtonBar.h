#pragma once

#include "editor/bars/LatchButton.h"
#include "editor/bars/PropertyBar.h"
#include "engine/actors/ButtonStateAppearance.h"

#include <functional>

namespace ambrel {

class ButtonActor;

/// The appearance of a button in each of its states. New buttons look like the one that was changed here
/// last.
class ButtonBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;

    /// 0 normal, 1 highlighted, 2 selected.
    void SetEditState(int state);
    /// What is typed next replaces the text on the button.
    void TypeCaption() { text_->BeginTyping(); }
    /// New buttons get the looks that their model has by now. They say something else.
    void TakeDefaults();

private:
    bool CanChange() const override { return CurrentButton() != nullptr; }
    ButtonActor* CurrentButton() const;
    void TakeText();
    void TakeImage(const WString& fileName);
    void SelectImage();
    /// Shows another picture in the edited state, or the drawn face.
    void ChangeImage(const WString& fileName);
    /// Changes some states. What a gadget changes on and on is one step.
    void Change(const GObject* gadget, int first, int last,
                const std::function<void(ButtonStateAppearance&)>& change);

    GuiPtr<TextObject> stateText_;
    std::vector<GuiPtr<LatchButton>> states_;
    GuiPtr<TextObject> image_, text_;
    GuiPtr<ButtonObject> browse_;
    GuiPtr<CheckBoxObject> useImage_;
    GuiPtr<ColourButtonObject> light_, dark_, inside_;
    int state_ = STATE_NORMAL;
    uint64_t model_ = 0; ///< the button that was changed last
};

} // namespace ambrel
