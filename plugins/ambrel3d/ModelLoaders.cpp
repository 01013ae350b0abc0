#include "plugins/ambrel3d/ModelLoaders.h"

#include "engine/host/Format.h"
#include "engine/host/files/Files.h"
#include "platform/files/Paths.h"

namespace ambrel {

void ModelLoaders::Open(const WString& pluginFolder, Veltro3D* host, Notifier& notifier) {
    WString folder = pluginFolder;
    folder.AddBackslash();
    folder << "ambrel3d\\shapeimports\\";
    for (const FolderEntry& entry :
         ListFolderEntries(folder + platform::ModuleFileName(u"*.dll"), TreatAsEmpty)) {
        if (entry.isFolder) continue;
        Plugin<ShapeImport> loader(folder + entry.name);
        if (loader.GetState() == Plugin<ShapeImport>::State::Obsolete)
            notifier.Tell("3D PlugIn Error!",
                          Format("incorrect version number for %hs plugin \"%s\" - %1.2f",
                                 ShapeImport::PluginName, entry.name, loader.GetVersion()));
        if (!loader.Get()) continue;
        loader.Get()->SetHost(host);
        loaders_.push_back(std::move(loader));
    }
}

void ModelLoaders::Close() {
    for (; !loaders_.empty(); loaders_.pop_back()) loaders_.back().Get()->Reserved();
}

ShapeImport* ModelLoaders::FindLoader(const WString& file) const {
    for (const Plugin<ShapeImport>& loader : loaders_)
        if (loader.Get()->CanLoad(file)) return loader.Get();
    return nullptr;
}

} // namespace ambrel
