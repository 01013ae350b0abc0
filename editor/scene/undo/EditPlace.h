#pragma once

#include <cstdint>
#include <vector>

namespace ambrel {

class Editor;
enum class ViewMode;

/// Stores which scene is open and which actors are selected, so that this can be restored later.
class EditPlace {
public:
    explicit EditPlace(Editor& editor);

    /// Opens the stored scene or the storyboard.
    void Open(Editor& editor) const;
    /// Opens the stored scene or the storyboard, and restores the selection. Returns false if nothing has
    /// changed.
    bool OpenAndSelect(Editor& editor) const;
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
