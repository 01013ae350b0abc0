#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

class Actor;
class Vision;

/// Tells the author about problems with a file that he has just chosen, e.g. missing textures, or a film
/// whose sound cannot be decoded.
void ShowFileProblems(const Actor& actor);
/// Shows the missing textures of all models in the given scenes.
void ShowMissingTextures(const Vision& presentation, int firstScene, int sceneCount);

/// Returns a text for a message: the heading, the names of the first ten files without their folders, and how
/// many more there are. Returns an empty text if there are no files.
WString ListFiles(const WString& heading, const std::vector<WString>& files);
/// Returns a message that lists pictures which could not be used. Returns an empty text if there are none.
WString UnusedPicturesMessage(const std::vector<WString>& pictures);

} // namespace ambrel
