#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

/// An actor that shows a picture of the previous scene, as it was at its end.
class LastSceneActor : public Actor {
public:
    explicit LastSceneActor(SceneHost& host) : Actor(ActorTypeCode::LastScene, host) {}

    /// Fills the saved picture of the previous scene with black.
    static void ClearChapterDeath(SceneHost& host);
    /// Shows the saved picture of the previous scene.
    void UpdateFromLastScene();

    std::unique_ptr<Actor> Clone() const override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    void ShowAtPathPoint(int point) override;
    void Create(const WString&) override {}
    WString GetKindName() const override { return "Last Scene"; }

protected:
    void PrepareObjectsForDisplay() override;
    bool SetNonGFXPurgeState(bool purge) override;

private:
    LastSceneActor(const LastSceneActor& other) = default;
    std::shared_ptr<Bitmap> CopyPicture() const;
};

} // namespace ambrel
