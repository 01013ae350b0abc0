#include "engine/path/VisionStep.h"

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr uint32_t StepChunk = ChunkId("STEP");

} // namespace

StepPath& VisionStep::GiveDefaultPath(int dimensions) {
    path_ = std::make_unique<StepPath>(dimensions);
    const int last = path_->GetLastPointIndex();
    path_->SetSizeRange(0, last, {1, 1, 1});
    if (!object_) {
        return *path_;
    }
    const FX* look = object_->FindFX(STATE_NORMAL);
    path_->SetLocalPositionRange(0, last, {0, 0, look ? look->GetOffsetZ() : 0.0});
    const Rect& place = object_->GetPlacement();
    path_->MovePathToPoint(0, {place.x + place.width * 0.5, place.y + place.height * 0.5, 0});
    path_->ScalePathToSize(1, {place.width, place.height, place.depth});
    return *path_;
}

void VisionStep::SetObject(GuiPtr<> object) {
    if (object && object_) object->TakeDrawingOrderOf(*object_);
    object_ = std::move(object);
}

void VisionStep::SetObjectToPoint(int point, int state) {
    if (!object_ || !path_) {
        return;
    }
    point = std::clamp(point, 1, path_->GetLastPointIndex() - 1);
    const PointEvent& event = *path_->GetPointEvent(point);
    const ActorState* look = event.GetState(state);
    const Rect& place = object_->GetPlacement();
    Vector3 size = path_->GetSize(point);
    Vector3 half{place.width, place.height, place.depth};
    if (look && path_->Has(PathTriple::Size)) {
        half = size *= look->scale;
    }
    half *= Vector3{0.5, 0.5, 0.5};
    Vector3 corner = path_->GetPosition(point);
    corner -= half;
    object_->Resize({corner.x, corner.y, corner.z, size.x, size.y, COORD_UNSET});
    if (FX* normal = object_->FindFX(STATE_NORMAL)) {
        if (path_->Has(PathTriple::Rotation)) {
            const Vector3 angles = path_->GetRotation(point);
            normal->SetAngles(angles.x, angles.y, angles.z);
        }
        if (path_->Has(PathTriple::LocalPosition)) {
            const Vector3 offset = path_->GetLocalPosition(point);
            normal->SetOffsetVector(offset.x, offset.y, offset.z);
        }
    }
    event.UpdateObjectLook(object_.get());
}

void VisionStep::SetPurgeState(bool purge) {
    if (object_) {
        object_->SetPurgeState(purge);
    } else {
        LogPrintfLn("no current Object");
    }
}

size_t VisionStep::CalcMemUsage(bool withObject) const {
    return sizeof(*this) + (path_ ? path_->CalcMemUsage() : 0) +
           (withObject && object_ ? object_->CalcMemUsage() : 0);
}

void VisionStep::WriteChunk(VeltroFile& file) const {
    file.StartNewChunk(StepChunk);
    file.WriteString(name_);
    file.Write<uint32_t>(0);
    file.Write<uint32_t>(path_ != nullptr);
    if (path_) {
        path_->WriteChunk(file);
    }
    file.EndChunk();
}

void VisionStep::ReadChunk(VeltroFile& file) {
    file.ExpectChunk(StepChunk, "a step of an actor is missing");
    name_ = file.ReadString();
    file.Read<uint32_t>();
    path_.reset();
    if (file.Read<uint32_t>() != 0) {
        constexpr int LeastDimensions = 6;
        auto path = std::make_unique<StepPath>(LeastDimensions);
        path->ReadChunk(file);
        path_ = std::move(path);
    }
}

} // namespace ambrel
