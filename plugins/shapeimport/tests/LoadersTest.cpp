#include "engine/host/plugins/Plugin.h"
#include "engine/host/plugins/ShapeImport.h"
#include "engine/host/tests/TempFolder.h"
#include "tests/support/ModelFiles.h"

#include <gmock/gmock.h>

#include <set>
#include <thread>

namespace ambrel {

namespace {

using fixture::Big;
using fixture::ModelBytes;
using testing::ElementsAre;
using testing::FloatNear;

/// Loads models through the plug-ins, as a program does.
class LoadersTest : public TempFolder {
protected:
    static void SetUpTestSuite() {
        const WString plugins = WString(platform::StoredPath(AMBREL_SUITE "/PlugIns/"));
        pictures = new Plugin<PicturePort>(plugins + PicturePort::ModuleName);
        renderer = new Plugin<Veltro3D>(plugins + Veltro3D::ModuleName);
        ASSERT_TRUE(renderer->Get()) << renderer->Error();
        ASSERT_TRUE(renderer->Get()->Initialise(pictures->Get(), {}, plugins));
    }
    static void TearDownTestSuite() {
        renderer->Get()->Shutdown();
        delete renderer;
        delete pictures;
    }
    ~LoadersTest() override { host().ReleaseMesh(mesh); }

    static Veltro3D& host() { return *renderer->Get(); }

    /// Writes a model file and loads it. Returns false if that fails.
    bool Load(const std::string& name, const std::string& content) {
        Write(name, content);
        host().ReleaseMesh(mesh);
        mesh = host().LoadMesh(folder + name);
        if (!mesh) reason = host().GetLoadError();
        return mesh;
    }
    std::array<float, 3> Vertex(int index) const {
        const MeshVertex& vertex = mesh->vertices.at(index);
        return {vertex.x, vertex.y, vertex.z};
    }
    std::vector<int> Corners(int index) const {
        const MeshTriangle& triangle = mesh->triangles.at(index);
        return {triangle.vertex[0], triangle.vertex[1], triangle.vertex[2]};
    }
    std::vector<float> TexturePlace(int triangle, int corner) const {
        const MeshTriangle::Corner& place = mesh->triangles.at(triangle).corner[corner];
        return {place.u, place.v};
    }
    /// Creates a picture with a single colour.
    void WritePicture(const std::string& name, int width, int height) const {
        FIBITMAP* image = pictures->Get()->Allocate(width, height, 24);
        for (int y = 0; y < height; ++y) std::memset(pictures->Get()->GetScanLine(image, y), 0x80, width * 3);
        ASSERT_TRUE(pictures->Get()->SaveImage(folder + name, image));
        pictures->Get()->Unload(image);
    }

