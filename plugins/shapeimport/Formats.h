#pragma once

#include "plugins/shapeimport/MeshBuilder.h"
#include "plugins/shapeimport/ModelBytes.h"

namespace ambrel {

// Functions that fill the mesh from the contents of a model file. They throw ModelError if the file is
// invalid, and skip single invalid faces.

/// Reads LightWave objects of both versions.
void ReadLightWave(std::span<const uint8_t> file, MeshBuilder& mesh);
void Read3DStudio(std::span<const uint8_t> file, MeshBuilder& mesh);
/// Reads COB objects. Only the binary variant is supported.
void ReadCob(std::span<const uint8_t> file, MeshBuilder& mesh);
/// Reads the 3D faces of a drawing.
void ReadDxf(std::span<const uint8_t> file, MeshBuilder& mesh);

} // namespace ambrel
