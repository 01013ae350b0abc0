#pragma once

#include "editor/bars/PathLibrary.h"
#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// Settings for the path of an actor and its selected segment: name, elasticity and times. Also opens the
/// library of saved paths.
class MovementBar : public PropertyBar {
public:
    explicit MovementBar(Editor& editor) : PropertyBar(editor), library_(editor) {}
    ~MovementBar() override { Uninitialise(); }
    bool Init() override;
    /// Shows the values of the path. Also called while a control point of the path is dragged.
    void ShowValues() override;

protected:
    /// True if the actor has a path. No control point needs to be selected.
    bool CanEditValues() const override { return Current().GetStepPath() != nullptr; }

private:
    StepPath& Path() const;
    void Rename();
    void ApplyPathTime(double time);
    void LockTotalPathTime(bool on);
    void ApplySegmentTime(double time);
    void LockSegment(bool on);
    void ApplyElasticity(double elasticity);
    void UseSegmentElasticity(bool on);

    GuiPtr<TextObject> name_;
    SpinObject *time_ = nullptr, *segmentTime_ = nullptr, *elasticity_ = nullptr;
    CheckBoxObject *timeLock_ = nullptr, *segmentLock_ = nullptr, *ownElasticity_ = nullptr;
    GuiPtr<TextObject> segmentCaption_;
    PathLibrary library_;
};

} // namespace ambrel
