#pragma once

#include <limits>

namespace ambrel {

class Actor;
class Editor;
class PlaySession;
class VisionChapter;

/// Shows the edited scene as it is at chosen moments, as if it had played up to there. Afterwards it is
/// edited as before.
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
    /// The first that the actors have not made. Before they begin, they are beyond all.
    int nextStep_ = std::numeric_limits<int>::max();
    bool pathsShown_;
};

} // namespace ambrel
