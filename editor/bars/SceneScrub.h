#pragma once

#include <limits>

namespace ambrel {

class Actor;
class Editor;
class PlaySession;
class VisionChapter;

/// Displays the edited scene at a chosen time, as if it had been played until then. The destructor shows the
/// scene again as the author was editing it.
class SceneScrub {
public:
    explicit SceneScrub(Editor& editor);
    ~SceneScrub();
    SceneScrub(const SceneScrub&) = delete;
    SceneScrub& operator=(const SceneScrub&) = delete;

    void ShowTime(double seconds);

private:
    void Rewind(PlaySession& session);
    void ResumeEditing();

    Editor& editor_;
    VisionChapter& scene_;
    /// Number of the next time step to play. If the scene has not been started yet, it is the largest
    /// integer.
    int nextStep_ = std::numeric_limits<int>::max();
    bool pathsShown_;
};

} // namespace ambrel
