#pragma once

#include "engine/host/Mesh.h"
#include "engine/host/Notifier.h"
#include "engine/host/PicturePort.h"

namespace ambrel {

/// Memory that the renderer draws into: 16, 24 or 32-bit pixels with their colour masks.
struct RenderTarget {
    uint8_t* pixels = nullptr;
    int pitch = 0;
    int width = 0;
    int height = 0;
    int bitsPerPixel = 32;
    uint32_t redMask = 0xFF0000;
    uint32_t greenMask = 0x00FF00;
    uint32_t blueMask = 0x0000FF;
    bool withoutTextures = false;  ///< meshes show the plain colours of their materials
    bool waitsForTextures = false; ///< larger ones are read first, however long that takes
    float scale = 1;               ///< how many pixels stand for a unit of the frame
};

/// What the renderer throws.
struct Veltro3dErr {
    int32_t code;
    const char* text;
};

/// The interface of the 3D plug-in, and at the same time the host of the model loaders. One renderer serves
/// the process. Meshes and textures live on through Shutdown and Initialise.
///
/// A frame is BeginFrame, lights, meshes, EndFrame.
class Veltro3D {
public:
    static constexpr char PluginName[] = "Ambrel3d";
    static constexpr char ModuleName[] = "Ambrel3d.dll";
    static constexpr double LeastVersion = 2.26f;

    struct Options {
        bool noZBuffer = false;
        bool noTextureFiltering = false;
        /// Hears of model loaders that cannot be used; by default standard error does.
        Notifier* notifier = nullptr;
    };
    /// Tells an extension or effect by its index and three words of its own.
    using Enumerator = void (*)(int index, intptr_t first, intptr_t second, intptr_t third);

    virtual const char* GetBanner() const = 0;
    virtual double GetVersion() const = 0;

    /// Finds the model loaders; false when there is none. Pictures may be null: textures then stay blank.
    virtual bool Initialise(PicturePort* pictures, const Options& options, const WString& pluginFolder) = 0;
    virtual void Shutdown() = 0;
    /// Takes the memory for the depth of frames of this size; otherwise the first frame does.
    virtual void AttachZBuffer(const RenderTarget& target) = 0;
    virtual void DetachZBuffer(const RenderTarget& target) = 0;

    virtual void BeginFrame(const RenderTarget& target, uint32_t clearColour) = 0;
    /// Directional; 0xRRGGBB.
    virtual void AddLight(float x, float y, float z, uint32_t colour) = 0;
    virtual bool SelectExtension(int index, intptr_t first, intptr_t second, intptr_t third) = 0;
    /// Rotation in radians about x, y and z.
    virtual void RenderMesh(Mesh* mesh, float x, float y, float z, float rotationX, float rotationY,
                            float rotationZ, float opacity) = 0;
    virtual void EndFrame() = 0;

    virtual Mesh* CreateMesh() = 0;
    /// Its materials' textures are released with it.
    virtual void ReleaseMesh(Mesh* mesh) = 0;
    /// Null when no loader takes the file or the file is damaged.
    virtual Mesh* LoadMesh(const WString& file) = 0;
    /// Says in one sentence why the last model was not loaded. Program and plug-in have memory of their own,
    /// so neither may change the other's texts.
    virtual const WString& GetLoadError() const = 0;
    virtual bool CallEffect(int index, const MeshMaterial& parameters, intptr_t word) = 0;
    virtual bool SetEffectValue(int index, intptr_t value, intptr_t word) = 0;
    virtual bool SetEffectColour(int index, uint32_t argb, intptr_t word) = 0;

    virtual MeshTexture* CreateTexture(int width, int height) = 0;
    virtual MeshTexture* LoadTexture(const WString& file) = 0;
    virtual void ReleaseTexture(MeshTexture* texture) = 0;
    /// Null for a texture that was not loaded.
    virtual const WString* GetTextureFileName(const MeshTexture* texture) const = 0;
    virtual RenderTarget GetTextureSurface(MeshTexture* texture) = 0;

    virtual void EnumerateExtensions(Enumerator callback) = 0;
    virtual void EnumerateEffects(Enumerator callback) = 0;

    /// The distance from which the mesh just fits into a view of this size, whichever way it is turned.
    virtual float GetFitDistance(const Mesh* mesh, int width, int height) const = 0;

    /// Always true: the processor draws.
    virtual bool IsSoftwareDevice() const = 0;
    virtual void SetSoftwareDevice(bool on) = 0;
    virtual bool IsZBufferDisabled() const = 0;
    virtual void SetZBufferDisabled(bool on) = 0;
    virtual bool IsTextureFilteringOff() const = 0;
    virtual void SetTextureFilteringOff(bool on) = 0;
    virtual bool IsShutDown() const = 0;
    virtual void SetShutDown(bool on) = 0;

    // Loaders build a mesh with these. False when the mesh is full, or a triangle has a corner that is no
    // vertex.
    virtual bool AddVertex(Mesh* mesh, const MeshVertex& vertex) = 0;
    virtual bool AddMaterial(Mesh* mesh, const MeshMaterial& material) = 0;
    virtual bool AddTriangle(Mesh* mesh, const MeshTriangle& triangle) = 0;

    // Textures are read on other threads, as large as they are seen.

    /// Begins with those of a mesh that will come as near as this. They stay for a while when it is released.
    virtual void ExpectMesh(Mesh* mesh, float distance) = 0;
    /// While this is true, the mesh is shown with smaller ones than it should have.
    virtual bool IsReadingTextures(const Mesh* mesh) const = 0;
    /// Where the pictures should be that the last model names and that are nowhere.
    virtual const std::vector<WString>& GetMissingTextures() const = 0;

protected:
    ~Veltro3D() = default;
};

} // namespace ambrel
