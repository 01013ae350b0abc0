#pragma once

#include "editor/bars/PathLibrary.h"
#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// The path as a whole: its name, elasticity and times, and the library of saved paths.
class MovementBar : public PropertyBar {
public:
    explicit MovementBar(Editor& editor) : PropertyBar(editor), library_(editor) {}
    ~MovementBar() override { Uninitialise(); }
    bool Init() override;
    /// Also while a point is dragged.
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    void Released(const GObject& sender, StepPath& path);
    void Changed(const GObject& sender, StepPath& path, double value);
    /// After a change of times or curvature.
    void Refresh(StepPath& path);

    GuiPtr<TextObject> name_;
    GuiPtr<ButtonObject> load_, save_, saveAs_, delete_;
    GuiPtr<ButtonObject> split_, deleteSegment_, reverse_;
    GuiPtr<SpinObject> time_, segmentTime_, elasticity_;
    GuiPtr<CheckBoxObject> timeLock_, segmentLock_, ownElasticity_;
    GuiPtr<TextObject> segmentCaption_;
    PathLibrary library_;
};

} // namespace ambrel
