#include "engine/host/Format.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/LogSize.h"
#include "plugins/shapeimport/Formats.h"
#include "plugins/shapeimport/ModelImport.h"

#include <cstdio>
#include <memory>

namespace ambrel {

namespace {

/// Writes a line into the log of this loader.
template <typename... Values>
void WriteLoaderLog(const char* format, const Values&... values) {
    const std::string name = NativePath("c:\\veltro3d.log");
    RotateLog(name);
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> log(std::fopen(name.c_str(), "a"), std::fclose);
    if (log) std::fprintf(log.get(), "%s\n", Format(format, values...).ToUtf8().c_str());
}

class LightWaveImport final : public ModelImport {
public:
    using ModelImport::ModelImport;

    bool CanLoad(const WString& file) const override {
        const bool can = ModelImport::CanLoad(file);
        WriteLoaderLog("lwo is testing (%s), and returns %d", file, can);
        return can;
    }
    Mesh* Load(const WString& file, WString& reason) override {
        WriteLoaderLog("shapeimport_lwo::load(%s)", file);
        Mesh* mesh = ModelImport::Load(file, reason);
        if (!mesh) WriteLoaderLog("exception loading lwo object... %s", reason);
        return mesh;
    }
};

} // namespace

} // namespace ambrel

AMBREL_PLUGIN_EXPORT void* queryPlugin(const char* name) {
    static ambrel::LightWaveImport import(
        {"lwo", "ShapeImport - lwo , version 2.42", 2.420001, ambrel::ReadLightWave});
    return QueryModelImport(name, import);
}
