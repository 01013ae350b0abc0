#pragma once

#include "engine/actors/Actor.h"
#include "engine/gui/base/GuiRef.h"

namespace ambrel {

class Bank;
class ImageObject;

/// Shows a picture file, or plays the items of an image bank.
class ImageActor : public Actor {
public:
    explicit ImageActor(SceneHost& host);
    ~ImageActor() override;

    static bool IsImageFile(const WString& fileName);

    /// Shows another picture or bank in the first step's object; the actor's own file name stays.
    bool LoadImageFile(const WString& fileName);

    // The look of the picture; ApplyFilters shows a change.

    bool cropOn = false;
    /// Edges as fractions of the picture: x left, y top, width right, height bottom.
    Rect crop{0, 0, 1, 1};
    bool greyScale = false;
    uint32_t transparentTolerance = 0;
    bool flipX = false;
    bool flipY = false;
    void ApplyFilters();

    // The animation of a bank. Frames count from 0; an end or repeat frame of 0 means the last one.

    bool GetLoop() const { return loop_; }
    void SetLoop(bool loop);
    bool GetPingPong() const { return pingPong_; }
    void SetPingPong(bool pingPong);
    /// Frames a second.
    int GetRate() const;
    void SetRate(int framesPerSecond);
    int GetLastFrame() const { return frameCount_ > 0 ? frameCount_ - 1 : 0; }
    uint32_t GetStartFrame() const { return startFrame_; }
    uint32_t GetRepeatFrame() const { return repeatFrame_; }
    uint32_t GetEndFrame() const { return endFrame_; }
    void SetFrameRange(uint32_t start, uint32_t repeat, uint32_t end);

    std::unique_ptr<Actor> Clone() const override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    bool AnimPlay() override;
    bool AnimPause() override;
    bool AnimStop() override;
    void BeginScene() override;
    void EndScene() override;
    bool Talk(ABFunction& call, WString& value) override;
    void ResetEntirePathActorState() override;
    bool SaveBitmap(const WString& fileName) override;
    const WString& GetFileName() const override { return fileName_; }
    void SetFileName(const WString& name) override { fileName_ = name; }
    WString GetPublishFolder() const override { return "Images"; }
    WString GetKindName() const override;
    uint32_t GetEditMask() const override;
    WString GetReportText() const override;
    size_t CalcMemUsage(bool withObjects) const override;

protected:
    void WriteToFile(VeltroFile& file) override;
    void ReadFromFile(VeltroFile& file) override;
    void ApplyState(const ActorState& from, const ActorState& to, double t) override;
    void StepMedia(double seconds, bool show) override;
    void OnPaused(bool paused) override;
    bool SetNonGFXPurgeState(bool purge) override;

private:
    ImageActor(const ImageActor& other);
    ImageObject* Picture() const;
    GuiPtr<ImageObject> MakeAnimation();
    GuiPtr<ImageObject> MakePicture(const Vector3& size);
    Colour KeyColour() const;
    void FitToCanvas(GObject& object) const;
    bool LoadBank(const WString& fileName);
    void ShowFrames(ImageObject& object);
    void SetRange(ImageObject& object) const;
    void RestorePicture();
    void TurnOver(bool x, bool y);

    WString fileName_;
    WString shownFile_;                      ///< set once LoadImageFile has changed the picture
    bool turnedX_ = false, turnedY_ = false; ///< by a script, since the scene began
    std::shared_ptr<Bank> bank_;
    int frameCount_ = 0;
    bool animated_ = false; ///< the author's file, also while it is missing
    bool playing_ = false;
    bool loop_ = true;
    bool pingPong_ = false;
    uint32_t startFrame_ = 0;
    uint32_t endFrame_ = 0;
    uint32_t repeatFrame_ = 0;
};

} // namespace ambrel
