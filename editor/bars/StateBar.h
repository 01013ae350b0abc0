#pragma once

#include "editor/bars/PropertyBar.h"
#include "editor/bars/PropertyChooser.h"

#include <optional>

namespace ambrel {

/// Transparency and shadow at the edited point, and how looks and tween locks get from point to point.
class StateBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;

    /// Which properties change smoothly towards the edited point.
    void EditTweenLocks();
    /// The transparent colour of new actors, as 0x00RRGGBB.
    uint32_t DefaultKeyColour() const { return defaultKeyColour_; }
    /// What the picture of the edited actor has at the mouse, however much shows through it. Nothing for
    /// buttons that do not choose the transparent colour.
    std::optional<Colour> ColourToKeyOut(const GObject& button) const;

private:
    void SetTransparent(bool on);
    void SetShadow(bool on);
    void MoveAlpha();
    void MoveShadowAlpha();

    // StateBarCopy.cpp

    void CopyEmbellishments();
    void PasteEmbellishments();
    void CopyTweenLocks();
    void PasteTweenLocks();
    /// Ticked are those of the point, and `more`.
    void ChooseTweenLocks(const char* title, uint32_t more);

    CheckBoxObject *transparent_ = nullptr, *shadow_ = nullptr;
    GuiPtr<ColourButtonObject> keyColour_, shadowColour_;
    GuiPtr<SliderObject> alpha_, shadowAlpha_;
    SpinObject *shadowX_ = nullptr, *shadowY_ = nullptr;
    ButtonObject *pasteLook_ = nullptr, *pasteLocks_ = nullptr;

    double shownAlpha_ = 0; ///< before the transparency slider moves
    uint32_t defaultKeyColour_ = 0;

    PropertyChooser chooser_;
    ActorState copiedLook_;
    uint32_t copiedProperties_ = 0; ///< those that the actor has whose look was copied
    std::optional<uint32_t> copiedLocks_;
};

} // namespace ambrel
