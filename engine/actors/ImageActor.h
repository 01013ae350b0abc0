#pragma once

#include "engine/actors/ActorSettings.h"
#include "engine/actors/AnimatedActor.h"
#include "engine/display/PixelFilter.h"
#include "engine/gui/base/GuiRef.h"

#include <optional>

namespace ambrel {

class Bank;
class ImageObject;
class StepPath;

/// An actor that shows a picture, or plays a file with several frames as an animation.
class ImageActor : public AnimatedActor {
public:
    explicit ImageActor(SceneHost& host);
    ~ImageActor() override;

    static bool IsImageFile(const WString& fileName);
    /// True if the file may contain an animation, i.e. several frames. True for every GIF file.
    static bool IsAnimationFile(const WString& fileName);

    /// Shows another picture or animation until the scene ends. GetFileName() still returns the name of the
    /// author's file.
    bool LoadImageFile(const WString& fileName);

    /// Returns the transparent colour of the picture at the start of the actor's path, and the settings that
    /// affect it. If no colour is transparent, the result is empty.
    PixelFilter GetTransparencyFilter() const;
    /// Saves the picture to a file, but without changes like transparent colours. The actor makes these
    /// changes again when it shows the new file.
    void SavePicture(const WString& fileName);

    ImageSettings settings;
    void ApplySettings() override;

    // --- Animations ---

    void SetLoop(bool loop);
    /// Returns the speed of the animation in frames per second.
    int GetRate() const;
    void SetRate(int framesPerSecond);
    /// Returns the speed in frames per second that is stored in the animation file. Returns 0 if each frame
    /// is shown for longer than a second. Returns no value if the file contains no speed. For a single
    /// picture, returns the default speed.
    std::optional<int> GetAnimationSpeedFromFile() const;
    /// Returns the duration of all frames in seconds, or 0 if there is no animation.
    double GetAnimationDuration() const;
    int GetLastFrame() const { return frameCount_ > 0 ? frameCount_ - 1 : 0; }

    std::unique_ptr<Actor> Clone() const override;
    void Create(const WString& fileName) override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    void ReplacePlaceholder() override;
    /// Always false, because actions for the end are only possible for films and sounds.
    bool HasFinished() override { return false; }
    bool Talk(ABFunction& call, WString& value) override;
    void ResetEntirePathActorState() override;
    bool AdaptPathToFile() override;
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
    void WriteAdditionalData(VeltroFile& file) const override;
    void ReadAdditionalChunk(uint32_t chunkId, VeltroFile& contents) override;
    void ApplyState(const ActorState& state) override;
    void AdvanceMedia(double seconds, bool show) override;
    std::function<void()> SaveForRestore() override;
    bool HasContentToPlay() const override;
    void Begin() override;
    void PauseOrContinue(bool held) override;
    void Stop() override;
    bool HasEnded() const override;
    void PrepareFileLoading() override;
    bool SetNonGFXPurgeState(bool purge) override;

private:
    ImageActor(const ImageActor& other) = default;
    ImageObject* Picture() const;
    GuiPtr<ImageObject> MakeAnimation();
    GuiPtr<ImageObject> MakePicture(StepPath* path);
    Colour TransparentColour() const;
    void FitToCanvas(GObject& object) const;
    bool LoadBank(const WString& fileName);
    void AssignAnimationFrames(ImageObject& object);
    void ApplyAnimationSettings(ImageObject& object) const;
    void RestorePicture();

    WString fileName_;
    /// Name of the file that LoadImageFile() has loaded. Empty while the actor shows the author's file.
    WString shownFile_;
    std::shared_ptr<Bank> bank_;
    int frameCount_ = 0;
    double fileRate_ = 0; ///< speed of the animation file in frames per second; 0 if unknown
    /// True if the author has chosen an animation, even if its file does not exist any more.
    bool animated_ = false;
};

} // namespace ambrel
