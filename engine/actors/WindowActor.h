#pragma once

#include "engine/actors/ButtonStateAppearance.h"
#include "engine/actors/Placeholder.h"

namespace ambrel {

/// An actor that is a window. Its appearance is not saved with the presentation.
class WindowActor : public Actor {
public:
    explicit WindowActor(SceneHost& host) : Actor(ActorTypeCode::Window, host) {}

    const ButtonStateAppearance& GetStateAppearance(int state) const { return appearances_[state]; }
    void SetStateAppearance(int state, const ButtonStateAppearance& appearance);

    std::unique_ptr<Actor> Clone() const override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    void Create(const WString&) override {}
    void RefreshAppearance() override;
    void ResetEntirePathActorState() override { MakeGadgetColourTransparent(*this); }
    const WString& GetFileName() const override { return fileName_; }
    void SetFileName(const WString& name) override { fileName_ = name; }
    WString GetPublishFolder() const override { return "Controls"; }
    void FindMovedFiles() override { appearances_.FindButtonPictures(*this); }
    std::vector<ActorFile> GetFiles() const override;
    WString GetKindName() const override { return "Object"; }
    WString GetReportText() const override { return "Window : \n"; }

private:
    WindowActor(const WindowActor& other) = default;

    ButtonAppearances appearances_{std::array<ButtonStateAppearance, 4>()};
    WString fileName_;
};

} // namespace ambrel
