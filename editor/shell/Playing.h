#pragma once

#include "engine/host/WString.h"

#include <memory>
#include <vector>

namespace ambrel {

class Editor;
class Vision;

/// Plays presentations and scenes on the editor's own screen.
class Playing {
public:
    explicit Playing(Editor& editor);
    ~Playing();

    /// The whole presentation.
    void Play();
    /// The edited scene.
    void Preview();
    /// Another presentation, without touching the edited one: the tutorial, the About box.
    void PlayPresentationFile(const WString& name);
    bool IsPlaying() const;
    /// Frees presentations that have finished.
    void DropRetired();

private:
    Editor& editor_;
    std::vector<std::unique_ptr<Vision>> retired_;
};

} // namespace ambrel
