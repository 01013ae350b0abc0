/*
 * Measures the software renderer for 3D models in two ways. LitTexturedModel draws a Ring with it
 * and with Mesa: OpenGl takes the finished screen triangles of the ring, so both rasterize the
 * same shapes, and the share of matching pixels shows whether the comparison is fair.
 * TenPhotographs times a Gallery from the loading of its textures to its first frame, either cold
 * or after a first gallery has read them. The photographs are written to a temporary folder, which
 * is removed at the end.
 */
#include "bench/Compare.h"
#include "engine/host/plugins/Plugin.h"
#include "platform/files/Paths.h"
#include "plugins/ambrel3d/Renderer.h"

#define GL_GLEXT_PROTOTYPES
#include <GL/osmesa.h>

#include <GL/glext.h>

#include <chrono>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <malloc.h>
#include <memory>
#include <numbers>
#include <optional>
#include <thread>

namespace ambrel {

namespace {

constexpr int Width = 800;
constexpr int Height = 600;

/// A ring with the given number of triangles and a checkered texture.
class Ring {
public:
    explicit Ring(int triangles) {
        texture_ = renderer_.CreateTexture(256, 256);
        const RenderTarget surface = renderer_.GetTextureSurface(texture_);
        for (int y = 0; y < surface.height; ++y)
            for (int x = 0; x < surface.width; ++x) {
                // The gradient adds at most 127 to the blue value 0x80, which gives 0xFF and does
                // not spill into green.
                const uint32_t pixel = (x / 16 + y / 16) % 2 ? 0xF0C060 : 0x204080 + x / 2;
                std::memcpy(surface.pixels + y * surface.pitch + x * 4, &pixel, 4);
            }
        mesh_ = renderer_.CreateMesh();
        MeshMaterial material;
        material.texture = texture_;
        renderer_.AddMaterial(mesh_, material);
        // Each cell of the grid gives two triangles. 50000 leads to 223 around and 112 across, so
        // 49952 triangles and 24976 vertices. The number of vertices must not exceed 32768,
        // because their indices are int16_t.
        const int around = static_cast<int>(std::sqrt(triangles));
        const int across = triangles / around / 2;
        const auto vertex = [&](int i, int j) {
            // The remainders close the ring: row 223 is row 0 again. The formula relies on the
            // loop below, which adds the vertices with j running fastest.
            return static_cast<int16_t>(i % around * across + j % across);
        };
        for (int i = 0; i < around; ++i)
            for (int j = 0; j < across; ++j) {
                const double a = 2 * std::numbers::pi * i / around;
                const double b = 2 * std::numbers::pi * j / across;
                const double reach = 70 + 30 * std::cos(b);
                renderer_.AddVertex(
                    mesh_, {float(reach * std::cos(a)), float(reach * std::sin(a)), float(30 * std::sin(b))});
            }
        for (int i = 0; i < around; ++i)
            for (int j = 0; j < across; ++j) {
                const auto corner = [&](int di, int dj) {
                    // Uses i + di without a remainder. At the seam the coordinate reaches 8 and
                    // does not fall back to 0, which would squeeze eight repeats of the texture
                    // into one cell.
                    return MeshTriangle::Corner{float(i + di) * 8 / around, float(j + dj) * 2 / across, 1};
                };
                MeshTriangle one{.vertex = {vertex(i, j), vertex(i + 1, j), vertex(i + 1, j + 1)},
                                 .corner = {corner(0, 0), corner(1, 0), corner(1, 1)}};
                MeshTriangle other{.vertex = {vertex(i, j), vertex(i + 1, j + 1), vertex(i, j + 1)},
                                   .corner = {corner(0, 0), corner(1, 1), corner(0, 1)}};
                renderer_.AddTriangle(mesh_, one);
                renderer_.AddTriangle(mesh_, other);
            }
    }
    ~Ring() { renderer_.ReleaseMesh(mesh_); }

    void Draw(const RenderTarget& target) {
        renderer_.BeginFrame(target, 0);
        renderer_.AddLight(0, 0, 1, 0xFFFFFF);
        renderer_.RenderMesh(mesh_, 0, 0, Distance, RotationX, RotationY, 0, 1);
        renderer_.EndFrame();
    }

