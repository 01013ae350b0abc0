#pragma once

#include "plugins/ambrel3d/Frame.h"
#include "plugins/ambrel3d/MeshPainter.h"
#include "plugins/ambrel3d/ModelLoaders.h"
#include "plugins/ambrel3d/Rasteriser.h"
#include "plugins/ambrel3d/TextureShelf.h"

namespace ambrel {

/// The interface of the plug-in. Extensions and effects are not supported.
class Renderer : public Veltro3D {
public:
    const char* GetBanner() const override;
    double GetVersion() const override;

    bool Initialise(PicturePort* pictures, const Options& options, const WString& pluginFolder) override;
    void Shutdown() override;
    void AttachZBuffer(const RenderTarget& target) override;
    void DetachZBuffer(const RenderTarget& target) override;

    void BeginFrame(const RenderTarget& target, uint32_t clearColour) override;
    void AddLight(float x, float y, float z, uint32_t colour) override;
    bool SelectExtension(int, intptr_t, intptr_t, intptr_t) override { return false; }
    void RenderMesh(Mesh* mesh, float x, float y, float z, float rotationX, float rotationY, float rotationZ,
                    float opacity) override;
    void EndFrame() override;

    Mesh* CreateMesh() override;
    Mesh* LoadMesh(const WString& file) override;
    const WString& GetLoadError() const override { return loadError_; }
    void ReleaseMesh(Mesh* mesh) override;
    bool CallEffect(int, const MeshMaterial&, intptr_t) override { return false; }
    bool SetEffectValue(int, intptr_t, intptr_t) override { return false; }
    bool SetEffectColour(int, uint32_t, intptr_t) override { return false; }

    MeshTexture* CreateTexture(int width, int height) override;
    MeshTexture* LoadTexture(const WString& file) override;
    void ReleaseTexture(MeshTexture* texture) override;
    const WString* GetTextureFileName(const MeshTexture* texture) const override;
    RenderTarget GetTextureSurface(MeshTexture* texture) override;

    void EnumerateExtensions(Enumerator) override {}
    void EnumerateEffects(Enumerator) override {}

    float GetFitDistance(const Mesh* mesh, int width, int height) const override;

    bool IsSoftwareDevice() const override { return true; }
    void SetSoftwareDevice(bool) override {}
    bool IsZBufferDisabled() const override { return options_.noZBuffer; }
    void SetZBufferDisabled(bool on) override { options_.noZBuffer = on; }
    bool IsTextureFilteringOff() const override { return options_.noTextureFiltering; }
    void SetTextureFilteringOff(bool on) override { options_.noTextureFiltering = on; }
    bool IsShutDown() const override { return isShutDown_; }
    void SetShutDown(bool on) override { isShutDown_ = on; }

    bool AddVertex(Mesh* mesh, const MeshVertex& vertex) override;
    bool AddMaterial(Mesh* mesh, const MeshMaterial& material) override;
    bool AddTriangle(Mesh* mesh, const MeshTriangle& triangle) override;

    void PreloadTextures(Mesh* mesh, float distance) override;
    bool IsReadingTextures(const Mesh* mesh) const override;
    const std::vector<WString>& GetMissingTextures() const override { return textures_.Missing(); }

private:
    void PrepareTextures(const Mesh& mesh, float distance, float projection, TextureShelf::Wait wait);

    Options options_;
    bool withoutTextures_ = false; ///< true if the current frame is drawn without textures
    bool waitsForTextures_ = false;
    bool isShutDown_ = true;
    WString loadError_;
    ModelLoaders loaders_;
    TextureShelf textures_;
    Frame frame_;
    MeshPainter painter_;
    Rasteriser rasteriser_;
};

} // namespace ambrel
