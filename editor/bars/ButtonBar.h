#pragma once

#include "editor/bars/LatchButton.h"
#include "editor/bars/PropertyBar.h"
#include "engine/actors/ButtonActor.h"

#include <functional>

namespace ambrel {

/// Settings for the appearance of a button in each state, e.g. normal or pressed. When the author adds
/// another button, it gets the same appearance and size as the button that was changed last.
class ButtonBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void ShowValues() override;

    /// Selects the button state to edit. 0: normal, 1: highlighted, 2: selected.
    void SetEditState(int state);
    /// Selects the caption of the button, so that typing replaces it.
    void SelectCaptionText() { text_->BeginTyping(); }
    /// Like SelectCaptionText(), but keys such as Delete still apply to the button until a letter is typed.
    void OfferCaptionText() { text_->OfferTyping(); }
    /// Must be called when the author changes the appearance or size of a button. New buttons will look like
    /// it.
    void UseAsModel(const ButtonActor& button) { model_ = button.serial; }
    /// Copies the appearance and size of the last changed button to the defaults for new buttons. The caption
    /// is not copied. Must be called before a button is added, and before actors are removed.
    void UpdateNewButtonDefaults();
    /// Gives a new button its size. If the canvas is larger or smaller than that of the last changed button,
    /// scales the new button and its letters.
    void ResizeNewButton(ButtonActor& button) const;

private:
    bool CanEditValues() const override { return CurrentButton() != nullptr; }
    ButtonActor* CurrentButton() const;
    void ApplyCaption();
    void ApplyImageFile(const WString& fileName);
    void ChooseImageFile();
    /// Changes the picture of the button in the edited state. If the name is empty, the button is drawn
    /// without a picture. The picture of the normal state is also used for the other states, unless they have
    /// a different one. Removing it removes the pictures of all states.
    void ChangeImage(const WString& fileName);
    /// Changes the appearance of the button in the states from `first` to `last`. If the author changes
    /// `gadget` continuously, e.g. drags a slider, all changes become one undo step. Returns false if the
    /// appearance stays the same.
    bool Change(const GObject* gadget, int first, int last,
                const std::function<void(ButtonStateAppearance&)>& change);

    GuiPtr<TextObject> stateText_;
    std::vector<GuiPtr<LatchButton>> states_;
    GuiPtr<TextObject> image_, text_;
    GuiPtr<ButtonObject> browse_;
    GuiPtr<CheckBoxObject> useImage_;
    GuiPtr<ColourButtonObject> light_, dark_, inside_;
    int state_ = STATE_NORMAL;
    /// Serial number of the button actor that was changed last.
    uint64_t model_ = 0;
    /// Size of new buttons, and the NewActorScale() of the canvas for which this size was chosen.
    Vector3 newSize_ = ButtonActor::NewSize;
    double newSizeScale_ = 1;
};

} // namespace ambrel
