#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/DragBarObject.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <utility>

namespace ambrel {

/// Shows the progress of a long operation, either as a simple bar or as a small window with a caption and a
/// cancel button.
///
/// After each step, the code that performs the operation sets `value`, calls Update(), runs the main loop,
/// and checks with WasCancelPressed() whether the user has cancelled.
class ProgressBarObject : public WindowBaseObject {
public:
    static constexpr TagKey<bool> Window{10001}, WindowWithoutCancel{10002};

    ~ProgressBarObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Numbers of the first and the last step. `value` is the number of completed steps.
    float minimum = 0;
    float maximum = 100;
    float value = 0;
    void Update();
    /// Returns true if the cancel button was pressed since the last call.
    bool WasCancelPressed() { return std::exchange(cancelled_, false); }

protected:
    void UpdateLook() override;

private:
    double CompletedFraction() const;
    void AddProgressWindowParts();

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
