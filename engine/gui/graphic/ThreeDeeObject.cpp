#include "engine/gui/graphic/ThreeDeeObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/FX.h"
#include "engine/gui/base/StyleTable.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/host/CriticalError.h"
#include "engine/host/FileTypes.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "platform/Desktop.h"

#include <algorithm>

namespace ambrel {

Veltro3D* veltro3D = nullptr;

ThreeDeeObject::~ThreeDeeObject() {
    Uninitialise();
    ReleaseModel();
}

bool ThreeDeeObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::Plain, ObjectType::ThreeDee);
    LimitSize();
    LoadTheModal();
    auto bitmap = std::make_shared<Bitmap>();
    BitmapSettings settings;
    settings.width = std::max(1, RoundCoordinate(GetWidth()));
    settings.height = std::max(1, RoundCoordinate(GetHeight()));
    if (mesh_) settings.flags = BITMAP_3DTARGET;
    if (!bitmap->Create(settings)) {
        LogError("failed to allocate 3d objects bitmap");
        return false;
    }
    SetBitmap(std::move(bitmap));
    if (!Complete()) return false;
    CalcModelScale();
    Update();
    return true;
}

/// Each new pose draws all of it.
void ThreeDeeObject::LimitSize() {
    if (GetMaxLimit()) return;
    Rect largest(COORD_UNSET, COORD_UNSET, vscreen.GetScreenWidth(), vscreen.GetScreenHeight());
    for (const platform::Monitor& monitor : platform::Desktop::Current().Monitors()) {
        largest.width = std::max<double>(largest.width, monitor.area.width);
        largest.height = std::max<double>(largest.height, monitor.area.height);
    }
    SetLimits(GetMinLimit().value_or(Rect()), largest);
    GObject::Resize(Rect(COORD_UNSET, COORD_UNSET, GetWidth(), GetHeight()));
}

void ThreeDeeObject::ParseTag(const TagItem& item) {
    if (item.id == FileName.id) modelFile_ = FileName.Of(item);
}

bool ThreeDeeObject::LoadTheModal() {
    const CallTrace trace("ThreeDeeObject::LoadTheModal()", this);
    ReleaseModel();
    if (modelFile_.IsEmpty() || modelFile_ == TemplateName) {
        errorMessage.Set(u"No name for 3D Actor", u"No filename specified for 3D Actor", u"", u"");
        return false;
    }
    missing_ = "There is no plug-in for 3D models.";
    if (!FileExists(modelFile_)) {
        missing_ = "The file is missing.";
    } else if (veltro3D) {
        mesh_ = veltro3D->LoadMesh(modelFile_);
        if (!mesh_) {
            missing_ = veltro3D->GetLoadError();
        } else if (mesh_->triangles.empty()) {
            missing_ = "The model " + GetPathFileName(modelFile_) + " holds no faces that can be shown.";
            ReleaseModel();
        }
    }
    if (!mesh_) {
        LogPrintfLn("failed to load 3d model %s - %s", ShownFileName(modelFile_), missing_);
        constexpr char16_t failed[] = u"Model failed to load for 3D Actor";
        errorMessage.Set(failed, failed, u"", missing_.Text());
        return false;
    }
    mesh_->FitToBox({{-100, -100, -100}, {100, 100, 100}});
    return true;
}

void ThreeDeeObject::ReleaseModel() {
    if (mesh_ && veltro3D) veltro3D->ReleaseMesh(mesh_);
    mesh_ = nullptr;
}

void ThreeDeeObject::CalcModelScale() {
    FX* look = FindFX(STATE_NORMAL);
    if (mesh_ && veltro3D && look)
        look->SetOffsetVector(COORD_UNSET, COORD_UNSET, FitDistance(GetWidth(), GetHeight()));
}

double ThreeDeeObject::FitDistance(double width, double height) const {
    if (!mesh_ || !veltro3D) return COORD_UNSET;
    return veltro3D->GetFitDistance(mesh_, RoundCoordinate(width), RoundCoordinate(height));
}

void ThreeDeeObject::Update() {
    Bitmap* bitmap = GetBitmap();
    if (!bitmap || !bitmap->HasSurface()) return;
    shownWith_ = mediaSwitches;
    shownPose_ = Pose();
    if (mesh_ && veltro3D && !mediaSwitches.noModels) {
        const bool hasGlass = std::ranges::any_of(
            mesh_->materials, [](const MeshMaterial& material) { return material.opacity < 1; });
        bitmap->SetCoverage(false);
        // Glass is mixed with the ground that the model stands on; all else is cut out of black.
        const auto onGround = [&] {
            const BitmapLock lock(*bitmap, true);
            Render(*bitmap, bitmap->GetPixelColour(0, 0).argb & 0xFFFFFF);
        };
        hasGlass ? bitmap->DrawSeeThrough(onGround) : Render(*bitmap, 0);
    } else {
        DrawPlaceholder(*bitmap);
    }
    Invalidate();
}

/// Actors set their look in every pass, changed or not.
void ThreeDeeObject::LookChanged() {
    if (mesh_ && Pose() != shownPose_) Update();
}

void ThreeDeeObject::Draw() {
    if (mesh_ && shownWith_ != mediaSwitches) Update();
    GObject::Draw();
}

std::array<float, 6> ThreeDeeObject::Pose() const {
    const FX* look = FindFX(STATE_NORMAL);
    if (!look) return {};
    const double pose[] = {look->GetOffsetX(), look->GetOffsetY(), look->GetOffsetZ(),
                           look->GetAngleX(),  look->GetAngleY(),  look->GetAngleZ()};
    std::array<float, 6> rounded;
    std::copy(std::begin(pose), std::end(pose), rounded.begin());
    return rounded;
}

void ThreeDeeObject::Render(Bitmap& bitmap, uint32_t ground) {
    const CallTrace trace("ThreeDeeObject::Render()", this);
    const BitmapLock lock(bitmap);
    if (!lock) return;
    const PixelFormat& format = bitmap.GetPixelFormat();
    const RenderTarget target{bitmap.GetPixels(), bitmap.GetPitch(),   bitmap.GetWidth(),
                              bitmap.GetHeight(), format.bitsPerPixel, format.redMask,
                              format.greenMask,   format.blueMask,     mediaSwitches.noTextures};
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
        DrawPlaceholderText(bitmap, {"3D Actor", "3D is switched off", "in the preferences"});
    } else {
        DrawPlaceholderText(bitmap, {"Missing 3D Actor", FileNameAsMarkup(GetText()), missing_});
    }
}

void ThreeDeeObject::Resize(const Rect& placement) {
    const double width = GetWidth();
    const double height = GetHeight();
    GObject::Resize(placement);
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

} // namespace ambrel
