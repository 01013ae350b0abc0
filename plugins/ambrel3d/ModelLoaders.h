#pragma once

#include "engine/host/Plugin.h"
#include "engine/host/ShapeImport.h"

#include <vector>

namespace ambrel {

/// The plug-ins that read model files, one for each format.
class ModelLoaders {
public:
    bool IsEmpty() const { return loaders_.empty(); }
    /// Opens all that lie below the folder of the plug-ins. Those of an older version cannot be used, and
    /// `notifier` hears of it.
    void Open(const WString& pluginFolder, Veltro3D* host, Notifier& notifier);
    void Close();

    /// The first loader that takes the name; null when there is none.
    ShapeImport* FindFor(const WString& file) const;

private:
    std::vector<Plugin<ShapeImport>> loaders_;
};

} // namespace ambrel
