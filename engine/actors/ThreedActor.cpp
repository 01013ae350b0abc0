#include "engine/actors/ThreedActor.h"

#include "engine/actors/Placeholder.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/path/VisionStep.h"

#include <algorithm>
#include <iterator>

namespace ambrel {

std::unique_ptr<Actor> ThreedActor::Clone() const {
    std::unique_ptr<ThreedActor> copy(new ThreedActor(*this));
    copy->CopyObjectsFrom(*this);
    return copy;
}

bool ThreedActor::IsThreedFile(const WString& fileName) {
    return Is3DModelExtension(fileName);
}

GObject* ThreedActor::MakeActorStepGObject(VisionStep& step) {
    auto object = NewObject<ThreeDeeObject>(
        Host().View(),
        {tag::X(100), tag::Y(100), tag::Z(depth::Actors), tag::Width(100), tag::Height(100), tag::Depth(0),
         ThreeDeeObject::FileName(modelFile_), ThreeDeeObject::Nearest(GetSmallestViewerDistance()),
         tag::Text(modelFile_), tag::Dead(noMessaging)});
    return object ? AddObjectAtCanvasCentre(step, std::move(object), Host()) : nullptr;
}

void ThreedActor::SaveBitmap(const WString& fileName) {
    const auto* object = static_cast<const ThreeDeeObject*>(FirstObject());
    const std::unique_ptr<Bitmap> model = object ? object->CopyModelPicture() : nullptr;
    model ? SaveTransparentPicture(*model, fileName) : WritePicture(nullptr, fileName);
}

WString ThreedActor::GetPublishFolder() const {
    WString extension;
    modelFile_.GetExtension(extension);
    return "Threed\\" + extension + "\\" + TitleOfFile(modelFile_);
}

std::vector<ActorFile> ThreedActor::GetFiles() const {
    std::vector<ActorFile> files = Actor::GetFiles();
    if (files.empty()) return files;
    files.front().hasOwnFolder = true;
    ModelTextures textures = FindModelTextures(modelFile_);
    files.front().companions = std::move(textures.found);
    std::ranges::move(textures.missing, std::back_inserter(files.front().companions));
    return files;
}

double ThreedActor::GetSmallestViewerDistance() const {
    const StepPath* path = FirstPath();
    if (!path || !path->Has(PathTriple::LocalPosition)) return 0;
    double nearest = path->GetLocalPosition(1).z;
    for (int point = 2; point < path->GetLastPointIndex(); ++point)
        nearest = std::min(nearest, path->GetLocalPosition(point).z);
    return IsUnset(nearest) ? 0 : nearest;
}

WString ThreedActor::GetKindName() const {
    return modelFile_.IsEmpty() ? "3D" : TitleOfFile(modelFile_);
}

size_t ThreedActor::CalcMemUsage(bool withObjects) const {
    return Actor::CalcMemUsage(withObjects) + modelFile_.Length() * 2 + 32;
}

void ThreedActor::WriteToFile(VeltroFile& file) {
    Actor::WriteToFile(file);
    file.WriteString(file.context.FileNameToStore(modelFile_));
}

void ThreedActor::ReadFromFile(VeltroFile& file) {
    Actor::ReadFromFile(file);
    modelFile_ = file.ReadString();
}

} // namespace ambrel
