#pragma once

#include "plugins/shapeimport/MeshBuilder.h"
#include "plugins/shapeimport/ModelBytes.h"

namespace ambrel {

// Functions that fill the mesh from the contents of a model file. They throw ModelError if the file is
// invalid, and skip single invalid faces.

/// Supports both versions of LightWave objects.
void ReadLightWave(std::span<const uint8_t> file, MeshBuilder& mesh);
void Read3DStudio(std::span<const uint8_t> file, MeshBuilder& mesh);
/// Supports binary COB objects.
void ReadCob(std::span<const uint8_t> file, MeshBuilder& mesh);
/// Reads the 3D faces of a drawing.
void ReadDxf(std::span<const uint8_t> file, MeshBuilder& mesh);

} // namespace ambrel
