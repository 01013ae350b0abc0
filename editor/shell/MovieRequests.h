#pragma once

#include "engine/gui/controls/view/WriteMovie.h"

#include <functional>

namespace ambrel {

class Editor;

/// Records the whole presentation or one scene as a movie file.
class MovieRequests {
public:
    explicit MovieRequests(Editor& editor) : editor_(editor) {}
    /// Records a movie if the author has requested it. Must be called in each pass of the main loop.
    void DoPendingWork();
    /// Calls `play`, e.g. to play a scene, and records what is visible meanwhile as a movie file without
    /// sound. Then tells the user whether the movie was saved.
    ///
    /// `length` is the expected duration in seconds. `toNextScene` must end the present scene. It is only
    /// needed if there are several scenes.
    static void Record(const MovieSettings& settings, double length, const std::function<void()>& play,
                       const std::function<void()>& toNextScene = {});

private:
    void MakePresentationMovie();
    void MakeSceneMovie();
    bool AskForMovieSettings(MovieSettings& settings, double length);

    Editor& editor_;
    // The settings of the last movie. They are suggested for the next one.
    MovieSettings presentationMovie_;
    MovieSettings sceneMovie_;
};

} // namespace ambrel
