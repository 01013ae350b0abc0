#pragma once

#include "engine/gui/base/GObject.h"

#include <vector>

namespace ambrel {

/// Shows the canvas of a presentation. Its children lie in canvas coordinates; a canvas point p appears at
/// p x zoom - offset.
class ViewObject : public GObject {
public:
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void Draw() override;
    bool HitTest(int message, double x, double y) override;

    void MapPoint(double& x, double& y, Mapping mapping) const override;
    void UnmapPoint(double& x, double& y, Mapping mapping) const override;
    void MapRect(Rect& rect, Mapping mapping) const override;
    void UnmapRect(Rect& rect, Mapping mapping) const override;
    void SetScale(const Vector3& scale) override;
    Vector3 GetScale() const override { return zoom_; }
    void SetOffset(const Vector3& offset) override;
    Vector3 GetOffset() const override;

    /// Puts the canvas in the middle of the view.
    void CenterView();
    /// The canvas at its own size in the corner, until PopView.
    void PushView();
    void PopView();

private:
    struct Transform {
        Vector3 zoom;
        Vector3 offset;
    };

    Rect StageArea() const;
    void PublishView() const;

    Vector3 zoom_{1, 1, 1};
    Vector3 offset_;
    std::vector<Transform> pushed_;
};

} // namespace ambrel
