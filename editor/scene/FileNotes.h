#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

class Actor;
class Vision;

/// Tells the author what is wrong with the file that he has just chosen: why a model cannot be shown, which
/// of its pictures are missing, and that nobody can decode the pictures or the sound of a film.
void TellOfFile(const Actor& actor);
/// Tells him of all that are missing on models, from this scene on.
void TellOfMissingTextures(const Vision& presentation, int firstScene, int sceneCount);

/// For who makes one work of many pictures; empty when none is left out.
WString NoteOfLeftOut(const std::vector<WString>& pictures);

} // namespace ambrel
