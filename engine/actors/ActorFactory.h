#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

namespace ActorFactory {

/// Creates an empty actor, whose data are then read from a file. Throws veltroFileException if there is no
/// kind of actor with this code.
std::unique_ptr<Actor> NewActor(int32_t typeCode, SceneHost& host);

/// Returns the kind of actor that can show or play the file. Returns None if no kind can.
ActorTypeCode NewActor(const WString& fileName);

/// Creates a complete actor with a path. Returns null if the object that displays it cannot be created.
std::unique_ptr<Actor> CreateActor(ActorTypeCode type, const WString& content, bool fitToCanvas,
                                   bool keepAspect, SceneHost& host);

} // namespace ActorFactory

} // namespace ambrel
