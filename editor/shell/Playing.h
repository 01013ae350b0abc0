#pragma once

#include "engine/actors/SceneHost.h"
#include "engine/host/WString.h"

namespace ambrel {

class Editor;
class Vision;
class VisionChapter;

/// Plays presentations and scenes on the editor's screen. Editing controls are hidden meanwhile and restored
/// afterwards.
class Playing {
public:
    explicit Playing(Editor& editor) : editor_(editor) {}

    /// Plays the whole presentation.
    void Play();
    /// Plays the edited scene. If the storyboard is shown, plays the selected scene.
    void Preview();
    /// Returns the scene that Preview() plays, or null if there is none.
    VisionChapter* SceneToPreview() const;
    /// Plays another presentation, e.g. the tutorial. The edited presentation stays loaded.
    void PlayPresentationFile(const WString& name);
    /// True while a presentation plays, and while the screen is being prepared for it.
    bool IsPlaying() const { return playing_; }

    /// Determines how time passes in the edited scene. The time line changes this value, e.g. to show the
    /// scene at a certain time.
    PlayMode mode;

private:
    class Stage;

    Editor& editor_;
    bool playing_ = false;
};

/// Shows or hides the current playing position in front of each film.
void ShowMediaCounters(const VisionChapter& scene, bool show);

} // namespace ambrel
