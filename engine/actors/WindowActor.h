#pragma once

#include "engine/actors/Placeholder.h"

namespace ambrel {

/// An actor that is a window.
class WindowActor : public Actor {
public:
    explicit WindowActor(SceneHost& host) : Actor(ActorTypeCode::Window, host) {}

    std::unique_ptr<Actor> Clone() const override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    void Create(const WString&) override {}
    void RefreshAppearance() override { MakeGadgetColourTransparent(*this); }
    void ResetEntirePathActorState() override { MakeGadgetColourTransparent(*this); }
    const WString& GetFileName() const override { return fileName_; }
    void SetFileName(const WString& name) override { fileName_ = name; }
    WString GetPublishFolder() const override { return "Controls"; }
    WString GetKindName() const override { return "Object"; }
    WString GetReportText() const override { return "Window : \n"; }

private:
    WindowActor(const WindowActor& other) = default;

    WString fileName_;
};

} // namespace ambrel
