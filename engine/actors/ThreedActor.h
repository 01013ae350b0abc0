#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

/// An actor that shows a 3D model.
class ThreedActor : public Actor {
public:
    explicit ThreedActor(SceneHost& host) : Actor(ActorTypeCode::Threed, host) {}

    static bool IsThreedFile(const WString& fileName);

    std::unique_ptr<Actor> Clone() const override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    void SaveBitmap(const WString& fileName) override;
    const WString& GetFileName() const override { return modelFile_; }
    void SetFileName(const WString& name) override { modelFile_ = name; }
    /// Returns the folder in a published package for the model and its textures. It is named after the model.
    WString GetPublishFolder() const override;
    /// Returns the files of the model and of all its textures, including missing files.
    std::vector<ActorFile> GetFiles() const override;
    /// Returns the smallest distance between the viewer and the model on the actor's path. Returns 0 if there
    /// is no path.
    double GetSmallestViewerDistance() const;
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
