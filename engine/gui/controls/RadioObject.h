#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// A radio button. Only one button of a group can be selected. The first button of a group is selected
/// initially. To add another button to the group, create it with the option NextInGroup, and pass the button
/// that was added last.
class RadioObject : public WindowBaseObject {
public:
    /// Pictures for the normal, highlighted and pressed states while the radio button is selected.
    static constexpr TagKey<ImageSource> SelectedNormal{10001}, SelectedHighlighted{10002},
        SelectedPressed{10003};
    static constexpr TagKey<RadioObject*> NextInGroup{10005};

    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    /// True if the point is on the radio button or on the text beside it.
    bool ContainsPoint(double x, double y) const override;

    void Select();
    void DeselectRadioButton();
    bool IsSelected() const { return selected_; }

protected:
    bool FinishCreation() override;

private:
    RadioObject* FindSelectedRadioButton();
    void UpdateSelectedPictures();
    void MousePressEnded(bool released);

    bool selected_ = false;
    GuiRef<RadioObject> next_;
    GuiRef<RadioObject> previous_;
    ImageSource selectedImages_[3];
    StyleImageList unselectedFaces_[3];
    PressCapture press_{[this](bool released) { MousePressEnded(released); }};
};

} // namespace ambrel
