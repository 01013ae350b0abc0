#include "engine/gui/graphic/ThreeDeeObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/FX.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"

namespace ambrel {

Veltro3D* veltro3D = nullptr;

ThreeDeeObject::~ThreeDeeObject() {
    Uninitialise();
    ReleaseModel();
}

bool ThreeDeeObject::Create(GObject* parent, const TagList& tags) {
    constexpr int plainStyle = 113;
    Prepare(parent, tags, plainStyle, ObjectType::ThreeDee);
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

void ThreeDeeObject::ParseTag(const TagItem& item) {
    if (item.id == FileName.id) modelFile_ = FileName.Of(item);
}

bool ThreeDeeObject::LoadTheModal() {
    ReleaseModel();
    if (modelFile_.IsEmpty() || modelFile_ == u"@Template") return false;
    if (!FileExists(modelFile_)) {
        LogPrintfLn("The model %s is missing.", modelFile_);
        return false;
    }
    if (veltro3D) mesh_ = veltro3D->LoadMesh(modelFile_);
    if (!mesh_) {
        LogPrintfLn("failed to load 3d model %s", modelFile_);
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
    if (!mesh_ || !veltro3D || !look) return;
    const int width = RoundCoordinate(GetWidth());
    const int height = RoundCoordinate(GetHeight());
    look->SetOffsetVector(COORD_UNSET, COORD_UNSET, veltro3D->GetFitDistance(mesh_, width, height));
}

void ThreeDeeObject::Update() {
    Bitmap* bitmap = GetBitmap();
    if (!bitmap || !bitmap->HasSurface()) return;
    if (mesh_ && veltro3D) {
        Render(*bitmap);
    } else {
        DrawPlaceholder(*bitmap);
    }
    Invalidate();
}

void ThreeDeeObject::LookChanged() {
    Update();
}

void ThreeDeeObject::Render(Bitmap& bitmap) {
    const FX* look = FindFX(STATE_NORMAL);
    const BitmapLock lock(bitmap);
    if (!lock || !look) return;
    const PixelFormat& format = bitmap.GetPixelFormat();
    const RenderTarget target{bitmap.GetPixels(),  bitmap.GetPitch(), bitmap.GetWidth(), bitmap.GetHeight(),
                              format.bitsPerPixel, format.redMask,    format.greenMask,  format.blueMask};
    try {
        veltro3D->BeginFrame(target, 0);
        veltro3D->AddLight(0, 0, 1, 0xFFFFFFFF);
        veltro3D->RenderMesh(mesh_, static_cast<float>(look->GetOffsetX()),
                             static_cast<float>(look->GetOffsetY()), static_cast<float>(look->GetOffsetZ()),
                             static_cast<float>(look->GetAngleX()), static_cast<float>(look->GetAngleY()),
                             static_cast<float>(look->GetAngleZ()), 1.0f);
        veltro3D->EndFrame();
    } catch (const Veltro3dErr& error) {
        LogPrintfLn("3D Error - %hs", error.text);
    }
}

void ThreeDeeObject::DrawPlaceholder(Bitmap& bitmap) {
    if (modelFile_ == u"@Template") {
        DrawPlaceholderText(
            bitmap, {"Template 3D Actor", "Right Click on a Control Point", "And Select 'Change Model'"});
    } else {
        DrawPlaceholderText(bitmap, {"Missing 3D Actor", GetText()});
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

void ThreeDeeObject::DestroySurfaces() {
    GObject::DestroySurfaces();
}

void ThreeDeeObject::SetPurgeState(bool purge) {
    if (purge == TestFlags(FLAG_PURGED)) return;
    purge ? ReleaseModel() : static_cast<void>(LoadTheModal());
    GObject::SetPurgeState(purge);
    if (!purge) Update();
}

} // namespace ambrel
