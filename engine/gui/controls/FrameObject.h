#pragma once

#include "engine/gui/base/GObject.h"

namespace ambrel {

/// A frame around a group of controls, with an optional caption in its upper edge. Sends MSG_PRESSED to its
/// parent when clicked.
class FrameObject : public GObject {
public:
    static constexpr TagKey<int> FrameType{160};

    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Draw() override;

private:
    void DrawFrame(Bitmap& target) const;
};

} // namespace ambrel
