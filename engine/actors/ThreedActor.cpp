#include "engine/actors/ThreedActor.h"

#include "engine/actors/Placeholder.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/FileTypes.h"
#include "engine/host/Files.h"
#include "engine/host/VeltroFile.h"
#include "engine/path/VisionStep.h"

#include <algorithm>

namespace ambrel {

std::unique_ptr<Actor> ThreedActor::Clone() const {
    std::unique_ptr<ThreedActor> copy(new ThreedActor(*this));
    copy->CopyObject(*this);
    return copy;
}

bool ThreedActor::IsThreedFile(const WString& fileName) {
    return Is3DModelExtension(fileName);
}

GObject* ThreedActor::MakeActorStepGObject(VisionStep& step) {
    auto object = NewObject<ThreeDeeObject>(Host().View(), {tag::X(100), tag::Y(100), tag::Z(depth::Actors),
                                                            tag::Width(100), tag::Height(100), tag::Depth(0),
                                                            ThreeDeeObject::FileName(modelFile_),
                                                            tag::Text(modelFile_), tag::Dead(noMessaging)});
    return object ? GiveObject(step, std::move(object), Host()) : nullptr;
}

WString ThreedActor::GetPublishFolder() const {
    WString extension;
    modelFile_.GetExtension(extension);
    return "Threed\\" + extension + "\\" + TitleOfFile(modelFile_);
}

std::vector<ActorFile> ThreedActor::GetFiles() const {
    std::vector<ActorFile> files = Actor::GetFiles();
    const GObject* object = FirstObject();
    const Mesh* mesh = object ? static_cast<const ThreeDeeObject*>(object)->GetMesh() : nullptr;
    if (files.empty()) return files;
    files.front().hasOwnFolder = true;
    if (!mesh || !veltro3D) return files;
    std::vector<WString>& textures = files.front().companions;
    for (const MeshMaterial& material : mesh->materials) {
        const WString* texture = material.texture ? veltro3D->GetTextureFileName(material.texture) : nullptr;
        if (!texture || texture->IsEmpty()) continue;
        // Models name their textures as they were on the machine that made them.
        const WString beside = GetPathFolder(modelFile_) + GetPathFileName(*texture);
        const WString& found = FileExists(*texture) ? *texture : beside;
        if (std::ranges::find(textures, found) == textures.end()) textures.push_back(found);
    }
    return files;
}

WString ThreedActor::GetKindName() const {
    return modelFile_.IsEmpty() ? "3D" : TitleOfFile(modelFile_);
}

size_t ThreedActor::CalcMemUsage(bool withObjects) const {
    return Actor::CalcMemUsage(withObjects) + modelFile_.Length() * 2 + 32;
}

void ThreedActor::WriteToFile(VeltroFile& file) {
    Actor::WriteToFile(file);
    file.WriteString(file.context.StoredName(modelFile_));
}

void ThreedActor::ReadFromFile(VeltroFile& file) {
    Actor::ReadFromFile(file);
    modelFile_ = file.ReadString();
}

} // namespace ambrel
