#pragma once

#include "engine/host/WString.h"

#include <memory>

namespace ambrel {

class Actor;
class Bitmap;
class Command;

/// Executes a command that starts or changes a cross fade of the actor.
void CrossFadeCommand(Actor& actor, const Command& effect);

/// Loads the greyscale picture of a cross fade. It determines which pixels fade first. If the file does not
/// exist, returns a plain gradient.
std::shared_ptr<Bitmap> LoadAlphaMap(const WString& file);

} // namespace ambrel
