#pragma once

#include "plugins/shapeimport/Formats.h"

namespace ambrel {

/// Objects of LightWave's first versions.
void ReadLwob(ModelBytes in, MeshBuilder& mesh);
/// Objects with layers, of its later versions.
void ReadLwo2(ModelBytes in, MeshBuilder& mesh);

/// The place around an axis, from -0.5 to 0.5.
float PartOfCircle(float across, float along);

} // namespace ambrel
