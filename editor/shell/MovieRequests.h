#pragma once

#include "engine/gui/controls/WriteMovie.h"

#include <functional>

namespace ambrel {

class Editor;

/// Makes movies of the presentation or of a scene, by playing it while its frames are recorded.
class MovieRequests {
public:
    explicit MovieRequests(Editor& editor) : editor_(editor) {}
    /// In each pass.
    void Serve();
    /// Calls `play` and records what it shows; afterwards the user learns how it went. The length, in
    /// seconds, is for the progress bar. What leads to the next scene is for shows of several.
    static void Record(const MovieSettings& settings, double length, const std::function<void()>& play,
                       const std::function<void()>& toNextScene = {});

private:
    void MakePresentationMovie();
    void MakeSceneMovie();
    bool AskHow(MovieSettings& settings, double length);

    Editor& editor_;
    // The author's choices last from one movie to the next.
    MovieSettings presentationMovie_;
    MovieSettings sceneMovie_;
};

} // namespace ambrel
