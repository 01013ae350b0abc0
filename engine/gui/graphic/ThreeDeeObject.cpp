#include "engine/gui/graphic/ThreeDeeObject.h"

#include "engine/display/Bitmap.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/CriticalError.h"
#include "engine/host/log/Log.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>

namespace ambrel {

Veltro3D* veltro3D = nullptr;

namespace {

constexpr MeshBox ModelBox{{-100, -100, -100}, {100, 100, 100}};

/// 3D models that will probably be needed, in reverse order: the last element is needed next.
std::vector<ExpectedModel> expectedModels;

} // namespace

ThreeDeeObject::~ThreeDeeObject() {
    Uninitialise();
    ReleaseModel();
}

bool ThreeDeeObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::Plain, ObjectType::ThreeDee);
    LoadTheModal();
    auto bitmap = std::make_shared<Bitmap>();
    BitmapSettings settings;
    settings.width = settings.height = 1;
    if (mesh_) settings.flags = BITMAP_3DTARGET;
    if (!bitmap->Create(settings)) {
        LogError("failed to allocate 3d objects bitmap");
        return false;
    }
    SetBitmap(std::move(bitmap));
    if (!FinishCreation()) return false;
    CalcModelScale();
    Update();
    return true;
}

/// Adjusts the size of the bitmap to that of the object. The bitmap is never larger than the largest monitor,
/// because it is drawn again each time the model moves. For a larger object, the bitmap is enlarged on the
/// screen.
bool ThreeDeeObject::ResizePicture() {
    double mostWidth = vscreen.GetScreenWidth(), mostHeight = vscreen.GetScreenHeight();
    for (const platform::Monitor& monitor : platform::Desktop::Current().Monitors()) {
        mostWidth = std::max<double>(mostWidth, monitor.area.width);
        mostHeight = std::max<double>(mostHeight, monitor.area.height);
    }
    const double width = std::max(GetWidth(), 1.0), height = std::max(GetHeight(), 1.0);
    scale_ = std::min({1.0, std::max(mostWidth, 1.0) / width, std::max(mostHeight, 1.0) / height});
    const int pictureWidth = std::max(1, RoundCoordinate(width * scale_));
    const int pictureHeight = std::max(1, RoundCoordinate(height * scale_));
    Bitmap& bitmap = *GetBitmap();
    return (bitmap.GetWidth() == pictureWidth && bitmap.GetHeight() == pictureHeight) ||
           bitmap.SetSize(pictureWidth, pictureHeight);
}

void ThreeDeeObject::ParseTag(const TagItem& item) {
    if (item.id == FileName.id) modelFile_ = FileName.Of(item);
    if (item.id == Nearest.id) nearest_ = Nearest.Of(item);
}

bool ThreeDeeObject::LoadTheModal() {
    const CallTrace trace("ThreeDeeObject::LoadTheModal()", this);
    ReleaseModel();
    missing_ = "Missing 3D Actor";
    if (modelFile_.IsEmpty() || modelFile_ == TemplateName) {
        errorMessage.Set(u"No name for 3D Actor", u"No filename specified for 3D Actor", u"", u"");
        return false;
    }
    const WString name = GetPathFileName(modelFile_);
    missing_ = "There is no plug-in for 3D models such as " + name + ".";
    if (!FileExists(modelFile_)) {
        missing_ = "The model " + name + " is missing.";
    } else if (veltro3D) {
        mesh_ = veltro3D->LoadMesh(modelFile_);
        if (!mesh_) {
            missing_ = veltro3D->GetLoadError();
        } else if (mesh_->triangles.empty()) {
            missing_ = "The model " + name + " contains no visible surfaces.";
            ReleaseModel();
        }
    }
    if (!mesh_) {
        LogPrintfLn("failed to load 3d model %s - %s", PathOrNameForDisplay(modelFile_), missing_);
        constexpr char16_t failed[] = u"Model failed to load for 3D Actor";
        errorMessage.Set(failed, failed, u"", missing_.Text());
        return false;
    }
    missing_.Clear();
    mesh_->FitToBox(ModelBox);
    if (nearest_ > 0) veltro3D->PreloadTextures(mesh_, static_cast<float>(nearest_));
    return true;
}

void ThreeDeeObject::ReleaseModel() {
    if (mesh_ && veltro3D) veltro3D->ReleaseMesh(mesh_);
    mesh_ = nullptr;
}

