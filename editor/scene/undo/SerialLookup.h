#pragma once

#include <cstdint>

namespace ambrel {

class Actor;
class Vision;
class VisionChapter;

/// Returns the scene with this serial number, or null if there is none.
VisionChapter* FindSceneBySerial(const Vision& presentation, uint64_t serial);
/// Returns the actor with this serial number in any scene, or null if there is none.
Actor* FindActorBySerial(const Vision& presentation, uint64_t serial);

} // namespace ambrel
