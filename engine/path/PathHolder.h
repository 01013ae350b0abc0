#pragma once

#include "engine/path/StepPath.h"

#include <memory>

namespace ambrel {

class Bitmap;

/// Saves and loads the movements of actors (paths) as separate files, so that authors can reuse them. Holds
/// either a loaded path or a reference to the path of an actor.
class PathHolder {
public:
    /// Uses the path of an actor, which must outlive this object.
    void Borrow(StepPath* path);
    /// Returns the loaded path or the path of the actor. Null if there is none yet.
    StepPath* GetPath() const { return path_; }

    /// Loads a path from a file. If this object uses the path of an actor, the actor's path is replaced. If
    /// the file cannot be read, returns false and keeps the old path.
    bool LoadPath(const WString& fileName);
    /// Saves the path to a file. If this fails, throws veltroFileException with the reason.
    void SavePath(const WString& fileName) const;
    /// Draws the path and the borders of the scene, reduced to the size of the bitmap.
    void DrawPreview(Bitmap& bitmap) const;

private:
    std::unique_ptr<StepPath> owned_;
    StepPath* path_ = nullptr;
};

} // namespace ambrel
