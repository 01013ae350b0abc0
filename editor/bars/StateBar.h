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
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Which properties change smoothly towards the edited point.
    void EditTweenLocks();
    /// The transparent colour of new actors, as 0x00RRGGBB.
    uint32_t DefaultKeyColour() const { return defaultKeyColour_; }

private:
    void Released(const GObject* button);
    void ColourChanging(const GObject* button);
    void MoveAlpha();
    void MoveShadowAlpha();
    void MoveShadow(const GObject* field);

    // StateBarCopy.cpp

    void CopyEmbellishments();
    void PasteEmbellishments();
    void CopyTweenLocks();
    void PasteTweenLocks();
    /// Ticked are those of the point, and `more`.
    void ChooseTweenLocks(const char* title, uint32_t more);
    void ShowChangedPoint();

    GuiPtr<CheckBoxObject> transparent_, shadow_;
    GuiPtr<ColourButtonObject> keyColour_, shadowColour_;
    GuiPtr<SliderObject> alpha_, shadowAlpha_;
    GuiPtr<SpinObject> shadowX_, shadowY_;
    GuiPtr<ButtonObject> setDefault_;
    GuiPtr<ButtonObject> copyLook_, pasteLook_, copyLocks_, editLocks_, pasteLocks_;

    double shownAlpha_ = 0; ///< before the transparency slider moves
    uint32_t defaultKeyColour_ = 0;

    PropertyChooser chooser_;
    ActorState copiedLook_;
    uint32_t copiedProperties_ = 0; ///< those that the actor has whose look was copied
    std::optional<uint32_t> copiedLocks_;
};

} // namespace ambrel
