#pragma once

#include "plugins/shapeimport/Formats.h"

namespace ambrel {

/// Reads objects in the first version of the LightWave format.
void ReadLwob(ModelBytes in, MeshBuilder& mesh);
/// Reads objects in the second version of the LightWave format, which has layers.
void ReadLwo2(ModelBytes in, MeshBuilder& mesh);

/// Returns the angle around an axis as a value from -0.5 to 0.5.
float AngleAsFraction(float across, float along);

} // namespace ambrel
