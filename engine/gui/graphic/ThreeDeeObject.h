#pragma once

#include "engine/gui/base/GObject.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/host/Veltro3D.h"

#include <array>

namespace ambrel {

/// The 3D plug-in; null where the program has none. Programs fill it at start-up.
extern Veltro3D* veltro3D;

/// Shows one 3D model, placed and turned as the object's normal look says. Without a model it says so.
class ThreeDeeObject : public GObject {
public:
    static constexpr TagKey<WString> FileName{162};

    ~ThreeDeeObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;

    /// The name under which the model was found.
    const WString& GetModelPath() const { return modelFile_; }
    const Mesh* GetMesh() const { return mesh_; }
    /// Moves the model away until it fits into the object.
    void CalcModelScale();
    /// The distance at which it just fits into such a frame; unset without a model.
    double FitDistance(double width, double height) const;
    /// Renders the model into the object's bitmap.
    void Update();
    void LookChanged() override;

    void Draw() override;
    bool RestoreSurfaces() override;
    void SetPurgeState(bool purge) override;
    void Resize(const Rect& placement) override;

private:
    void LimitSize();
    bool LoadTheModal();
    void ReleaseModel();
    std::array<float, 6> Pose() const;
    void Render(Bitmap& bitmap, uint32_t ground);
    void DrawPlaceholder(Bitmap& bitmap);

    Mesh* mesh_ = nullptr;
    WString modelFile_;
    WString missing_;                  ///< why there is no mesh
    std::array<float, 6> shownPose_{}; ///< position and angles of the model in the picture
    MediaSwitches shownWith_;
};

} // namespace ambrel
