#pragma once

#include "engine/host/Veltro3D.h"

namespace ambrel {

/// The interface of a plug-in that reads one format of model files.
class ShapeImport {
public:
    static constexpr char PluginName[] = "ShapeImport";
    static constexpr double LeastVersion = 2.21f;

    virtual const char* GetBanner() const = 0;
    virtual double GetVersion() const = 0;
    /// The host makes the meshes and textures of all later loads.
    virtual void SetHost(Veltro3D* host) = 0;
    /// Goes by the name's extension.
    virtual bool CanLoad(const WString& file) const = 0;
    /// Null when the file is missing, damaged or of another kind; `reason` then says what is wrong with it.
    virtual Mesh* Load(const WString& file, WString& reason) = 0;
    /// Told once, when the host shuts down.
    virtual void Reserved() = 0;

protected:
    ~ShapeImport() = default;
};

} // namespace ambrel
