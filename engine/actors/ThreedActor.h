#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

/// Shows a 3D model.
class ThreedActor : public Actor {
public:
    explicit ThreedActor(SceneHost& host) : Actor(ActorTypeCode::Threed, host) {}

    static bool IsThreedFile(const WString& fileName);

    std::unique_ptr<Actor> Clone() const override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    void SaveBitmap(const WString& fileName) override;
    const WString& GetFileName() const override { return modelFile_; }
    void SetFileName(const WString& name) override { modelFile_ = name; }
    /// Every model has a folder of its own, which takes its textures, too.
    WString GetPublishFolder() const override;
    /// With all textures that the model names, also those that are missing.
    std::vector<ActorFile> GetFiles() const override;
    /// How near its path brings the model; 0 without a path.
    double GetNearest() const;
    WString GetKindName() const override;
    size_t CalcMemUsage(bool withObjects) const override;

protected:
    void WriteToFile(VeltroFile& file) override;
    void ReadFromFile(VeltroFile& file) override;

private:
    ThreedActor(const ThreedActor& other) = default;

    WString modelFile_;
};

} // namespace ambrel
