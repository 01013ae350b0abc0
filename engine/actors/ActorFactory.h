#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

namespace ActorFactory {

/// Creates an empty actor, whose data can then be read from a file. Throws veltroFileException if the type
/// code is invalid.
std::unique_ptr<Actor> NewActor(int32_t typeCode, SceneHost& host);

/// Returns the kind of actor that shows or plays the file. Returns None if there is none.
ActorTypeCode NewActor(const WString& fileName);

/// Creates a complete actor with a path. Returns null if the object that displays it cannot be created.
std::unique_ptr<Actor> CreateActor(ActorTypeCode type, const WString& content, bool fitToCanvas,
                                   bool keepAspect, SceneHost& host);

} // namespace ActorFactory

} // namespace ambrel