    /// Returns the corners of all triangles, in screen coordinates.
    std::vector<ScreenVertex> Finished() const {
        struct Collector final : PolygonTarget {
            void DrawPolygon(std::span<const ScreenVertex> corners, const PolygonLook&) override {
                // Cuts a polygon into a fan around corner 0: five corners give three triangles,
                // and fewer than three give none.
                for (size_t i = 2; i < corners.size(); ++i)
                    triangles.insert(triangles.end(), {corners[0], corners[i - 1], corners[i]});
            }
            std::vector<ScreenVertex> triangles;
        } collector;
        Frame frame;
        frame.Begin(Width, Height);
        // Light and pose must equal those in Draw, or the two renderers would draw different
        // pictures.
        frame.AddLight(0, 0, 1, 0xFFFFFF);
        MeshPainter().Paint(*mesh_, {{0, 0, Distance}, {RotationX, RotationY, 0}, 1}, frame, collector);
        return collector.triangles;
    }
    const MeshTexture& Texture() const { return *texture_; }

private:
    static constexpr float Distance = 130;
    static constexpr float RotationX = 0.6f;
    static constexpr float RotationY = 0.4f;

    Renderer renderer_;
    Mesh* mesh_;
    MeshTexture* texture_;
};

/// Draws the triangles of a test with Mesa's software renderer, for comparison. The settings match those of
/// our rasterizer.
class OpenGl {
public:
    explicit OpenGl(const Ring& ring) : pixels_(Width * Height) {
        context_ = OSMesaCreateContextExt(OSMESA_BGRA, 24, 0, 0, nullptr);
        // Mesa draws straight into pixels_, so the vector must keep its size and place while the
        // context is in use.
        OSMesaMakeCurrent(context_, pixels_.data(), GL_UNSIGNED_BYTE, Width, Height);
        // Puts the top row first, as in our target, so that pixels can be compared by index.
        OSMesaPixelStore(OSMESA_Y_UP, 0);
        for (const ScreenVertex& corner : ring.Finished()) {
            // Convert screen coordinates back to the coordinates that OpenGL expects.
            const float w = 1 / corner.nearness;
            // OpenGL divides by w, so multiplying by it here restores the screen position and
            // keeps the perspective of the texture. The half pixel is added because our pixel
            // centres lie at whole numbers and those of OpenGL at halves: x = 399.5 gives 0. A
            // nearness of 1 lands on the near plane at -1, and values towards 0 approach the far
            // plane at 1.
            vertices_.push_back({((corner.x + 0.5f) / Width * 2 - 1) * w,
                                 (1 - (corner.y + 0.5f) / Height * 2) * w, (1 - corner.nearness * 2) * w, w,
                                 corner.u, corner.v, corner.argb});
        }
        const TextureLevel& texture = ring.Texture().LargestTextureLevel();
        glPixelStorei(GL_UNPACK_ROW_LENGTH, texture.PixelsPerRow());
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGB8, texture.Size(), texture.Size(), 0, GL_BGRA, GL_UNSIGNED_BYTE,
                     texture.Pixels());
        // The default filter needs smaller levels of the texture. Only level 0 is loaded, so
        // without this line the texture would be incomplete and have no effect.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glEnable(GL_TEXTURE_2D);
        glEnable(GL_DEPTH_TEST);
        glDepthFunc(GL_LEQUAL);
        glEnableClientState(GL_VERTEX_ARRAY);
        glEnableClientState(GL_TEXTURE_COORD_ARRAY);
        glEnableClientState(GL_COLOR_ARRAY);
        GLuint buffer;
        glGenBuffers(1, &buffer);
        glBindBuffer(GL_ARRAY_BUFFER, buffer);
        glBufferData(GL_ARRAY_BUFFER, vertices_.size() * sizeof(Vertex), vertices_.data(), GL_STATIC_DRAW);
        // While a buffer is bound, the pointers are byte offsets into it, so nullptr means its
        // start.
        glVertexPointer(4, GL_FLOAT, sizeof(Vertex), nullptr);
        glTexCoordPointer(2, GL_FLOAT, sizeof(Vertex), reinterpret_cast<void*>(offsetof(Vertex, u)));
        glColorPointer(GL_BGRA, GL_UNSIGNED_BYTE, sizeof(Vertex),
                       reinterpret_cast<void*>(offsetof(Vertex, argb)));
    }
    ~OpenGl() { OSMesaDestroyContext(context_); }

