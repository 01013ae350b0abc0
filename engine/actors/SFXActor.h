#pragma once

#include "engine/actors/ActorSettings.h"
#include "engine/actors/AnimatedActor.h"
#include "engine/actors/RecordingLength.h"
#include "engine/actors/SoundChannels.h"

namespace ambrel {

/// An actor that plays a wave file. The viewer hears the sound from the side on which the actor is on the
/// canvas. The editor shows the actor as an icon. While the presentation plays, the icon is hidden.
class SFXActor : public AnimatedActor {
public:
    explicit SFXActor(SceneHost& host);

    static bool IsSoundFile(const WString& fileName);

    /// Settings that are applied when the sound starts.
    SoundSettings settings;
    void SetVolume(double volume) { channel_.SetVolume(volume); }
    /// Returns the duration in seconds, or 1 if there is no sound.
    double GetSoundLength() const;
    /// Returns the duration that the actor's path must have for a sound of the given duration. Both are in
    /// seconds.
    static double PathTimeForSound(double seconds) { return seconds + 0.1; }

    std::unique_ptr<Actor> Clone() const override;
    void Create(const WString& fileName) override {
        fileName_ = fileName;
        isNewFile_ = true;
        length_.Clear();
    }
    GObject* MakeActorStepGObject(VisionStep& step) override;
    /// Starts the sound. If it is already playing, it begins again, so that e.g. each click on a button is
    /// heard.
    void AnimPlay() override;
    void Show() override {}
    void Hide() override {}
    void UpdateVisibility(bool playing) override;
    void ResizeCurrent(const Rect& place) override;
    const WString& GetFileName() const override { return fileName_; }
    void SetFileName(const WString& name) override { fileName_ = name; }
    void FindMovedFiles() override;
    WString GetPublishFolder() const override { return "Sfx"; }
    WString GetKindName() const override;
    size_t CalcMemUsage(bool withObjects) const override;

protected:
    void WriteToFile(VeltroFile& file) override;
    void ReadFromFile(VeltroFile& file) override;
    void WriteAdditionalData(VeltroFile& file) const override { length_.Write(file); }
    void ReadAdditionalChunk(uint32_t chunkId, VeltroFile& contents) override {
        length_.Read(chunkId, contents);
    }
    void ApplyState(const ActorState& state) override;
    bool HasContentToPlay() const override { return true; }
    void Begin() override;
    void PauseOrContinue(bool held) override { channel_.SetPaused(held); }
    void Stop() override { channel_.Stop(); }
    bool HasEnded() const override;
    double TimeToMediaEnd() const override;
    void AdvanceMedia(double seconds, bool) override {
        if (IsPlayingUnpaused()) stepped_ += seconds;
    }
    bool SetNonGFXPurgeState(bool purge) override;

private:
    SFXActor(const SFXActor& other) = default;
    WString LoadSound();
    GObject* MakeIcon(VisionStep& step);
    /// Updates the side from which the sound is heard to the actor's present position.
    void MoveSoundToObject();

    WString fileName_;
    RecordingLength length_;
    /// True if the author has chosen another file after the actor's object was created.
    bool isNewFile_ = false;
    /// Time in seconds for which the sound has been played.
    double stepped_ = 0;
    std::shared_ptr<Sample> sample_;
    Uncopied<SoundChannel> channel_;
};

} // namespace ambrel
