#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/host/Copies.h"
#include "engine/path/StepPath.h"

#include <memory>
#include <utility>

namespace ambrel {

/// The path of an actor together with the object that moves on it and displays the actor. Owns both. A copy
/// gets a copy of the path, but no object.
class VisionStep {
public:
    const WString& GetName() const { return name_; }
    void SetName(const WString& name) { name_ = name; }
    GObject* GetObject() const { return object_.get(); }
    /// Sets the object that displays the actor, and deletes the previous one. The new object takes the place
    /// of the previous one in the drawing order.
    void SetObject(GuiPtr<> object);
    StepPath* GetPath() const { return path_.get(); }

    /// Creates a path that stays at the position of the object. None of its values count as set by the
    /// author.
    StepPath& GiveDefaultPath(int dimensions);
    /// Moves the object to a control point of the path and gives it the appearance that the actor has there.
    /// Actors never reach the first and the last point, so for these, the neighbouring point is used.
    void SetObjectToPoint(int point, int state);
    PointEvent* GetPointEvent(int point) const { return path_ ? path_->GetPointEvent(point) : nullptr; }

    void SetPurgeState(bool purge);
    size_t CalcMemUsage(bool withObject) const;

    /// WriteChunk and ReadChunk throw veltroFileException if an error occurs.
    void WriteChunk(VeltroFile& file) const;
    void ReadChunk(VeltroFile& file);

private:
    WString name_;
    Uncopied<GuiPtr<>> object_;
    CopiedPtr<StepPath> path_;
};

} // namespace ambrel
