#pragma once

namespace ambrel {

class Actor;
class Vision;

/// Tells the author what is wrong with the file that he has just chosen: why a model cannot be shown, which
/// of its pictures are missing, and that nobody can decode the sound of a film.
void TellOfFile(const Actor& actor);
/// Tells him of all that are missing on models, from this scene on.
void TellOfMissingTextures(const Vision& presentation, int firstScene, int sceneCount);

} // namespace ambrel
