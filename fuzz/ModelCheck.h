#pragma once

#include "plugins/ambrel3d/Renderer.h"
#include "plugins/shapeimport/Formats.h"

namespace ambrel {

/// A renderer that finds a texture for every name.
class PictureHost : public Renderer {
public:
    MeshTexture* LoadTexture(const WString&) override { return CreateTexture(8, 8); }
};

/// Loads a model and draws it.
inline void CheckModel(std::span<const uint8_t> file, void (*read)(std::span<const uint8_t>, MeshBuilder&)) {
    constexpr int size = 48;
    static PictureHost renderer;
    static uint32_t pixels[size * size];
    Mesh* mesh = nullptr;
    try {
        MeshBuilder builder(renderer);
        read(file, builder);
        mesh = builder.Finish();
    } catch (const ModelError&) {
        return;
    }
    mesh->FitToBox({{-100, -100, -100}, {100, 100, 100}});
    renderer.BeginFrame({reinterpret_cast<uint8_t*>(pixels), size * 4, size, size}, 0);
    renderer.AddLight(0, 0, 1, 0xFFFFFF);
    renderer.RenderMesh(mesh, 0, 0, renderer.GetFitDistance(mesh, size, size) / 2, 0.5f, 0.3f, 0, 0.9f);
    renderer.EndFrame();
    renderer.ReleaseMesh(mesh);
}

} // namespace ambrel
