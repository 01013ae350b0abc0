#pragma once

#include "editor/bars/PathLibrary.h"
#include "editor/bars/PropertyBar.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/SpinObject.h"

namespace ambrel {

/// The path as a whole: its name, elasticity and times, and the library of saved paths.
class MovementBar : public PropertyBar {
public:
    explicit MovementBar(Editor& editor) : PropertyBar(editor), library_(editor) {}
    bool Init() override;
    /// Also cheap enough for every move of a point.
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    PathLibrary library_;
};

} // namespace ambrel
