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

protected:
    /// Also without an edited point.
    bool CanChange() const override { return Current().GetStepPath() != nullptr; }

private:
    StepPath& Path() const;
    void Rename();
    void TakeTime(double time);
    void LockTime(bool on);
    void TakeSegmentTime(double time);
    void LockSegment(bool on);
    void TakeElasticity(double elasticity);
    void UseOwnElasticity(bool on);

    GuiPtr<TextObject> name_;
    SpinObject *time_ = nullptr, *segmentTime_ = nullptr, *elasticity_ = nullptr;
    CheckBoxObject *timeLock_ = nullptr, *segmentLock_ = nullptr, *ownElasticity_ = nullptr;
    GuiPtr<TextObject> segmentCaption_;
    PathLibrary library_;
};

} // namespace ambrel
