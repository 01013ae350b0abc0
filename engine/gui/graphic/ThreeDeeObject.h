#pragma once

#include "engine/gui/base/GObject.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/host/Veltro3D.h"

#include <array>
#include <vector>

namespace ambrel {

/// The 3D plug-in; null where the program has none. Programs fill it at start-up.
extern Veltro3D* veltro3D;

/// Shows one 3D model, placed and turned as the object's normal look says. Without a model it says so.
class ThreeDeeObject : public GObject {
public:
    static constexpr TagKey<WString> FileName{162};
    /// How near the model will come, for the size of its textures.
    static constexpr TagKey<double> Nearest{10006};

    ~ThreeDeeObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;

    /// The name under which the model was found.
    const Mesh* GetMesh() const { return mesh_; }
    /// Why there is none, in one sentence.
    const WString& GetMissingReason() const { return missing_; }
    /// Moves the model away until it fits into the object.
    void CalcModelScale();
    /// The distance at which it just fits into such a frame, whichever way it is turned; unset without a
    /// model.
    double FitDistance(double width, double height) const;
    /// The model as it is shown, cut out; null without one.
    std::unique_ptr<Bitmap> CopyModel() const;
    /// Renders the model into the object's bitmap.
    void Update();
    void LookChanged() override;

    void Draw() override;
    /// The whole picture, which may be smaller than the object.
    void Blit(Bitmap* source = nullptr, const Rect& area = {0, 0, 0, 0},
              Transfer transfer = Transfer::Look) override;
    void TimerProc() override;
    bool RestoreSurfaces() override;
    void SetPurgeState(bool purge) override;
    void Resize(const Rect& placement) override;

private:
    bool SizePicture();
    bool LoadTheModal();
    void ReleaseModel();
    std::array<float, 6> Pose() const;
    void Render(Bitmap& bitmap, uint32_t ground) const;
    void RenderSeeThrough(Bitmap& bitmap) const;
    void DrawPlaceholder(Bitmap& bitmap);

    Mesh* mesh_ = nullptr;
    WString modelFile_;
    double scale_ = 1;                 ///< of the picture
    double nearest_ = 0;               ///< 0: nobody knows
    WString missing_;                  ///< why there is no mesh
    std::array<float, 6> shownPose_{}; ///< position and angles of the model in the picture
    MediaSwitches shownWith_;
};

/// How many times as far away a model fills a frame of another size as it filled this one. 1 without the 3D
/// plug-in.
double DepthFactor(const Vector3& from, const Vector3& to);

/// The pictures that a model names: where they are, and where those should be that are nowhere.
struct ModelTextures {
    std::vector<WString> found;
    std::vector<WString> missing;
};
ModelTextures FindModelTextures(const WString& model);

/// A model that is likely to be shown soon.
struct ExpectedModel {
    WString name;
    double nearest = 0; ///< as the object's option has it
};
/// In the order in which they are likely to be needed. Replaces those that were expected before.
void ExpectModels(std::vector<ExpectedModel> models);
/// Begins with the textures of the next one; called in each pass.
void ReadExpectedModel();

} // namespace ambrel
