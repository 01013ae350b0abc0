#pragma once

namespace ambrel {

class Actor;
class Editor;

/// Must exist while the path of an actor is changed. When the object is destroyed, it calculates all values
/// of the path that the author has not set himself, and updates the display.
///
/// If a function that changes the path calls others that also change it, only the object of the outermost
/// function does this.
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
