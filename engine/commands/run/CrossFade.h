#pragma once

#include "engine/host/WString.h"

#include <memory>

namespace ambrel {

class Actor;
class Bitmap;
class Command;

/// Runs the cross-fade operation of an effect command on the actor's object. The fade itself goes on in the
/// actor's updates.
void CrossFadeCommand(Actor& actor, const Command& effect);

/// The grey picture that says in which order pixels change. A file that cannot be found gives the plain map,
/// which changes everything from one side to the other, until it is there: the user was asked for it when the
/// presentation was loaded.
std::shared_ptr<Bitmap> LoadAlphaMap(const WString& file);

} // namespace ambrel
