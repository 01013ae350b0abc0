#pragma once

namespace ambrel {

class Actor;
class Editor;

/// The author changes the path of an actor, or what the actor looks like on it, while this lives. At its end
/// everything between the values that he has set follows, and the actor, its path and the bars show it.
///
/// Inside another change of the same path, that is left to the outer one.
class PathChange {
public:
    PathChange(Editor& editor, Actor& actor);
    /// Showing needs memory, which may run out.
    ~PathChange() noexcept(false);
    PathChange(const PathChange&) = delete;
    PathChange& operator=(const PathChange&) = delete;

private:
    bool IsInner() const;

    Editor& editor_;
    Actor& actor_;
    PathChange* const outer_;
    static PathChange* innermost_;
};

} // namespace ambrel
