#pragma once

#include "engine/gui/base/GObject.h"

namespace ambrel {

/// A filled rectangle. It ignores the mouse.
class BoxObject : public GObject {
public:
    BoxObject() { SetFlags(FLAG_DEAD); }
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void Draw() override;

private:
    void FillBackground();
};

/// A straight line. It ignores the mouse.
class LineObject : public GObject {
public:
    LineObject() { SetFlags(FLAG_DEAD); }
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void Draw() override;
};

} // namespace ambrel
