/*
 * Unwraps the big-endian container of a LightWave file and lets its tag choose the reader for the
 * first or second version.
 */
#include "plugins/shapeimport/LightWave.h"

#include <cmath>
#include <numbers>

namespace ambrel {

// A quarter turn gives 0.25, as with `across` 1 and `along` 0.
float AngleAsFraction(float across, float along) {
    return static_cast<float>(std::atan2(double(across), double(along)) / (2 * std::numbers::pi));
}

void ReadLightWave(std::span<const uint8_t> file, MeshBuilder& mesh) {
    ModelBytes in(file, std::endian::big);
    in.Skip(sizeof(uint32_t)); // skip the word "FORM"
    ModelBytes body = in.Take(in.Read<uint32_t>());
    switch (body.ReadTag()) {
    case ModelTag("LWOB"): return ReadLwob(body, mesh);
    case ModelTag("LWO2"): return ReadLwo2(body, mesh);
    default: throw ModelError("is not a LWOB");
    }
}

} // namespace ambrel
