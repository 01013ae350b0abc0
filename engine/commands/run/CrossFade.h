#pragma once

#include "engine/host/WString.h"

#include <memory>

namespace ambrel {

class Actor;
class Bitmap;
class Command;

/// Starts or changes a cross fade of the actor's object. The actor's updates then advance the fade.
void CrossFadeCommand(Actor& actor, const Command& effect);

/// Loads the greyscale picture that determines the order in which pixels fade. If the file does not exist,
/// returns a plain gradient. The user is not asked for the missing file, because this was done when the
/// presentation was loaded.
std::shared_ptr<Bitmap> LoadAlphaMap(const WString& file);

} // namespace ambrel
