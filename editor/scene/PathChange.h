#pragma once

namespace ambrel {

class Actor;
class Editor;

/// Create an object of this class before you change the path of an actor. The destructor recalculates the
/// values between those that the author has set, and updates the display.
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
