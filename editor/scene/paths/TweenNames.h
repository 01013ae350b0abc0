#pragma once

#include "engine/path/ActorState.h"

#include <bit>
#include <iterator>

namespace ambrel {

/// Names of the properties that can change along an actor's path, in the order of the bits of `property`.
inline constexpr const char* TweenNames[] = {
    "Position",      "Rotation",     "Size",   "Local Position",     "Alpha",
    "Shadow Alpha",  "Transparency", "Shadow", "Transparency Color", "Shadow Color",
    "Shadow Offset", "Scale",        "Anim",
};
static_assert(std::size(TweenNames) >= std::bit_width(uint32_t{property::Embellishments}),
              "each embellishment is offered by its name");

} // namespace ambrel