void ThreeDeeObject::CalcModelScale() {
    FX* look = FindFX(STATE_NORMAL);
    if (mesh_ && veltro3D && look)
        look->SetOffsetVector(COORD_UNSET, COORD_UNSET, DistanceToFitModel(GetWidth(), GetHeight()));
}

double ThreeDeeObject::DistanceToFitModel(double width, double height) const {
    if (!mesh_ || !veltro3D) return COORD_UNSET;
    return veltro3D->GetFitDistance(mesh_, RoundCoordinate(width), RoundCoordinate(height));
}

double DistanceFactorForResize(const Vector3& from, const Vector3& to) {
    // Create a model with a single point to calculate how much the viewing distance changes. The result is
    // the same for all models.
    Mesh* any = veltro3D ? veltro3D->CreateMesh() : nullptr;
    if (!any) return 1;
    veltro3D->AddVertex(any, {1, 0, 0});
    const auto distance = [any](const Vector3& size) {
        return veltro3D->GetFitDistance(any, RoundCoordinate(size.x), RoundCoordinate(size.y));
    };
    const double factor = distance(to) / distance(from);
    veltro3D->ReleaseMesh(any);
    return factor;
}

void ThreeDeeObject::Update() {
    Bitmap* bitmap = GetBitmap();
    if (!bitmap || !ResizePicture() || !bitmap->HasSurface()) return;
    shownWith_ = mediaSwitches;
    shownPose_ = RoundedPositionAndAngles();
    if (mesh_ && veltro3D && !mediaSwitches.noModels) {
        const bool hasGlass = std::ranges::any_of(
            mesh_->materials, [](const MeshMaterial& material) { return material.opacity < 1; });
        bitmap->SetPixelOpacityEnabled(false);
        // If materials are transparent, they must be blended with what is behind the model.
        hasGlass ? RenderTransparent(*bitmap) : Render(*bitmap, 0);
        constexpr int lookPeriod = 30;
        if (!mediaSwitches.noTextures && veltro3D->IsReadingTextures(mesh_))
            GetOrCreateTimer().Start(lookPeriod);
    } else {
        DrawPlaceholder(*bitmap);
    }
    Invalidate();
}

/// Called whenever the object's visual attributes were set, even without a change. Draws the model again only
/// if its position or rotation has changed.
void ThreeDeeObject::LookChanged() {
    if (mesh_ && RoundedPositionAndAngles() != shownPose_) Update();
}

void ThreeDeeObject::Draw() {
    if (mesh_ && shownWith_ != mediaSwitches) Update();
    GObject::Draw();
}

void ThreeDeeObject::Blit(Bitmap* source, const Rect& area) {
    Rect part = area;
    if (!source && area.width == 0 && area.height == 0) GetShownPicture(part);
    GObject::Blit(source, part);
}

/// Draws the model again after its textures were loaded.
void ThreeDeeObject::TimerProc() {
    if (mesh_ && veltro3D && veltro3D->IsReadingTextures(mesh_)) return;
    GetOrCreateTimer().Stop();
    if (mesh_) Update();
}

std::array<float, 6> ThreeDeeObject::RoundedPositionAndAngles() const {
    const FX* look = FindFX(STATE_NORMAL);
    if (!look) return {};
    const double pose[] = {look->GetOffsetX(), look->GetOffsetY(), look->GetOffsetZ(),
                           look->GetAngleX(),  look->GetAngleY(),  look->GetAngleZ()};
    std::array<float, 6> rounded;
    std::copy(std::begin(pose), std::end(pose), rounded.begin());
    return rounded;
}

std::unique_ptr<Bitmap> ThreeDeeObject::CopyModelPicture() const {
    const Bitmap* shown = GetBitmap();
    if (!mesh_ || !veltro3D || !shown) return nullptr;
    auto copy = std::make_unique<Bitmap>();
    const BitmapSettings settings{
        .width = shown->GetWidth(), .height = shown->GetHeight(), .flags = BITMAP_3DTARGET};
    if (!copy->Create(settings)) return nullptr;
    const AllMediaShown all;
    RenderTransparent(*copy);
    return copy;
}

void ThreeDeeObject::RenderTransparent(Bitmap& bitmap) const {
    bitmap.DrawWithTransparency([&] {
        const BitmapLock lock(bitmap);
        Render(bitmap, bitmap.GetPixelColour(0, 0).argb & 0xFFFFFF);
    });
}

