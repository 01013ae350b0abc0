#pragma once

#include "editor/scene/SceneActors.h"
#include "engine/actors/Actor.h"

namespace ambrel {

/// What can be done to a kind of actor in the editor; null where it makes no sense.
struct ActorTools {
    ActorTypeCode type;
    /// In the main menu, of a kind whose frames can become image actors.
    const char* name = nullptr;

    // Entries of the context menu.

    const char* save = nullptr;
    const char* change = nullptr;
    const char* copyLooks = nullptr;

    /// Asks for another file.
    bool (SceneActors::*selectFile)(WString& fileName) = nullptr;
    /// The switch by which it plays again and again; null for a kind that does not play by itself.
    bool& (*loop)(Actor& actor) = nullptr;
    /// The author turns it in space.
    bool turns = false;
    /// Keeps what the author sets for its whole path. Each call of the answer exchanges it with the actor's.
    std::function<void(Actor&)> (*keepSettings)(const Actor& actor) = nullptr;
};

/// Nothing can be done to no actor.
const ActorTools& ToolsFor(const Actor* actor);
/// As ActorTools::keepSettings, for an actor of any kind.
std::function<void(Actor&)> KeepSettings(const Actor& actor);

} // namespace ambrel
