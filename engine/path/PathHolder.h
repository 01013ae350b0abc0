#pragma once

#include "engine/path/StepPath.h"

#include <memory>

namespace ambrel {

class Bitmap;

/// Keeps a path in a file of its own, so that an author can use it for other actors. It holds a path that it
/// has loaded, or works on an actor's.
class PathHolder {
public:
    /// Works on somebody else's path from now on.
    void Borrow(StepPath* path);
    /// Null until a path was borrowed or loaded.
    StepPath* GetPath() const { return path_; }

    /// False, with the path as it was, when the file cannot be read.
    bool LoadPath(const WString& fileName);
    /// Throws veltroFileException, which says why.
    void SavePath(const WString& fileName) const;
    /// The path on the canvas, in small.
    void DrawPreview(Bitmap& bitmap) const;

private:
    std::unique_ptr<StepPath> owned_;
    StepPath* path_ = nullptr;
};

} // namespace ambrel
