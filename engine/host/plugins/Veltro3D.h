#pragma once

#include "engine/host/log/Notifier.h"
#include "engine/host/plugins/Mesh.h"
#include "engine/host/plugins/PicturePort.h"

namespace ambrel {

/// Memory that the renderer draws into, with 16, 24 or 32 bits per pixel.
struct RenderTarget {
    uint8_t* pixels = nullptr;
    int pitch = 0;
    int width = 0;
    int height = 0;
    int bitsPerPixel = 32;
    uint32_t redMask = 0xFF0000;
    uint32_t greenMask = 0x00FF00;
    uint32_t blueMask = 0x0000FF;
    /// If true, meshes are drawn in the plain colours of their materials.
    bool withoutTextures = false;
    /// If true, the renderer waits until textures are loaded in full resolution.
    bool waitsForTextures = false;
    /// Scale of the picture, e.g. 0.5 draws all models at half size.
    float scale = 1;
};

/// Thrown by the renderer if an error occurs.
struct Veltro3dErr {
    int32_t code;
    const char* text;
};

/// Interface of the 3D plug-in, which draws 3D models. The plug-ins that load model files use it, too. There
/// is one renderer per process. Meshes and textures stay valid after Shutdown and Initialise.
///
/// To draw a frame, call BeginFrame, then AddLight and RenderMesh as often as needed, then EndFrame.
class Veltro3D {
public:
    static constexpr char PluginName[] = "Ambrel3d";
    static constexpr char ModuleName[] = "Ambrel3d.dll";
    static constexpr double LeastVersion = 2.26f;

    struct Options {
        bool noZBuffer = false;
        bool noTextureFiltering = false;
        /// Receives messages about model loaders that cannot be used. If null, they are written to standard
        /// error.
        Notifier* notifier = nullptr;
    };
    /// Function that is called once for each extension or effect of the renderer. The present renderer has
    /// neither, so it never calls the function.
    using Enumerator = void (*)(int index, intptr_t first, intptr_t second, intptr_t third);

    virtual const char* GetBanner() const = 0;
    virtual double GetVersion() const = 0;

    /// Loads the plug-ins that read model files. Returns false if there is none. If `pictures` is null,
    /// textures stay blank.
    virtual bool Initialise(PicturePort* pictures, const Options& options, const WString& pluginFolder) = 0;
    virtual void Shutdown() = 0;
    /// Allocates the depth buffer for frames of this size. Without this call, it is allocated when the first
    /// frame is drawn.
    virtual void AttachZBuffer(const RenderTarget& target) = 0;
    virtual void DetachZBuffer(const RenderTarget& target) = 0;

    virtual void BeginFrame(const RenderTarget& target, uint32_t clearColour) = 0;
    /// Adds a directional light. The colour is 0xRRGGBB.
    virtual void AddLight(float x, float y, float z, uint32_t colour) = 0;
    virtual bool SelectExtension(int index, intptr_t first, intptr_t second, intptr_t third) = 0;
    /// Draws a mesh. Rotations are in radians.
    virtual void RenderMesh(Mesh* mesh, float x, float y, float z, float rotationX, float rotationY,
                            float rotationZ, float opacity) = 0;
    virtual void EndFrame() = 0;

    virtual Mesh* CreateMesh() = 0;
    /// Releases a mesh and the textures of its materials.
    virtual void ReleaseMesh(Mesh* mesh) = 0;
    /// Returns null if no loader supports the file or the file is damaged.
    virtual Mesh* LoadMesh(const WString& file) = 0;
    /// Returns the reason why the last model was not loaded, as a sentence. The result is a reference,
    /// because a program must not release memory that a plug-in has allocated.
    virtual const WString& GetLoadError() const = 0;
    virtual bool CallEffect(int index, const MeshMaterial& parameters, intptr_t word) = 0;
    virtual bool SetEffectValue(int index, intptr_t value, intptr_t word) = 0;
    virtual bool SetEffectColour(int index, uint32_t argb, intptr_t word) = 0;

    virtual MeshTexture* CreateTexture(int width, int height) = 0;
    virtual MeshTexture* LoadTexture(const WString& file) = 0;
    virtual void ReleaseTexture(MeshTexture* texture) = 0;
    /// Returns the file from which the texture was loaded, or null if it was not loaded from a file.
    virtual const WString* GetTextureFileName(const MeshTexture* texture) const = 0;
    virtual RenderTarget GetTextureSurface(MeshTexture* texture) = 0;

    virtual void EnumerateExtensions(Enumerator callback) = 0;
    virtual void EnumerateEffects(Enumerator callback) = 0;

    /// Returns how far from the viewer the mesh must be to be completely visible in a view of this size,
    /// however it is rotated.
    virtual float GetFitDistance(const Mesh* mesh, int width, int height) const = 0;

    /// Always true, because the renderer does not use the graphics card.
    virtual bool IsSoftwareDevice() const = 0;
    virtual void SetSoftwareDevice(bool on) = 0;
    virtual bool IsZBufferDisabled() const = 0;
    virtual void SetZBufferDisabled(bool on) = 0;
    virtual bool IsTextureFilteringOff() const = 0;
    virtual void SetTextureFilteringOff(bool on) = 0;
    virtual bool IsShutDown() const = 0;
    virtual void SetShutDown(bool on) = 0;

    // Model loaders build a mesh with AddVertex, AddMaterial and AddTriangle. These functions return false if
    // the mesh is full or a triangle has an invalid vertex.
    virtual bool AddVertex(Mesh* mesh, const MeshVertex& vertex) = 0;
    virtual bool AddMaterial(Mesh* mesh, const MeshMaterial& material) = 0;
    virtual bool AddTriangle(Mesh* mesh, const MeshTriangle& triangle) = 0;

    // Textures are loaded in the background. The smaller a mesh appears in the picture, the lower is their
    // resolution.

    /// Starts loading the textures of a mesh that will soon be visible at this distance. The textures stay in
    /// memory for a while after the mesh is released.
    virtual void PreloadTextures(Mesh* mesh, float distance) = 0;
    /// True while the mesh is drawn with textures of lower resolution than it should have.
    virtual bool IsReadingTextures(const Mesh* mesh) const = 0;
    /// Returns the names of the texture files that were missing when the last model was loaded.
    virtual const std::vector<WString>& GetMissingTextures() const = 0;

protected:
    ~Veltro3D() = default;
};

} // namespace ambrel
