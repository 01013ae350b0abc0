#pragma once

#include <cstdint>

namespace ambrel {

class Actor;
class Vision;
class VisionChapter;

/// Returns the scene with this serial number, or null if it is not part of the presentation.
VisionChapter* FindSceneBySerial(const Vision& presentation, uint64_t serial);
/// Searches all scenes for the actor with this serial number. Returns null if there is none.
Actor* FindActorBySerial(const Vision& presentation, uint64_t serial);

} // namespace ambrel
