#pragma once

#include "engine/actors/ActorSettings.h"
#include "engine/actors/AnimatedActor.h"
#include "engine/actors/RecordingLength.h"
#include "engine/actors/SoundChannels.h"

namespace ambrel {

/// Plays a wave file from the place on the canvas where the actor stands. Its object is a label for the
/// editor, hidden while a presentation plays.
class SFXActor : public AnimatedActor {
public:
    explicit SFXActor(SceneHost& host);

    static bool IsSoundFile(const WString& fileName);

    SoundSettings settings; ///< for when the sound begins
    void SetVolume(double volume) { channel_.SetVolume(volume); }
    /// Seconds; 1 without a sound.
    double GetSoundLength() const;
    /// Returns how long a path takes for a sound of this length.
    static double PathTimeFor(double seconds) { return seconds + 0.1; }

    std::unique_ptr<Actor> Clone() const override;
    void Create(const WString& fileName) override {
        fileName_ = fileName;
        isNewFile_ = true;
        length_.Forget();
    }
    GObject* MakeActorStepGObject(VisionStep& step) override;
    /// Always from the beginning: an effect is heard with every click.
    void AnimPlay() override;
    void Show() override {}
    void Hide() override {}
    void UpdateVisibility(bool playing) override;
    void ResizeCurrent(const Rect& place) override;
    const WString& GetFileName() const override { return fileName_; }
    void SetFileName(const WString& name) override { fileName_ = name; }
    void FindFiles() override;
    WString GetPublishFolder() const override { return "Sfx"; }
    WString GetKindName() const override;
    size_t CalcMemUsage(bool withObjects) const override;

protected:
    void WriteToFile(VeltroFile& file) override;
    void ReadFromFile(VeltroFile& file) override;
    void WriteAdditions(VeltroFile& file) const override { length_.Write(file); }
    void ReadAddition(uint32_t chunkId, VeltroFile& contents) override { length_.Read(chunkId, contents); }
    void ApplyState(const ActorState& from, const ActorState& to, double t) override;
    bool CanRun() const override { return true; }
    void Begin() override;
    void Hold(bool held) override { channel_.SetPaused(held); }
    void Stop() override { channel_.Stop(); }
    bool HasEnded() const override;
    void StepMedia(double seconds, bool) override {
        if (Runs()) stepped_ += seconds;
    }
    bool SetNonGFXPurgeState(bool purge) override;

private:
    SFXActor(const SFXActor& other) = default;
    WString LoadSound();
    GObject* MakeIcon(VisionStep& step);
    /// The sound comes from where the object stands.
    void FollowObject();

    WString fileName_;
    RecordingLength length_;
    bool isNewFile_ = false; ///< since the object was made
    double stepped_ = 0;     ///< seconds of it, while nothing is heard
    std::shared_ptr<Sample> sample_;
    Uncopied<SoundChannel> channel_;
};

} // namespace ambrel
