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

private:
    void MakePresentationMovie();
    void MakeSceneMovie();
    bool AskHow(MovieSettings& settings);
    static void Record(const MovieSettings& settings, double length, const std::function<void()>& play);

    Editor& editor_;
    // The author's choices last from one movie to the next.
    MovieSettings presentationMovie_;
    MovieSettings sceneMovie_;
};

} // namespace ambrel
