#include "plugins/ambrel3d/Renderer.h"

#include "engine/host/Format.h"
#include "plugins/ambrel3d/ModelMesh.h"

#include <algorithm>
#include <new>

namespace ambrel {

namespace {

// Error codes with the same meaning as in engine/host/log/DisplayErrors.cpp.
constexpr auto OutOfMemory = static_cast<int32_t>(0x8007000E);
constexpr auto InvalidParameters = static_cast<int32_t>(0x80070057);

template <typename Item>
bool Append(std::vector<Item>& items, const Item& item) {
    if (items.size() >= Mesh::MostVertices) return false;
    items.push_back(item);
    return true;
}

} // namespace

const char* Renderer::GetBanner() const {
    return "Ambrel3d, version 2.28";
}
double Renderer::GetVersion() const {
    return 2.280001;
}

bool Renderer::Initialise(PicturePort* pictures, const Options& options, const WString& pluginFolder) {
    options_ = options;
    textures_.SetPictures(pictures);
    if (loaders_.IsEmpty())
        loaders_.Open(pluginFolder, this, options.notifier ? *options.notifier : Notifier::Current());
    isShutDown_ = false;
    return !loaders_.IsEmpty();
}

void Renderer::Shutdown() {
    if (isShutDown_) return;
    textures_.FinishReading();
    textures_.SetPictures(nullptr);
    loaders_.Close();
    isShutDown_ = true;
}

void Renderer::AttachZBuffer(const RenderTarget& target) {
    if (options_.noZBuffer) return;
    try {
        rasteriser_.AllocateDepthBuffer(target.width, target.height);
    } catch (const std::exception&) {
        options_.noZBuffer = true;
    }
}

void Renderer::DetachZBuffer(const RenderTarget&) {
    rasteriser_.FreeDepthBuffer();
}

void Renderer::BeginFrame(const RenderTarget& target, uint32_t clearColour) {
    if (!target.pixels || target.width < 1 || target.height < 1)
        throw Veltro3dErr{InvalidParameters, "failed to setrendertarget"};
    frame_.Begin(target.width, target.height, target.scale);
    withoutTextures_ = target.withoutTextures;
    waitsForTextures_ = target.waitsForTextures;
    rasteriser_.SetFiltering(!options_.noTextureFiltering);
    try {
        rasteriser_.Begin(target, clearColour, !options_.noZBuffer);
    } catch (const std::exception&) {
        throw Veltro3dErr{OutOfMemory, "failed to clear D3 surface"};
    }
}

void Renderer::AddLight(float x, float y, float z, uint32_t colour) {
    frame_.AddLight(x, y, z, colour);
}

void Renderer::RenderMesh(Mesh* mesh, float x, float y, float z, float rotationX, float rotationY,
                          float rotationZ, float opacity) {
    if (!mesh) return;
    using enum TextureShelf::Wait;
    if (!withoutTextures_)
        PrepareTextures(*mesh, z, frame_.ProjectionScale(), waitsForTextures_ ? ForAll : ForAnything);
    painter_.Paint(*mesh, {{x, y, z}, {rotationX, rotationY, rotationZ}, opacity, withoutTextures_}, frame_,
                   rasteriser_);
}

void Renderer::PrepareTextures(const Mesh& mesh, float distance, float projection, TextureShelf::Wait wait) {
    std::vector<TextureShelf::View> views;
    // Estimate the distance of the nearest visible part. It is nearer than the centre of the model, but
    // usually by less than the model's full radius.
    const float reach = ModelMesh::FarthestVertexDistance(mesh);
    const float nearest = std::max(distance - 0.6f * reach, 0.1f * reach);
    for (size_t i = 0; i < mesh.materials.size(); ++i) {
        MeshTexture* texture = mesh.materials[i].texture;
        if (!texture) continue;
        texture->Prepare();
        if (texture->fileName.IsEmpty()) continue;
        const float pixels =
            static_cast<const ModelMesh&>(mesh).TextureLengthsOnModel()[i] * projection / nearest;
        // Damaged models may contain values that are not numbers. Treat them as 0.
        views.push_back({texture, pixels > 0 ? pixels : 0});
    }
    if (!views.empty()) textures_.Prepare(std::move(views), wait);
}

void Renderer::PreloadTextures(Mesh* mesh, float distance) {
    PrepareTextures(*mesh, distance, Frame::ProjectionDistance, TextureShelf::Wait::Never);
}

bool Renderer::IsReadingTextures(const Mesh* mesh) const {
    return std::ranges::any_of(mesh->materials, [](const MeshMaterial& material) {
        const MeshTexture* texture = material.texture;
        return texture && texture->PendingTextureSize() > 0 && !texture->IsReady();
    });
}

void Renderer::EndFrame() {
    rasteriser_.SetDepthWrites(false);
    frame_.DrawQueuedPolygons(rasteriser_);
    rasteriser_.End();
}

Mesh* Renderer::CreateMesh() {
    return new (std::nothrow) ModelMesh;
}

Mesh* Renderer::LoadMesh(const WString& file) {
    ShapeImport* loader = loaders_.FindLoader(file);
    if (!loader) {
        loadError_ = Format("No model loader reads %s.", file);
        return nullptr;
    }
    const TextureShelf::Model texturesBesideModel(textures_, file);
    return loader->Load(file, loadError_);
}

void Renderer::ReleaseMesh(Mesh* mesh) {
    if (!mesh) return;
    for (const MeshMaterial& material : mesh->materials) textures_.Release(material.texture);
    delete mesh;
}

MeshTexture* Renderer::CreateTexture(int width, int height) {
    return textures_.Create(width, height);
}
MeshTexture* Renderer::LoadTexture(const WString& file) {
    return textures_.Load(file);
}
void Renderer::ReleaseTexture(MeshTexture* texture) {
    textures_.Release(texture);
}
const WString* Renderer::GetTextureFileName(const MeshTexture* texture) const {
    return texture && !texture->fileName.IsEmpty() ? &texture->fileName : nullptr;
}
RenderTarget Renderer::GetTextureSurface(MeshTexture* texture) {
    textures_.Prepare({{texture, MeshTexture::LargestSize}}, TextureShelf::Wait::ForAll);
    return texture->Surface();
}

float Renderer::GetFitDistance(const Mesh* mesh, int width, int height) const {
    return Frame::DistanceToFitModel(ModelMesh::FarthestVertexDistance(*mesh), static_cast<float>(width),
                                     static_cast<float>(height));
}

bool Renderer::AddVertex(Mesh* mesh, const MeshVertex& vertex) {
    return Append(mesh->vertices, vertex);
}
bool Renderer::AddMaterial(Mesh* mesh, const MeshMaterial& material) {
    return Append(mesh->materials, material);
}
bool Renderer::AddTriangle(Mesh* mesh, const MeshTriangle& triangle) {
    const auto isVertex = [mesh](int16_t index) {
        return static_cast<size_t>(index) < mesh->vertices.size();
    };
    if (!std::ranges::all_of(triangle.vertex, isVertex)) return false;
    mesh->triangles.push_back(triangle);
    return true;
}

} // namespace ambrel
