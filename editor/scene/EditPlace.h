#pragma once

#include <cstdint>
#include <vector>

namespace ambrel {

class Editor;
enum class ViewMode;

/// What is open and selected at a moment.
class EditPlace {
public:
    explicit EditPlace(Editor& editor);

    /// Opens the scene, or the storyboard.
    void Open(Editor& editor) const;
    /// Selects what was selected there, too. False when nothing differs.
    bool Return(Editor& editor) const;
    bool operator==(const EditPlace&) const = default;

private:
    struct Selected {
        uint64_t actor;
        int point;
        bool operator==(const Selected&) const = default;
    };

    ViewMode view_;
    uint64_t scene_;
    std::vector<Selected> selected_;
    int current_;
};

} // namespace ambrel