    static inline Plugin<PicturePort>* pictures = nullptr;
    static inline Plugin<Veltro3D>* renderer = nullptr;
    Mesh* mesh = nullptr;
    WString reason;
};

constexpr float square[4][3] = {{-1, -1, 1}, {1, -1, 1}, {1, 1, 1}, {-1, 1, 1}};

std::string Floats(const float (&points)[4][3]) {
    ModelBytes bytes = Big();
    for (const auto& [x, y, z] : points) bytes.Add({x, y, z});
    return bytes;
}

std::string LwobSurface(const char* projection, uint16_t axis) {
    const std::string texture = Big()
                                    .Chunk<uint16_t>("CTEX", Big().Padded(projection))
                                    .Chunk<uint16_t>("TFLG", Big().Add(axis))
                                    .Chunk<uint16_t>("TSIZ", Big().Add<float>({2, 2, 2}))
                                    .Chunk<uint16_t>("TIMG", Big().Padded("wood.png"));
    return Big().Padded("Wood").Chunk<uint16_t>("COLR", Big().Add<uint8_t>({255, 0, 51, 0})) + texture;
}

std::string LwobSquare(const std::string& surface) {
    return fixture::LightWave("LWOB",
                              Big()
                                  .Chunk("PNTS", Floats(square))
                                  .Chunk("SRFS", Big().Padded("Plain").Padded("Wood"))
                                  .Chunk("POLS", Big().Add<uint16_t>({4, 0, 1, 2, 3, 2, 3, 0, 1, 2, 1}))
                                  .Chunk("SURF", surface));
}

TEST_F(LoadersTest, LightWaveObjectsBringSurfacesAndPictures) {
    WritePicture("wood.png", 100, 60);
    ASSERT_TRUE(Load("model.lwo", LwobSquare(LwobSurface("Planar Image Map", 4)))) << reason;
    EXPECT_THAT(Vertex(2), ElementsAre(1, 1, 1));
    ASSERT_EQ(mesh->triangles.size(), 3u);
    EXPECT_EQ(mesh->triangles[0].material, 1);
    EXPECT_EQ(mesh->triangles[2].material, 0);
    EXPECT_THAT(mesh->materials[1].diffuse, ElementsAre(1, 0, FloatNear(0.2f, 1e-6f)));
    ASSERT_TRUE(mesh->materials[1].texture);
    EXPECT_EQ(host().GetTextureSurface(mesh->materials[1].texture).width, 128);
    EXPECT_THAT(TexturePlace(0, 2), ElementsAre(1, 0));
    EXPECT_THAT(TexturePlace(2, 2), ElementsAre(0, 0)) << "a surface without a picture";

    ASSERT_TRUE(Load("model.lwo", LwobSquare(LwobSurface("Cylindrical Image Map", 2)))) << reason;
    for (const int triangle : {0, 1}) {
        EXPECT_LT(std::fabs(TexturePlace(triangle, 0)[0] - TexturePlace(triangle, 1)[0]), 0.5f);
        EXPECT_LT(std::fabs(TexturePlace(triangle, 1)[0] - TexturePlace(triangle, 2)[0]), 0.5f);
    }
}

/// Returns a square with a texture. `projection` of the texture: planar (0), cylindrical (1), spherical (2),
/// cubic (3), front (4), or positions stored for each vertex (5).
std::string LayeredSquare(uint16_t projection, const std::string& more = {}, uint16_t sides = 1) {
    const std::string placement = Big().Chunk<uint16_t>("SIZE", Big().Add<float>({2, 2, 2}).Add<uint16_t>(0));
    const std::string block = Big()
                                  .Chunk<uint16_t>("IMAP", Big().Padded("\x80"))
                                  .Chunk<uint16_t>("TMAP", placement)
                                  .Chunk<uint16_t>("PROJ", Big().Add(projection))
                                  .Chunk<uint16_t>("AXIS", Big().Add<uint16_t>(2))
                                  .Chunk<uint16_t>("IMAG", Big().Add<uint16_t>(7))
                                  .Chunk<uint16_t>("WRAP", Big().Add<uint16_t>({0, 1}))
                                  .Chunk<uint16_t>("VMAP", Big().Padded("UV"));
    const std::string surface = Big()
                                    .Padded("Wood")
                                    .Padded("")
                                    .Chunk<uint16_t>("COLR", Big().Add<float>({1, 0.5f, 0}).Add<uint16_t>(0))
                                    .Chunk<uint16_t>("SIDE", Big().Add(sides))
                                    .Chunk<uint16_t>("BLOK", block);
    const std::string clip = Big().Add(7).Chunk<uint16_t>("STIL", Big().Padded("C:pictures/wood.bmp"));
    const std::string shape = Big()
                                  .Chunk("TAGS", Big().Padded("Other").Padded("Wood"))
                                  .Chunk("LAYR", Big().Add<uint16_t>({0, 0}).Add<float>({0, 0, 0}).Padded(""))
                                  .Chunk("PNTS", Floats(square))
                                  .Chunk("POLS", "FACE" + Big().Add<uint16_t>({4, 0, 1, 2, 3}))
                                  .Chunk("PTAG", "SURF" + Big().Add<uint16_t>({0, 1}));
    return fixture::LightWave("LWO2", shape + more + Big().Chunk("CLIP", clip).Chunk("SURF", surface));
}

TEST_F(LoadersTest, LayeredLightWaveObjectsBringEveryProjection) {
    WritePicture("wood.png", 8, 8);
    ASSERT_TRUE(Load("model.lwo", LayeredSquare(0, {}, 3))) << reason;
    ASSERT_EQ(mesh->materials.size(), 1u);
    EXPECT_THAT(mesh->materials[0].diffuse, ElementsAre(1, 0.5f, 0));
    EXPECT_EQ(mesh->materials[0].flags, MeshMaterial::ClampU);
    ASSERT_TRUE(mesh->materials[0].texture) << "found beside the model, in another format";
    ASSERT_EQ(mesh->triangles.size(), 4u) << "front and back of the square";
    EXPECT_THAT(Corners(0), ElementsAre(0, 1, 2));
    EXPECT_THAT(Corners(2), ElementsAre(4, 5, 6));
    EXPECT_THAT(Vertex(4), Vertex(3));
    EXPECT_THAT(TexturePlace(0, 1), ElementsAre(1, 1));

    ASSERT_TRUE(Load("model.lwo", LayeredSquare(3)));
    EXPECT_THAT(TexturePlace(0, 1), ElementsAre(0, 1))
        << "cubic projection uses the side of the cube that the surface faces";
    ASSERT_TRUE(Load("model.lwo", LayeredSquare(1)));
    // Seen from outside, the texture around a cylinder continues to the right.
    EXPECT_THAT(TexturePlace(1, 0), ElementsAre(FloatNear(0.875f, 1e-6f), 0));
    EXPECT_THAT(TexturePlace(1, 2), ElementsAre(FloatNear(1.125f, 1e-6f), 0))
        << "the texture continues after the seam of the cylinder";

    const std::string map = "TXUV" + Big().Add<uint16_t>(2).Padded("UV");
    const std::string maps = Big()
                                 .Chunk("VMAP", map + Big().Add<uint16_t>(1).Add<float>({0.25f, 0.75f}))
                                 .Chunk("VMAP", map + Big().Add<uint16_t>(2).Add<float>({0, 0}))
                                 .Chunk("VMAD", map + Big().Add<uint16_t>({2, 0}).Add<float>({0.5f, 0}))
                                 .Chunk("VMAD", map + Big().Add<uint16_t>({1, 1}).Add<float>({0, 0}));
    ASSERT_TRUE(Load("model.lwo", LayeredSquare(5, maps)));
    EXPECT_THAT(TexturePlace(0, 1), ElementsAre(0.25f, 0.25f));
    EXPECT_THAT(TexturePlace(0, 2), ElementsAre(0.5f, 1))
        << "positions for a single polygon replace those for all";
}

std::string StudioColour(uint8_t red, uint8_t green, uint8_t blue) {
    return ModelBytes().Chunk(0x0011, ModelBytes().Add<uint8_t>({red, green, blue}));
}
std::string StudioPercentage(int16_t value) {
    return ModelBytes().Chunk(0x0030, ModelBytes().Add(value));
}
std::string StudioObject(const std::string& mesh) {
    return ModelBytes().Chunk(0x4000, ModelBytes().Text("Thing").Chunk(0x4100, mesh));
}

TEST_F(LoadersTest, ThreeDStudioMeshesBringObjectsAndMaterials) {
    WritePicture("hull.png", 300, 20);
    const std::string glass = ModelBytes()
                                  .Chunk(0xA000, ModelBytes().Text("Glass"))
                                  .Chunk(0xA020, StudioColour(255, 0, 51))
                                  .Chunk(0xA030, StudioColour(255, 255, 255))
                                  .Chunk(0xA040, StudioPercentage(30))
                                  .Chunk(0xA041, StudioPercentage(50))
                                  .Chunk(0xA050, StudioPercentage(25))
                                  .Chunk(0xA081, "");
    const std::string hull = ModelBytes()
                                 .Chunk(0xA000, ModelBytes().Text("Hull"))
                                 .Chunk(0xA200, ModelBytes().Chunk(0xA300, ModelBytes().Text("HULL.TIF")));
    const std::string floats =
        ModelBytes()
            .Chunk(0xA020, ModelBytes().Chunk(0x0010, ModelBytes().Add<float>({1, 0.5f, 0})))
            .Chunk(0xA050, ModelBytes().Chunk(0x0031, ModelBytes().Add(0.75f)));
    ModelBytes axes;
    axes.append(36, '\0');
    axes.Add<float>({10, 20, 30});
    const std::string first =
        ModelBytes()
            .Chunk(0x4110, ModelBytes().Add<uint16_t>(4).Add<float>({1, 2, 3, 0, 0, 0, 1, 0, 0, 0, 1, 0}))
            .Chunk(0x4140, ModelBytes().Add<uint16_t>(1).Add<float>({0.2f, 0.25f}))
            .Chunk(0x4160, axes)
            .Chunk(0x4120, ModelBytes().Add<uint16_t>({2, 0, 1, 2, 0, 1, 2, 9, 0}));
    const std::string second =
        ModelBytes()
            .Chunk(0x4110, ModelBytes().Add<uint16_t>(3).Add<float>({1, 2, 3, 0, 0, 0, 1, 0, 0}))
            .Chunk(0x4120, ModelBytes()
                               .Add<uint16_t>({1, 0, 1, 2, 0})
                               .Chunk(0x4130, ModelBytes().Text("Glass").Add<uint16_t>({2, 0, 77})));
    const std::string materials = ModelBytes().Chunk(0xAFFF, glass).Chunk(0xAFFF, hull).Chunk(0xAFFF, floats);
    ASSERT_TRUE(
        Load("ship.3ds", fixture::ThreeDStudio(materials + StudioObject(first) + StudioObject(second))))
        << reason;

    ASSERT_EQ(mesh->materials.size(), 4u);
    EXPECT_THAT(mesh->materials[3].diffuse, ElementsAre(1, 0.5f, 0));
    EXPECT_EQ(mesh->materials[3].opacity, 0.25f);
    const MeshMaterial& material = mesh->materials[1];
    EXPECT_FLOAT_EQ(material.diffuse[2], 0.2f);
    EXPECT_FLOAT_EQ(material.specular[0], 0.5f);
    EXPECT_EQ(material.power, 30);
    EXPECT_EQ(material.opacity, 0.75f);
    EXPECT_EQ(material.flags, MeshMaterial::TwoSided);
    ASSERT_TRUE(mesh->materials[2].texture);
    EXPECT_EQ(host().GetTextureSurface(mesh->materials[2].texture).width, 300);

    EXPECT_THAT(Vertex(0), ElementsAre(-9, -27, -18));
    EXPECT_THAT(Vertex(4), ElementsAre(-9, -27, -18)) << "the objects must keep their relative positions";
    ASSERT_EQ(mesh->triangles.size(), 2u) << "faces with fewer than three points are ignored";
    EXPECT_THAT(Corners(0), ElementsAre(2, 1, 0));
    EXPECT_EQ(mesh->triangles[0].material, 3);
    EXPECT_THAT(TexturePlace(0, 2), ElementsAre(0.2f, 0.75f));
    EXPECT_THAT(TexturePlace(0, 0), ElementsAre(0, 0));
    EXPECT_THAT(Corners(1), ElementsAre(6, 5, 4));
    EXPECT_EQ(mesh->triangles[1].material, 1);
}

std::string CobSquare(std::endian order) {
    ModelBytes body(order);
    body.Add<uint16_t>({0, 5}).append("Plate").append(96, '\0');
    body.Add(4).Add<float>({0, 0, 0, 1, 0, 0, 1, 1, 2, 0, 1, 2});
    body.Add(1).Add<float>({0, 0});
    body.Add(3);
    // A hole in a face, which has no material.
    body.Add(uint8_t(8)).Add<uint16_t>(3).Add({0, 0, 1, 0, 2, 0});
    body.Add(uint8_t(0)).Add<uint16_t>({4, 0}).Add({0, 0, 1, 0, 2, 0, 3, 0});
    body.Add(uint8_t(0)).Add<uint16_t>({3, 0}).Add({0, 0, 1, 0, 99, 0});
    ModelBytes chunks(order);
    AddCobChunk(chunks, "Unit", "ab");
    AddCobChunk(chunks, "PolH", body);
    AddCobChunk(chunks, "PolH", body);
    AddCobChunk(chunks, "END ", "");
    return fixture::Cob(order == std::endian::little ? 'L' : 'H', chunks);
}

TEST_F(LoadersTest, CobObjectsComeInBothByteOrders) {
    for (const std::endian order : {std::endian::little, std::endian::big}) {
        ASSERT_TRUE(Load("plate.cob", CobSquare(order))) << reason;
        ASSERT_EQ(mesh->vertices.size(), 8u);
        EXPECT_THAT(Vertex(2), ElementsAre(1000, 1000, -2000));
        ASSERT_EQ(mesh->triangles.size(), 4u);
        EXPECT_THAT(Corners(1), ElementsAre(0, 2, 3));
        EXPECT_THAT(Corners(3), ElementsAre(4, 6, 7));
    }
}

TEST_F(LoadersTest, CobObjectsStandWhereTheyWerePut) {
    const auto ball = [](std::initializer_list<float> placement) {
        ModelBytes body;
        body.Add<uint16_t>({0, 0}).append(48, '\0');
        return body.Add<float>(placement).Add(1).Add<float>({1, 2, 3}).Add(0).Add(0);
    };
    ModelBytes chunks;
    AddCobChunk(chunks, "PolH", ball({0, -2, 0, 5, 2, 0, 0, 6, 0, 0, 2, 7}));
    AddCobChunk(chunks, "PolH", ball({1, 0, 0, 15, 0, 1, 0, 6, 0, 0, 1, 7}));
    AddCobChunk(chunks, "END ", "");
    ASSERT_TRUE(Load("molecule.cob", fixture::Cob('L', chunks))) << reason;
    EXPECT_THAT(Vertex(0), ElementsAre(1000, 2000, -3000));
    // The point (16, 8, 10) in the coordinate system of the first object, which is twice as large and rotated
    // by 90 degrees.
    EXPECT_THAT(Vertex(1), ElementsAre(1000, -5500, -1500));
}

TEST_F(LoadersTest, DrawingsBringTheirFaces) {
    const std::string drawing =
        "0\r\nLINE\r\n10\r\n99\r\n  0\r\n3DFACE\r\n 10\r\n10\r\n20\r\n20.0\r\n30\r\n+3e1\r\n"
        "11\r\n50\r\n12\r\n 50\r\n22\r\n50\r\n13\r\n50\r\n23\r\n50\r\n"
        "  0\r\n3DFACE\r\n13\r\n0\r\n62\r\n7\r\n  0\r\nENDSEC\r\n0\r\n3DFACE\r\n";
    ASSERT_TRUE(Load("house.dxf", drawing)) << reason;
    ASSERT_EQ(mesh->vertices.size(), 7u);
    EXPECT_THAT(Vertex(0), ElementsAre(1, 2, -3));
    EXPECT_THAT(Vertex(6), ElementsAre(0, 5, 0));
    ASSERT_EQ(mesh->triangles.size(), 3u);
    EXPECT_THAT(Corners(2), ElementsAre(6, 5, 3));
    EXPECT_EQ(mesh->materials[0].flags, MeshMaterial::TwoSided);

    // Land surveys use huge coordinates. Small distances between them must not get lost.
    ASSERT_TRUE(Load("house.dxf", "0\n3DFACE\n10\n3500000.1\n20\n5400000\n11\n3500000.4\n21\n5400000\n"
                                  "12\n3500000.4\n22\n5400000.3\n13\n3500000.4\n23\n5400000.3\n0\nEOF\n"))
        << reason;
    EXPECT_NEAR(mesh->vertices[1].x - mesh->vertices[0].x, 0.03, 1e-6);
    EXPECT_NEAR(mesh->vertices[2].y - mesh->vertices[1].y, 0.03, 1e-6);
}

TEST_F(LoadersTest, ModelsShareTheirTexturesForAsLongAsOneNeedsThem) {
    WritePicture("wood.png", 8, 8);
    const std::string model = LwobSquare(LwobSurface("planar image map", 1));
    ASSERT_TRUE(Load("one.lwo", model));
    Mesh* one = std::exchange(mesh, nullptr);
    ASSERT_TRUE(Load("two.lwo", model));
    MeshTexture* texture = mesh->materials[1].texture;
    EXPECT_EQ(one->materials[1].texture, texture);
    host().ReleaseMesh(one);
    EXPECT_EQ(host().LoadTexture(folder + "WOOD.png"), texture);
    host().ReleaseTexture(texture);
    EXPECT_EQ(host().LoadTexture("wood.png"), nullptr)
        << "only textures of models are searched in the model's folder";
    ASSERT_TRUE(host().GetTextureFileName(texture));
    EXPECT_EQ(*host().GetTextureFileName(texture), folder + "wood.png");
}

TEST_F(LoadersTest, TexturesAreAsLargeAsTheyAreSeen) {
    constexpr int size = 2400, frame = 100;
    const auto write = [&](const char* name, uint8_t light, int field = 1) {
        FIBITMAP* image = pictures->Get()->Allocate(size, size, 24);
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x)
                std::memset(pictures->Get()->GetPixelAddress(image, x, y),
                            (x / field ^ y / field) & 1 ? light : 0, 3);
        ASSERT_TRUE(pictures->Get()->SaveImage(folder + name, image));
        pictures->Get()->Unload(image);
    };
    const auto seen = [&](float distance = 300) {
        std::vector<uint32_t> pixels(frame * frame);
        mesh->FitToBox({{-100, -100, -100}, {100, 100, 100}});
        for (MeshMaterial& material : mesh->materials) material.flags |= MeshMaterial::TwoSided;
        for (MeshMaterial& material : mesh->materials) material.ambient[1] = 4;
        host().BeginFrame({reinterpret_cast<uint8_t*>(pixels.data()), frame * 4, frame, frame}, 0);
        host().RenderMesh(mesh, 0, 0, distance, 0, 0, 0, 1);
        host().EndFrame();
        std::set<uint32_t> greens;
        // Only examine the part of the model that has a texture.
        for (int y = 30; y < 48; ++y)
            for (int x = 30; x < 48; ++x) greens.insert(pixels[y * frame + x] >> 8 & 0xFF);
        return std::pair(*greens.begin(), *greens.rbegin());
    };
    const std::string model = LwobSquare(LwobSurface("planar image map", 4));
    ASSERT_TRUE(Load("board.lwo", model));
    EXPECT_THAT(host().GetMissingTextures(), ElementsAre(folder + "wood.png"));
    for (const uint8_t light : {240, 120}) {
        write("wood.png", light);
        ASSERT_TRUE(Load("board.lwo", model));
        EXPECT_THAT(host().GetMissingTextures(), ElementsAre());
        const auto [darkest, lightest] = seen();
        EXPECT_NEAR(darkest, light / 2, 2) << "squares smaller than a pixel are mixed to grey";
        EXPECT_NEAR(lightest, light / 2, 2) << "the changed file must be read again";
    }
    write("wood.png", 200, 4);
    ASSERT_TRUE(Load("board.lwo", model));
    seen();
    EXPECT_FALSE(host().IsReadingTextures(mesh));
    constexpr float near = 50;
    const uint32_t blurred = seen(near).second; // a small texture is used until the larger one has been read
    // Draws the model again, as a program does, until no textures are being read.
    const auto settled = [&] {
        std::pair<uint32_t, uint32_t> greens;
        do {
            while (host().IsReadingTextures(mesh)) std::this_thread::yield();
            greens = seen(near);
        } while (host().IsReadingTextures(mesh));
        return greens;
    };
    const auto sharp = settled();
    EXPECT_GT(sharp.second, blurred + 20);

