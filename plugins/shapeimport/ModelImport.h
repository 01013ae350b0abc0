#pragma once

#include "engine/host/plugins/Plugin.h"
#include "engine/host/plugins/ShapeImport.h"
#include "plugins/shapeimport/MeshBuilder.h"

#include <span>

namespace ambrel {

struct ModelFormat {
    const char* extension;
    const char* banner;
    double version;
    /// Reads a file into a mesh. Throws ModelError if the file is invalid.
    void (*read)(std::span<const uint8_t> file, MeshBuilder& mesh);
};

/// The interface of a model loader.
class ModelImport : public ShapeImport {
public:
    explicit ModelImport(const ModelFormat& format) : format_(format) {}

    const char* GetBanner() const override { return format_.banner; }
    double GetVersion() const override { return format_.version; }
    void SetHost(Veltro3D* host) override { host_ = host; }
    bool CanLoad(const WString& file) const override { return file.HasExtension(format_.extension); }
    Mesh* Load(const WString& file, WString& reason) override;
    void Reserved() override {}

private:
    ModelFormat format_;
    Veltro3D* host_ = nullptr;
};

/// Implementation of queryPlugin for all loaders.
void* QueryModelImport(const char* name, ShapeImport& import);

} // namespace ambrel
