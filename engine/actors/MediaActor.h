#pragma once

#include "engine/actors/ActorSettings.h"
#include "engine/actors/AnimatedActor.h"
#include "engine/actors/RecordingLength.h"
#include "engine/gui/base/TagList.h"

#include <functional>

namespace ambrel {

class MediaObject;
class StepPath;

/// Plays a film, an animation or a piece of music.
class MediaActor : public AnimatedActor {
public:
    explicit MediaActor(SceneHost& host) : AnimatedActor(ActorTypeCode::Media, host) {}

    static bool IsMediaFile(const WString& fileName);
    /// Sets the picture that the editor shows for a sound.
    static void SetSoundIcon(const ImageSource& icon);
    static const ImageSource& SoundIcon();

    MediaSettings settings;
    /// True if the scene ends when the actor reaches the end of its path.
    bool endsScene = false;
    void ApplySettings() override;

    /// Saves every frame in the played part of a film as a numbered picture: name.png becomes name000.png and
    /// so on. Throws veltroFileException.
    bool SaveFrames(const WString& destination);
    /// A function that combines `pictures` into one animation file.
    using BankBuilder = std::function<bool(const std::vector<WString>& pictures)>;
    bool SaveFramesAsAnimation(const BankBuilder& build);
    MediaObject* GetMediaObject() const;
    /// True if there is a picture to show. False for music, and for a film that is not loaded yet.
    bool HasPicture() const;
    /// Returns the duration in seconds of the part that the author has chosen to play.
    double GetPlayedDuration() const;

    std::unique_ptr<Actor> Clone() const override;
    void Create(const WString& fileName) override;
    GObject* MakeActorStepGObject(VisionStep& step) override;
    void Show() override;
    void Hide() override;
    void UpdateVisibility(bool playing) override;
    bool Talk(ABFunction& call, WString& value) override;
    bool AdaptPathToFile() override;
    void SaveBitmap(const WString& fileName) override;
    const WString& GetFileName() const override { return fileName_; }
    void SetFileName(const WString& name) override { fileName_ = name; }
    WString GetPublishFolder() const override { return "Media"; }
    WString GetKindName() const override;
    uint32_t GetStateMask() const override;
    WString GetReportText() const override;
    size_t CalcMemUsage(bool withObjects) const override;

protected:
    void WriteToFile(VeltroFile& file) override;
    void ReadFromFile(VeltroFile& file) override;
    void WriteAdditionalData(VeltroFile& file) const override;
    void ReadAdditionalChunk(uint32_t chunkId, VeltroFile& contents) override;
    void ApplyState(const ActorState& state) override;
    void OnPathRestarted() override;
    void AdvanceMedia(double seconds, bool show) override;
    std::function<void()> SaveForRestore() override;
    void PrepareObjectsForDisplay() override;
    void PrepareFileLoading() override;
    bool SetNonGFXPurgeState(bool purge) override;
    bool PlayResumesPausedMedia() const override { return true; }
    void Begin() override;
    void PauseOrContinue(bool held) override;
    void Stop() override;
    bool HasEnded() const override;
    double TimeToMediaEnd() const override;

private:
    MediaActor(const MediaActor& other) = default;
    bool PlaysToItsEnd() const;
    /// Returns the duration of the part to play if the whole file has the duration `fileLength`. Both are in
    /// seconds.
    double ChosenPartDuration(double fileLength) const;
    /// Must be called after a film or sound was loaded, and before ApplyCuts(). If its duration has changed
    /// since the presentation was saved, the duration of the actor's path is adapted.
    void AdaptPathToFileLength(StepPath* path);
    /// Applies the start and end that the author has chosen. If the file has become shorter, moves them into
    /// the file.
    void ApplyCuts();
    void ApplyVolumeAndRate();
    /// Returns how many seconds of the film are left at the end of the actor's path. The result is negative
    /// if the path is longer than the film.
    double TimeCutByPath() const;
    bool HasFadeOutCommand() const;

    WString fileName_;
    RecordingLength length_;
    double pathVolume_ = 1;
    double pathRate_ = 1;
    double volumeFactor_ = 1; ///< set by scripts; returns to 1 when the scene ends
    double rateFactor_ = 1;   ///< set by scripts; returns to 1 when the scene ends
    /// True if a repeated film must stop at its last frame now. Otherwise, it would begin again just before
    /// the actor's path ends.
    bool endsWithPath_ = false;
    double spareValue_ = 1.0; ///< not used, but saved again
    uint8_t spareByte_ = 0;   ///< not used, but saved again
};

/// True for sounds and music, false for films.
bool IsOnlyHeard(const Actor& actor);

} // namespace ambrel
