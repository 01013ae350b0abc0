// Compiled twice: into the test program, which needs the interface, and as the plug-in that the test loads.
#include "engine/host/tests/TestPlugin.h"

#include "engine/host/plugins/Plugin.h"

#include <string_view>

AMBREL_PLUGIN_EXPORT void* queryPlugin(const char* name) {
    static struct : ambrel::TestInterface {
        double GetVersion() const override { return 2.26f; }
    } plugin;
    return std::string_view(name) == "Test" ? static_cast<ambrel::TestInterface*>(&plugin) : nullptr;
}
