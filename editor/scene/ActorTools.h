#pragma once

#include "editor/scene/SceneActors.h"
#include "engine/actors/Actor.h"

namespace ambrel {

/// Functions and texts that the editor needs for one kind of actor, e.g. for films. A member is null if it is
/// not needed for this kind.
struct ActorTools {
    ActorTypeCode type;
    /// Name of this kind of actor in the menu for converting actors to pictures. Null if it cannot be
    /// converted.
    const char* name = nullptr;

    // --- Texts of the context menu ---

    const char* save = nullptr;
    const char* change = nullptr;
    const char* copyLooks = nullptr;

    /// Asks the author for another file. Returns false if he cancels.
    bool (SceneActors::*selectFile)(WString& fileName) = nullptr;
    /// Returns the setting "Loop" of the actor, which the caller may change.
    bool& (*loop)(Actor& actor) = nullptr;
    /// True if the author can rotate the actor in three dimensions.
    bool turns = false;
    /// Stores the settings that apply to the actor's whole path, so that a change can be undone. Each call of
    /// the returned function swaps the stored settings with the present ones.
    std::function<void(Actor&)> (*keepSettings)(const Actor& actor) = nullptr;
};

/// Returns the functions and texts for this actor. If `actor` is null, all members are null.
const ActorTools& ToolsFor(const Actor* actor);
/// Stores the settings of any actor that apply to its whole path. Each call of the returned function swaps
/// the stored settings with the present ones.
std::function<void(Actor&)> KeepSettings(const Actor& actor);

} // namespace ambrel
