#pragma once

#include "engine/actors/Placeholder.h"

namespace ambrel {

/// An actor that is a check box.
class CheckActor : public Actor {
public:
    explicit CheckActor(SceneHost& host) : Actor(ActorTypeCode::Check, host) {}

    std::unique_ptr<Actor> Clone() const override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    void Create(const WString&) override {}
    void RefreshAppearance() override { MakeGadgetColourTransparent(*this); }
    void ResetEntirePathActorState() override { MakeGadgetColourTransparent(*this); }
    const WString& GetFileName() const override { return fileName_; }
    void SetFileName(const WString& name) override { fileName_ = name; }
    WString GetPublishFolder() const override { return "Controls"; }
    WString GetKindName() const override { return "Object"; }
    WString GetReportText() const override { return "CheckBox : \n"; }

protected:
    std::function<void()> SaveForRestore() override;

private:
    CheckActor(const CheckActor& other) : Actor(other) {}

    WString fileName_;
};

} // namespace ambrel
