#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

/// What is special about a kind of actor, besides what its class does.
struct ActorKind {
    ActorTypeCode typeCode;
    std::unique_ptr<Actor> (*make)(SceneHost& host);
    uint32_t editMask;  ///< pages of editpage
    uint32_t stateMask; ///< path properties that apply
    int stateCount = 1; ///< looks per control point
    const char* reportName;
    /// What reports call its file; null for a kind that has none.
    const char* (*fileType)(const WString& fileName) = nullptr;
    /// How long a new one has something to show by itself, in seconds; null where the author decides.
    double (*contentTime)(const Actor& actor) = nullptr;
    /// New ones are cut out of their background.
    bool cutOut = false;
};

/// Null for a number that names no kind.
const ActorKind* FindActorKind(ActorTypeCode typeCode);

} // namespace ambrel
