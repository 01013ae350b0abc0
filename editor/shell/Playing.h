#pragma once

#include "engine/actors/SceneHost.h"
#include "engine/host/WString.h"

namespace ambrel {

class Editor;
class Vision;
class VisionChapter;

/// Plays presentations and scenes on the editor's own screen. Everything that belongs to editing steps aside
/// and comes back as it was.
class Playing {
public:
    explicit Playing(Editor& editor) : editor_(editor) {}

    /// The whole presentation.
    void Play();
    /// The edited scene; on the storyboard, the one that is selected there.
    void Preview();
    /// Null for none.
    VisionChapter* SceneToPreview() const;
    /// Another presentation, without touching the edited one: the tutorial, the About box.
    void PlayPresentationFile(const WString& name);
    /// Also while the editor makes room for it.
    bool IsPlaying() const { return playing_; }

    /// What moves the edited scene besides its own clock; the time line sets it.
    PlayMode mode;

private:
    class Stage;

    Editor& editor_;
    bool playing_ = false;
};

/// Prints its position over each film.
void ShowMediaCounters(const VisionChapter& scene, bool show);

} // namespace ambrel
