#pragma once

#include "engine/gui/base/GObject.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/host/plugins/Veltro3D.h"

#include <array>
#include <vector>

namespace ambrel {

/// The plug-in that draws 3D models, or null if the program has none. Set at program start.
extern Veltro3D* veltro3D;

/// Displays a 3D model, or a message if the model could not be loaded. The model's position and rotation are
/// stored in the object's FX for the normal state.
class ThreeDeeObject : public GObject {
public:
    static constexpr TagKey<WString> FileName{162};
    /// Smallest distance that the model will have from the viewer. The nearer the model, the larger its
    /// textures are loaded.
    static constexpr TagKey<double> Nearest{10006};

    ~ThreeDeeObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;

    /// Returns the 3D model, or null if it could not be loaded.
    const Mesh* GetMesh() const { return mesh_; }
    /// Returns a sentence that explains why the model could not be loaded.
    const WString& GetModelLoadError() const { return missing_; }
    /// Sets the distance of the model from the viewer, so that the model just fits into the object.
    void CalcModelScale();
    /// Returns the smallest distance from the viewer at which the model fits into a frame of this size,
    /// however it is rotated. Returns COORD_UNSET if there is no model.
    double DistanceToFitModel(double width, double height) const;
    /// Returns a picture of the model with a transparent background, or null.
    std::unique_ptr<Bitmap> CopyModelPicture() const;
    /// Draws the 3D model into the object's bitmap.
    void Update();
    void LookChanged() override;

    void Draw() override;
    /// Draws the object's bitmap, scaled to the size of the object.
    void Blit(Bitmap* source = nullptr, const Rect& area = {0, 0, 0, 0}) override;
    void TimerProc() override;
    bool RestoreSurfaces() override;
    void SetPurgeState(bool purge) override;
    void Resize(const Rect& placement) override;

private:
    bool ResizePicture();
    bool LoadTheModal();
    void ReleaseModel();
    std::array<float, 6> RoundedPositionAndAngles() const;
    void Render(Bitmap& bitmap, uint32_t ground) const;
    void RenderTransparent(Bitmap& bitmap) const;
    void DrawPlaceholder(Bitmap& bitmap);

    Mesh* mesh_ = nullptr;
    WString modelFile_;
    /// Size of the bitmap relative to the size of the object.
    double scale_ = 1;
    /// Smallest distance between the model and the viewer; 0 if unknown.
    double nearest_ = 0;
    /// Sentence that explains why there is no model.
    WString missing_;
    /// Position and angles with which the model was last drawn into the bitmap.
    std::array<float, 6> shownPose_{};
    MediaSwitches shownWith_;
};

/// Returns a factor for the distance of a 3D model from the viewer. When the frame of the model is resized
/// from `from` to `to`, the distance must be multiplied by this factor. The model then fills the new frame as
/// it filled the old one. Returns 1 if there is no 3D plug-in.
double DistanceFactorForResize(const Vector3& from, const Vector3& to);

/// The texture files of a 3D model: those that exist, and those that were not found. Their names include the
/// folder.
struct ModelTextures {
    std::vector<WString> found;
    std::vector<WString> missing;
};
ModelTextures FindModelTextures(const WString& model);

/// A 3D model that will probably be displayed soon.
struct ExpectedModel {
    WString name;
    /// Smallest distance that the model will have from the viewer. It determines how large the textures are
    /// loaded.
    double nearest = 0;
};
/// Sets the list of 3D models that will probably be displayed soon, in this order. Replaces the previous
/// list.
void PreloadModels(std::vector<ExpectedModel> models);
/// Starts loading the textures of the next model in the list set by PreloadModels(). Called in each pass of
/// the main loop.
void PreloadNextModel();

} // namespace ambrel
