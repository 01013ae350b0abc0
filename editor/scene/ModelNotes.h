#pragma once

namespace ambrel {

class Actor;
class Vision;

/// Tells the author why a model that he has just chosen cannot be shown, or which of its pictures are
/// missing.
void TellOfModel(const Actor& actor);
/// Tells him of all that are missing on models, from this scene on.
void TellOfMissingTextures(const Vision& presentation, int firstScene, int sceneCount);

} // namespace ambrel
