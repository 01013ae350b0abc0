#pragma once

#include "editor/scene/SceneActors.h"
#include "engine/actors/Actor.h"

namespace ambrel {

/// The editor's functions and texts for one kind of actor. Members are null if they do not apply.
struct ActorTools {
    ActorTypeCode type;
    /// Name of this kind of actor in the main menu. Null if its frames cannot be converted to pictures.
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
    /// Saves the settings that apply to the actor's whole path. The returned function exchanges them with the
    /// current settings, so it can be used for undo and redo.
    std::function<void(Actor&)> (*keepSettings)(const Actor& actor) = nullptr;
};

/// Returns the functions for the kind of `actor`. If `actor` is null, all members are null.
const ActorTools& ToolsFor(const Actor* actor);
/// Calls ActorTools::keepSettings if it exists for this kind of actor.
std::function<void(Actor&)> KeepSettings(const Actor& actor);

} // namespace ambrel
