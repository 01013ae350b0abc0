#pragma once

#include "engine/gui/base/GObject.h"

namespace ambrel {

/// An object whose bitmap the program draws itself.
class CanvasObject : public GObject {
public:
    bool Create(GObject* parent, const TagList& tags = {}) override;
};

} // namespace ambrel
