#pragma once

#include "engine/host/plugins/Veltro3D.h"

namespace ambrel {

/// Interface of a plug-in that loads one format of model files.
class ShapeImport {
public:
    static constexpr char PluginName[] = "ShapeImport";
    static constexpr double LeastVersion = 2.21f;

    virtual const char* GetBanner() const = 0;
    virtual double GetVersion() const = 0;
    /// Sets the object that creates meshes and textures for all later loads.
    virtual void SetHost(Veltro3D* host) = 0;
    /// True if the plug-in supports files with this extension.
    virtual bool CanLoad(const WString& file) const = 0;
    /// Returns null if the file is missing, damaged or has another format. `reason` then describes the error.
    virtual Mesh* Load(const WString& file, WString& reason) = 0;
    /// Called once when the 3D plug-in shuts down.
    virtual void Reserved() = 0;

protected:
    ~ShapeImport() = default;
};

} // namespace ambrel
