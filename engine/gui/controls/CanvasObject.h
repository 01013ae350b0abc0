#pragma once

#include "engine/gui/base/GObject.h"

namespace ambrel {

/// A picture in the GUI that the program draws itself, into GetBitmap().
class CanvasObject : public GObject {
public:
    bool Create(GObject* parent, const TagList& tags = {}) override;
};

} // namespace ambrel
