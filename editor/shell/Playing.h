#pragma once

#include "engine/actors/SceneHost.h"
#include "engine/host/WString.h"

namespace ambrel {

class Editor;
class Vision;
class VisionChapter;

/// Plays presentations and scenes in the editor. Tool bars are hidden meanwhile.
class Playing {
public:
    explicit Playing(Editor& editor) : editor_(editor) {}

    /// Plays the whole presentation.
    void Play();
    /// Plays the edited scene. If the storyboard is open, plays the selected scene.
    void Preview();
    /// Returns the scene that Preview() plays, or null if there is none.
    VisionChapter* SceneToPreview() const;
    /// Plays another presentation, e.g. the tutorial. The edited presentation stays loaded.
    void PlayPresentationFile(const WString& name);
    /// True while something plays, and also while this is being prepared.
    bool IsPlaying() const { return playing_; }

    /// Says how the time of a scene advances. The time line changes this value, e.g. to show the scene at a
    /// certain time.
    PlayMode mode;

private:
    class Stage;

    Editor& editor_;
    bool playing_ = false;
};

/// Shows or hides the present playing time in front of each film.
void ShowMediaCounters(const VisionChapter& scene, bool show);

} // namespace ambrel
