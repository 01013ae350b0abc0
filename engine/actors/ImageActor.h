#pragma once

#include "engine/actors/ActorSettings.h"
#include "engine/actors/AnimatedActor.h"
#include "engine/actors/FileShape.h"
#include "engine/display/PixelFilter.h"
#include "engine/gui/base/GuiRef.h"

#include <optional>

namespace ambrel {

class Bank;
class ImageObject;
class StepPath;

/// Shows a picture file, or plays the items of an image bank.
class ImageActor : public AnimatedActor {
public:
    explicit ImageActor(SceneHost& host);
    ~ImageActor() override;

    static bool IsImageFile(const WString& fileName);
    /// A picture whose items are the frames of an animation. GIF and animated PNG files become one when they
    /// are loaded.
    static bool IsAnimationFile(const WString& fileName);

    /// Shows another picture or bank in the first step's object; the actor's own file name stays.
    bool LoadImageFile(const WString& fileName);

    /// The colour key with which the actor appears, and what works on it; nothing without one.
    PixelFilter GetKeyFilter() const;
    /// The picture as it is in its file, for actors that filter it themselves.
    void SavePicture(const WString& fileName);

    ImageSettings settings;
    void ApplySettings() override;

    // The animation of a bank.

    void SetLoop(bool loop);
    void SetPingPong(bool pingPong);
    /// Frames a second.
    int GetRate() const;
    void SetRate(int framesPerSecond);
    /// Returns the speed that a new actor with this file gets. 0 if the frames stay longer than a second;
    /// nothing for a picture bank, because its file does not say.
    std::optional<int> GetFileSpeed() const;
    /// Returns how long the frames take in seconds; 0 without an animation.
    double GetAnimationTime() const;
    int GetLastFrame() const { return frameCount_ > 0 ? frameCount_ - 1 : 0; }

    std::unique_ptr<Actor> Clone() const override;
    void Create(const WString& fileName) override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    /// Only films and sounds tell of their end.
    bool HasFinished() override { return false; }
    bool Talk(ABFunction& call, WString& value) override;
    void ResetEntirePathActorState() override;
    void SaveBitmap(const WString& fileName) override;
    const WString& GetFileName() const override { return fileName_; }
    void SetFileName(const WString& name) override { fileName_ = name; }
    WString GetPublishFolder() const override { return "Images"; }
    platform::Size GetLargestSize(const WString& fileName) const override;
    WString GetKindName() const override;
    uint32_t GetEditMask() const override;
    WString GetReportText() const override;
    size_t CalcMemUsage(bool withObjects) const override;

protected:
    void WriteToFile(VeltroFile& file) override;
    void ReadFromFile(VeltroFile& file) override;
    void WriteAdditions(VeltroFile& file) const override;
    void ReadAddition(uint32_t chunkId, VeltroFile& contents) override;
    void ApplyState(const ActorState& from, const ActorState& to, double t) override;
    void StepMedia(double seconds, bool show) override;
    std::function<void()> WayBack() override;
    bool CanRun() const override;
    void Begin() override;
    void Hold(bool held) override;
    void Stop() override;
    bool HasEnded() const override;
    void PrepareLoading() override;
    bool SetNonGFXPurgeState(bool purge) override;

private:
    ImageActor(const ImageActor& other) = default;
    ImageObject* Picture() const;
    GuiPtr<ImageObject> MakeAnimation();
    GuiPtr<ImageObject> MakePicture(StepPath* path);
    Colour KeyColour() const;
    void FitToCanvas(GObject& object) const;
    bool LoadBank(const WString& fileName);
    void ShowFrames(ImageObject& object);
    void SetAnimation(ImageObject& object) const;
    void RestorePicture();

    WString fileName_;
    WString shownFile_; ///< set once LoadImageFile has changed the picture
    std::shared_ptr<Bank> bank_;
    int frameCount_ = 0;
    double fileRate_ = 0;   ///< average frames per second of the animation file; 0 if unknown
    bool animated_ = false; ///< the author's file, also while it is missing
    FileShape shape_;
};

} // namespace ambrel