void ThreeDeeObject::Render(Bitmap& bitmap, uint32_t ground) const {
    const CallTrace trace("ThreeDeeObject::Render()", this);
    const BitmapLock lock(bitmap);
    if (!lock) return;
    const PixelFormat& format = bitmap.GetPixelFormat();
    const RenderTarget target{.pixels = bitmap.GetPixels(),
                              .pitch = bitmap.GetPitch(),
                              .width = bitmap.GetWidth(),
                              .height = bitmap.GetHeight(),
                              .bitsPerPixel = format.bitsPerPixel,
                              .redMask = format.redMask,
                              .greenMask = format.greenMask,
                              .blueMask = format.blueMask,
                              .withoutTextures = mediaSwitches.noTextures,
                              .waitsForTextures = playback.recording,
                              .scale = static_cast<float>(scale_)};
    const auto& [x, y, z, angleX, angleY, angleZ] = shownPose_;
    try {
        veltro3D->BeginFrame(target, ground);
        veltro3D->AddLight(0, 0, 1, 0xFFFFFFFF);
        veltro3D->RenderMesh(mesh_, x, y, z, angleX, angleY, angleZ, 1);
        veltro3D->EndFrame();
    } catch (const Veltro3dErr& error) {
        LogPrintfLn("3D Error - %hs", error.text);
    }
}

void ThreeDeeObject::DrawPlaceholder(Bitmap& bitmap) {
    if (modelFile_ == TemplateName) {
        DrawPlaceholderText(
            bitmap, {"Template 3D Actor", "Right Click on a Control Point", "And Select 'Change Model'"});
    } else if (mesh_ && mediaSwitches.noModels) {
        DrawPlaceholderText(bitmap, {"3D Actor", "3D is turned off", "in the preferences"});
    } else {
        DrawPlaceholderText(bitmap, {PlainTextToMarkup(missing_)});
    }
}

void ThreeDeeObject::Resize(const Rect& placement) {
    const double width = GetWidth();
    const double height = GetHeight();
    const std::shared_ptr<Bitmap> picture = GetSharedBitmap();
    // Remove the bitmap temporarily, because Resize() must not change its size.
    SetBitmap(nullptr);
    GObject::Resize(placement);
    SetBitmap(picture);
    if (!NearlyEqual(width, GetWidth()) || !NearlyEqual(height, GetHeight())) Update();
}

bool ThreeDeeObject::RestoreSurfaces() {
    if (!GObject::RestoreSurfaces()) return false;
    Update();
    return true;
}

void ThreeDeeObject::SetPurgeState(bool purge) {
    if (purge == TestFlags(FLAG_PURGED)) return;
    purge ? ReleaseModel() : static_cast<void>(LoadTheModal());
    GObject::SetPurgeState(purge);
    if (!purge) Update();
}

ModelTextures FindModelTextures(const WString& model) {
    ModelTextures textures;
    Mesh* mesh = veltro3D && FileExists(model) ? veltro3D->LoadMesh(model) : nullptr;
    if (!mesh) return textures;
    textures.missing = veltro3D->GetMissingTextures();
    for (const MeshMaterial& material : mesh->materials)
        if (const WString* name = veltro3D->GetTextureFileName(material.texture))
            textures.found.push_back(*name);
    veltro3D->ReleaseMesh(mesh);
    for (std::vector<WString>* names : {&textures.found, &textures.missing}) {
        std::vector<WString> once;
        for (const WString& name : *names)
            if (std::ranges::find(once, name) == once.end()) once.push_back(name);
        *names = std::move(once);
    }
    return textures;
}

void PreloadModels(std::vector<ExpectedModel> models) {
    std::ranges::reverse(models);
    expectedModels = std::move(models);
}

void PreloadNextModel() {
    if (expectedModels.empty()) return;
    auto [name, nearest] = std::move(expectedModels.back());
    expectedModels.pop_back();
    Mesh* mesh = veltro3D && SearchForFile(name, false) ? veltro3D->LoadMesh(name) : nullptr;
    if (!mesh) return;
    mesh->FitToBox(ModelBox);
    veltro3D->PreloadTextures(mesh, static_cast<float>(nearest));
    veltro3D->ReleaseMesh(mesh);
}

} // namespace ambrel