    void Draw() {
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        glDrawArrays(GL_TRIANGLES, 0, static_cast<GLsizei>(vertices_.size()));
        // Waits until the picture is complete, so that its whole cost falls within the measured
        // time.
        glFinish();
    }
    const std::vector<uint32_t>& Pixels() const { return pixels_; }
    static const char* Name() { return reinterpret_cast<const char*>(glGetString(GL_RENDERER)); }

private:
    struct Vertex {
        float x, y, z, w, u, v;
        uint32_t argb;
    };

    OSMesaContext context_;
    std::vector<uint32_t> pixels_;
    std::vector<Vertex> vertices_;
};

void LitTexturedModel(benchmark::State& state) {
    // Let Mesa use a single thread, as our renderer does.
    setenv("LP_NUM_THREADS", "0", 1);
    Ring ring(static_cast<int>(state.range(0)));
    OpenGl openGl(ring);
    std::vector<uint32_t> pixels(Width * Height);
    const RenderTarget target{reinterpret_cast<uint8_t*>(pixels.data()), Width * 4, Width, Height};
    CompareSpeed(
        state, [&] { ring.Draw(target); }, [&] { openGl.Draw(); });
    state.SetLabel(OpenGl::Name());
    int same = 0;
    for (size_t i = 0; i < pixels.size(); ++i) {
        // Compares the last picture of each renderer, so it must follow CompareSpeed. A pixel
        // counts as the same if no colour channel differs by more than 8: 0x10 and 0x18 match,
        // 0x10 and 0x19 do not. Alpha is left out.
        int difference = 0;
        for (int shift = 0; shift < 24; shift += 8)
            difference = std::max(difference, std::abs(int(pixels[i] >> shift & 0xFF) -
                                                       int(openGl.Pixels()[i] >> shift & 0xFF)));
        same += difference <= 8;
    }
    state.counters["same_pixels"] = static_cast<double>(same) / static_cast<double>(pixels.size());
}
BENCHMARK(LitTexturedModel)->Arg(50000)->Arg(500);

/// Ten pictures side by side. Each shows a photograph of 12 megapixels.
class Gallery {
public:
    static constexpr int Pictures = 10;

    Gallery(Renderer& renderer, const std::filesystem::path& folder)
        : renderer_(renderer), mesh_(renderer.CreateMesh()) {
        for (int i = 0; i < Pictures; ++i) {
            MeshMaterial material;
            material.texture = renderer.LoadTexture(NameOf(folder, i));
            renderer.AddMaterial(mesh_, material);
            const auto first = static_cast<int16_t>(mesh_->vertices.size());
            // Two rows of five: picture 7 has left = 2 and top = 1.
            const auto left = static_cast<float>(i % 5), top = static_cast<float>(i / 5);
            MeshTriangle upper, lower;
            for (int corner = 0; corner < 4; ++corner) {
                const float across = corner == 1 || corner == 2, down = corner >= 2;
                renderer.AddVertex(mesh_, {left + across, -top - down, 0});
                const MeshTriangle::Corner place{across, down, 1};
                // Corners 0 to 3 are top left, top right, bottom right and bottom left. The upper
                // triangle takes 0, 1, 2 and the lower one 0, 2, 3, so there corner 2 goes into
                // place 1 and corner 3 into place 2. The vertex loop below must use the same
                // mapping.
                if (corner < 3) upper.corner[corner] = place;
                if (corner != 1) lower.corner[std::max(corner - 1, 0)] = place;
            }
            for (int16_t corner = 0; corner < 3; ++corner) {
                upper.vertex[corner] = static_cast<int16_t>(first + corner);
                lower.vertex[corner] = static_cast<int16_t>(first + (corner ? corner + 1 : 0));
            }
            // Materials are added in the same order as pictures, so picture i uses material i.
            upper.material = lower.material = static_cast<int16_t>(i);
            renderer.AddTriangle(mesh_, upper);
            renderer.AddTriangle(mesh_, lower);
        }
        mesh_->FitToBox({{-100, -100, -100}, {100, 100, 100}});
    }
    ~Gallery() { renderer_.ReleaseMesh(mesh_); }

