#pragma once

#include "editor/bars/PropertyBar.h"
#include "editor/bars/PropertyChooser.h"

#include <optional>

namespace ambrel {

/// Settings for transparency and shadow of an actor at the edited control point of its path, and buttons to
/// copy properties to other control points.
class StateBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void ShowValues() override;

    /// Lets the author choose which properties have their own value at the edited control point. All other
    /// properties change smoothly between the neighbouring control points.
    void EditTweenLocks();
    /// Returns the transparent colour for new actors as 0x00RRGGBB.
    uint32_t DefaultTransparentColour() const { return defaultKeyColour_; }
    /// Returns the colour of the edited actor's picture under the mouse, even where the picture is displayed
    /// as transparent. Only works for the button that chooses the transparent colour. For other buttons,
    /// returns nothing.
    std::optional<Colour> PictureColourAtMouse(const GObject& button) const;

private:
    void SetTransparent(bool on);
    void SetShadow(bool on);
    void ApplyAlpha();
    void ApplyShadowAlpha();

    // --- Copying properties to other control points: StateBarCopy.cpp ---

    void CopyEmbellishments();
    void PasteEmbellishments();
    void CopyTweenLocks();
    void PasteTweenLocks();
    /// Asks the author which properties have their own value at the edited control point. All other
    /// properties change smoothly between the neighbouring control points.
    ///
    /// The properties that already have their own value are ticked in the window. `more` contains further
    /// properties to tick.
    void ChooseTweenLocks(const char* title, uint32_t more);

    CheckBoxObject *transparent_ = nullptr, *shadow_ = nullptr;
    GuiPtr<ColourButtonObject> keyColour_, shadowColour_;
    GuiPtr<SliderObject> alpha_, shadowAlpha_;
    SpinObject *shadowX_ = nullptr, *shadowY_ = nullptr;
    ButtonObject *pasteLook_ = nullptr, *pasteLocks_ = nullptr;

    /// Transparency that the slider showed before the author moved it.
    double shownAlpha_ = 0;
    uint32_t defaultKeyColour_ = 0;

    PropertyChooser chooser_;
    ActorState copiedLook_;
    /// Flags of the properties that the author has copied. Only these properties can be pasted.
    uint32_t copiedProperties_ = 0;
    std::optional<uint32_t> copiedLocks_;
};

} // namespace ambrel