    write("wood.png", 200, 4);
    ASSERT_TRUE(Load("board.lwo", model));
    for (const float distance : {300.0f, 150.0f, near}) seen(distance);
    EXPECT_EQ(settled(), sharp) << "the model came nearer while a smaller texture was being read";
}

TEST_F(LoadersTest, DamagedModelsAreRefusedWithAReason) {
    const std::pair<const char*, std::string> models[] = {
        {"a.lwo", LwobSquare(LwobSurface("planar image map", 1))},
        {"b.lwo", LayeredSquare(5)},
        {"c.3ds", fixture::Sheet{3}.AsThreeDStudio()},
        {"d.cob", CobSquare(std::endian::big)},
    };
    for (const auto& [name, whole] : models) {
        ASSERT_TRUE(Load(name, whole)) << name << reason;
        for (size_t length = 0; length < whole.size(); length += 7) {
            reason.Clear();
            EXPECT_FALSE(Load(name, whole.substr(0, length))) << name << ' ' << length;
            EXPECT_TRUE(reason.StartsWith(u"The model ")) << reason;
        }
    }
    EXPECT_FALSE(Load("text.cob", "Geometry V00.01ALH             \n"));
    EXPECT_EQ(host().LoadMesh(folder + "none.lwo"), nullptr);
    EXPECT_EQ(host().LoadMesh(folder + "model.obj"), nullptr);
    // DXF files repeat each vertex for each face. Identical vertices count only once.
    ASSERT_TRUE(Load("huge.dxf", fixture::Sheet{180}.AsDxf())) << reason;
    EXPECT_EQ(mesh->vertices.size(), 181u * 181);
    EXPECT_EQ(mesh->triangles.size(), 180u * 180 * 2);
    const MeshTriangle& last = mesh->triangles.back();
    EXPECT_FLOAT_EQ(mesh->vertices[last.vertex[0]].x, 17.9f);
    EXPECT_FLOAT_EQ(mesh->vertices[last.vertex[0]].y, 18);
    EXPECT_FALSE(Load("huge.dxf", fixture::Sheet{181}.AsDxf()));
    EXPECT_TRUE(reason.EndsWith(u"has more than the 32767 points that a model can have.")) << reason;
}

} // namespace

} // namespace ambrel
