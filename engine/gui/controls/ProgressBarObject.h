#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/DragBarObject.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <utility>

namespace ambrel {

/// How far a long operation has come: a bar alone, or a small window with a caption and a way to give up.
///
/// The operation sets the numbers, calls Update, lets the main loop run, and asks between its steps whether
/// the user wants to end it.
class ProgressBarObject : public WindowBaseObject {
public:
    static constexpr TagKey<bool> Window{10001}, WindowWithoutCancel{10002};

    ~ProgressBarObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Steps are counted from the minimum; the bar is full at the last one.
    float minimum = 0;
    float maximum = 100;
    float value = 0;
    void Update();
    /// Once for each press of its button.
    bool TakeCancel() { return std::exchange(cancelled_, false); }

protected:
    void UpdateLook() override;

private:
    double Fraction() const;
    void AddWindowParts();

    bool window_ = false;
    bool hasCancel_ = true;
    bool cancelled_ = false;
    Rect bar_;
    GuiPtr<DragBarObject> dragBar_;
    GuiPtr<FrameObject> grips_[2];
    GuiPtr<FrameObject> frame_;
    GuiPtr<ButtonObject> cancel_;
    GuiPtr<TextObject> caption_;
};

} // namespace ambrel
