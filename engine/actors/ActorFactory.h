#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

namespace ActorFactory {

/// An empty actor, ready to read its record. Throws veltroFileException for a code that names no kind.
std::unique_ptr<Actor> NewActor(int32_t typeCode, SceneHost& host);

/// The kind that shows or plays a file of this name; None when no kind does.
ActorTypeCode NewActor(const WString& fileName);

/// A complete new actor with its first step and path; null when its object cannot be built.
std::unique_ptr<Actor> CreateActor(ActorTypeCode type, const WString& content, bool fitToCanvas,
                                   bool keepAspect, SceneHost& host);

} // namespace ActorFactory

} // namespace ambrel
