#pragma once

namespace ambrel {

/// What the author reads for the path properties of an actor, by the number of the property's bit.
inline constexpr const char* TweenNames[] = {
    "Position",      "Rotation",     "Size",   "Local Position",     "Alpha",
    "Shadow Alpha",  "Transparency", "Shadow", "Transparency Color", "Shadow Color",
    "Shadow Offset", "Scale",        "Anim",
};

} // namespace ambrel
