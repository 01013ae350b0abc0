#pragma once

#include "plugins/shapeimport/MeshBuilder.h"
#include "plugins/shapeimport/ModelBytes.h"

namespace ambrel {

// Each fills the mesh from a whole file. What makes no sense as a whole throws a ModelError; a single bad
// face is left out.

/// LightWave objects of both kinds.
void ReadLightWave(std::span<const uint8_t> file, MeshBuilder& mesh);
void Read3DStudio(std::span<const uint8_t> file, MeshBuilder& mesh);
/// Binary COB objects.
void ReadCob(std::span<const uint8_t> file, MeshBuilder& mesh);
/// The 3D faces of a drawing.
void ReadDxf(std::span<const uint8_t> file, MeshBuilder& mesh);

} // namespace ambrel
