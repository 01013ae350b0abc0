#pragma once

#include "engine/path/ActorState.h"

#include <bit>
#include <iterator>

namespace ambrel {

/// Names of the properties that an actor can change on its path. The index is the number of the property's
/// bit.
inline constexpr const char* TweenNames[] = {
    "Position",      "Rotation",     "Size",   "Local Position",     "Alpha",
    "Shadow Alpha",  "Transparency", "Shadow", "Transparency Color", "Shadow Color",
    "Shadow Offset", "Scale",        "Anim",
};
static_assert(std::size(TweenNames) >= std::bit_width(uint32_t{property::Embellishments}),
              "each embellishment is offered by its name");

} // namespace ambrel
