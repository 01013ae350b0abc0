#include "plugins/ambrel3d/Renderer.h"

#include <cstring>

AMBREL_PLUGIN_EXPORT void* queryPlugin(const char* name) {
    static ambrel::Renderer renderer;
    return std::strcmp(name, ambrel::Veltro3D::PluginName) == 0 ? static_cast<ambrel::Veltro3D*>(&renderer)
                                                                : nullptr;
}
