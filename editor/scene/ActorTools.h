#pragma once

#include "editor/scene/SceneActors.h"
#include "engine/actors/Actor.h"

namespace ambrel {

/// Functions and texts that the editor needs for one kind of actor. A member is null if this kind of actor
/// does not support the function.
struct ActorTools {
    ActorTypeCode type;
    /// Name of this kind of actor in the main menu. Null if the menu offers no conversion to pictures for it.
    const char* name = nullptr;

    // --- Texts of the context menu ---

    const char* save = nullptr;
    const char* change = nullptr;
    const char* copyLooks = nullptr;

    /// Asks the author for another file for the actor.
    bool (SceneActors::*selectFile)(WString& fileName) = nullptr;
    /// Returns the actor's setting for repetition.
    bool& (*loop)(Actor& actor) = nullptr;
    /// True if the author can rotate the actor in three dimensions.
    bool turns = false;
    /// Saves the settings that apply to the actor's whole path, for undo. The returned function exchanges the
    /// saved settings with the present ones. Calling it again is a redo.
    std::function<void(Actor&)> (*keepSettings)(const Actor& actor) = nullptr;
};

/// Returns the functions for the kind of `actor`. If `actor` is null, all members are null.
const ActorTools& ToolsFor(const Actor* actor);
/// Calls ActorTools::keepSettings if it exists for this kind of actor.
std::function<void(Actor&)> KeepSettings(const Actor& actor);

} // namespace ambrel
