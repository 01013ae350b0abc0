#pragma once

#include "engine/commands/data/PlayState.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

/// Everything that lives while a presentation plays. A presentation that plays inside another has a session
/// of its own on top of the outer one, which waits and finds everything as it left it.
class PlaySession {
public:
    explicit PlaySession(Vision& presentation);
    ~PlaySession();
    PlaySession(const PlaySession&) = delete;
    PlaySession& operator=(const PlaySession&) = delete;

    /// The innermost session; null while nothing plays.
    static PlaySession* Current();

    Vision& presentation;
    PlayState state;

    /// Plays the presentation's scenes, both ends included.
    void Play(int first, int last);
    /// Plays one scene to its end.
    void PlayScene(VisionChapter& scene);

    /// Null before the first scene.
    VisionChapter* CurrentScene() const { return scene_; }
    bool IsPaused() const { return paused_; }
    /// Milliseconds since the scene began, pauses left out.
    double SceneTime() const { return sceneTime_; }
    /// Hundredths of a second since the presentation began.
    double PlayTime() const;

    /// Stops the scene and its clock while something else has the user's attention.
    void Suspend();
    void Resume();

private:
    PlaySession* outer_;
    VisionChapter* scene_ = nullptr;
    bool paused_ = false;
    double sceneTime_ = 0;
    double totalTime_ = 0;
};

/// Plays another presentation file inside the present pass of the playing one, which then goes on; with
/// `endThis` it ends instead.
void LoadAndPlayPres(const WString& fileName, bool endThis, bool showProgress);

} // namespace ambrel