    static WString NameOf(const std::filesystem::path& folder, int number) {
        return WString::FromUtf8((folder / (std::to_string(number) + ".jpg")).string());
    }
    // Asks for the textures at the distance that Draw uses and returns only when the renderer has
    // stopped reading them.
    void Read() {
        renderer_.PreloadTextures(mesh_, renderer_.GetFitDistance(mesh_, Width, Height));
        while (renderer_.IsReadingTextures(mesh_)) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    void Draw(const RenderTarget& target) {
        renderer_.BeginFrame(target, 0);
        renderer_.AddLight(0, 0, 1, 0xFFFFFF);
        renderer_.RenderMesh(mesh_, 0, 0, renderer_.GetFitDistance(mesh_, Width, Height), 0, 0, 0, 1);
        renderer_.EndFrame();
    }

private:
    // Must outlive the gallery, whose destructor releases the mesh through it.
    Renderer& renderer_;
    Mesh* mesh_;
};

void WritePhotograph(PicturePort& pictures, const WString& file) {
    constexpr int width = 4000, height = 3000;
    FIBITMAP* image = pictures.Allocate(width, height, 24);
    for (int y = 0; y < height; ++y) {
        uint8_t* line = pictures.GetScanLine(image, y);
        // Here x counts bytes, three per pixel, so 120 bytes make blocks of 40 by 40 pixels. A
        // fine pattern adds 0 to 6, and the cast keeps the low byte of larger sums.
        for (int x = 0; x < width * 3; ++x)
            line[x] = static_cast<uint8_t>((x / 120 ^ y / 40) * 5 + (x ^ y) % 7);
    }
    pictures.SaveImage(file, image);
    pictures.Unload(image);
}

// Uses the second number of statm, which counts resident pages, taken as 4096 bytes each: 25600
// pages give 100. The result is 0 if the file cannot be read.
size_t ResidentMegabytes() {
    size_t whole = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> whole >> resident;
    return resident * 4096 >> 20;
}

/// Measures the time from loading the textures to the first frame of a model. With the argument 1, the
/// textures are loaded in advance, as during the previous scene.
void TenPhotographs(benchmark::State& state) {
    // Return large freed blocks to the system at once, as the programs of the suite do.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    Plugin<PicturePort> pictures(WString(platform::StoredPath(AMBREL_SUITE "/PlugIns/")) +
                                 PicturePort::ModuleName);
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "ambrel-gallery";
    std::filesystem::create_directories(folder);
    for (int i = 0; i < Gallery::Pictures; ++i) WritePhotograph(*pictures.Get(), Gallery::NameOf(folder, i));
    std::vector<uint32_t> pixels(Width * Height);
    const RenderTarget target{reinterpret_cast<uint8_t*>(pixels.data()), Width * 4, Width, Height};
    const size_t before = ResidentMegabytes();
    for (auto _ : state) {
        state.PauseTiming();
        // Each run gets a new renderer, so that no texture is left from the run before.
        auto renderer = std::make_optional<Renderer>();
        renderer->Initialise(pictures.Get(), {}, "c:\\none");
        // This gallery is gone at the end of the statement, so the timed one can gain only from
        // what the renderer keeps.
        if (state.range(0)) Gallery(*renderer, folder).Read();
        state.ResumeTiming();
        auto gallery = std::make_unique<Gallery>(*renderer, folder);
        gallery->Draw(target);
        state.PauseTiming();
        // Read while the gallery still exists, but outside the measured time. The counter ends
        // with the value of the last run.
        state.counters["megabytes"] = static_cast<double>(ResidentMegabytes() - before);
        // The gallery must go first, because its destructor still uses the renderer.
        gallery.reset();
        renderer->Shutdown();
        renderer.reset();
        state.ResumeTiming();
    }
    std::filesystem::remove_all(folder);
}
BENCHMARK(TenPhotographs)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->Iterations(5);

} // namespace

} // namespace ambrel
