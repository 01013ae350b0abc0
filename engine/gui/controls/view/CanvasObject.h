#pragma once

#include "engine/gui/base/GObject.h"

namespace ambrel {

/// An object that shows a bitmap. The code that creates the object draws the picture in this bitmap.
class CanvasObject : public GObject {
public:
    bool Create(GObject* parent, const TagList& tags = {}) override;
};

} // namespace ambrel
