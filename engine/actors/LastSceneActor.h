#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

/// Shows the screen as the previous scene left it.
class LastSceneActor : public Actor {
public:
    explicit LastSceneActor(SceneHost& host) : Actor(ActorTypeCode::LastScene, host) {}

    /// Makes the saved picture black.
    static void ClearChapterDeath(SceneHost& host);
    /// Copies the saved picture into the first step's object.
    void UpdateFromLastScene();

    std::unique_ptr<Actor> Clone() const override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    void ShowAtPoint(int point) override;
    void Create(const WString&) override {}
    WString GetKindName() const override { return "Last Scene"; }

protected:
    void PrepareObjects() override;

private:
    LastSceneActor(const LastSceneActor& other) = default;
    std::shared_ptr<Bitmap> CopyPicture() const;
};

} // namespace ambrel
