#pragma once

#include "engine/path/StepPath.h"

#include <memory>

namespace ambrel {

class Bitmap;

/// Saves and loads paths as separate files, so that authors can reuse them. Holds either a loaded path or a
/// reference to an actor's path.
class PathHolder {
public:
    /// Uses the path of an actor, which must outlive this object.
    void Borrow(StepPath* path);
    /// Null until a path was loaded or borrowed.
    StepPath* GetPath() const { return path_; }

    /// Returns false and keeps the old path if the file cannot be read.
    bool LoadPath(const WString& fileName);
    /// Throws veltroFileException with the reason.
    void SavePath(const WString& fileName) const;
    /// Draws the path and the borders of the scene, reduced to the size of the bitmap.
    void DrawPreview(Bitmap& bitmap) const;

private:
    std::unique_ptr<StepPath> owned_;
    StepPath* path_ = nullptr;
};

} // namespace ambrel
