#pragma once

#include "engine/gui/controls/ToolBarObject.h"

namespace ambrel {

class Editor;

/// One page of properties of the current actor. Changes go to the editor, which calls Fill when the actor or
/// its edited point is another; filling tells nobody.
class PropertyBar : public ToolBarObject {
public:
    explicit PropertyBar(Editor& editor) : editor_(editor) {}

    /// Makes the gadgets; called once after Create.
    virtual bool Init() = 0;
    virtual void Fill() {}

protected:
    Editor& editor_;
};

} // namespace ambrel
