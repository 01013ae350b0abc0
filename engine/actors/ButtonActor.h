#pragma once

#include "engine/actors/Actor.h"
#include "engine/actors/ButtonStateAppearance.h"

namespace ambrel {

/// A push button with a separate appearance for each state, e.g. normal or pressed.
class ButtonActor : public Actor {
public:
    /// Size of new buttons in pixels on a canvas of 800 x 600.
    static constexpr Vector3 NewSize{80, 26, 0};
    /// Size with which the author has inserted this button. It is not saved.
    Vector3 insertedSize = NewSize;

    explicit ButtonActor(SceneHost& host) : Actor(ActorTypeCode::Button, host) {}

    const ButtonAppearances& GetAppearances() const { return appearances_; }
    const ButtonStateAppearance& GetStateAppearance(int state) const { return appearances_[state]; }
    void SetStateAppearance(int state, const ButtonStateAppearance& appearance);
    /// Returns the size of the picture file for the normal state. Returns 0 if there is no picture.
    platform::Size GetPictureSize() const;
    void ScaleLetters(double factor) { appearances_.ScaleLetters(*this, factor); }
    /// Changes the caption of the button until the scene ends. Its font and colours stay the same.
    bool SetText(const WString& text);

    std::unique_ptr<Actor> Clone() const override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    void Create(const WString& name) override { sourceName_ = name; }
    void RefreshAppearance() override;
    bool Talk(ABFunction& call, WString& value) override;
    void FindMovedFiles() override { appearances_.FindButtonPictures(*this); }
    std::vector<ActorFile> GetFiles() const override;
    WString GetKindName() const override { return "Button"; }
    WString GetReportText() const override;
    size_t CalcMemUsage(bool withObjects) const override;

protected:
    void WriteToFile(VeltroFile& file) override;
    void ReadFromFile(VeltroFile& file) override;
    std::function<void()> SaveForRestore() override;

private:
    ButtonActor(const ButtonActor& other) = default;

    ButtonAppearances appearances_;
    WString sourceName_;
};

} // namespace ambrel
