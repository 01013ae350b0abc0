#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

/// A check box.
class CheckActor : public Actor {
public:
    explicit CheckActor(SceneHost& host);

    std::unique_ptr<Actor> Clone() const override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    const WString& GetFileName() const override { return fileName_; }
    void SetFileName(const WString& name) override { fileName_ = name; }
    WString GetPublishFolder() const override { return "Controls"; }
    WString GetKindName() const override { return "Object"; }
    WString GetReportText() const override;

private:
    CheckActor(const CheckActor& other);

    WString fileName_;
};

} // namespace ambrel
