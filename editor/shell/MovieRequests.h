#pragma once

#include "engine/gui/controls/WriteMovie.h"

#include <functional>

namespace ambrel {

class Editor;

/// Makes movies of the whole presentation or of one scene, by playing it and recording its frames.
class MovieRequests {
public:
    explicit MovieRequests(Editor& editor) : editor_(editor) {}
    /// Makes a movie if one was requested. Called in each pass of the main loop.
    void DoPendingWork();
    /// Calls `play` to play something, and records it as a movie. Then tells the user whether the movie was
    /// made. `length` is the expected length in seconds, for the progress bar. If several scenes are played,
    /// `toNextScene` skips to the next one.
    static void Record(const MovieSettings& settings, double length, const std::function<void()>& play,
                       const std::function<void()>& toNextScene = {});

private:
    void MakePresentationMovie();
    void MakeSceneMovie();
    bool AskForMovieSettings(MovieSettings& settings, double length);

    Editor& editor_;
    // Settings that the author has chosen for the last movie. The next movie starts with the same ones.
    MovieSettings presentationMovie_;
    MovieSettings sceneMovie_;
};

} // namespace ambrel
