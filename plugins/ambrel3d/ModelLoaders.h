#pragma once

#include "engine/host/plugins/Plugin.h"
#include "engine/host/plugins/ShapeImport.h"

#include <vector>

namespace ambrel {

/// The plug-ins that read model files, one for each format.
class ModelLoaders {
public:
    bool IsEmpty() const { return loaders_.empty(); }
    /// Opens all loaders below the plug-in folder. Reports loaders with an unsuitable version to `notifier`.
    void Open(const WString& pluginFolder, Veltro3D* host, Notifier& notifier);
    void Close();

    /// Returns the first loader that supports the file, or null.
    ShapeImport* FindLoader(const WString& file) const;

private:
    std::vector<Plugin<ShapeImport>> loaders_;
};

} // namespace ambrel
