#pragma once

#include <cstdint>

namespace ambrel {

class Actor;
class Vision;
class VisionChapter;

/// Null for a scene that is not in the presentation, or not any more.
VisionChapter* FindSceneBySerial(const Vision& presentation, uint64_t serial);
/// In any scene.
Actor* FindActorBySerial(const Vision& presentation, uint64_t serial);

} // namespace ambrel
