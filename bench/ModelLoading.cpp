/*
 * Checks how the time to read a model file grows with its size. Each benchmark writes a small and
 * a large sheet of one format to memory and only then hands both to CompareSpeed, so that writing
 * is not timed. Every load fills a fresh MeshBuilder, so no mesh carries over.
 */
#include "bench/Compare.h"
#include "plugins/ambrel3d/Renderer.h"
#include "plugins/shapeimport/Formats.h"
#include "tests/support/ModelFiles.h"

namespace ambrel {

namespace {

using Write = std::string (fixture::Sheet::*)() const;
using Read = void (*)(std::span<const uint8_t>, MeshBuilder&);

/// Compares loading a model with loading one that has ten times as many polygons.
void TenTimesThePolygons(benchmark::State& state, Write write, Read read, int side) {
    const std::string small = (fixture::Sheet{side}.*write)();
    // The number of polygons grows with the square of the side: 56 becomes 177, and 31329 / 3136
    // is about 9.99.
    const std::string large = (fixture::Sheet{static_cast<int>(side * 3.1622777)}.*write)();
    Renderer renderer;
    const auto load = [&](const std::string& file) {
        MeshBuilder mesh(renderer);
        read({reinterpret_cast<const uint8_t*>(file.data()), file.size()}, mesh);
    };
    CompareSpeed(
        state, [&] { load(small); }, [&] { load(large); });
}

BENCHMARK_CAPTURE(TenTimesThePolygons, lwo, &fixture::Sheet::AsLightWave, ReadLightWave, 56);
BENCHMARK_CAPTURE(TenTimesThePolygons, lwo2, &fixture::Sheet::AsLayeredLightWave, ReadLightWave, 56);
BENCHMARK_CAPTURE(TenTimesThePolygons, 3ds, &fixture::Sheet::AsThreeDStudio, Read3DStudio, 56);
BENCHMARK_CAPTURE(TenTimesThePolygons, cob, &fixture::Sheet::AsCob, ReadCob, 56);
BENCHMARK_CAPTURE(TenTimesThePolygons, dxf, &fixture::Sheet::AsDxf, ReadDxf, 28);

} // namespace

} // namespace ambrel
