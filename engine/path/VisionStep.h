#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/host/Copies.h"
#include "engine/path/StepPath.h"

#include <memory>
#include <utility>

namespace ambrel {

/// A named stretch of an actor's life: its path, and the object that shows the actor on it. The step owns
/// both; a copy gets a path of its own and no object.
class VisionStep {
public:
    const WString& GetName() const { return name_; }
    void SetName(const WString& name) { name_ = name; }
    GObject* GetObject() const { return object_.get(); }
    void SetObject(GuiPtr<> object) { object_ = std::move(object); }
    StepPath* GetPath() const { return path_.get(); }
    /// Gives up object and path.
    void Uninitialise();

    /// A path that stands still where the object is. Its looks count as set nowhere.
    StepPath& GiveDefaultPath(int dimensions);
    /// Puts the object on a point of the path, in the look that it has there. End points stand for their
    /// neighbours.
    void SetObjectToPoint(int point, int state);
    PointEvent* GetPointEvent(int point) const { return path_ ? path_->GetPointEvent(point) : nullptr; }

    void SetPurgeState(bool purge);
    size_t CalcMemUsage(bool withObject) const;

    /// Both throw veltroFileException.
    void WriteChunk(VeltroFile& file) const;
    void ReadChunk(VeltroFile& file);

private:
    WString name_;
    Uncopied<GuiPtr<>> object_;
    CopiedPtr<StepPath> path_;
};

} // namespace ambrel
