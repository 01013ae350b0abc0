#pragma once

namespace ambrel {

class Actor;
class Editor;

/// An object of this class must exist while the path of an actor or the actor's appearance on it is changed.
/// The destructor recalculates all values between those that the author has set, and updates the display.
///
/// If several objects for the same path exist, only the first one recalculates the path.
class PathChange {
public:
    PathChange(Editor& editor, Actor& actor);
    /// May throw an exception if there is not enough memory.
    ~PathChange() noexcept(false);
    PathChange(const PathChange&) = delete;
    PathChange& operator=(const PathChange&) = delete;

private:
    bool IsNestedChange() const;

    Editor& editor_;
    Actor& actor_;
    PathChange* const outer_;
    static PathChange* innermost_;
};

} // namespace ambrel
