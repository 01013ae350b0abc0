#pragma once

#include "engine/gui/base/GObject.h"

namespace ambrel {

/// A filled rectangle in the normal look's foreground colour. The mouse passes through.
class BoxObject : public GObject {
public:
    BoxObject() { SetFlags(FLAG_DEAD); }
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void Draw() override;

private:
    void Fill();
};

/// A line in the normal look's foreground colour. The mouse passes through.
class LineObject : public GObject {
public:
    LineObject() { SetFlags(FLAG_DEAD); }
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void Draw() override;
};

} // namespace ambrel
